/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "../../../src/lib/languages/language";
import { resumeFromPlainText } from "../../../src/lib/resume/content";
import { hasYear, isDated, isNoMoreThanDates } from "../../../src/lib/resume/dates";
import { isInCapitals, sectionNamed, sectionOfHeading } from "../../../src/lib/resume/headings";
import { cleanResumeTextList } from "../../../src/lib/resume/text";
import { withoutListMarks } from "../../../src/lib/sentences";
import { sentencesOf } from "../matching";
import type { Career, Position } from "./career";

interface Line {
  /** Without the mark of a list. "" for an empty line. */
  text: string;
  isMarked: boolean;
  /** What it is the heading of. */
  heads?: Section | undefined;
}

interface Paragraph {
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

interface PrintedSection {
  name: Section;
  /** "" for what stands before the first one. */
  heading: string;
  paragraphs: Paragraph[];
}

const LEAST_WORDS = 5;
const countWords = (text: string) => text.match(/\p{L}+/gu)?.length ?? 0;
const countSmallWords = (text: string) => text.match(/(?<!\p{L})\p{Ll}+/gu)?.length ?? 0;
/** Names of people, places and employers have none, but for Chinese and Japanese ones. */
const hasSmallWord = (text: string) => countSmallWords(text) > 0 || /\p{Lo}/u.test(text);
const isFinished = (text: string) => /[.!?。]$/.test(text);
/** Not so "since 2014 Nurse". */
const beginsSmall = ({ text, isMarked }: Line) =>
  !isMarked && /^\p{Ll}/u.test(text) && !hasYear(text.slice(0, 15));

/** Twenty pages of them. */
const MOST_LINES = 1000;

function linesOf(text: string, headings?: readonly string[]): Line[] {
  const printed = text.split("\n", MOST_LINES).map((line) => line.trim());
  return withoutListMarks(printed).map((text, index) => {
    const isMarked = text !== printed[index];
    const unusual = headings?.includes(text) ? sectionOfHeading(text) : undefined;
    return { text, isMarked, heads: isMarked ? undefined : (sectionNamed(text) ?? unusual) };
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
    const { text = "", isMarked = true } = lines[index - 1] ?? {};
    const isTypedSmall = beginsSmall(line) && !isMarked && text !== "" && text.length < LEAST_PRINTED;
    return isPdf ? line.text.length > LONGEST_PRINTED && !line.isMarked : isTypedSmall;
  });

  return (line: Line, before: Line, { isEntry, isTitle }: Paragraph): Link => {
    if (!before.text || isFinished(before.text) || line.isMarked) return "begins";
    if (beginsSmall(line) && (isEntry || !(isTitle || areWhole))) return "goes on";
    // The reader of PDFs has put the entries of lists together.
    const isWhole = areWhole || (isPdf && before.isMarked);
    return !isWhole && !hasYear(line.text) && isFull(before, line) ? "may go on" : "begins";
  };
}

/** `headings` are those of a PDF that have no usual name. */
function sectionsOf(text: string, headings?: readonly string[]): PrintedSection[] {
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

/** "Date of birth: 3 May 1990", "Tools: Excel", an address: what a letter has no place for. */
const LABEL_OR_CONTACT = /^[^:.\d]{2,30} ?:(?: \S+){0,4}$|\S@\S|https?:|www\.|(?:\d[ ().+/-]{0,3}){9}/iu;
const isForLetters = ({ text }: Paragraph) => !LABEL_OR_CONTACT.test(text);
const isWhole = ({ mayLackStart, mayLackEnd }: Paragraph) => !mayLackStart && !mayLackEnd;
const textOf = ({ text }: Paragraph) => text;

/** The entries of a list, and sentences. */
function surelyWork(paragraph: Paragraph): string[] {
  const { text, isEntry, mayLackStart, mayLackEnd } = paragraph;
  const sentences = sentencesOf(text);
  const words = countWords(text);
  const isWordy = words >= LEAST_WORDS && countSmallWords(text) >= words / 2;
  // "Rossi S.r.l. 2015 - oggi" has full stops, too.
  const isProse = isFinished(text) || (/[.!?]\s/.test(text) && !isDated(text));
  const isTold = isEntry || (isProse && (isWordy || sentences.length >= 3));
  return isTold && isForLetters(paragraph)
    ? sentences.slice(mayLackStart ? 1 : 0, mayLackEnd ? -1 : undefined)
    : [];
}

const LEAST_TELLING = 3;
const MOST_PRINTED = 12;

/** Where a section has neither: lines that tell something, or else jobs with their dates, or all of it as printed. */
function likelyWork(section: readonly Paragraph[]): string[] {
  const texts = section.filter(isForLetters).filter(isWhole).map(textOf);
  const telling = texts.filter((text) => !hasYear(text) && countWords(text) > 2 && hasSmallWord(text));
  if (telling.length >= LEAST_TELLING) return telling;
  const jobs = texts.filter((text) => hasYear(text) && !isNoMoreThanDates(text));
  const canBeQuoted = section.length <= MOST_PRINTED && section.every(isForLetters);
  const isSpread = jobs.length < section.length && section.some(({ text }) => hasYear(text));
  return canBeQuoted && isSpread ? [section.map(textOf).join("\n")] : jobs;
}

/** Which employer a line belongs to, a text doesn't tell for certain, so that all lines stand under none. */
const underNone = (lines: string[]): Position[] =>
  lines.length > 0 ? [{ role: "", company: "", dates: "", isJob: false, lines }] : [];

function careerOfSections(sections: readonly PrintedSection[]): Career {
  const inSection = (name: Section) =>
    sections.filter((section) => section.name === name).flatMap(({ paragraphs }) => paragraphs);
  const textsIn = (name: Section) =>
    inSection(name)
      .filter(({ mayLackEnd }) => !mayLackEnd)
      .map(textOf);
  const work = inSection("work");
  const sure = work.flatMap(surelyWork);
  const told = sure.length > 0 ? sure : likelyWork(work);
  const titles = work.filter(
    (paragraph) => !paragraph.isEntry && !told.includes(paragraph.text) && surelyWork(paragraph).length === 0,
  );
  return {
    name: "",
    location: "",
    summary: textsIn("profile").filter(isFinished).flatMap(sentencesOf),
    positions: underNone(told),
    titles: titles.map(textOf),
    skills: textsIn("skills")
      .flatMap((text) => text.split(/[,;|•]/).map((skill) => skill.trim()))
      .filter(Boolean),
    education: textsIn("education"),
    certifications: textsIn("certifications").map((name) => ({ name, detail: "" })),
    others: sections
      .filter(({ name, heading }) => name === "others" && heading)
      .map(({ heading, paragraphs }) => `${heading.replace(/:$/, "")}: ${paragraphs.map(textOf).join(", ")}`),
  };
}

export const careerOfText = (text: string, headings?: readonly string[]): Career =>
  careerOfSections(sectionsOf(text, headings));

const MOST_TYPED = 15;
/** One whose name nobody knows. It has lines below it. */
const mayBeHeading = ({ text, isEntry }: Paragraph, index: number, { length }: readonly Paragraph[]) =>
  index > 0 &&
  index < length - 1 &&
  !isEntry &&
  /^\p{Lu}/u.test(text) &&
  !isFinished(text) &&
  (countWords(text) === 1 || isInCapitals(text));

/** What the window writes where a resume says nothing. */
const NOTHING = resumeFromPlainText("");
const [NO_SUMMARY = ""] = cleanResumeTextList(NOTHING.summary);

/** What stands in the form of an interview: a resume as the window writes it, a pasted one, or a few typed lines. */
export function careerOfTypedText(text: string): Career {
  const [, name = ""] = /^Name: *(.+)/m.exec(text) ?? [];
  const sections = sectionsOf(text.replace(/^(?:Name|Headline): .*/gm, "").replace(NO_SUMMARY, ""));
  const career = { ...careerOfSections(sections), name: name === NOTHING.name ? "" : name };
  const [{ paragraphs: typed } = { paragraphs: [] }] = sections;
  const isResume = career.positions.length > 0 || typed.length > MOST_TYPED;
  if (isResume || typed.some(mayBeHeading)) return career;
  const lines = typed.filter(isForLetters).map(textOf);
  // A name and a town may stand above them.
  const first = lines.findIndex((line) => hasYear(line) || hasSmallWord(line));
  return { ...career, positions: underNone(first < 0 ? [] : lines.slice(first).flatMap(sentencesOf)) };
}
