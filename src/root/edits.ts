import { CANCELLED_TEXT, hasCode } from "../lib/backend/errors";
import { asText, singleSpaced } from "../lib/values";
import { askPerson } from "./question";

/** More of somebody's words than this would push the question out of sight. */
const LONGEST_QUOTE = 600;

/** The texts in what somebody else has written, whatever they lie in. */
function wordsIn(value: unknown): string[] {
  if (typeof value === "object" && value !== null) return Object.values(value).flatMap(wordsIn);
  const text = singleSpaced(asText(value, typeof value === "number" ? String(value) : ""));
  return text ? [text] : [];
}

function describeLoss(theirs: readonly unknown[]): string {
  const words = theirs.flatMap(wordsIn).join(" · ");
  if (!words) return "It was removed or emptied there. Replace that with yours?";
  const quote = words.length > LONGEST_QUOTE ? `${words.slice(0, LONGEST_QUOTE)}…` : words;
  return `It says now: “${quote}” Replace it with yours?`;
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
      text: describeLoss((error.errorDetails?.lost ?? []).map(({ theirs }) => theirs)),
      confirmLabel: "Replace",
      danger: true,
    });
    if (!isReplaced) throw new Error(CANCELLED_TEXT);
    return send(true);
  }
}
