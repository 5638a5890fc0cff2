/*
 * Checks the day dividers, message groups, relative times and the choice of the nearest day. The
 * present and the zone are passed in as fixed values, so the clock of the machine plays no part.
 */
import { expect, test } from "vitest";
import { buildMessageTimeline, nearestDayKey, relativeTimeLabel } from "./timeline";

/**
 * Noon in the zone below; `outline` writes its times with the same offset.
 */
const now = Date.parse("2026-03-10T12:00+09:00");
const timeZone = "Asia/Tokyo";

/** Dividers by their label; a message that begins a group by its author, the others as "+". */
function outline(lines: [time: string, author: string][], skipInitialDayDividerForDay?: string): string {
  const messages = lines.map(([time, authorClientId]) => ({
    id: time,
    channelId: "c",
    body: "",
    authorClientId,
    createdAt: Date.parse(`2026-03-${time}+09:00`),
  }));
  return buildMessageTimeline(messages, { timeZone, now, skipInitialDayDividerForDay })
    .map((item) =>
      item.kind === "divider" ? item.label : item.showHeader ? item.message.authorClientId : "+",
    )
    .join(" ");
}

test("days turn at the midnight of the application's zone, and a group lasts while no gap exceeds five minutes", () => {
  // Two minutes across midnight still begin a group. From 00:01 to 00:06 is exactly five minutes
  // and gives "+"; the next gap is one millisecond longer and names ann again.
  expect(
    outline([
      ["08T08:00", "ann"],
      ["09T23:59", "ann"],
      ["10T00:01", "ann"],
      ["10T00:06", "ann"],
      ["10T00:11:00.001", "ann"],
      ["10T00:12", "bo"],
    ]),
  ).toBe("2026/03/08 ann Yesterday ann Today ann + ann bo");
  // Only the divider of the first day is left out; its message still shows the author.
  expect(
    outline(
      [
        ["09T10:00", "ann"],
        ["10T10:00", "ann"],
      ],
      "2026-03-09",
    ),
  ).toBe("ann Today ann");
});

test.each([
  [-5, "just now"],
  [59, "59m ago"],
  [23.9 * 60, "23h ago"],
  [25 * 60, "yesterday"],
  [6 * 24 * 60, "6 days ago"],
  [7 * 24 * 60, "2026/03/03"],
])("%d minutes ago is %s", (minutes, label) => {
  expect(relativeTimeLabel(now - minutes * 60_000, timeZone, now)).toBe(label);
});

test("a jump goes to the nearest day that has messages", () => {
  // Both neighbours are two days away, so the tie goes to the one listed first.
  expect(nearestDayKey("2026-03-01", ["2026-02-20", "2026-02-27", "2026-03-03"])).toBe("2026-02-27");
});
