/**
 * The worker's results in the order of the items, at most `limit` of them in work at a time.
 * The first failure fails the whole at once; the other workers go on, and their results are dropped.
 */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[],
  limit: number,
  worker: (item: Item, index: number) => Promise<Result>,
): Promise<Result[]> {
  if (items.length === 0) return [];
  const results = new Array<Result>(items.length);
  let next = 0;

  async function workOff(): Promise<void> {
    while (next < items.length) {
      const index = next++;
      results[index] = await worker(items[index]!, index);
    }
  }

  const workers = Math.max(1, Math.min(limit, items.length));
  await Promise.all(Array.from({ length: workers }, workOff));
  return results;
}

/** For requests that take only so many at once. */
export function piecesOf<Item>(items: readonly Item[], size: number): Item[][] {
  const count = Math.ceil(items.length / size);
  return Array.from({ length: count }, (_, index) => items.slice(index * size, (index + 1) * size));
}
