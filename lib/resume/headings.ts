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
/** "S K I L L S", as designers print it. A PDF may have "SK" in one piece. */
export const isLetterSpaced = (text: string) => /^(?:\S{1,2} ){3}/.test(text);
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

const sizeOf = ({ type = "" }: PrintedLine) => Number(type.split(" ").at(-1));

/** Nothing is printed larger than the name. Where a side column comes first, it ends the last section there. */
function nameBehindColumn(lines: readonly PrintedLine[], headings: readonly PrintedLine[]): PrintedLine[] {
  const sizes = lines.map((line) => sizeOf(line) || 0);
  const largest = sizes.reduce((one, other) => Math.max(one, other), 0);
  const name = lines.filter((_line, index) => sizes[index] === largest);
  const isName = name.length <= 2 && name[0] !== lines[0] && headings.every((line) => sizeOf(line) < largest);
  return isName ? name.slice(0, 1) : [];
}

/** "Fun facts" is a heading where it is printed like "Experience". So may be a job's title, where jobs or studies stand. */
export function unusualHeadings(lines: readonly PrintedLine[]): string[] {
  const texts = lines.map(({ text }) => text);
  const ofText = typeOfText(lines);
  const usual = lines.filter(({ text, type }) => type && type !== ofText && sectionNamed(text));
  const isPrintedAsOne = ({ text, type }: PrintedLine) =>
    usual.some((heading) => heading.type === type && (isInCapitals(text) || !isInCapitals(heading.text)));
  const name = nameBehindColumn(lines, usual);
  let section: Section | undefined;
  return texts.filter((text, index) => {
    const named = sectionNamed(text);
    section = named ?? section;
    if (named || text.length > LONGEST_HEADING || text.endsWith(":")) return false;
    const own = sectionOfHeading(text);
    const mayBeTitle = own !== "work" && (!section || section === "work" || section === "education");
    const isTitle = mayBeTitle && hasDates(text, texts.slice(index + 1, index + 3));
    const isHeading = name.includes(lines[index]!) || (isPrintedAsOne(lines[index]!) && !isTitle);
    if (isHeading) section = own;
    return isHeading;
  });
}
