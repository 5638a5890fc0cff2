import { getHeapStatistics } from "node:v8";
import { type Memory, openMemory, type ReadNext } from "./memory";
import { inPieces } from "./pieces";

/** Whole records, which few requests look through, and which may be too long to be held for everybody. */
export interface WholeRecords<T> {
  /** The keys of those that pass, by their other fields joined with "::". */
  search(group: string, test: (record: T) => boolean): Promise<Set<string>>;
  /** Reads a group before somebody searches it, if there is room for it. Nobody else waits meanwhile. */
  load(group: string): Promise<void>;
  put(record: T, chars: number): void;
  remove(keys: T[]): void;
  settle(isWritten: boolean): void;
}

interface Sources<T> {
  groupOf(record: T): string;
  idOf(record: T): string;
  next(group: string, afterNumber: number): { number: number; id: string; held: T; chars: number }[];
  /** For all groups together. */
  room?: number | undefined;
}

/** Of what Node may use. A letter takes two bytes as soon as its text has a typographer's dash in it. */
const usualRoom = () => getHeapStatistics().heap_size_limit / 2;
const BYTES_PER_CHAR = 2;

/** To ask the time for each of 50,000 records takes longer than to test some of them. */
function* batches<Entry>(entries: Iterable<Entry>): Generator<Entry[]> {
  let batch: Entry[] = [];
  for (const entry of entries) {
    if (batch.push(entry) < 100) continue;
    yield batch;
    batch = [];
  }
  yield batch;
}

export function openWholeRecords<T>({
  groupOf,
  idOf,
  next,
  room = usualRoom(),
}: Sources<T>): WholeRecords<T> {
  /** What each group takes, in the order in which they were last searched. One that is written anew takes more for a while. */
  const taken = new Map<string, number>();
  const tooLarge = new Set<string>();
  const memory: Memory<T, T> = openMemory({ groupOf, idOf, hold: (record) => record, next: readNext });

  function forget(group: string): void {
    taken.delete(group);
    memory.forget(group);
  }

  function take(group: string, chars: number): void {
    taken.set(group, (taken.get(group) ?? 0) + chars * BYTES_PER_CHAR);
    const total = () => [...taken.values()].reduce((sum, bytes) => sum + bytes, 0);
    while (total() > room) {
      const oldest = [...taken.keys()].find((other) => other !== group);
      if (oldest === undefined) tooLarge.add(group);
      forget(oldest ?? group);
    }
  }

  function readNext(group: string, after: number): ReturnType<ReadNext<T>> {
    const records = next(group, after);
    // Also of an empty group, which may grow, and of one that is read anew.
    if (after === 0) taken.set(group, 0);
    for (const { chars } of records) if (!tooLarge.has(group)) take(group, chars);
    return tooLarge.has(group) ? [] : records;
  }

  async function load(group: string): Promise<void> {
    if (tooLarge.has(group)) return;
    const bytes = taken.get(group);
    taken.delete(group);
    if (bytes !== undefined) taken.set(group, bytes);
    await memory.load(group);
    if (tooLarge.has(group)) forget(group);
  }

  return {
    load,
    async search(group, test) {
      await load(group);
      const found = new Set<string>();
      const look = ([id, record]: [string, T]) => {
        if (test(record)) found.add(id);
      };
      const held = tooLarge.has(group) ? undefined : memory.whole(group);
      if (held) await inPieces(batches(held), (batch) => batch.forEach(look));
      else await inPieces(onDisk(group), ({ id, held }) => look([id, held]));
      return found;
    },
    put(record, chars) {
      const group = groupOf(record);
      if (taken.has(group)) take(group, chars);
      memory.put(record);
    },
    remove(keys) {
      // It may fit by now.
      for (const key of keys) tooLarge.delete(groupOf(key));
      memory.remove(keys);
    },
    settle: memory.settle,
  };

  function* onDisk(group: string) {
    for (let after = 0; ; ) {
      const records = next(group, after);
      yield* records;
      if (records.length === 0) return;
      after = records.at(-1)!.number;
    }
  }
}
