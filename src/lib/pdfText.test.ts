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

test("a Hebrew line reads the same from a browser, which prints it from the left, and from a word processor", () => {
  const words = ["לימדתי", "40", "ילדים"];
  const dates = ["2015", " – ", "2018"];
  const printed = (texts: string[], step: number) =>
    line(...texts).map((piece, index) => ({ ...piece, transform: [11, 0, 0, 11, 300 + index * step, 500] }));
  const read = "לימדתי 40 ילדים\n2015 – 2018";
  expect(textOfPdfPages([[...printed(words, -40), ...printed(dates, -40)]])).toBe(read);
  expect(textOfPdfPages([[...printed(words.toReversed(), 40), ...printed(dates.toReversed(), 40)]])).toBe(
    read,
  );
});
