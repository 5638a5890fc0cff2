import { asRecord, isRecord, isSame } from "./values";

/** A change that somebody made, with what they made it to. */
export interface Edits<Thing> {
  base: Thing;
  edited: Thing;
}

/** What two people changed, as the other one left it; null where they removed it. */
export interface Lost {
  /** The names on the way to it, such as "experience.company". */
  field: string;
  theirs: unknown;
  /** What was there before both of them; null where nothing was. */
  before?: unknown;
  /** Of what lies in a list, the entry as both knew it: its short texts and choices. */
  entry?: Fields;
}

/**
 * Lays a change over the thing as it is now, which others may have changed too. Only where both changed the same text
 * does the change win; `lost` is told what was there.
 */
export function mergeEdits<Thing>(edits: Edits<Thing>, present: Thing, lost: Lost[] = []): Thing {
  return merge(edits, present, { field: "", lost, depth: 0 }) as Thing;
}

/**
 * What was changed by nobody else becomes the new base, and so does what both have changed alike; where both wrote
 * something else, the old base stays, so a save tells of it.
 */
export function rebaseEdits<Thing>({ base, edited }: Edits<Thing>, present: Thing): Edits<Thing> {
  const backwards: Place = { field: "", lost: [], depth: 0, isBackwards: true };
  return {
    base: merge({ base: edited, edited: base }, present, backwards) as Thing,
    edited: mergeEdits({ base, edited }, present),
  };
}

interface Place {
  field: string;
  lost: Lost[];
  /** How many lists it lies in. */
  depth: number;
  /** The innermost entry of a list that it lies in. */
  entry?: Fields | undefined;
  /** Whether both began with what is given as edited here. */
  isBackwards?: true;
}

/** Below that, a list counts as one text: to compare lists in lists in lists takes longer with each. */
const DEEPEST_LIST = 6;

function merge({ base, edited }: Edits<unknown>, present: unknown, place: Place): unknown {
  // Their fields are compared one by one, so that no level is gone through twice.
  if (isRecord(base ?? {}) && isRecord(edited) && isRecord(present)) {
    return mergeFields({ base: asRecord(base), edited }, present, place);
  }
  if (isSame(base, edited) || isSame(edited, present)) return present;
  // A form writes "" where the record has nothing.
  if (isSame(base, present) || (isEmpty(base) && isEmpty(present))) {
    return place.isBackwards ? present : edited;
  }
  if (Array.isArray(base) && Array.isArray(edited) && Array.isArray(present) && place.depth < DEEPEST_LIST) {
    return mergeLists({ base, edited }, present, place);
  }
  return replaced({ base, edited }, present, place);
}

function replaced({ base, edited }: Edits<unknown>, theirs: unknown, { field, lost, entry }: Place): unknown {
  lost.push({ field, theirs: theirs ?? null, before: base ?? null, ...(entry && { entry: shortOf(entry) }) });
  return edited;
}

type Fields = Record<string, unknown>;

const LONGEST_NAME = 200;

/** What a person knows an entry by. */
const shortOf = (entry: Fields): Fields =>
  Object.fromEntries(
    Object.entries(entry).filter(([, value]) => {
      if (typeof value === "string") return value !== "" && value.length <= LONGEST_NAME;
      return typeof value === "boolean";
    }),
  );

function mergeFields({ base, edited }: Edits<Fields>, present: Fields, place: Place): Fields {
  const merged = Object.fromEntries(
    Object.keys({ ...present, ...edited }).flatMap((name) => {
      const field = place.field ? `${place.field}.${name}` : name;
      const value = merge({ base: base[name], edited: edited[name] }, present[name], { ...place, field });
      return value === undefined ? [] : [[name, value]];
    }),
  );
  // What is one side's own stays the same record, and is recognised as that at once.
  const isAllOf = (fields: Fields) =>
    Object.keys(fields).length === Object.keys(merged).length &&
    Object.keys(merged).every((name) => Object.is(fields[name], merged[name]));
  return [present, edited].find(isAllOf) ?? merged;
}

// Lists

/** The entries of a list in their order, each under what it is told by. */
type Entries = ReadonlyMap<unknown, unknown>;

