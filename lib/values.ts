/** Readers for values of unknown shape: stored JSON, replies of the server, pasted text. */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

export function asRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function asText(value: unknown, fallback = ""): string {
  return typeof value === "string" ? value : fallback;
}

export function trimmedText(value: unknown): string {
  return asText(value).trim();
}

/** The texts of a list, trimmed; blank and repeated ones are left out. */
export function distinctTexts(list: unknown): string[] {
  return [...new Set(asList(list).map(trimmedText).filter(Boolean))];
}

/** A text on one line, with single blanks. */
export function singleSpaced(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

const characters = new Intl.Segmenter();

/** What a reader takes for one character may be several in the text: an emoji cut in half is none at all. */
export function firstCharacters(text: string, count: number): string {
  return Array.from(characters.segment(text), ({ segment }) => segment)
    .slice(0, count)
    .join("");
}

/** Whether it is a record that holds all of these as texts. Whoever keeps such records reads the rest of them. */
export function hasTexts<Key extends string>(
  value: unknown,
  ...keys: Key[]
): value is Record<string, unknown> & Record<Key, string> {
  return isRecord(value) && keys.every((key) => typeof value[key] === "string");
}

/** A whole number from 0 on; what is no number counts as none. */
export function toCount(value: unknown): number {
  return Math.max(0, Math.floor(Number(value) || 0));
}

export function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value);
}

/** The first text that holds more than blanks, trimmed; "" when none does. */
export function firstText(...values: unknown[]): string {
  for (const value of values) {
    const text = trimmedText(value);
    if (text) return text;
  }
  return "";
}

/** A record that names the optional fields too, so that none is forgotten where it is built. */
export type Whole<Thing> = { [Field in keyof Required<Thing>]: Thing[Field] };

/** Of a record that speaks of every name: those for which it says yes. */
export function keysOf<Name extends string>(choices: Readonly<Record<Name, boolean>>): Name[] {
  return (Object.keys(choices) as Name[]).filter((name) => choices[name]);
}

/** The record without the fields that have no value, so that "absent" has one form. */
export function withoutMissing<T extends object>(record: T): T {
  const given = {} as T;
  for (const field in record) {
    if (record[field] !== undefined) given[field] = record[field];
  }
  return given;
}

export function parseJsonOrNull(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** An entry of a record kept by id. Ids come from outside: "constructor" must not find the prototype's member. */
export function ownEntry<T>(
  record: Readonly<Record<string, T>> | null | undefined,
  key: string,
): T | undefined {
  return record && Object.hasOwn(record, key) ? record[key] : undefined;
}

/** Whether both say the same. A field without a value counts as missing, as it does in JSON. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a)) {
    return Array.isArray(b) && a.length === b.length && a.every((item, index) => isSame(item, b[index]));
  }
  if (!isRecord(a) || !isRecord(b)) return false;
  return (
    Object.keys(a).every((name) => isSame(a[name], b[name])) &&
    Object.keys(b).every((name) => b[name] === undefined || a[name] !== undefined)
  );
}

/** A text as a pattern that finds this text alone. */
export const asPattern = (text: string) => text.replace(/[$()*+.?[\\\]^{|}/]/g, "\\$&");
