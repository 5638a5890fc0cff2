/** How people are named after an "@", and found again. The server notifies whom these rules find. */
import { looksLikeEmail } from "../people/displayNames";
import type { MentionCandidate } from "../records/chat";
import { trimmedText } from "../values";

/** Nothing of an e-mail address is a mention. */
const CHAT_MENTION_PATTERN = /(?:^|(?<=\s))@([a-zA-Z0-9._-]{1,64})(?![a-zA-Z0-9._-]*@)/g;
/** The mention that is being typed, at the end of the text: names are looked for in every script. */
export const CHAT_MENTION_QUERY_PATTERN = /(?:^|(?<=\s))@([\p{L}\p{M}\p{N}._-]*)(?![\p{L}\p{M}\p{N}._-]*@)$/u;

const isHandle = (text: string) => /^[a-zA-Z0-9._-]{1,64}$/.test(text);

export function dottedName(text: string | undefined): string {
  return trimmedText(text).replace(/\s+/g, ".");
}

/** Always one that is read whole: the first part of another name could be somebody else's. */
export function mentionHandle({ clientId, username, email, fullName }: MentionCandidate): string {
  const name = trimmedText(username);
  const byId = clientId.slice(0, 8);
  if (name && !looksLikeEmail(name) && name.toLowerCase() !== trimmedText(email).toLowerCase()) {
    // The full name is no way out: for "ann.lee+jobs" it gives the handle of "ann.lee".
    return isHandle(name) ? name : byId;
  }
  const dotted = dottedName(fullName);
  return isHandle(dotted) && dotted.length < 64 ? dotted : byId;
}

/** Whose handle it is goes before whoever only has that name. */
export function findMentionedMember(
  handle: string,
  candidates: readonly MentionCandidate[],
): MentionCandidate | undefined {
  const isIt = (text: string) => text.toLowerCase() === handle.toLowerCase();
  return (
    candidates.find((candidate) => isIt(mentionHandle(candidate))) ??
    candidates.find(({ fullName }) => isIt(dottedName(fullName)))
  );
}

/** Puts what `replace` answers in the place of every mention of a candidate. */
export function replaceMentions(
  text: string,
  candidates: readonly MentionCandidate[],
  replace: (mention: string, person: MentionCandidate) => string,
): string {
  return text.replace(CHAT_MENTION_PATTERN, (mention, handle: string, start: number) => {
    if (/^\+\w/.test(text.slice(start + mention.length))) return mention;
    // The full stop at the end of a sentence may also be the last letter of a name.
    for (const name of [handle, handle.replace(/[._-]+$/, "")]) {
      const person = name && findMentionedMember(name, candidates);
      if (person) return replace(`@${name}`, person) + handle.slice(name.length);
    }
    return mention;
  });
}