/** Teammates are told by their id, questions by what they ask. */
const idOf = (item: unknown) =>
  isRecord(item) ? (item.id ?? item.collaboratorClientId ?? item.question) : undefined;

/** The same for all that `isSame` finds the same. */
const wordsOf = (item: unknown) =>
  JSON.stringify(item, (_name, value) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value,
  );

const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === "" || isSame(value, []);

/** How much of what two entries say is the same, from 0 to 1. */
function likeness(a: unknown, b: unknown): number {
  if (!isRecord(a) || !isRecord(b)) return 0;
  const told = Object.keys({ ...a, ...b }).filter((name) => !isEmpty(a[name]) || !isEmpty(b[name]));
  return told.filter((name) => isSame(a[name], b[name])).length / told.length;
}

/** From here on, one entry can have become the other. */
const LEAST_LIKENESS = 0.5;

/** How far an entry without an id is looked for in the list that both began with, once somebody has rewritten it. */
const FARTHEST_PLACE = 20;

/** Where the entries of a list stood in another; undefined for what is new. */
type Places = (number | undefined)[];

function placesIn(began: readonly unknown[], list: readonly unknown[]): Places {
  const free = new Map<string, number[]>();
  for (let place = began.length - 1; place >= 0; place--) {
    const words = wordsOf(began[place]);
    const same = free.get(words);
    if (same) same.push(place);
    else free.set(words, [place]);
  }
  const places = list.map((item) => free.get(wordsOf(item))?.pop());
  const taken = new Set(places);
  const steps = [...began.keys()].slice(0, FARTHEST_PLACE);
  let next = 0;
  const guesses = list.flatMap((item, index) => {
    const found = places[index];
    const likely = (found === undefined && isRecord(item) ? steps : [])
      .map((step) => (next + step) % began.length)
      .filter((place) => !taken.has(place))
      .map((place) => ({ index, place, alike: likeness(began[place], item) }))
      .filter(({ alike }) => alike >= LEAST_LIKENESS)
      .sort((a, b) => b.alike - a.alike);
    next = (found ?? likely[0]?.place ?? next - 1) + 1;
    return likely;
  });
  // A new entry may be like the one beside it, too: whoever is most like it is the one.
  for (const { index, place } of guesses.sort((a, b) => b.alike - a.alike)) {
    if (places[index] !== undefined || taken.has(place)) continue;
    places[index] = place;
    taken.add(place);
  }
  return places;
}

/** Which text of the list is new and stands where one of the texts that both `began` with is missing. */
function replacements(
  began: readonly unknown[],
  list: readonly unknown[],
  places: Places,
): Map<number, number> {
  const taken = new Set(places);
  const found = new Map<number, number>();
  let next = 0;
  for (const [index, item] of list.entries()) {
    const place = places[index];
    const isReplaced = !taken.has(next) && typeof item === "string" && typeof began[next] === "string";
    if (place === undefined && isReplaced) found.set(next++, index);
    else if (place !== undefined && place < began.length) next = place + 1;
  }
  return found;
}

/**
 * An entry without an id is told by its place in the list that both `began` with: it is the one there that says the same,
 * else one of the next free ones that is like it. What both have added is one, too, and so is a text that both have
 * replaced. All else is new.
 */
function entriesOf(
  began: readonly unknown[],
  one: readonly unknown[],
  other: readonly unknown[],
): [Entries, Entries, Entries] {
  const ofOne = placesIn(began, one);
  const ofOther = placesIn(began, other);
  const newIn = (places: Places) => [...places.keys()].filter((index) => places[index] === undefined);
  const pair = (place: number, index: number, otherIndex: number) => {
    ofOne[index] = place;
    ofOther[otherIndex] = place;
  };
  const [added, addedByOther] = [newIn(ofOne), newIn(ofOther)];
  const addedByBoth = placesIn(
    added.map((index) => one[index]),
    addedByOther.map((index) => other[index]),
  );
  for (const [at, place] of addedByBoth.entries()) {
    if (place !== undefined) pair(began.length + place, added[place]!, addedByOther[at]!);
  }
  const replacedByOther = replacements(began, other, ofOther);
  for (const [place, index] of replacements(began, one, ofOne)) {
    const otherIndex = replacedByOther.get(place);
    if (otherIndex !== undefined) pair(place, index, otherIndex);
  }
  return [named(began, [...began.keys()]), named(one, ofOne), named(other, ofOther)];
}

