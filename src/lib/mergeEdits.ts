import { isRecord } from "./values";

/** A change that somebody made, with what they made it to. */
export interface Edits<Thing> {
  base: Thing;
  edited: Thing;
}

/** A text that two people changed, as the other one left it; null where they removed it. */
export interface Lost {
  /** The names on the way to it, such as "experience.company". */
  field: string;
  theirs: unknown;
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

/**
 * Lays a change over the thing as it is now, which others may have changed too. Only where both changed the same text
 * does the change win; `lost` is told what was there.
 */
export function mergeEdits<Thing>(edits: Edits<Thing>, present: Thing, lost: Lost[] = []): Thing {
  return merge(edits, present, { field: "", lost }) as Thing;
}

/** What was changed by nobody else becomes the new base; where both wrote, the old base stays, so a save tells of it. */
export function rebaseEdits<Thing>({ base, edited }: Edits<Thing>, present: Thing): Edits<Thing> {
  return {
    base: mergeEdits({ base: edited, edited: base }, present),
    edited: mergeEdits({ base, edited }, present),
  };
}

interface Place {
  field: string;
  lost: Lost[];
}

function merge({ base, edited }: Edits<unknown>, present: unknown, place: Place): unknown {
  if (isSame(base, edited) || isSame(edited, present)) return present;
  if (isSame(base, present)) return edited;
  if (Array.isArray(base) && Array.isArray(edited) && Array.isArray(present)) {
    return mergeLists({ base, edited }, present, place);
  }
  if (isRecord(base) && isRecord(edited) && isRecord(present)) {
    return mergeFields({ base, edited }, present, place);
  }
  return replaced(edited, present, place);
}

function replaced(edited: unknown, theirs: unknown, { field, lost }: Place): unknown {
  lost.push({ field, theirs: theirs ?? null });
  return edited;
}

type Fields = Record<string, unknown>;

function mergeFields({ base, edited }: Edits<Fields>, present: Fields, { field, lost }: Place): Fields {
  const merged = Object.keys({ ...present, ...edited }).map((name) => {
    const place = { field: field ? `${field}.${name}` : name, lost };
    return [name, merge({ base: base[name], edited: edited[name] }, present[name], place)];
  });
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

/** Entries are told by their id, teammates by theirs, questions by what they ask, and texts by what they say. */
function keyOf(item: unknown): unknown {
  if (isRecord(item)) return item.id ?? item.collaboratorClientId ?? item.question;
  return Array.isArray(item) ? undefined : item;
}

const byKey = (list: readonly unknown[]) => new Map(list.map((item) => [keyOf(item), item]));

function mergeLists({ base, edited }: Edits<unknown[]>, present: unknown[], place: Place): unknown[] {
  const [before, mine, theirs] = [byKey(base), byKey(edited), byKey(present)];
  const isNew = (item: unknown) => !before.has(keyOf(item));

  // Without ids nobody can tell which entry became which: such a list counts as one text.
  const isNameless = [before, mine, theirs].some((list) => list.has(undefined));
  const isRewrittenTwice =
    present.some((item) => isNew(item) && !mine.has(keyOf(item))) &&
    edited.some((item) => isNew(item) && !theirs.has(keyOf(item))) &&
    base.some((item) => !mine.has(keyOf(item)) && !theirs.has(keyOf(item)));
  if (isNameless || isRewrittenTwice) return replaced(edited, present, place) as unknown[];

  for (const [key, item] of theirs) {
    const isRemovedHere = before.has(key) && !mine.has(key);
    if (isRemovedHere && !isSame(before.get(key), item)) replaced(undefined, item, place);
  }
  const merged = edited.flatMap((item) => {
    const edits = { base: before.get(keyOf(item)), edited: item };
    if (theirs.has(keyOf(item))) return [merge(edits, theirs.get(keyOf(item)), place)];
    // Removed elsewhere. Whoever still works on it keeps it.
    if (isNew(item)) return [item];
    return isSame(edits.base, item) ? [] : [replaced(item, null, place)];
  });
  return withAdded(merged, present, { isNew, isAdded: (item) => isNew(item) && !mine.has(keyOf(item)) });
}

/** Puts each entry of theirs behind the one that it stands behind there, and behind what was added here at that place. */
function withAdded(
  merged: readonly unknown[],
  present: readonly unknown[],
  { isNew, isAdded }: Record<"isNew" | "isAdded", (item: unknown) => boolean>,
): unknown[] {
  const kept = byKey(merged);
  const followers = new Map<unknown, unknown[]>();
  let waiting: unknown[] = [];
  const first = waiting;
  for (const item of present) {
    if (isAdded(item)) {
      waiting.push(item);
    } else if (kept.has(keyOf(item))) {
      waiting = [];
      followers.set(keyOf(item), waiting);
    }
  }

  waiting = first;
  const all: unknown[] = [];
  const bringWaiting = () => {
    for (const item of waiting) all.push(item);
  };
  for (const item of merged) {
    if (!isNew(item)) {
      bringWaiting();
      waiting = followers.get(keyOf(item)) ?? [];
      followers.delete(keyOf(item));
    }
    all.push(item);
  }
  bringWaiting();
  return all;
}
