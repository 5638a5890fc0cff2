/** The text of a resume in its sections and paragraphs, as far as they can be told. */
import type { Section } from "#lib/languages/language";
import { inAnyLanguage } from "#lib/languages/languages";
import { hasYear, isDated, isNoMoreThanDates } from "#lib/resume/dates";
import { sectionNamed, sectionOfHeading } from "#lib/resume/headings";
import { withoutListMarks } from "#lib/sentences";

interface Line {
  /** Without the mark of a list. "" for an empty line. */
  text: string;
  isMarked: boolean;
  /** What it is the heading of. */
  heads?: Section | undefined;
}

export interface Paragraph {
  text: string;
  /** An entry of a list, and no job's title. */
  isEntry: boolean;
  /** A job's or an employer's name, a place or dates. */
  isTitle: boolean;
  /** Its first sentence may have begun in the paragraph before. */
  mayLackStart: boolean;
  /** Its last sentence may go on in the next one. */
  mayLackEnd: boolean;
}

export interface PrintedSection {
  name: Section;
  /** "" for what stands before the first one. */
  heading: string;
  paragraphs: Paragraph[];
}

export const LEAST_WORDS = 5;
export const countWords = (text: string) => text.match(/\p{L}+/gu)?.length ?? 0;
export const countSmallWords = (text: string) => text.match(/(?<!\p{L})\p{Ll}+/gu)?.length ?? 0;
/** Names of people, places and employers have none, but for Chinese and Japanese ones. */
export const hasSmallWord = (text: string) => countSmallWords(text) > 0 || /\p{Lo}/u.test(text);
export const isFinished = (text: string) => /[.!?。]$/.test(text);
/** Not so "since 2014 Nurse". */
const beginsSmall = ({ text, isMarked }: Line) =>
  !isMarked && /^\p{Ll}/u.test(text) && !hasYear(text.slice(0, 15));

/** Twenty pages of them. */
const MOST_LINES = 1000;

/** "Bremen, 14. November 2026", "São Paulo, 14/11/2026": a signature stands below. */
const PLACE_AND_DATE = /^\p{Lu}[^\d,]{1,40}, \D{0,4}\d{1,2}[./ ]\D{0,20}(?:\d{1,2}[./])?\d{4}\.?$/u;
const ENDS = inAnyLanguage(({ ends }) => ends);
const endsResume = (text: string, linesLeft: number) =>
  ENDS.test(text) || (linesLeft < 4 && PLACE_AND_DATE.test(text));

function linesOf(text: string, headings?: readonly string[]): Line[] {
  const printed = text.split("\n", MOST_LINES).map((line) => line.trim());
  return withoutListMarks(printed).map((text, index) => {
    // "March 2017 / - today" is no list.
    const isMarked = text !== printed[index] && !isNoMoreThanDates(text);
    const unusual = headings?.includes(text) ? sectionOfHeading(text) : undefined;
    // It belongs to no section above.
    const end = endsResume(text, printed.length - index) ? "others" : undefined;
    return { text, isMarked, heads: isMarked ? undefined : (sectionNamed(text) ?? unusual ?? end) };
  });
}

/** A page has no room for more. Longer lines are whole paragraphs, as the reader of PDFs gives them. */
const LONGEST_PRINTED = 130;
/** Nobody's page has room for less, but a typed line may end anywhere. */
const LEAST_PRINTED = 55;

type Link = "goes on" | "may go on" | "begins";

/** Tells how a line stands to the one before, which is the last of a paragraph. */
function linksIn(lines: readonly Line[], isPdf: boolean) {
  const lengths = lines.map(({ text }) => text.length).filter((length) => length <= LONGEST_PRINTED);
  const width = lengths.reduce((widest, length) => Math.max(widest, length), 0);
  /** There was no room for the next word. */
  const isFull = ({ text: { length } }: Line, { text }: Line) =>
    length >= LEAST_PRINTED &&
    length <= LONGEST_PRINTED &&
    length + text.split(" ", 1)[0]!.length >= width * 0.85;
  // Some PDFs say which lines are one paragraph. And some people begin all that they type small.
  const areWhole = lines.some((line, index) => {
    const { text = "", isMarked, heads } = lines[index - 1] ?? {};
    const isShort = text !== "" && text.length < LEAST_PRINTED && !isMarked && !heads;
    const isTypedSmall = isShort && beginsSmall(line);
    return isPdf ? line.text.length > LONGEST_PRINTED && !line.isMarked : isTypedSmall;
  });

  return (line: Line, before: Line, { isEntry, isTitle }: Paragraph): Link => {
    if (!before.text || isFinished(before.text) || line.isMarked) return "begins";
    if (beginsSmall(line) && (isEntry || !(areWhole || (isTitle && !isFull(before, line))))) return "goes on";
    // The reader of PDFs has put the entries of lists together.
    const isWhole = areWhole || (isPdf && before.isMarked);
    // In a narrow column, the sentence that ends here may have begun above.
    const endsSentence = isPdf && isFinished(line.text) && !isTitle;
    const mayGoOn = !isWhole && !hasYear(line.text) && (endsSentence || isFull(before, line));
    return mayGoOn ? "may go on" : "begins";
  };
}

/** `headings` are those of a PDF that have no usual name. */
export function sectionsOf(text: string, headings?: readonly string[]): PrintedSection[] {
  const lines = linesOf(text, headings);
  const linkOf = linksIn(lines, headings !== undefined);
  const sections: PrintedSection[] = [{ name: "others", heading: "", paragraphs: [] }];
  for (const [index, line] of lines.entries()) {
    const { text, isMarked, heads } = line;
    const { paragraphs } = sections.at(-1)!;
    const last = paragraphs.at(-1);
    const link = last ? linkOf(line, lines[index - 1]!, last) : "begins";
    if (heads) sections.push({ name: heads, heading: text, paragraphs: [] });
    else if (last && link === "goes on") last.text += ` ${text}`;
    else if (text) {
      const mayGoOn = link === "may go on";
      if (last && mayGoOn) last.mayLackEnd = true;
      const isEntry = isMarked && !isDated(text);
      const isTitle = !isEntry && (countWords(text) < LEAST_WORDS || hasYear(text));
      paragraphs.push({ text, isEntry, isTitle, mayLackStart: mayGoOn, mayLackEnd: false });
    }
  }
  return sections;
}
