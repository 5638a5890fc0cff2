/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "#lib/languages/language";
import { inAnyLanguage } from "#lib/languages/languages";
import { resumeFromPlainText } from "#lib/resume/content";
import { hasYear, isDated, isNoMoreThanDates } from "#lib/resume/dates";
import { isInCapitals, isLetterSpaced, sectionNamed } from "#lib/resume/headings";
import { cleanResumeTextList } from "#lib/resume/text";
import { hasSentenceEnd } from "#lib/sentences";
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
import { isTimeOff, isUntold } from "./untold";

/** Names and dates have few small words. */
const isTelling = (text: string) => countWords(text) > 2 && countSmallWords(text) >= countWords(text) / 2;

/** "Date of birth: 3 May 1990", "Tools: Excel": what a letter has no place for. */
const SHORT_FIELD = /^[^:.\d]{2,30} ?:((?: \S+){0,4})$/u;
function isForLetters({ text }: Paragraph): boolean {
  const [field, value = ""] = SHORT_FIELD.exec(text) ?? [];
  const [first = ""] = sentencesOf(text);
  return !(field && !isTelling(value)) && !isUntold(first);
}
const isWhole = ({ mayLackStart, mayLackEnd }: Paragraph) => !mayLackStart && !mayLackEnd;
const textOf = ({ text }: Paragraph) => text;
const areDates = ({ text = "" }: Partial<Paragraph> = {}) => hasYear(text) && isNoMoreThanDates(text);

/** Without time off, and what stands below it up to the next job. */
function withoutTimeOff(section: readonly Paragraph[]): Paragraph[] {
  // Or else they stand beside the titles, or below.
  const areDatesAbove = areDates(section[0]);
  let isOff = false;
  return section.filter((paragraph, index) => {
    const { text, isEntry } = paragraph;
    const [before, next] = [section[index - 1], section[index + 1]];
    const hasOwnDates = hasYear(text) && !isFinished(text);
    if (areDates(paragraph)) {
      if (areDatesAbove) isOff = isTimeOff(next?.text ?? "");
    } else if (!isEntry && (hasOwnDates || (areDates(next) && !areDatesAbove))) {
      const isBelowTitle = before?.isTitle === true && !hasYear(before.text);
      isOff = isTimeOff(text) || (isBelowTitle && isTimeOff(before.text));
    }
    return !isOff;
  });
}

const DUTIES = inAnyLanguage(({ duties }) => duties);
/** "packed meals" of "Duties: packed meals", and "" of "Duties" above them. */
function dutiesIn(text: string, isInCells: boolean): string | undefined {
  const { 0: label = "", index } = DUTIES.exec(text) ?? {};
  const behind = text.slice(label.length);
  // Between the cells of a table stands a comma, or nothing.
  const isLabel = (isInCells ? /^,? \p{Lu}|^\s*(?:$|[:–—-])/u : /^\s*(?:$|[:–—-])/).test(behind);
  return index === 0 && isLabel ? behind.replace(/^[\s:,–—-]+/, "") : undefined;
}

/** A form has the same labels for each job: only what was done there counts, as an entry of a list does. */
function withoutLabels(section: readonly Paragraph[]): Paragraph[] {
  const labels = section.map(({ text }) => /^([^:]{2,60}): ./.exec(text)?.[1] ?? text);
  const isRepeated = (label: string) => labels.indexOf(label) !== labels.lastIndexOf(label);
  // "Activities Coordinator" is a title.
  const isInCells = section.filter(({ text }) => DUTIES.exec(text)?.index === 0).length > 1;
  let isBelow = false;
  return section.flatMap((paragraph, index) => {
    const { text } = paragraph;
    const label = labels[index]!;
    const duties = dutiesIn(text, isInCells);
    if (duties !== undefined) {
      isBelow = duties === "";
      const mayLackEnd = paragraph.mayLackEnd && !isRepeated(labels[index + 1] ?? "");
      return duties ? { ...paragraph, text: duties, isEntry: true, mayLackEnd } : [];
    }
    isBelow &&= !hasYear(text) && !isRepeated(label) && !areDates(section[index + 1]);
    if (isBelow) return { ...paragraph, isEntry: true };
    return label !== text && isRepeated(label) ? [] : paragraph;
  });
}

