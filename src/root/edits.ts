import { formatDateTimeInZone } from "#client/time/zones";
import type { SendEdit } from "#lib/api/kinds";
import { CANCELLED_TEXT, hasCode } from "#lib/backend/errors";
import type { Lost } from "#lib/mergeEdits";
import { NO_SHARE_PERMISSIONS, normalizeSharePermissions } from "#lib/profiles/shares";
import { asRecord, firstCharacters, firstText, isRecord, singleSpaced } from "#lib/values";
import { visibleSharePermissionRows } from "../profiles/sharing/permissionRows";
import { orgMembers } from "./jobs/list/members";
import { askPerson } from "./question";
import { appTimeZone } from "./settings/timeZone";

/** More of somebody's words than this would push the question out of sight. */
const LONGEST_QUOTE = 600;
/** How much is quoted of what stands on both sides of a difference. */
const CONTEXT = 60;

/** "meetingNotes" as a person says it. Whatever is named by an id is "It". */
function nameOf(field: string): string {
  const name = field.slice(field.lastIndexOf(".") + 1).replace(/(Iso|Json)$/, "");
  if (!/^[a-z]+([A-Z][a-z]*)*$/.test(name)) return "It";
  const words = name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

/** What an entry is known by: a prompt's title, a role and its company. Resumes name these otherwise than profiles. */
function nameOfEntry(entry: Lost["entry"]): string {
  const { title, roleTitle, name, role, label, question, category, ...more } = asRecord(entry);
  const { company, companyName, institution, organization } = more;
  const parts = [
    firstText(title, roleTitle, name, role, label, question, category),
    firstText(company, companyName, institution, organization),
  ];
  return parts.filter(Boolean).join(", ");
}

/** The texts in what somebody else has written, whatever they lie in. */
function wordsIn(value: unknown): string[] {
  if (typeof value === "boolean") return [value ? "yes" : "no"];
  if (typeof value === "object" && value !== null) {
    return Object.entries(value).flatMap(([name, part]) => (name === "id" ? [] : wordsIn(part)));
  }
  return [singleSpaced(String(value ?? ""))].filter(Boolean);
}

const textOf = (value: unknown) => wordsIn(value).join(" · ");

/** Of a long text, the part in which it differs from what was there before. */
function quoteOf(words: string, before: string, longest: number): string {
  if (words.length <= longest) return words;
  const shorter = Math.min(words.length, before.length);
  let same = 0;
  while (same < shorter && words[same] === before[same]) same++;
  let sameAtEnd = 0;
  while (sameAtEnd < shorter - same && words.at(-1 - sameAtEnd) === before.at(-1 - sameAtEnd)) sameAtEnd++;

  const start = same > CONTEXT ? words.lastIndexOf(" ", same - CONTEXT) + 1 : 0;
  const end = words.indexOf(" ", words.length - sameAtEnd + CONTEXT);
  const rest = words.slice(start, end < 0 ? undefined : end);
  const quote = firstCharacters(rest, longest);
  return `${start > 0 ? "…" : ""}${quote}${words.endsWith(quote) ? "" : "…"}`;
}

/** Of a share, the teammate and what they may do; undefined for all else. */
function describeShare({ field, theirs }: Lost, people: ReadonlyMap<string, string>): string | undefined {
  const person = people.get(field);
  if (!person) return undefined;
  const permissions = normalizeSharePermissions(theirs) ?? NO_SHARE_PERMISSIONS;
  const rights = visibleSharePermissionRows(permissions).filter(({ key }) => permissions[key]);
  if (rights.length === 0) return `${person} no longer has access.`;
  return `${person} now has ${rights.map(({ label }) => `“${label}”`).join(", ")}.`;
}

export interface Describing {
  timeZone: string;
  /** The names of those who may be in it, by id. */
  people: ReadonlyMap<string, string>;
}

/** What somebody else has made of it. */
function describeLoss(lost: Lost, { timeZone, people }: Describing, longest: number): string {
  const { field, theirs, before, entry } = lost;
  const share = describeShare(lost, people);
  if (share) return share;
  const wordsOf = (value: unknown) =>
    (field.endsWith("Iso") && formatDateTimeInZone(String(value), timeZone)) || textOf(value);
  const [words, wordsBefore] = [wordsOf(theirs), wordsOf(before)];
  const quote = quoteOf(words, wordsBefore, longest);
  const entryName = nameOfEntry(entry);
  if (entryName && isRecord(theirs ?? before)) {
    return quote ? `“${entryName}” now says: “${quote}”` : `“${entryName}” was removed there.`;
  }
  const name = nameOf(field);
  const what = `${name}${entryName && ` of “${entryName}”`}`;
  // "Notes" do, "Address" and "Status" don't.
  const say = /[^su]s$/.test(name) ? "say" : "says";
  if (quote) return `${what} now ${say}: “${quote}”`;
  // What was there may have had no words, such as a picture.
  if (!wordsBefore) return `${what} no longer ${say} anything.`;
  return `${what} no longer ${say}: “${quoteOf(wordsBefore, "", longest)}”`;
}

/** One line for each text that somebody else has changed, with what it says now. */
export function describeLosses(lost: readonly Lost[], describing: Describing): string {
  const longest = Math.ceil(LONGEST_QUOTE / lost.length);
  return [...new Set(lost.map((one) => describeLoss(one, describing, longest)))].join("\n");
}

/**
 * Saves what a person typed. Where the same was changed elsewhere meanwhile, they are shown that, and decide. What is
 * written there while they think about it is asked about again. After a "no" it counts as cancelled, and what was typed
 * stays where it is.
 */
export const sendEdit: SendEdit = async (send) => {
  const seen: string[] = [];
  for (;;) {
    try {
      return await send(seen.length > 0 ? seen : undefined);
    } catch (error) {
      if (!hasCode(error, "CHANGED_MEANWHILE")) throw error;
      const { lost = [], digest = "" } = error.errorDetails ?? {};
      const people = new Map(
        orgMembers.get().map(({ clientId, fullName, username }) => [clientId, fullName || username || ""]),
      );
      const isReplaced = await askPerson({
        title: "Changed elsewhere",
        text: `${describeLosses(lost, { timeZone: appTimeZone.get(), people })}\nReplace that with yours?`,
        confirmLabel: "Replace",
        danger: true,
      });
      if (!isReplaced) throw new Error(CANCELLED_TEXT);
      seen.push(digest);
    }
  }
};
