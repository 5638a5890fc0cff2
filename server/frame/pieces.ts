import { setImmediate } from "node:timers/promises";

/** Short enough for everybody else to notice nothing. */
export const PIECE_MS = 20;

/**
 * Node takes in one new connection each time that it looks around: as many as can have come meanwhile are let in. Where each
 * look brings work, a few must do.
 */
export async function letOthersIn(workedMs: number): Promise<void> {
  const endAt = performance.now() + PIECE_MS;
  for (let looks = 0; looks < workedMs && performance.now() < endAt; looks++) await setImmediate();
}

let lastTurn = Promise.resolve();

/**
 * All long work goes on one piece at a time, and lets other requests pass before each, however many are at work. A piece that
 * takes long lets more of them pass.
 */
export function nextTurn(pieceMs = 1): Promise<void> {
  lastTurn = lastTurn.then(() => letOthersIn(pieceMs));
  return lastTurn;
}

/** Does long work entry by entry, and lets other requests pass in between. What it reads may change meanwhile. */
export async function inPieces<Entry, Result>(
  entries: Iterable<Entry>,
  work: (entry: Entry) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let endAt = performance.now() + PIECE_MS;
  for (const entry of entries) {
    if (performance.now() > endAt) {
      await nextTurn();
      endAt = performance.now() + PIECE_MS;
    }
    results.push(work(entry));
  }
  return results;
}