/** The entries of a list, and sentences. */
function surelyWork(paragraph: Paragraph): string[] {
  const { text, isEntry, mayLackStart, mayLackEnd } = paragraph;
  const sentences = sentencesOf(text);
  const words = countWords(text);
  const isWordy = words >= LEAST_WORDS && countSmallWords(text) >= words / 2;
  // "Rossi S.r.l. 2015 - oggi" has full stops, too.
  const isProse = isFinished(text) || (hasSentenceEnd(text) && !isDated(text));
  const isTold = isEntry || (isProse && (isWordy || sentences.length >= 3));
  return isTold
    ? sentences
        .slice(mayLackStart ? 1 : 0, mayLackEnd ? -1 : undefined)
        .filter((sentence) => !isUntold(sentence))
    : [];
}

const LEAST_TELLING = 3;
const MOST_PRINTED = 12;
/** "Cook, Larder", "Cook at Larder" */
const WITH_EMPLOYER = /[,|] ?\p{Lu}| (?:at|bei|chez|presso) \p{Lu}/u;

/** Where a section has neither: lines that tell something, or else jobs with their dates, or all of it as printed. */
function likelyWork(section: readonly Paragraph[], isAll: boolean): string[] {
  const whole = section.filter(isWhole).map(textOf);
  const telling = whole.filter((text) => !hasYear(text) && countWords(text) > 2 && hasSmallWord(text));
  if (telling.length >= LEAST_TELLING) return telling;
  const texts = section.filter(({ mayLackStart }) => !mayLackStart).map(textOf);
  const titles = texts.filter((text) => !isNoMoreThanDates(text));
  const jobs = titles.filter(hasYear);
  const employed = jobs.filter((text) => WITH_EMPLOYER.test(text));
  if (employed.length > 0) return employed;
  const isSpread = jobs.length < section.length && section.some(({ text }) => hasYear(text));
  if (isAll && isSpread && section.length <= MOST_PRINTED) return [section.map(textOf).join("\n")];
  return jobs.length > 0 ? jobs : titles.filter((text) => WITH_EMPLOYER.test(text));
}

/** Which employer a line belongs to, a text doesn't tell for certain, so that all lines stand under none. */
const underNone = (lines: string[]): Position[] =>
  lines.length > 0 ? [{ role: "", company: "", dates: "", isJob: false, lines }] : [];

/** The lines below each title. */
function jobsIn(section: readonly Paragraph[]): Position[] {
  const jobs: string[][] = [[]];
  for (const lines of section.map(surelyWork)) {
    if (lines.length > 0) jobs.at(-1)!.push(...lines);
    else jobs.push([]);
  }
  return jobs.flatMap(underNone);
}

const nameOfSection = ({ heading }: PrintedSection) =>
  (isLetterSpaced(heading) ? heading.replaceAll(" ", "") : heading).replace(/:$/, "");

function linesAndAll(section: PrintedSection): string[] {
  const texts = section.paragraphs.map(textOf);
  return [...texts, `${nameOfSection(section)}: ${texts.join(", ")}`];
}

