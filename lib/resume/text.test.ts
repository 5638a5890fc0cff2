import { describe, expect, test } from "vitest";
import { collapseBlankLines, normalizeResumeText, normalizeResumeTextDeep } from "./text";

describe("resume texts become plain", () => {
  test.each([
    [
      "quotes and dashes",
      "\u201CLead\u201D \u2018dev\u2019 2020\u20132024 \u2014 now",
      "\"Lead\" 'dev' 2020-2024 - now",
    ],
    ["bullets, arrows, ellipsis", "\u2022 a \u2192 b \u2190 c\u2026", "- a -> b <- c..."],
    ["odd and invisible blanks", "a\u00A0b\u202Fc\u00ADd\u200Be\uFEFF", "a b cde"],
    ["full-width letters", "\uFF21\uFF29", "AI"],
    ["numbers, and what is raised or lowered", "3½ years, 10⁶ at 10⁻³ s, 5·10³ m², CO₂, Master™"],
    [
      "apostrophes typed as accents, Catalan, Persian",
      "O´Brien col·lega می\u200cشود",
      "O'Brien col·lega می\u200cشود",
    ],
    ["signs that no file can hold", "a\uFFFEb\uFFFF", "ab"],
    ["line ends of word processors", "API in Go\vcut\fa\u2028b\u2029c\u0085d", "API in Go\ncut\na\nb\nc\nd"],
    ["dash references in any case", "a &MDASH; b &#8212; c &#X2014; d", "a - b - c - d"],
    ["line ends, blanks before them, empty lines", "a \t\r\nb\r\r\nc\n\n\n\nd ", "a\nb\n\nc\n\nd "],
    ["not a text", 12, ""],
  ])("%s", (_name, text, expected = `${text}`) => {
    expect(normalizeResumeText(text)).toBe(expected);
  });

  test("a long run of blanks, as copied from a PDF, does not hold up the window", () => {
    const text = `${" \t".repeat(200_000)}end`;
    expect(normalizeResumeText(text)).toBe(text);
  });

  test("throughout a record, which itself stays as it was", () => {
    const stored = Object.freeze({
      name: "Ann\u2019s",
      years: 3,
      gone: null,
      list: ["a\u2013b", { c: "\u2026" }],
    });
    expect(normalizeResumeTextDeep(stored)).toEqual({
      name: "Ann's",
      years: 3,
      gone: null,
      list: ["a-b", { c: "..." }],
    });
  });
});

test("blank lines collapse to one, and to none at the ends", () => {
  expect(collapseBlankLines(["", " ", "a", "", "\t", undefined, "b", "c", " "])).toEqual(["a", "", "b", "c"]);
});
