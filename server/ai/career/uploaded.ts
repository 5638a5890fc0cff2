/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "../../../src/lib/languages/language";
import { hasYear, isDated, isNoMoreThanDates } from "../../../src/lib/resume/dates";
import { isInCapitals, sectionNamed, sectionOfHeading } from "../../../src/lib/resume/headings";
import { withoutListMarks } from "../../../src/lib/sentences";
import { sentencesOf } from "../matching";
import type { Career, Position } from "./career";

interface Paragraph {
  text: string;
  section: Section;
  isHeading: boolean;
  /** An entry of a list, and no job's title. */
  isEntry: boolean;
  /** A job's, an employer's or a section's name, a place or dates. */
  isTitle: boolean;
  /** Its first sentence may have begun in the paragraph before. */
  mayLackStart: boolean;
  /** Its last sentence may go on in the next one. */
  mayLackEnd: boolean;
}

const LEAST_WORDS = 5;
const countWords = (text: string) => text.match(/\p{L}+/gu)?.length ?? 0;
const countSmallWords = (text: string) => text.match(/(?<!\p{L})\p{Ll}+/gu)?.length ?? 0;
const isFinished = (text: string) => /[.!?]$/.test(text);
/** "since 2014 Nurse" */
const beginsWithDate = (text: string) => hasYear(text.slice(0, 15));

/** A page has no room for more. Longer lines are whole paragraphs, as the reader of PDFs gives them. */
const LONGEST_PRINTED = 130;
/** Twenty pages of them. */
const MOST_LINES = 1000;
/** Whoever types a list ends most of its lines before. */
const LEAST_PRINTED = 55;

/** Tells whether a line had no room for the next word, on a page that is as wide as its longest one. */
function fullnessOf(printed: readonly string[]): (line: string, next: string) => boolean {
  const lengths = printed.map(({ length }) => length).filter((length) => length <= LONGEST_PRINTED);
  const width = lengths.reduce((widest, length) => Math.max(widest, length), 0);
  return ({ length }, next) =>
    length >= LEAST_PRINTED &&
    length <= LONGEST_PRINTED &&
    length + next.split(" ", 1)[0]!.length >= width * 0.85;
}

/** A line that begins small goes on with the one before. Any other may do so behind a full line: nobody can tell. */
function paragraphsOf(text: string, headings?: readonly string[]): Paragraph[] {
  const printed = text.split("\n", MOST_LINES).map((line) => line.trim());
  const bare = withoutListMarks(printed);
  const isFull = fullnessOf(printed);
  // Some PDFs say which lines are one paragraph.
  const isJoined =
    headings && printed.some((line, index) => line.length > LONGEST_PRINTED && line === bare[index]);
  const sectionOf = (line: string) =>
    sectionNamed(line) ?? (headings?.includes(line) ? sectionOfHeading(line) : undefined);
  const paragraphs: Paragraph[] = [];
  let section: Section = "others";
  for (const [index, line] of printed.entries()) {
    const text = bare[index]!;
    if (!text) continue;
    const isMarked = text !== line;
    const named = isMarked ? undefined : sectionOf(line);
    section = named ?? section;
    const before = printed[index - 1] ?? "";
    const mayBelong = !isJoined && before !== "" && !isFinished(before) && !isMarked && !named;
    const last = mayBelong ? paragraphs.at(-1) : undefined;

    const isRest = /^\p{Ll}/u.test(text) && !beginsWithDate(text);
    if (last && isRest && (last.isEntry || (!last.isTitle && (headings || before.length >= LEAST_PRINTED)))) {
      last.text += ` ${text}`;
      continue;
    }
    // Who knows the headings has read the PDF, and has put the entries of its lists together.
    const isWhole = headings && bare[index - 1] !== before;
    const mayGoOn = last !== undefined && !isWhole && !hasYear(text) && isFull(before, text);
    if (mayGoOn) last.mayLackEnd = true;
    const isEntry = isMarked && !isDated(text);
    const isTitle = !isEntry && (countWords(text) < LEAST_WORDS || hasYear(text));
    const kind = { section, isHeading: named !== undefined, isEntry, isTitle };
    paragraphs.push({ text, ...kind, mayLackStart: mayGoOn, mayLackEnd: false });
  }
  return paragraphs;
}

/** "Date of birth: 3 May 1990", "Tools: Excel", an address: what a letter has no place for. */
const LABEL_OR_CONTACT = /^[^:.]{2,30} ?:(?: \S+){0,4}$|\S@\S|https?:|www\.|(?:\d[ ().+/-]{0,3}){9}/iu;

/** Names of jobs, employers and places have more capitals. */
function isWordy(text: string): boolean {
  const words = countWords(text);
  return words >= LEAST_WORDS && countSmallWords(text) >= words / 2;
}

