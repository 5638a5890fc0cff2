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
