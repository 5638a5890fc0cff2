import { formatDateTimeInZone } from "../client/time/zones";
import { CANCELLED_TEXT, hasCode } from "../lib/backend/errors";
import type { Lost } from "../lib/mergeEdits";
import { firstCharacters, singleSpaced } from "../lib/values";
import { askPerson } from "./question";
import { appTimeZone } from "./settings/timeZone";

/** More of somebody's words than this would push the question out of sight. */
const LONGEST_QUOTE = 600;

/** "meetingNotes" as a person says it. Whatever is named by an id is "It". */
function nameOf(field: string): string {
  const name = field.slice(field.lastIndexOf(".") + 1).replace(/(Iso|Json)$/, "");
  if (!/^[a-z]+([A-Z][a-z]*)*$/.test(name)) return "It";
  const words = name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

/** The texts in what somebody else has written, whatever they lie in. */
function wordsIn(value: unknown): string[] {
  if (typeof value === "boolean") return [value ? "yes" : "no"];
  if (typeof value === "object" && value !== null) {
    return Object.entries(value).flatMap(([name, part]) => (name === "id" ? [] : wordsIn(part)));
  }
  return [singleSpaced(String(value ?? ""))].filter(Boolean);
}

/** One line for each text that somebody else has changed, with what it says now. */
export function describeLosses(lost: readonly Lost[], timeZone: string): string {
  const lines = lost.map(({ field, theirs }) => {
    const time = field.endsWith("Iso") && formatDateTimeInZone(String(theirs), timeZone);
    const words = time || wordsIn(theirs).join(" · ");
    if (!words) return `${nameOf(field)} was removed or emptied there.`;
    const quote = firstCharacters(words, Math.ceil(LONGEST_QUOTE / lost.length));
    return `${nameOf(field)} now says: “${quote}${quote === words ? "" : "…"}”`;
  });
  return lines.join("\n");
}

/**
 * Saves what a person typed. Where the same was changed elsewhere meanwhile, they are shown that, and decide. After a
 * "no" it counts as cancelled, and what was typed stays where it is.
 */
export async function sendEdit<Answer>(send: (replace?: true) => Promise<Answer>): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    if (!hasCode(error, "CHANGED_MEANWHILE")) throw error;
    const isReplaced = await askPerson({
      title: "Changed elsewhere",
      text: `${describeLosses(error.errorDetails?.lost ?? [], appTimeZone.get())}\nReplace that with yours?`,
      confirmLabel: "Replace",
      danger: true,
    });
    if (!isReplaced) throw new Error(CANCELLED_TEXT);
    return send(true);
  }
}