/** The entries of a list, and sentences. */
function surelyWork({ text, isEntry, mayLackStart, mayLackEnd }: Paragraph): string[] {
  const sentences = sentencesOf(text);
  // "Rossi S.r.l. 2015 - oggi" has full stops, too.
  const isProse = isFinished(text) || (/[.!?]\s/.test(text) && !isDated(text));
  const isTold =
    (isEntry || (isProse && (isWordy(text) || sentences.length >= 3))) && !LABEL_OR_CONTACT.test(text);
  return isTold ? sentences.slice(mayLackStart ? 1 : 0, mayLackEnd ? -1 : undefined) : [];
}

const wholeTextsOf = (paragraphs: readonly Paragraph[]) =>
  paragraphs
    .filter(({ mayLackStart, mayLackEnd }) => !mayLackStart && !mayLackEnd)
    .map(({ text }) => text)
    .filter((text) => !LABEL_OR_CONTACT.test(text));

/** Names of people, places and employers have none, but for Chinese and Japanese ones. */
const hasSmallWord = (text: string) => /(?<!\p{L})\p{Ll}|\p{Lo}/u.test(text);

const LEAST_TELLING = 3;
const MOST_PRINTED = 12;
/** Where a section has neither: lines that tell something, or else the whole of it as printed, or the jobs with their dates. */
function likelyWork(section: readonly Paragraph[]): string[] {
  const texts = wholeTextsOf(section);
  const telling = texts.filter((text) => !hasYear(text) && countWords(text) > 2 && hasSmallWord(text));
  if (telling.length >= LEAST_TELLING) return telling;
  const isWhole = texts.length === section.length && texts.length <= MOST_PRINTED;
  if (isWhole && texts.some(hasYear)) return [texts.join("\n")];
  return texts.filter((text) => hasYear(text) && !isNoMoreThanDates(text));
}

/** Which employer a line belongs to, a text doesn't tell for certain, so that all lines stand under none. */
const underNone = (lines: string[]): Position[] =>
  lines.length > 0 ? [{ role: "", company: "", dates: "", isJob: false, lines }] : [];

/** "Languages: English, Spanish". What stands before the first heading is the person's name and address. */
function otherSections(paragraphs: readonly Paragraph[]): string[] {
  const sections: { heading: string; texts: string[] }[] = [];
  for (const { text, section, isHeading } of paragraphs) {
    if (isHeading) sections.push({ heading: section === "others" ? text.replace(/:$/, "") : "", texts: [] });
    else sections.at(-1)?.texts.push(text);
  }
  return sections.flatMap(({ heading, texts }) => (heading ? `${heading}: ${texts.join(", ")}` : []));
}

/** `headings` are those without a usual name. Who knows them has read the PDF. */
export function careerOfText(resumeText: string, headings?: readonly string[]): Career {
  const paragraphs = paragraphsOf(resumeText, headings);
  const inSection = (name: Section) =>
    paragraphs.filter(({ section, isHeading }) => section === name && !isHeading);
  const textsOf = (name: Section) =>
    inSection(name)
      .filter(({ mayLackEnd }) => !mayLackEnd)
      .map(({ text }) => text);
  const work = inSection("work");
  const sure = work.flatMap(surelyWork);
  const titles = work.filter((paragraph) => !paragraph.isEntry && surelyWork(paragraph).length === 0);
  return {
    name: /^Name: *(.+)/m.exec(resumeText)?.[1] ?? "",
    location: "",
    summary: textsOf("profile")
      .filter((text) => text.endsWith("."))
      .flatMap(sentencesOf),
    positions: underNone(sure.length > 0 ? sure : likelyWork(work)),
    titles: titles.map(({ text }) => text),
    others: otherSections(paragraphs),
    skills: textsOf("skills")
      .flatMap((text) => text.split(/[,;|•]/).map((skill) => skill.trim()))
      .filter(Boolean),
    education: textsOf("education"),
    certifications: textsOf("certifications").map((name) => ({ name, detail: "" })),
  };
}

const MOST_TYPED = 15;
/** A heading whose name nobody knows. */
const mayBeHeading = ({ text, isEntry }: Paragraph) =>
  !isEntry && !isFinished(text) && (countWords(text) === 1 || isInCapitals(text));

/** A few lines that somebody typed about their work have no heading above them. */
export function careerOfTypedText(text: string): Career {
  const career = careerOfText(text);
  if (career.positions.length > 0) return career;
  const paragraphs = paragraphsOf(text);
  const end = paragraphs.findIndex(({ isHeading }) => isHeading);
  const typed = paragraphs.slice(0, end < 0 ? undefined : end);
  if (typed.length > MOST_TYPED || typed.slice(1).some(mayBeHeading)) return career;
  const lines = wholeTextsOf(typed).filter((line) => hasYear(line) || hasSmallWord(line));
  return { ...career, positions: underNone(lines.flatMap(sentencesOf)) };
}
