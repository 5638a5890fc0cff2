import { expect, test } from "vitest";
import { textOfPdfPages } from "./pdfText";

const line = (...texts: string[]) => texts.map((str, index) => ({ str, hasEOL: index === texts.length - 1 }));

test("words that a font draws in pieces are whole, and pages and lines end where they did", () => {
  const page = [...line("E", "ffi", "cient", " ", "work", "fl", "ows"), { type: "beginMarkedContent" }];
  const rest = { str: "Airflow", hasEOL: false };
  expect(textOfPdfPages([[...page, rest], line("שלום", "עולם")])).toBe(
    "Efficient workflows\nAirflow\nשלום עולם",
  );
});

test("dates that a browser printed first stand beside their jobs again", () => {
  const printed = [
    ["2017 – present", 500],
    ["Summers 2010–2012", 460],
    ["Ana Ruiz", 700],
    ["Nurse", 500.6],
    ["Since 2017 in charge of nights", 480],
    ["Cook", 460],
  ] as const;
  const page = printed.map(([str, height]) => ({ str, hasEOL: true, transform: [11, 0, 0, 11, 57, height] }));
  expect(textOfPdfPages([page])).toBe(
    "Ana Ruiz\nNurse 2017 – present\nSince 2017 in charge of nights\nCook Summers 2010–2012",
  );
});
