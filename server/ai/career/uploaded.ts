/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "../../../src/lib/languages/language";
import { resumeFromPlainText } from "../../../src/lib/resume/content";
import { hasYear, isDated, isNoMoreThanDates } from "../../../src/lib/resume/dates";
import { isInCapitals, sectionNamed, sectionOfHeading } from "../../../src/lib/resume/headings";
import { cleanResumeTextList } from "../../../src/lib/resume/text";
import { withoutListMarks } from "../../../src/lib/sentences";
import { sentencesOf } from "../matching";
import type { Career, Position } from "./career";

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

const countWords = (text: string) => text.match(/\p{L}+/gu)?.length ?? 0;
const countSmallWords = (text: string) => text.match(/(?<!\p{L})\p{Ll}+/gu)?.length ?? 0;
/** Names of people, places and employers have none, but for Chinese and Japanese ones. */
const hasSmallWord = (text: string) => countSmallWords(text) > 0 || /\p{Lo}/u.test(text);
const isFinished = (text: string) => /[.!?。]$/.test(text);
/** "since 2014 Nurse" */
const beginsWithDate = (text: string) => hasYear(text.slice(0, 15));

/** Twenty pages of them. */
const MOST_LINES = 1000;
/** A page has no room for more. Longer lines are whole paragraphs, as the reader of PDFs gives them. */
const LONGEST_PRINTED = 130;
/** Whoever types a list ends most of its lines before. */
const LEAST_PRINTED = 55;
const LEAST_WORDS = 5;

/** Tells whether a line had no room for the next word, on a page that is as wide as its longest one. */
function fullnessOf(printed: readonly string[]): (line: string, next: string) => boolean {
  const lengths = printed.map(({ length }) => length).filter((length) => length <= LONGEST_PRINTED);
  const width = lengths.reduce((widest, length) => Math.max(widest, length), 0);
  return ({ length }, next) =>
    length >= LEAST_PRINTED &&
    length <= LONGEST_PRINTED &&
    length + next.split(" ", 1)[0]!.length >= width * 0.85;
}

/**
 * A line that begins small goes on with the one before. Any other may do so behind a full line: nobody can tell.
 * `headings` are those without a usual name. Who knows them has read the PDF, and has put the entries of its lists together.
 */
function sectionsOf(text: string, headings?: readonly string[]): PrintedSection[] {
  const printed = text.split("\n", MOST_LINES).map((line) => line.trim());
  const bare = withoutListMarks(printed);
  const isMarked = (index: number) => bare[index] !== printed[index];
  const isFull = fullnessOf(printed);
  // Some PDFs also say which lines are one paragraph.
  const isJoined = headings && printed.some((line, at) => line.length > LONGEST_PRINTED && !isMarked(at));
  const sectionOf = (line: string) =>
    sectionNamed(line) ?? (headings?.includes(line) ? sectionOfHeading(line) : undefined);

  const sections: PrintedSection[] = [{ name: "others", heading: "", paragraphs: [] }];
  for (const [index, text] of bare.entries()) {
    if (!text) continue;
    const name = isMarked(index) ? undefined : sectionOf(text);
    if (name) {
      sections.push({ name, heading: text, paragraphs: [] });
      continue;
    }
    const { paragraphs } = sections.at(-1)!;
    const before = printed[index - 1] ?? "";
    const isBegun = before !== "" && !isFinished(before) && !isMarked(index) && !isJoined;
    const last = isBegun ? paragraphs.at(-1) : undefined;

    const isRest = /^\p{Ll}/u.test(text) && !beginsWithDate(text);
    const isCut = last?.isEntry || (!last?.isTitle && (headings || before.length >= LEAST_PRINTED));
    if (last && isRest && isCut) {
      last.text += ` ${text}`;
      continue;
    }
    const isWholeEntry = headings && isMarked(index - 1);
    const mayGoOn = last !== undefined && !isWholeEntry && !hasYear(text) && isFull(before, text);
    if (mayGoOn) last.mayLackEnd = true;
    const isEntry = isMarked(index) && !isDated(text);
    const isTitle = !isEntry && (countWords(text) < LEAST_WORDS || hasYear(text));
    paragraphs.push({ text, isEntry, isTitle, mayLackStart: mayGoOn, mayLackEnd: false });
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

/** `headings` are those of a PDF that have no usual name. */
export const careerOfText = (text: string, headings?: readonly string[]): Career =>
  careerOfSections(sectionsOf(text, headings));

const MOST_TYPED = 15;
/** A heading whose name nobody knows. */
const mayBeHeading = ({ text, isEntry }: Paragraph) =>
  !isEntry && !isFinished(text) && (countWords(text) === 1 || isInCapitals(text));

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
  if (isResume || typed.slice(1).some(mayBeHeading)) return career;
  // They stand under no heading. Without a small word, one is a name or an address.
  const lines = typed
    .filter((line) => isForLetters(line) && isWhole(line) && (hasYear(line.text) || hasSmallWord(line.text)))
    .map(textOf);
  return { ...career, positions: underNone(lines.flatMap(sentencesOf)) };
}
