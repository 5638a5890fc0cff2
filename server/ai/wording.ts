/** What a model writes for an employer's eyes, as it was meant: small faults of form are put right, and cost no answer. */
import { plainJobTitle } from "#lib/jobs/posting/jobTitle";
import type { Language } from "#lib/languages/language";
import { allLanguages, LANGUAGES } from "#lib/languages/languages";
import { cleanResumeText } from "#lib/resume/text";
import { asList, isRecord } from "#lib/values";
import { languageOf } from "./language";

/** Emphasis, headings and bullets of markdown, which a document would print as they stand. */
export function plainText(value: unknown): string {
  return cleanResumeText(value)
    .replace(/\*\*(?=\S)([^\n]+?)(?<=\S)\*\*/g, "$1")
    .replace(/(?<![\p{L}\d*])\*(?=\S)([^*\n]+?)(?<=\S)\*(?![\p{L}\d*])/gu, "$1")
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
  jobTitle: string;
  companyName: string;
}

const blank = (words: string) => new RegExp(String.raw`\[[^\]\n]*(?<!\p{L})(?:${words})[^\]\n]*\]`, "giu");
/** "[Current Company]" is not the one that is written to. */
const ELSEWHERE = /current|previous|former|address|adresse/i;
const HIRING_MANAGER = blank("hiring manager|recruiter|recipient");
const inAll = (asked: keyof Language["blanks"]) => allLanguages.map(({ blanks }) => blanks[asked]).join("|");
const COMPANY = blank(inAll("company"));
const JOB_TITLE = blank(inAll("jobTitle"));
/** "[Your Name]". "[Name]" can be anybody's, and "[Platform Name]" is nobody's. */
const OWN_NAME = blank(
  String.raw`(?:${inAll("own")})(?!\p{L})[^\]\n]* (?:${inAll("name")})(?!\p{L}| (?:of|des?|der|del\p{L}*) )`,
);
const GREETS = String.raw`^(?:${allLanguages.map(({ greets }) => greets).join("|")})(?!\p{L})`;
/** "Dear Ms. [Last Name], I …", or a whole line: "Madame, Monsieur [Nom],". */
const NAMELESS_GREETING = new RegExp(
  String.raw`${GREETS}(?:.{0,80}\[[^\]\n]*\].{0,80}[,:!]$|[^[,\n]{0,30}(?:, )?\[[^\]\n]*\](?:[^,:!\n]{0,30}[,:!]|$))`,
  "imu",
);
/** "Kia ora [Name],": whatever the language, it isn't the writer who is greeted. "À l'attention de [Nom]," wants the name. */
const OTHER_GREETING = /^([^[,:.!?\n]{2,30})(?<!(?:^| )\p{L}{2}) \[[^\]\n]*\](?=[,:!]$)/mu;

/** "{Your Name}" and "<Company>" are blanks too, and "List<String>" is none. */
const OTHER_BLANKS = /(?<![\p{L}\d])(?:\{+|<)(\p{Lu}[^{}<>@\n]{2,40})(?:\}+|>)/gu;
/** A line of blanks alone, such as "[City], [Date]". */
const EMPTY_LINE = /^(?:[ ,]*\[[^\]\n]*\])+[ ,]*$/;
const LAST_BLANK = / ?\[[^\]\n]*\]$/;

/** "[Your Name]" and the like, which models leave for somebody else to fill in. What nobody knows stays, and is seen. */
async function withoutBlanks(
  paragraphs: string[],
  { name, jobTitle, companyName }: LetterNames,
): Promise<string[]> {
  const letter = paragraphs.join("\n");
  const spoken = NAMELESS_GREETING.test(letter) ? await languageOf(letter) : undefined;
  const language = spoken ?? (/^Dear /m.test(letter) ? "en" : undefined);
  const fill = (text: string, asked: RegExp, value: string) =>
    text.replace(asked, (open) => (value && !ELSEWHERE.test(open) ? value : open));
  return paragraphs
    .map((paragraph) => {
      const addressed = fill(paragraph, COMPANY, companyName).replace(NAMELESS_GREETING, (greeting) =>
        language ? LANGUAGES[language].greeting("") : greeting.replace(/ *\[.*\]/, ""),
      );
      const titled = fill(addressed, JOB_TITLE, plainJobTitle(jobTitle, companyName));
      const greeted = fill(titled, HIRING_MANAGER, "Hiring Manager").replace(OTHER_GREETING, "$1");
      return fill(greeted, OWN_NAME, name)
        .split("\n")
        .filter((line) => !EMPTY_LINE.test(line))
        .join("\n")
        .trim();
    })
    .filter(Boolean);
}

/** "Dr. Ana Ruiz", "Ana Ruiz, RN" */
const isSignature = (line: string, name: string) =>
  name !== "" && line.length < name.length + 30 && (line.startsWith(name) || line.endsWith(name));

const GREETING = new RegExp(`${GREETS}|[,:!]$`, "imu");

/**
 * Nothing follows the name, not even a "P.S." that the posting has asked for. Above the greeting it is the letter's head,
 * where an address may have commas, too.
 */
function untilSignature(paragraphs: string[], name: string): string[] {
  const signs = (line: string) => isSignature(line, name);
  const at = paragraphs.findLastIndex((paragraph) => paragraph.split("\n").some(signs));
  const isGreeted = (part: string[]) => part.some((paragraph) => GREETING.test(paragraph));
  if (!isGreeted(paragraphs.slice(0, at)) || isGreeted(paragraphs.slice(at + 1))) return paragraphs;
  const lines = paragraphs[at]!.split("\n");
  return [...paragraphs.slice(0, at), lines.slice(0, lines.findIndex(signs) + 1).join("\n")];
}

/** The paragraphs of a letter, also when it came as one text. The name stays with the closing above it. */
export async function letterParagraphs(value: unknown, names: LetterNames): Promise<string[]> {
  const { name } = names;
  const given = isRecord(value) ? value.paragraphs : value;
  const written = (typeof given === "string" ? given.split(/\n\s*\n/) : asList(given)).map((paragraph) =>
    plainText(paragraph).replace(OTHER_BLANKS, "[$1]"),
  );
  const paragraphs = untilSignature(await withoutBlanks(written, names), name);
  const last = paragraphs.at(-1) ?? "";
  // A letter ends with its writer's name, whatever the blank there asks for: "[Name]", "[Signature]", "[Vorname Nachname]".
  if (LAST_BLANK.test(written.at(-1) ?? "") && !last.includes(name)) {
    return withSignature([...paragraphs.slice(0, -1), last.replace(LAST_BLANK, "")], name);
  }
  const isApart = !last.includes("\n") && isSignature(last, name);
  return isApart ? withSignature(paragraphs.slice(0, -1), last) : paragraphs;
}

function withSignature(paragraphs: string[], signature: string): string[] {
  const closing = paragraphs.at(-1) ?? "";
  const isClosing = closing.length < 60 && !/[.!?]$/.test(closing);
  return isClosing
    ? [...paragraphs.slice(0, -1), `${closing}\n${signature}`.trim()]
    : [...paragraphs, signature];
}
