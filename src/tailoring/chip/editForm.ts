/** A resume and its letter as plain texts to type in, and back. */
import { ENTRY_FIELDS, type ResumeContent } from "../../lib/records/resume";
import { asList, asRecord, asText } from "../../lib/values";

const CONTACT_FIELDS = ["phone", "email", "linkedin", "github", "portfolio", "address"] as const;
const ROLE_FIELDS = ["roleTitle", "companyName", "location", "workMode", "dateRange"] as const;

/** How the entries of a list are written. */
interface ListFormat {
  /** Entries are set apart by an empty line, and not by a line's end. */
  hasBlocks?: true;
  write(entry: unknown): string;
  read(text: string): unknown;
}

const trimmedParts = (text: string, separator: string | RegExp) =>
  text
    .split(separator)
    .map((part) => part.trim())
    .filter(Boolean);

const lineFormat: ListFormat = { write: (line) => asText(line), read: (line) => line };

function barsFormat(fields: readonly string[]) {
  return {
    write: (entry: unknown) => fields.map((field) => asText(asRecord(entry)[field])).join(" | "),
    read(line: string) {
      const parts = line.split("|");
      return Object.fromEntries(fields.map((field, index) => [field, parts[index]?.trim() ?? ""]));
    },
  };
}

const roleHeading = barsFormat(ROLE_FIELDS);

function parseExperienceText(block: string) {
  const [heading, ...lines] = trimmedParts(block, "\n");
  const bullets = lines.map((line) => line.replace(/^[-*]\s*/, "")).filter(Boolean);
  return { ...roleHeading.read(heading), bullets };
}

function parseSkillsText(line: string) {
  const colon = line.indexOf(":");
  const category = colon < 0 ? "Skills" : line.slice(0, colon).trim();
  return { category, items: trimmedParts(line.slice(colon + 1), ",") };
}

const LIST_FORMATS = {
  summary: lineFormat,
  experience: {
    hasBlocks: true,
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
  coverLetter: lineFormat,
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
    .join(format.hasBlocks ? "\n\n" : "\n");
}

/** Not every value survives the way through its text ("R&D | Platform"), so what was not touched is not read again. */
function readList(content: ResumeContent, field: ListField, text: string): unknown[] {
  const format: ListFormat = LIST_FORMATS[field];
  const before = listOf(content, field);
  if (text === writeList(content, field)) return before;
  return trimmedParts(text, format.hasBlocks ? /\n\s*\n/ : "\n").map(
    (part) => before.find((entry) => format.write(entry).trim() === part) ?? format.read(part),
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