/** Below "Driving licence", neither "B, C1" nor "Class B" says anything by itself. */
const LICENCE_CLASS = /^(?:[CK](?:la|at)\p{L}*\.? )?\p{Lu}\d?(?!\p{L})/u;
function certificationsIn(section: PrintedSection): string[] {
  const name = nameOfSection(section);
  return section.paragraphs
    .filter(({ mayLackEnd }) => !mayLackEnd)
    .map(({ text }) => (LICENCE_CLASS.test(text) ? `${name}: ${text}` : text));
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
  const printed = inSection("work");
  const jobs = withoutTimeOff(printed);
  const work = withoutLabels(jobs).filter(isForLetters);
  // Dates above tell where each job begins, so that the others are whole without time off.
  const isAll = work.length === (areDates(printed[0]) ? jobs : printed).length;
  const sure = jobsIn(work);
  const positions = sure.length > 0 ? sure : underNone(likelyWork(work, isAll));
  const told = positions.flatMap(({ lines }) => lines);
  const titles = jobs.filter(
    (paragraph) =>
      !paragraph.isEntry &&
      !isUntold(paragraph.text) &&
      !told.includes(paragraph.text) &&
      surelyWork(paragraph).length === 0,
  );
  const sayings = inSection("profile").filter(
    ({ text, isEntry, mayLackEnd }) => !mayLackEnd && (isEntry || isFinished(text)),
  );
  return {
    name: "",
    location: "",
    summary: sayings
      .map(textOf)
      .flatMap(sentencesOf)
      .filter((saying) => !isUntold(saying)),
    positions,
    titles: titles.map(textOf),
    skills: textsIn("skills").flatMap(skillsIn).filter(Boolean),
    // Whole, as it was printed: a degree may go on below.
    education: inSection("education").map(textOf),
    certifications: sections
      .filter(({ name }) => name === "certifications")
      .flatMap(certificationsIn)
      .map((name) => ({ name, detail: "" })),
    untold: underNone(
      printed.filter((paragraph) => !jobs.includes(paragraph) || isUntold(paragraph.text)).map(textOf),
    ),
    others: sections
      .filter(({ name, heading, paragraphs }) => name === "others" && heading && paragraphs.length > 0)
      .flatMap(linesAndAll),
  };
}

/** What is listed below dates, with the title above the first. But for studies, dates alone make a career. */
function careerIn({ name, heading, paragraphs }: PrintedSection): Paragraph[] {
  const dated = paragraphs.filter(({ text }) => isDated(text));
  // An internship has one month. Above all headings, a year may be that of birth.
  const [begins] = heading ? paragraphs.filter(({ text, isEntry }) => !isEntry && hasYear(text)) : dated;
  const first = begins ? paragraphs.indexOf(begins) : paragraphs.length;
  const isListed = paragraphs.slice(first).some(({ isEntry }) => isEntry);
  const isCareer = isListed || (name !== "education" && dated.length > 1);
  return isCareer ? paragraphs.slice(Math.max(0, first - 1)) : [];
}

/** Where no heading names the work, what looks like it counts: a heading may have any name. */
function withWork(sections: PrintedSection[]): PrintedSection[] {
  const isIn = (...names: Section[]) => sections.some(({ name }) => names.includes(name));
  // In another language, a list may be anything.
  if (isIn("work") || !isIn("education", "skills", "certifications")) return sections;
  const unknown = sections.filter(({ heading }) => !sectionNamed(heading));
  const education = sections.filter(({ name }) => name === "education");
  const paragraphs = [...unknown, ...education].map(careerIn).find(({ length }) => length > 0);
  return paragraphs ? [...sections, { name: "work", heading: "", paragraphs }] : sections;
}

export const careerOfText = (text: string, headings?: readonly string[]): Career =>
  careerOfSections(withWork(sectionsOf(text, headings)));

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
  const lines = typed.filter(({ text }) => !isUntold(text) && saysAnything(text));
  const isAllInCapitals = lines.every(({ text }) => isInCapitals(text));
  // A name and a town may stand above them.
  const first = lines.findIndex(({ text }) => hasYear(text) || hasSmallWord(text));
  const told = isAllInCapitals ? lines : lines.slice(first < 0 ? lines.length : first);
  if (isResume || (!isAllInCapitals && told.some(mayBeHeading))) return career;
  return { ...career, positions: underNone(told.map(textOf).flatMap(sentencesOf)) };
}
