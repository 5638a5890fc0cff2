/*
 * Checks how loosely typed group figures become a count, and how times and errors become display
 * text.
 */
import { expect, it } from "vitest";
import { formatTimestampOrDash, groupActionErrorText, groupMemberCount } from "./groupMembers";

// "many" is not finite, so 2.6 is used and rounds to 3; -1 is finite, so it is chosen and then
// raised to 0.
it.each([
  [{ userCount: "4", memberCount: 9 }, 4],
  [{ userCount: "many", memberCount: 2.6 }, 3],
  [{ userCount: -1 }, 0],
  [{}, 0],
])("counts the members of %j", (group, count) => {
  expect(groupMemberCount(group)).toBe(count);
});

it("has a text for every moment and every failure", () => {
  const moments = [Date.UTC(2026, 5, 1, 22, 5), 0, -5, Number.NaN, Number.POSITIVE_INFINITY];
  expect(moments.map((ms) => formatTimestampOrDash(ms, "UTC"))).toEqual([
    "2026/06/01 22:05",
    "-",
    "-",
    "-",
    "-",
  ]);
  const failures = [new Error("No slots left."), new Error("cancelled")];
  expect(failures.map((error) => groupActionErrorText(error, "Not saved."))).toEqual([
    "No slots left.",
    "Not saved.",
  ]);
});
