/** What a model writes for an employer's eyes, as it was meant: small faults of form are put right, and cost no answer. */
import { cleanResumeText } from "../../src/lib/resume/text";
import { asList, isRecord } from "../../src/lib/values";

/** Emphasis, headings and bullets of markdown, which a document would print as they stand. */
export function plainText(value: unknown): string {
  return cleanResumeText(value)
    .replace(/\*\*(?=\S)([^\n]+?)(?<=\S)\*\*/g, "$1")
    .replace(/`([^`\n]+)`/g, "$1")
    .replace(/^(?:#{1,6}|[-*]) +/gm, "")
    .trim();
}

/** A list of texts, also when it came as one text with a line for each. */
export function plainLines(value: unknown): string[] {
  const given = typeof value === "string" ? value.split("\n") : asList(value);
  return given.map(plainText).filter(Boolean);
}

/** Groups of skills, also as a map from category to skills, as one flat list, or with commas between the skills. */
export function plainSkills(value: unknown): { category: string; items: string[] }[] {
  const itemsOf = (items: unknown) =>
    plainLines(typeof items === "string" ? items.split(/[,;\n]/) : items).map((item) =>
      item.replace(/[.,;]$/, ""),
    );
  if (isRecord(value)) {
    return Object.entries(value).map(([category, items]) => ({
      category: plainText(category),
      items: itemsOf(items),
    }));
  }
  const given = asList(value);
  const flat = given.filter((entry) => typeof entry === "string").map(plainText);
  const groups = given.filter(isRecord).map(({ category, name, items, skills }) => ({
    category: plainText(category ?? name),
    items: itemsOf(items ?? skills),
  }));
  // "Databases: PostgreSQL, Redis"
  const lines = flat.map((line) => /^([^:,]{2,60}): *(.+)$/.exec(line));
  const named = lines.flatMap((line) =>
    line ? [{ category: plainText(line[1]), items: itemsOf(line[2]) }] : [],
  );
  const single = flat.filter((_line, index) => !lines[index]);
  return [
    ...groups,
    ...named,
    ...(single.length > 0 ? [{ category: "Skills", items: itemsOf(single) }] : []),
  ];
}

export interface LetterNames {
  name: string;
  companyName: string;
}

/** "[Your Name]" and the like, which models leave for somebody else to fill in. */
function withoutBlanks(text: string, { name, companyName }: LetterNames): string {
  const fillings: [RegExp, string][] = [
    [/\[[^\]\n]*\b(?:hiring manager|recruiter|recipient)\b[^\]\n]*\]/gi, "Hiring Manager"],
    [/\[[^\]\n]*\b(?:company|employer|firma|unternehmen)\b(?! address)[^\]\n]*\]/gi, companyName],
    [/\[[^\]\n]*\bname\b[^\]\n]*\]/gi, name],
  ];
  return fillings
    .reduce((filled, [blank, value]) => (value ? filled.replace(blank, () => value) : filled), text)
    .split("\n")
    .filter((line) => !/^\s*\[[^\]]*\]\s*$/.test(line))
    .join("\n")
    .trim();
}

/** Nothing follows the name, not even a "P.S." that the posting has asked for. */
function untilSignature(paragraphs: string[], { name }: LetterNames): string[] {
  const at = paragraphs.findLastIndex((paragraph) => paragraph.split("\n").includes(name));
  // A name at the top is the letter's head.
  if (at < 1) return paragraphs;
  const lines = paragraphs[at]!.split("\n");
  return [...paragraphs.slice(0, at), lines.slice(0, lines.indexOf(name) + 1).join("\n")];
}

/** The paragraphs of a letter, also when it came as one text. The name stays with the closing above it. */
export function letterParagraphs(value: unknown, names: LetterNames): string[] {
  const given = isRecord(value) ? value.paragraphs : value;
  const written = (typeof given === "string" ? given.split(/\n\s*\n/) : asList(given))
    .map((paragraph) => withoutBlanks(plainText(paragraph), names))
    .filter(Boolean);
  const paragraphs = untilSignature(written, names);
  const [closing = "", last = ""] = paragraphs.slice(-2);
  const isSignature = last === names.name && closing.length < 60 && !/[.!?]$/.test(closing);
  return isSignature ? [...paragraphs.slice(0, -2), `${closing}\n${last}`] : paragraphs;
}
