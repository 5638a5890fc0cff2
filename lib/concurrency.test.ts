import { expect, test } from "vitest";
import { mapWithConcurrency } from "./concurrency";

test("works off the items side by side, never more than the limit, and answers in their order", async () => {
  let running = 0;
  let most = 0;
  const results = await mapWithConcurrency([5, 1, 3, 2], 2, async (turns, index) => {
    most = Math.max(most, ++running);
    for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    running--;
    return `${index}:${turns}`;
  });
  expect(results).toEqual(["0:5", "1:1", "2:3", "3:2"]);
  expect(most).toBe(2);
  expect(await mapWithConcurrency([1], 0, async (item) => item)).toEqual([1]);
});

test("one failure fails the whole, while the other worker goes on", async () => {
  const done: number[] = [];
  const work = mapWithConcurrency([1, 2, 3], 2, async (item) => {
    if (item === 1) throw new Error("no");
    done.push(item);
  });
  await expect(work).rejects.toThrow("no");
  expect(done).toEqual([2, 3]);
});
