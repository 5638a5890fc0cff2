/*
 * Checks when a reminder falls due, and how the record of given reminders is pruned and stored.
 * Times are counted back from one fixed start, so no test depends on the clock.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import {
  createSentReminderStore,
  isReminderDue,
  pruneSentReminders,
  reminderKey,
} from "./interviewReminders";

const MINUTE = 60_000;
const START = Date.parse("2026-06-01T12:00:00Z");

// The reminder falls due ten minutes before the start: registration 11 minutes before precedes
// that moment, 9 minutes before comes after it.
test.each([
  ["ten minutes before", 10 * MINUTE, undefined, true],
  ["a moment earlier", 10 * MINUTE + 1, undefined, false],
  ["at the start", 0, undefined, false],
  ["registered in time", 5 * MINUTE, START - 11 * MINUTE, true],
  ["registered too late", 5 * MINUTE, START - 9 * MINUTE, false],
])("a reminder is due: %s", (_case, before, createdAt, isDue) => {
  expect(isReminderDue(START, createdAt, START - before)).toBe(isDue);
});

test("reminders are remembered until the interview moves, also where nothing can be saved", () => {
  const interview = { id: "one", scheduleIso: "2026-06-01T12:00:00Z" };
  const sent = { [reminderKey("one", START)]: 1 };
  const moved = { ...interview, scheduleIso: "2026-06-01T13:00:00Z" };
  // "soon" is no date, so that interview yields no key and leaves the others alone.
  expect(pruneSentReminders(sent, [interview, { id: "two", scheduleIso: "soon" }])).toEqual(sent);
  expect(pruneSentReminders(sent, [moved])).toEqual({});

  const storage = testStorage();
  createSentReminderStore(storage).set(sent);
  // A second store on the same storage shows what a restart would load.
  expect(createSentReminderStore(storage).get()).toEqual(sent);
  const unsaved = createSentReminderStore(testStorage({}, { isFull: true }));
  unsaved.set(sent);
  expect(unsaved.get()).toEqual(sent);
});
