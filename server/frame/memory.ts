import { nextTurn, PIECE_MS } from "./pieces";

/** What is held in memory of the records of one collection, in groups by the first field of their key. */
export interface Memory<T, Held> {
  /** By the other fields of the key, joined with "::". What has not been read yet is read at once. */
  of(group: string): ReadonlyMap<string, Held>;
  /** Reads the group in pieces, so that nobody else waits for it. */
  load(group: string): Promise<void>;
  /** All of the group, if it has been read. */
  whole(group: string): ReadonlyMap<string, Held> | undefined;
  /** Makes room. Whoever asks for the group reads it anew. */
  forget(group: string): void;
  put(record: T): void;
  remove(keys: T[]): void;
  /** The write is over. What one that failed has changed is taken back. */
  settle(isWritten: boolean): void;
}

/** What is held of the next records of a group, in the order in which they were first written; none after the last. */
export type ReadNext<Held> = (
  group: string,
  afterNumber: number,
) => { number: number; id: string; held: Held }[];

interface Group<Held> {
  records: Map<string, Held>;
  /** The number of the last record that was read; infinite once all are. */
  readTo: number;
}

interface MemoryContents<T, Held> {
  groupOf(record: T): string;
  idOf(record: T): string;
  hold(record: T): Held;
  next: ReadNext<Held>;
}

export function openMemory<T, Held>({ groupOf, idOf, hold, next }: MemoryContents<T, Held>): Memory<T, Held> {
  const groups = new Map<unknown, Group<Held>>();
  /** The way back from the write under way, and the groups that it has changed. */
  let stepsBack: (() => void)[] = [];
  const changed = new Set<unknown>();
  const shortened = new Set<unknown>();

  /** Answers whether there may be more. */
  function readMore(name: string): boolean {
    const group = groups.get(name) ?? { records: new Map<string, Held>(), readTo: 0 };
    groups.set(name, group);
    if (group.readTo === Number.POSITIVE_INFINITY) return false;
    // These may be records that a failing write leaves nothing of.
    if (changed.has(name)) stepsBack.push(() => groups.delete(name));
    const found = next(name, group.readTo);
    group.readTo = found.at(-1)?.number ?? Number.POSITIVE_INFINITY;
    for (const { id, held } of found) {
      // One that was changed meanwhile is there already, but not in its place.
      group.records.delete(id);
      group.records.set(id, held);
    }
    return true;
  }

  const underWay = new Map<string, Promise<void>>();
  async function readInPieces(name: string): Promise<void> {
    for (let endAt = performance.now() + PIECE_MS; readMore(name); ) {
      if (performance.now() < endAt) continue;
      await nextTurn();
      endAt = performance.now() + PIECE_MS;
    }
  }

  return {
    of(name) {
      while (readMore(name));
      return groups.get(name)?.records ?? new Map();
    },
    async load(name) {
      if (groups.get(name)?.readTo === Number.POSITIVE_INFINITY) return;
      // Whoever comes meanwhile waits for the same pieces, and adds none of their own.
      const loading = underWay.get(name) ?? readInPieces(name).finally(() => underWay.delete(name));
      underWay.set(name, loading);
      await loading;
    },
    whole(name) {
      const group = groups.get(name);
      return group?.readTo === Number.POSITIVE_INFINITY ? group.records : undefined;
    },
    forget: (name) => void groups.delete(name),
    put(record) {
      changed.add(groupOf(record));
      const group = groups.get(groupOf(record));
      if (!group) return;
      const id = idOf(record);
      const before = group.records.get(id);
      stepsBack.push(() => (before === undefined ? group.records.delete(id) : group.records.set(id, before)));
      group.records.set(id, hold(record));
    },
    remove(keys) {
      for (const key of keys) {
        changed.add(groupOf(key));
        const group = groups.get(groupOf(key));
        if (!group?.records.has(idOf(key))) continue;
        // Put back one by one, they would stand at the end: should the write fail, the group is read anew.
        if (!shortened.has(group)) stepsBack.push(() => groups.delete(groupOf(key)));
        shortened.add(group);
        group.records.delete(idOf(key));
      }
    },
    settle(isWritten) {
      if (!isWritten) for (const step of stepsBack.reverse()) step();
      stepsBack = [];
      changed.clear();
      shortened.clear();
    },
  };
}