function named(list: readonly unknown[], places: Places): Entries {
  const times = new Map<string, number>();
  return new Map(
    list.map((item, index) => {
      const id = idOf(item);
      // An object is like no other key.
      if (id === undefined) return [places[index] ?? {}, item];
      const words = wordsOf(id);
      times.set(words, (times.get(words) ?? 0) + 1);
      return [`${words} ${times.get(words)}`, item];
    }),
  );
}

function mergeLists({ base, edited }: Edits<unknown[]>, present: unknown[], place: Place): unknown[] {
  const began = place.isBackwards ? edited : base;
  const [origin, other, theirs] = entriesOf(began, place.isBackwards ? base : edited, present);
  const [before, mine] = place.isBackwards ? [other, origin] : [origin, other];

  for (const [key, item] of theirs) {
    const seen = before.get(key);
    const isRemovedHere = before.has(key) && !mine.has(key);
    if (isRemovedHere && !isSame(seen, item))
      replaced({ base: seen, edited: undefined }, item, placeOf(seen));
  }
  function placeOf(item: unknown): Place {
    return { ...place, depth: place.depth + 1, entry: isRecord(item) ? item : place.entry };
  }
  const merged = new Map<unknown, unknown>();
  for (const key of orderOf(mine, before, theirs)) {
    const item = mine.get(key);
    const edits = { base: before.get(key), edited: item };
    const known = placeOf(edits.base ?? theirs.get(key));
    if (theirs.has(key)) merged.set(key, merge(edits, theirs.get(key), known));
    else if (!before.has(key)) {
      // Backwards, it is what both have removed.
      if (!place.isBackwards) merged.set(key, item);
    }
    // Removed elsewhere. Whoever still works on it keeps it.
    else if (!isSame(edits.base, item)) merged.set(key, replaced(edits, null, known));
  }
  const isAgreed = (key: unknown) => place.isBackwards === true && isSame(before.get(key), theirs.get(key));
  return withAdded(merged, theirs, (key) => !mine.has(key) && (!before.has(key) || isAgreed(key)));
}

/** The keys of the list; in the order of theirs where only they have changed that. */
function orderOf(mine: Entries, before: Entries, theirs: Entries): unknown[] {
  const isReordered = (list: Entries) => {
    const places = new Map([...before.keys()].map((key, place) => [key, place]));
    const kept = [...list.keys()].flatMap((key) => places.get(key) ?? []);
    return kept.some((place, index) => index > 0 && place < kept[index - 1]!);
  };
  const keys = [...mine.keys()];
  if (isReordered(mine) || !isReordered(theirs)) return keys;
  const places = new Map([...theirs.keys()].map((key, place) => [key, place]));
  // What they don't have stays behind what it stands behind.
  let place = -1;
  const placed = keys.map((key) => {
    place = places.get(key) ?? place;
    return { key, place };
  });
  return placed.sort((a, b) => a.place - b.place).map(({ key }) => key);
}

/** Puts each entry of theirs behind the one that it stands behind there, and behind what was added here at that place. */
function withAdded(merged: Entries, theirs: Entries, isAdded: (key: unknown) => boolean): unknown[] {
  const first: unknown[] = [];
  const followers = new Map<unknown, unknown[]>();
  let behind = first;
  for (const [key, item] of theirs) {
    if (isAdded(key)) {
      behind.push(item);
    } else if (merged.has(key)) {
      behind = [];
      followers.set(key, behind);
    }
  }

  const all: unknown[] = [];
  let waiting = first;
  for (const [key, item] of merged) {
    const next = followers.get(key);
    if (next) {
      for (const added of waiting) all.push(added);
      waiting = next;
    }
    all.push(item);
  }
  for (const added of waiting) all.push(added);
  return all;
}
