/** Which lines of a resume begin a section. */
import type { Language, Section } from "../languages/language";
import { allLanguages, LANGUAGES, wordsOf } from "../languages/languages";
import type { PrintedLine } from "../pdfText";
import { isListed } from "../sentences";
import { hasYear } from "./dates";

/** "W O R K" and "Work:" are "work", and "EXPERIENCES" is "expériences". */
const lettersOf = (text: string) =>
  text
    .normalize("NFD")
    .toLowerCase()
    .replace(/[^\p{L}]/gu, "");
const sectionsIn = (languages: readonly Language[]) =>
  new Map(
    languages.flatMap(({ headings }) =>
      (Object.keys(headings) as Section[]).flatMap((section) =>
        wordsOf(headings[section]).map((name) => [lettersOf(name), section] as const),
      ),
    ),
  );
const SECTIONS = sectionsIn(allLanguages);
export const ENGLISH_SECTIONS = sectionsIn([LANGUAGES.en]);
/** "LICENSES & CERTIFICATIONS", "Skills and Tools" */
const JOINED = /\s*(?:[&/,]|(?<!\p{L})(?:and|und|y|et|e)(?!\p{L}))\s*/iu;
const LONGEST_HEADING = 60;

/** Undefined for a line that has none of the usual names. */
export const sectionNamed = (line: string, sections = SECTIONS): Section | undefined =>
  line.length > LONGEST_HEADING
    ? undefined
    : (sections.get(lettersOf(line)) ?? sections.get(lettersOf(line.split(JOINED, 1)[0]!)));

/** "Nursing experience", "Mein Werdegang": of a line that surely is a heading, one word can tell. */
export function sectionOfHeading(heading: string): Section {
  const named = new Set(heading.split(/[^\p{L}]+/u).flatMap((word) => SECTIONS.get(lettersOf(word)) ?? []));
  const [section = "others"] = named;
  return named.size === 1 ? section : "others";
}

export const isInCapitals = (text: string) => text === text.toUpperCase() && text !== text.toLowerCase();

/** The type that most of the text has. */
function typeOfText(lines: readonly PrintedLine[]): string | undefined {
  const letters = new Map<string, number>();
  for (const { text, type } of lines) if (type) letters.set(type, (letters.get(type) ?? 0) + text.length);
  return [...letters].sort((a, b) => b[1] - a[1])[0]?.[0];
}

/** A job's title has dates beside it, or one or two lines below. */
function hasDates(title: string, [first = "", second = ""]: readonly string[]): boolean {
  const below = isListed(first) ? [] : isListed(second) ? [first] : [first, second];
  return [title, ...below].some(hasYear);
}

/** "Fun facts" is a heading where it is printed like "Experience". A job's title can be printed so too. */
export function unusualHeadings(lines: readonly PrintedLine[]): string[] {
  const texts = lines.map(({ text }) => text);
  const ofText = typeOfText(lines);
  const usual = lines.filter(({ text, type }) => type && type !== ofText && sectionNamed(text));
  const isPrintedAsOne = ({ text, type }: PrintedLine) =>
    usual.some((heading) => heading.type === type && (isInCapitals(text) || !isInCapitals(heading.text)));
  return texts.filter((text, index) => {
    if (sectionNamed(text) || text.length > LONGEST_HEADING || text.endsWith(":")) return false;
    const isTitle = sectionOfHeading(text) !== "work" && hasDates(text, texts.slice(index + 1, index + 3));
    return isPrintedAsOne(lines[index]!) && !isTitle;
  });
}
