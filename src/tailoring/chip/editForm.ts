/** A resume and its letter as plain texts to type in, and back. */
import { ENTRY_FIELDS, type ResumeContent } from "#lib/records/resume";
import { withoutListMarks } from "#lib/sentences";
import { asList, asRecord, asText } from "#lib/values";

const CONTACT_FIELDS = ["phone", "email", "linkedin", "github", "portfolio", "address"] as const;
const ROLE_FIELDS = ["roleTitle", "companyName", "location", "workMode", "dateRange"] as const;

/** How the entries of a list are written. */
interface ListFormat {
  /** What sets entries apart, where a line's end does not. */
  gap?: RegExp;
  write(entry: unknown): string;
  /** `known` are the texts of the resume as it was. */
  read(text: string, known: readonly string[]): unknown;
}

const trimmedParts = (text: string, separator: string | RegExp) =>
  text
    .split(separator)
    .map((part) => part.trim())
    .filter(Boolean);

const textsIn = (value: unknown): string[] =>
  typeof value === "object" && value !== null ? Object.values(value).flatMap(textsIn) : [asText(value)];

/** Letters that no text uses stand in for the known ones while a line is cut. */
const FIRST_STAND_IN = 0xe000;

/** Cuts a line, but none of the known texts in it: a role may be called "R&D | Platform Lead". */
function cut(line: string, separator: string | RegExp, known: readonly string[]): string[] {
  const whole = known.filter((text) => trimmedParts(text, separator).length > 1);
  const marked = whole.reduce(
    (rest, text, index) => rest.replaceAll(text, String.fromCharCode(FIRST_STAND_IN + index)),
    line,
  );
  const restored = (part: string) =>
    part.replace(/[\ue000-\uf8ff]/g, (mark) => whole[mark.charCodeAt(0) - FIRST_STAND_IN] ?? mark);
  return marked.split(separator).map((part) => restored(part).trim());
}

const EMPTY_LINE = /\n\s*\n/;
/** An empty line between two bullets begins no role. */
const BEFORE_ROLE = /\n\s*\n(?!\s*[-*•](?!\d))/;

const lineFormat: ListFormat = { write: (line) => asText(line), read: (line) => line };

function barsFormat(fields: readonly string[]) {
  return {
    write: (entry: unknown) => fields.map((field) => asText(asRecord(entry)[field])).join(" | "),
    read(line: string, known: readonly string[]) {
      const parts = cut(line, "|", known);
      return Object.fromEntries(fields.map((field, index) => [field, parts[index] ?? ""]));
    },
  };
}

const roleHeading = barsFormat(ROLE_FIELDS);

function parseExperienceText(block: string, known: readonly string[]) {
  const [heading, ...lines] = trimmedParts(block, "\n");
  const bullets = withoutListMarks(lines).filter(Boolean);
  return { ...roleHeading.read(heading!, known), bullets };
}

/** "AWS (EC2, S3)" is one skill. */
const BETWEEN_SKILLS = /,(?![^()]*\))/;

function parseSkillsText(line: string, known: readonly string[]) {
  const [first, ...rest] = cut(line, ":", known);
  const [category, items] = rest.length > 0 ? [first, rest.join(": ")] : ["Skills", first];
  return { category, items: cut(items!, BETWEEN_SKILLS, known).filter(Boolean) };
}

const LIST_FORMATS = {
  summary: lineFormat,
  experience: {
    gap: BEFORE_ROLE,
    write: (role) =>
      [roleHeading.write(role), ...asList(asRecord(role).bullets).map((text) => `- ${asText(text)}`)].join(
        "\n",
      ),
    read: parseExperienceText,
  },
  skills: {
    write: (group) =>
      `${asText(asRecord(group).category)}: ${asList(asRecord(group).items)
        .map((item) => asText(item))
        .join(", ")}`,
    read: parseSkillsText,
  },
  education: barsFormat(ENTRY_FIELDS.education),
  certifications: barsFormat(ENTRY_FIELDS.certifications),
  // "Sincerely," and the name are two lines of one paragraph.
  coverLetter: { ...lineFormat, gap: EMPTY_LINE },
} satisfies Record<string, ListFormat>;

type ListField = keyof typeof LIST_FORMATS;
const LIST_FIELDS = Object.keys(LIST_FORMATS) as ListField[];

export type ChipEditForm = Record<"name" | "headline" | (typeof CONTACT_FIELDS)[number] | ListField, string>;

function listOf(content: ResumeContent, field: ListField): unknown[] {
  return asList(field === "coverLetter" ? content.coverLetter?.paragraphs : content[field]);
}

function writeList(content: ResumeContent, field: ListField): string {
  const format: ListFormat = LIST_FORMATS[field];
  return listOf(content, field)
    .map((entry) => format.write(entry))
    .join(format.gap ? "\n\n" : "\n");
}

/** Not every value survives the way through its text, so what was not touched is not read again. */
function readList(content: ResumeContent, field: ListField, text: string): unknown[] {
  const format: ListFormat = LIST_FORMATS[field];
  const before = listOf(content, field);
  if (text === writeList(content, field)) return before;
  const known = textsIn(before);
  return trimmedParts(text, format.gap ?? "\n").map(
    (part) => before.find((entry) => format.write(entry).trim() === part) ?? format.read(part, known),
  );
}

export function resumeToEditForm(content: ResumeContent): ChipEditForm {
  return Object.fromEntries([
    ["name", asText(content.name)],
    ["headline", asText(content.headline)],
    ...CONTACT_FIELDS.map((field) => [field, asText(content.contact?.[field])]),
    ...LIST_FIELDS.map((field) => [field, writeList(content, field)]),
  ]);
}

/** What the form has no field for, such as links and the rarer sections, stays as it is. */
export function editFormToResume(content: ResumeContent, form: ChipEditForm): ResumeContent {
  const lists = Object.fromEntries(
    LIST_FIELDS.map((field) => [field, readList(content, field, form[field])]),
  );
  const contact = Object.fromEntries(CONTACT_FIELDS.map((field) => [field, form[field].trim()]));
  return {
    ...content,
    ...lists,
    name: form.name.trim(),
    headline: form.headline.trim(),
    contact: { ...content.contact, ...contact },
    coverLetter: { paragraphs: lists.coverLetter as string[] },
  };
}
