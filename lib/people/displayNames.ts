import { firstCharacters, firstText, trimmedText } from "../values";

/**
 * People are named by three rules on purpose: in lists of the workspace a bare e-mail address reads as a name, in
 * the group's administration the whole address is shown, and the chat never shows an address as a user name.
 */
export interface NamedPerson {
  clientId?: string | null;
  fullName?: string | null;
  email?: string | null;
  username?: string | null;
}

/** "ann.van-lee" as "Ann Van Lee". */
export function capitalizeNameWords(text: string): string {
  const words = text.replace(/[._-]+/g, " ").trim();
  if (!words) return text;
  return words
    .split(/\s+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(" ");
}

export function memberDisplayName(person: NamedPerson): string {
  const fullName = trimmedText(person.fullName);
  if (fullName) return fullName;
  const username = trimmedText(person.username);
  const email = trimmedText(person.email);
  if (username && username.toLowerCase() !== email.toLowerCase()) return username;
  const localPart = email.includes("@") ? email.slice(0, email.indexOf("@")).trim() : "";
  if (localPart) return capitalizeNameWords(localPart);
  return firstText(person.clientId, email, username) || "Member";
}

/** In the group's administration; "" when nothing names the person. */
export function groupMemberLabel(person: NamedPerson): string {
  return person.fullName || person.email || person.username || person.clientId || "";
}

export function groupMemberDisplayName(person: NamedPerson): string {
  return groupMemberLabel(person) || "Member";
}

/** The line under the name; undefined when there is nothing more to tell. */
export function groupMemberSecondaryLine(person: NamedPerson): string | undefined {
  if (person.email && person.email !== person.fullName) return person.email;
  return person.username ? `@${person.username}` : undefined;
}

export function looksLikeEmail(text: string): boolean {
  const address = text.trim();
  const [localPart, domain = "", ...more] = address.split("@");
  if (/\s/.test(address) || more.length > 0) return false;
  return localPart !== "" && domain.slice(1, -1).includes(".");
}

/** In the chat. */
export function chatDisplayName(person: NamedPerson): string {
  const username = trimmedText(person.username);
  const name = firstText(person.fullName, looksLikeEmail(username) ? "" : username, person.email);
  return name || (person.clientId ?? "");
}

// Initials and colours that stand for a missing picture

function wordsOf(text: string): string[] {
  return text.trim().split(/\s+/).filter(Boolean);
}

/** Of a single word, its first two letters. */
function initialsOf(first = "", second?: string): string {
  const initials =
    second === undefined ? firstCharacters(first, 2) : firstCharacters(first, 1) + firstCharacters(second, 1);
  return initials.toUpperCase();
}

function firstAndLastInitial(text: string): string {
  const words = wordsOf(text);
  return initialsOf(words[0], words.length > 1 ? words.at(-1) : undefined);
}

/** Of a person: the first text that is not blank decides. */
export function getAvatarInitials(
  fullName: string | null | undefined,
  email: string | null | undefined,
  fallback: string | null | undefined,
): string {
  const name = firstText(fullName, email, fallback) || "?";
  const isAddress = wordsOf(name).length === 1 && name.includes("@");
  return firstAndLastInitial(isAddress ? name.slice(0, name.indexOf("@")) : name);
}

/** Of a resume profile. */
export function profileInitials(
  fullName: string | null | undefined,
  label: string | null | undefined,
): string {
  return firstAndLastInitial(firstText(fullName, label) || "?");
}

export function getGroupInitials(groupName: string): string {
  const [first, second] = wordsOf(groupName);
  return initialsOf(first, second) || "GR";
}

export const GROUP_COLOR_PALETTE = [
  "#611f69",
  "#1264a3",
  "#0b7c5c",
  "#c13c2f",
  "#8f5e15",
  "#2d5a8c",
] as const;

export function getGroupColor(groupId: string): string {
  let index = 0;
  for (let position = 0; position < groupId.length; position++) {
    index = (index + groupId.charCodeAt(position) * 17) % GROUP_COLOR_PALETTE.length;
  }
  return GROUP_COLOR_PALETTE[index]!;
}
