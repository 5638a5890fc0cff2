import { formatDateTimeInZone } from "../client/time/zones";
import type { SendEdit } from "../lib/api/kinds";
import { CANCELLED_TEXT, hasCode } from "../lib/backend/errors";
import type { Lost } from "../lib/mergeEdits";
import { asRecord, firstCharacters, firstText, isRecord, singleSpaced } from "../lib/values";
import { SHARE_PERMISSION_ROWS } from "../profiles/sharing/permissionRows";
import { orgMembers } from "./jobs/list/members";
import { askPerson } from "./question";
import { appTimeZone } from "./settings/timeZone";

/** More of somebody's words than this would push the question out of sight. */
const LONGEST_QUOTE = 600;
/** How much is quoted of what stands before a difference. */
const LEAD = 60;

/** "meetingNotes" as a person says it. Whatever is named by an id is "It". */
function nameOf(field: string): string {
  const name = field.slice(field.lastIndexOf(".") + 1).replace(/(Iso|Json)$/, "");
  if (!/^[a-z]+([A-Z][a-z]*)*$/.test(name)) return "It";
  const words = name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

/** What an entry is known by: a prompt's title, a role and its company. */
function nameOfEntry(entry: Lost["entry"]): string {
  const { title, role, company, name, institution, category, question } = asRecord(entry);
  const parts = [firstText(title, role, name, question, category), firstText(company, institution)];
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

/** The part of a text in which it differs from what was there before. */
function quoteOf(words: string, before: string, longest: number): string {
  let same = 0;
  while (same < before.length && words[same] === before[same]) same++;
  const start = words.length > longest && same > LEAD ? words.lastIndexOf(" ", same - LEAD) + 1 : 0;
  const rest = words.slice(start);
  const quote = firstCharacters(rest, longest);
  return `${start > 0 ? "…" : ""}${quote}${quote === rest ? "" : "…"}`;
}

/** Of a share, the teammate and what they may do; undefined for all else. */
function describeShare({ field, theirs }: Lost, people: ReadonlyMap<string, string>): string | undefined {
  const [clientId = "", right] = field.split(".");
  const person = people.get(clientId);
  if (!person) return undefined;
  const labels = SHARE_PERMISSION_ROWS.filter(({ key }) => key === right || asRecord(theirs)[key] === true);
  const rights = labels.map(({ label }) => `“${label}”`).join(", ");
  if (right) return `${person} ${theirs === true ? "now has" : "no longer has"} ${rights}.`;
  return rights ? `${person} now has ${rights}.` : `${person} no longer has access.`;
}

export interface Describing {
  timeZone: string;
  /** The names of those who may be in it, by id. */
  people: ReadonlyMap<string, string>;
}

/** One line for each text that somebody else has changed, with what it says now. */
export function describeLosses(lost: readonly Lost[], { timeZone, people }: Describing): string {
  const longest = Math.ceil(LONGEST_QUOTE / lost.length);
  const lines = lost.map((one) => {
    const { field, theirs, before, entry } = one;
    const share = describeShare(one, people);
    if (share) return share;
    const name = nameOfEntry(entry);
    const isWhole = name && isRecord(theirs ?? before);
    const what = isWhole ? `“${name}”` : `${nameOf(field)}${name && ` of “${name}”`}`;
    const time = field.endsWith("Iso") && formatDateTimeInZone(String(theirs), timeZone);
    const words = time || textOf(theirs);
    if (!words) return `${what} was removed or emptied there.`;
    return `${what} now says: “${quoteOf(words, time ? "" : textOf(before), longest)}”`;
  });
  return [...new Set(lines)].join("\n");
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
      const { lost = [], digest } = error.errorDetails ?? {};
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
      // Older servers don't tell one change from another.
      if (!digest) return send(true);
      seen.push(digest);
    }
  }
};
