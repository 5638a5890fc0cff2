import { trimmedText } from "./values";

/** A fresh id, unique on the device and on the server. Callers join ids with "::", so an id never holds one. */
export function createId(): string {
  return crypto.randomUUID();
}

/** Addresses hold ids, and dots alone would lead to another one. */
export const isUsableId = (id: string) => /^(?!\.+$)[\w.-]{1,200}$/.test(id);

/** The window's own id of what it makes, so that it can hand in the same once more. */
export function readNewId(given: unknown): string {
  const id = trimmedText(given);
  return isUsableId(id) ? id : createId();
}

/** Letters and digits that tell apart what was made in the same millisecond. */
export function randomSuffix(length: number): string {
  return Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join("");
}
