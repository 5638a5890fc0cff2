/*
 * Checks the table's plain helpers with worked values: selecting a range, finding and toggling
 * tags, placing a menu, moving the scroll thumb and naming the profiles at work. No table is
 * drawn, as each helper gets all it needs as arguments.
 */
import { expect, test } from "vitest";
import { formatProfileBucketLines } from "./activity";
import { offsetAfterDrag, thumbOf } from "./scrollRail";
import { rowsToSelect } from "./selection";
import { findTags, keepInWindow, toggleTag } from "./tagMenu";

test("with Shift, the rows from the last press to this one follow", () => {
  const rows = ["a", "b", "c", "d"].map((id) => ({ id, includeInBatch: id === "c" }));
  // "c" is in the batch already, so it is left out.
  expect(rowsToSelect(rows, "d", true, "a")).toEqual(["a", "b", "d"]);
  // The range also runs upwards, and only "c" has anything to clear.
  expect(rowsToSelect(rows, "b", false, "d")).toEqual(["c"]);
  for (const anchor of [null, "b", "on another page"]) {
    expect(rowsToSelect(rows, "b", true, anchor)).toEqual(["b"]);
  }
});

test("tags are found by any part of them, and told apart whatever their case", () => {
  const tags = ["Remote", "priority", "Not remote", "Hybrid"];
  expect(findTags(tags, "")).toEqual(["Hybrid", "Not remote", "priority", "Remote"]);
  expect(findTags(tags, " REM")).toEqual(["Remote", "Not remote"]);
  // Only the first match goes, so the "remote" further on stays.
  expect(toggleTag(["Remote", "EU", "remote"], "REMOTE")).toEqual(["EU", "remote"]);
  expect(toggleTag(["EU"], "Remote")).toEqual(["EU", "Remote"]);
});

test("a menu stays inside the window", () => {
  expect(keepInWindow(500, 280, 1000)).toBe(500);
  // 1000 - 280 - 12 leaves 708 as the furthest place.
  expect(keepInWindow(990, 280, 1000)).toBe(708);
  // The menu is wider than the window, so the near margin wins over the far one.
  expect(keepInWindow(100, 280, 200)).toBe(12);
});

test("the thumb of the scroll bar travels as far as the table does", () => {
  const metrics = { scrollLeft: 500, clientWidth: 1000, scrollWidth: 2000 };
  expect(thumbOf(metrics, 1000)).toEqual({ maxOffset: 1000, width: 500, travel: 500, left: 250 });
  // In proportion the thumb would be 10 wide; the minimum lifts it to 28.
  expect(thumbOf({ ...metrics, scrollWidth: 100_000 }, 1000).width).toBe(28);
  // The thumb has 500 to travel for an offset of 1000, so a drag of 100 scrolls by 200.
  expect(offsetAfterDrag(metrics, 1000, 100)).toBe(700);
  expect(offsetAfterDrag(metrics, 1000, -900)).toBe(0);
});

test("profiles at work are named, and those that one may not see are counted", () => {
  const bucket = (totalCount: number, names: string[], hiddenCount: number) => ({
    totalCount,
    visibleProfiles: names.map((profileName) => ({ profileId: profileName, profileName })),
    hiddenCount,
  });
  // The blank name is dropped from the first line and not added to the hidden count.
  expect(formatProfileBucketLines(bucket(5, ["A", " ", "B"], 3))).toEqual(["A, B", "+3 other profiles"]);
  expect(formatProfileBucketLines(bucket(2, ["A"], 1))).toEqual(["A", "+1 other profile"]);
  expect(formatProfileBucketLines(bucket(1, [], 0))).toEqual(["1 profile"]);
  // A total of zero gives no lines, even with a name at hand.
  expect(formatProfileBucketLines(bucket(0, ["A"], 0))).toEqual([]);
});
