/** Reads a resume of which only the text is known. It takes what surely tells of work, and leaves out all that might not. */
import type { Section } from "../../../src/lib/languages/language";
import { hasYear, isDated } from "../../../src/lib/resume/dates";
import { sectionNamed, sectionOfHeading } from "../../../src/lib/resume/headings";
import { withoutListMarks } from "../../../src/lib/sentences";
import { sentencesOf } from "../matching";
import type { Career } from "./career";

interface Line {
  text: string;
  section?: Section | undefined;
  /** An entry of a list, and no job's title. */
  isMarked: boolean;
  /** The next line may go on with its last sentence, or begin something else. */
  isOpen: boolean;
  /** It may go on with the last sentence of the line before. */
  mayGoOn: boolean;
}

/** A page has no room for more. Longer ones are whole paragraphs, as the reader of PDFs gives them. */
const LONGEST_PRINTED = 130;
const LEAST_WORDS = 5;
/** Each line that goes on has its paragraph read anew. */
const LONGEST_PARAGRAPH = 2000;
const countWords = (text: string) => text.match(/\p{L}+/gu)?.length ?? 0;
const isFinished = (text: string) => /[.!?]$/.test(text);
const isTitle = ({ text, isMarked }: Line) => !isMarked && (countWords(text) < LEAST_WORDS || hasYear(text));
/** "since 2014 Nurse" */
const beginsWithDate = (text: string) => hasYear(text.slice(0, 15));

/** What a page had no room for on one line is put together where the next begins small. */
function wholeLines(text: string, headings?: readonly string[]): Line[] {
  const sectionOf = (line: string) =>
    sectionNamed(line) ?? (headings?.includes(line) ? sectionOfHeading(line) : undefined);
  const printed = text.split("\n").map((line) => line.trim());
  const bare = withoutListMarks(printed);
  const width = printed.reduce(
    (widest, { length }) => (length <= LONGEST_PRINTED ? Math.max(widest, length) : widest),
    0,
  );
  const isFull = (line: string, next: string) =>
    line.length <= LONGEST_PRINTED && line.length + next.split(" ", 1)[0]!.length >= width * 0.85;
  const lines: Line[] = [];
  for (const [index, line] of printed.entries()) {
    const text = bare[index]!;
    if (!text) continue;
    const isEntry = text !== line;
    const next = printed[index + 1] ?? "";
    const isNextPlain = next !== "" && next === bare[index + 1] && !sectionOf(next) && !hasYear(next);
    const mayBeCut = !isEntry || !headings;
    const isOpen = mayBeCut && isNextPlain && isFull(line, next) && !isFinished(line);
    const last = printed[index - 1] ? lines.at(-1) : undefined;
    const isRest = !isEntry && /^\p{Ll}/u.test(text) && !beginsWithDate(text);
    if (last && last.text.length < LONGEST_PARAGRAPH && isRest && !isTitle(last) && !isFinished(last.text)) {
      last.text += ` ${text}`;
      last.isOpen = isOpen;
    } else {
      const section = isEntry ? undefined : sectionOf(line);
      const mayGoOn = !isEntry && (last?.isOpen ?? false);
      lines.push({ text, section, isMarked: isEntry && !isDated(text), isOpen, mayGoOn });
    }
  }
  return lines;
}

/** "Date of birth: 3 May 1990", "Tools: Excel", an address: what a letter has no place for. */
const LABEL_OR_CONTACT = /^[^:.]{2,30} ?:(?: \S+){0,4}$|\S@\S|https?:|www\.|(?:\d[ ().+/-]{0,3}){9}/iu;

/** The entries of a list, and sentences: neither a title nor a place is either. */
function workIn({ text, isMarked, isOpen, mayGoOn }: Line): string[] {
  if (LABEL_OR_CONTACT.test(text)) return [];
  const sentences = sentencesOf(text);
  const small = text.match(/(?<!\p{L})\p{Ll}+/gu)?.length ?? 0;
  const words = countWords(text);
  const isProse = words >= LEAST_WORDS && small >= words / 2 && /[.!?](?:\s|$)/.test(text);
  if (!isMarked && !isProse && sentences.length < 3) return [];
  return sentences.slice(mayGoOn ? 1 : 0, isOpen ? -1 : undefined);
}

/**
 * Which employer a line belongs to, a text doesn't tell for certain, so that all lines stand under none. `headings` are
 * those without a usual name. Who knows them has read the PDF, and has put the entries of its lists together.
 */
export function careerOfText(resumeText: string, headings?: readonly string[]): Career {
  const printed = wholeLines(resumeText, headings);
  // Whoever types a few lines about their work gives them no heading.
  const isTyped = !headings && printed.slice(1).every((line) => !line.section && !isTitle(line));
  let section: Section = isTyped ? "work" : "others";
  const lines = printed.map((line) => {
    section = line.section ?? section;
    return { ...line, under: section };
  });
  const inSection = (name: Section) => lines.filter((line) => line.under === name && !line.section);
  const textsOf = (name: Section) =>
    inSection(name)
      .filter(({ isOpen }) => !isOpen)
      .map(({ text }) => text);
  const work = inSection("work").flatMap(workIn);
  const titles = inSection("work").filter((line) => !line.isMarked && workIn(line).length === 0);
  return {
    name: /^Name: *(.+)/m.exec(resumeText)?.[1] ?? "",
    location: "",
    summary: textsOf("profile")
      .filter((text) => text.endsWith("."))
      .flatMap(sentencesOf),
    positions: work.length > 0 ? [{ role: "", company: "", dates: "", isJob: false, lines: work }] : [],
    titles: titles.map(({ text }) => text),
    skills: textsOf("skills")
      .flatMap((text) => text.split(/[,;|•]/).map((skill) => skill.trim()))
      .filter(Boolean),
    education: textsOf("education"),
    certifications: textsOf("certifications").map((name) => ({ name, detail: "" })),
  };
}
