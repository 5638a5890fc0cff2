import { setImmediate } from "node:timers/promises";

/** Short enough for everybody else to notice nothing. */
export const PIECE_MS = 20;

/** Does long work entry by entry, and lets other requests pass in between. What it reads may change meanwhile. */
export async function inPieces<Entry, Result>(
  entries: Iterable<Entry>,
  work: (entry: Entry) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let endAt = performance.now() + PIECE_MS;
  for (const entry of entries) {
    if (performance.now() > endAt) {
      await setImmediate();
      endAt = performance.now() + PIECE_MS;
    }
    results.push(work(entry));
  }
  return results;
}
