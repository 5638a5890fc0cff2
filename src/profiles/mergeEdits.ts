import { isRecord } from "../lib/values";

/** Unsaved changes, with what they were made to. */
export interface Edits<Thing> {
  base: Thing;
  edited: Thing;
}

function isSame(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || JSON.stringify(a) === JSON.stringify(b);
}

/**
 * Lays edits over the thing as it is now, which others may have changed too. Only where both changed the same text do
 * the edits win.
 */
export function mergeEdits<Thing>({ base, edited }: Edits<Thing>, current: Thing): Thing {
  if (isSame(base, edited)) return current;
  if (isSame(base, current)) return edited;
  if (Array.isArray(base) && Array.isArray(edited) && Array.isArray(current)) {
    return mergeLists({ base, edited }, current) as Thing;
  }
  if (isRecord(base) && isRecord(edited) && isRecord(current)) {
    return mergeFields({ base, edited }, current) as Thing;
  }
  return edited;
}

type Fields = Record<string, unknown>;

function mergeFields({ base, edited }: Edits<Fields>, current: Fields): Fields {
  const merged = Object.keys({ ...current, ...edited }).map((name) => {
    const edits = { base: base[name], edited: edited[name] };
    return [name, mergeEdits(edits, current[name])];
  });
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

/** Entries are told by their id, teammates by theirs, and all else by what it says. */
function keyOf(item: unknown): unknown {
  const { id, collaboratorClientId } = isRecord(item) ? item : {};
  return id ?? collaboratorClientId ?? JSON.stringify(item);
}

function byKey(list: readonly unknown[]): Map<unknown, unknown> {
  return new Map(list.map((item) => [keyOf(item), item]));
}

function mergeLists({ base, edited }: Edits<unknown[]>, current: unknown[]): unknown[] {
  const [before, mine, theirs] = [byKey(base), byKey(edited), byKey(current)];
  const kept = edited.flatMap((item) => {
    const key = keyOf(item);
    if (!before.has(key)) return [item];
    const edits = { base: before.get(key), edited: item };
    if (theirs.has(key)) return [mergeEdits(edits, theirs.get(key))];
    // Removed elsewhere. Whoever still works on it keeps it.
    return isSame(edits.base, item) ? [] : [item];
  });
  const added = current.filter((item) => !before.has(keyOf(item)) && !mine.has(keyOf(item)));
  return [...kept, ...added];
}
