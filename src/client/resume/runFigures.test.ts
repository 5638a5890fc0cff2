/*
 * Checks which cost figure of a run wins, and how costs and durations are worded.
 */
import { expect, test } from "vitest";
import { formatElapsedMs, formatMilliUsd, generationCostMilliUsd } from "./runFigures";

// A measured null reads as 0 and still beats 12.6; the text "7" reads as 7; with neither figure
// the cost stays undefined.
test.each([
  [{ costMilliUsd: 12.6 }, 13],
  [{ costMilliUsd: 12.6, generationPerformance: { costMilliUsd: null } }, 0],
  [{ costMilliUsd: 12.6, generationPerformance: { costMilliUsd: "7" } }, 7],
  [{}, undefined],
])("%j costs %s", (result, cost) => {
  expect(generationCostMilliUsd(result)).toBe(cost);
});

test("costs and times in words", () => {
  expect([12.4, -5, "", "x", undefined].map(formatMilliUsd)).toEqual([
    "12 mUSD",
    "0 mUSD",
    "0 mUSD",
    undefined,
    undefined,
  ]);
  expect([999.6, -5, 1500, 61_234, Number.NaN].map(formatElapsedMs)).toEqual([
    "1000ms",
    "0s",
    "1.5s",
    "61.2s",
    "0s",
  ]);
});
