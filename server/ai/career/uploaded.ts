/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "#lib/languages/language";
import { resumeFromPlainText } from "#lib/resume/content";
import { hasSpan, hasYear, isDated, isNoMoreThanDates } from "#lib/resume/dates";
import { isInCapitals, isLetterSpaced } from "#lib/resume/headings";
import { cleanResumeTextList } from "#lib/resume/text";
import { sentencesOf } from "../matching";
import type { Career, Position } from "./career";
import {
  countSmallWords,
  countWords,
  hasSmallWord,
  isFinished,
  LEAST_WORDS,
  type Paragraph,
  type PrintedSection,
  sectionsOf,
} from "./sections";

/** Names and dates have few small words. */
const isTelling = (text: string) => countWords(text) > 2 && countSmallWords(text) >= countWords(text) / 2;

/** "Date of birth: 3 May 1990", "Tools: Excel", an address: what a letter has no place for. */
const SHORT_FIELD = /^[^:.\d]{2,30} ?:((?: \S+){0,4})$/u;
const ADDRESS = /\S@\S|https?:|www\./i;
const PHONE_NUMBER = /(?:\d[ ().+/-]{0,3}){9}/;
/** "03/2015 - 12/2019" has as many digits. */
export const hasPhoneNumber = (text: string) => PHONE_NUMBER.test(text) && !hasSpan(text);
const isContact = (text: string) => ADDRESS.test(text) || hasPhoneNumber(text);
function isForLetters({ text }: Paragraph): boolean {
  const [field, value = ""] = SHORT_FIELD.exec(text) ?? [];
  return !(field && !isTelling(value)) && !isContact(text);
}
const isWhole = ({ mayLackStart, mayLackEnd }: Paragraph) => !mayLackStart && !mayLackEnd;
const textOf = ({ text }: Paragraph) => text;

/** A form has the same labels for each job: only what was done there counts. */
function withoutLabels(section: readonly Paragraph[]): Paragraph[] {
  const fields = section.map(({ text }) => /^([^:]{2,60}): (.+)/.exec(text));
  const labels = fields.map((field) => field?.[1]);
  return section.flatMap((paragraph, index) => {
    const [, label, text = ""] = fields[index] ?? [];
    if (!label || labels.indexOf(label) === labels.lastIndexOf(label)) return paragraph;
    return isTelling(text) ? { ...paragraph, text } : [];
  });
}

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

const nameOfSection = ({ heading }: PrintedSection) =>
  (isLetterSpaced(heading) ? heading.replaceAll(" ", "") : heading).replace(/:$/, "");

function linesAndAll(section: PrintedSection): string[] {
  const texts = section.paragraphs.map(textOf);
  return [...texts, `${nameOfSection(section)}: ${texts.join(", ")}`];
}

/** Below "Driving licence", neither "B, C1" nor "Class B" says anything by itself. */
const LICENCE_CLASS = /^(?:(\p{L}+) )?\p{Lu}\d?(?!\p{L})/u;
function certificationsIn(section: PrintedSection): string[] {
  const name = nameOfSection(section);
  return section.paragraphs
    .filter(({ mayLackEnd }) => !mayLackEnd)
    .map(({ text }) => {
      const [found, word = ""] = LICENCE_CLASS.exec(text) ?? [];
      const isNamed = word && name.toLowerCase().includes(word.toLowerCase());
      return found && !isNamed ? `${name}: ${text}` : text;
    });
}

/** "Auslan, basic" is one, and less than "Auslan". */
const WITH_LEVEL = /^\p{Lu}[^,]*, \p{Ll}[^,]*$/u;
const skillsIn = (text: string) =>
  WITH_LEVEL.test(text) ? [text] : text.split(/[,;|•]/).map((skill) => skill.trim());

function careerOfSections(sections: readonly PrintedSection[]): Career {
  const inSection = (name: Section) =>
    sections.filter((section) => section.name === name).flatMap(({ paragraphs }) => paragraphs);
  const textsIn = (name: Section) =>
    inSection(name)
      .filter(({ mayLackEnd }) => !mayLackEnd)
      .map(textOf);
  const work = inSection("work");
  const sure = withoutLabels(work).flatMap(surelyWork);
  const told = sure.length > 0 ? sure : likelyWork(work);
  const titles = work.filter(
    (paragraph) => !paragraph.isEntry && !told.includes(paragraph.text) && surelyWork(paragraph).length === 0,
  );
  const sayings = inSection("profile").filter(
    ({ text, isEntry, mayLackEnd }) => !mayLackEnd && (isEntry || isFinished(text)),
  );
  return {
    name: "",
    location: "",
    summary: sayings.map(textOf).flatMap(sentencesOf),
    positions: underNone(told),
    titles: titles.map(textOf),
    skills: textsIn("skills").flatMap(skillsIn).filter(Boolean),
    // Whole, as it was printed: a degree may go on below.
    education: inSection("education").map(textOf),
    certifications: sections
      .filter(({ name }) => name === "certifications")
      .flatMap(certificationsIn)
      .map((name) => ({ name, detail: "" })),
    others: sections
      .filter(({ name, heading, paragraphs }) => name === "others" && heading && paragraphs.length > 0)
      .flatMap(linesAndAll),
  };
}

export const careerOfText = (text: string, headings?: readonly string[]): Career =>
  careerOfSections(sectionsOf(text, headings));

const MOST_TYPED = 15;
/** Not so "Age: 41". */
const saysAnything = (text: string) => /\p{L}/u.test(text.slice(text.indexOf(":") + 1));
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
  const lines = typed.filter(({ text }) => !isContact(text) && saysAnything(text));
  const isAllInCapitals = lines.every(({ text }) => isInCapitals(text));
  // A name and a town may stand above them.
  const first = lines.findIndex(({ text }) => hasYear(text) || hasSmallWord(text));
  const told = isAllInCapitals ? lines : lines.slice(first < 0 ? lines.length : first);
  if (isResume || (!isAllInCapitals && told.some(mayBeHeading))) return career;
  return { ...career, positions: underNone(told.map(textOf).flatMap(sentencesOf)) };
}
