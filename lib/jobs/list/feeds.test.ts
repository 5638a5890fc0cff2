/*
 * Checks how saved searches are read from storage, replaced by name and compared as views. Stored
 * data is repaired entry by entry, while saving to a full list gives null.
 */
import { expect, test } from "vitest";
import {
  createJobFeed,
  normalizeFeedSnapshot,
  normalizeJobFeeds,
  sameFeedSnapshot,
  saveJobFeed,
} from "./feeds";

const snapshot = normalizeFeedSnapshot({ searchQuery: "rust" });
/**
 * Shared by the whole file: the first test expects new-1, so no earlier call may draw an id.
 */
let lastId = 0;
const newId = () => `new-${++lastId}`;

test("stored feeds are named, told apart and at most fifty", () => {
  const stored = [
    { id: "a", name: " First ", createdAt: 5 },
    { id: "a", name: "x".repeat(100) },
    { id: "b", name: "  " },
    "text",
    ...Array.from({ length: 60 }, (_, index) => ({ id: `feed-${index}`, name: `Feed ${index}` })),
  ];
  const feeds = normalizeJobFeeds(stored, 7, newId);
  expect(feeds[0]).toEqual({ id: "a", name: "First", createdAt: 5, snapshot: normalizeFeedSnapshot(null) });
  // The id is already taken, so it is renewed; the missing date becomes the given 7.
  expect(feeds[1]).toMatchObject({ id: "new-1", name: "x".repeat(80), createdAt: 7 });
  expect(feeds).toHaveLength(50);
  // The blank name and the bare text use up no room. After two kept entries, 48 more fit: Feed 0
  // to Feed 47.
  expect(feeds[49].name).toBe("Feed 47");
});

test("a feed saved under a known name takes that feed's place; the fifty-first is refused", () => {
  const feeds = normalizeJobFeeds(
    Array.from({ length: 50 }, (_, index) => ({ id: `feed-${index}`, name: `Feed ${index}` })),
    0,
  );
  const replaced = saveJobFeed(feeds, createJobFeed("FEED 3", snapshot, 9));
  expect(replaced).toHaveLength(50);
  expect(replaced?.[3]).toEqual({ id: "feed-3", name: "FEED 3", createdAt: 9, snapshot });
  expect(saveJobFeed(feeds, createJobFeed("Another", snapshot, 9))).toBeNull();
  // Dropping one feed leaves 49, so there is room again.
  expect(saveJobFeed(feeds.slice(1), createJobFeed(" ", snapshot, 9))?.at(-1)?.name).toBe("Saved search");
});

test("the shown view is told from others, rules without a value aside", () => {
  // A blank value makes the rule inactive, so the whole expression, its "or" included, is
  // normalized to the empty one.
  const blankRule = { id: "r", field: "company", match: "contains", value: " ", negated: false };
  expect(
    sameFeedSnapshot(snapshot, {
      ...snapshot,
      filterExpression: { op: "or", rules: [blankRule], groups: [] },
    }),
  ).toBe(true);
  expect(sameFeedSnapshot(snapshot, { ...snapshot, selectedProfileIds: ["ann"] })).toBe(false);
});
