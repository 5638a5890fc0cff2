/*
 * Publishes activity events and watches whether a listener hears them, with the time passed in as
 * minutes instead of taken from the clock. What was told is remembered in the module, so it
 * carries over from one test to the next.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import type { ActivityEvent } from "#lib/records/notifications";
import { publishActivityEvent, setActivityEventFilter, subscribeActivityEvents } from "./activity";

const MINUTE = 60_000;
const reminder = { type: "interview_reminder", payload: { interviewId: "i1", scheduleIso: "10:00" } };
const refresh = { type: "credits_refreshed", payload: { dateKey: "2026-01-02" } };

/** Publishes an event and answers whether it was told. */
function listen() {
  const hear = vi.fn();
  onTestFinished(subscribeActivityEvents(hear));
  return (fields: Partial<ActivityEvent>, minutes = 0) => {
    hear.mockReset();
    const event = { id: "a1", type: "chat_mention", message: "Hello", actorClientId: "c1", createdAt: 0 };
    publishActivityEvent({ ...event, ...fields }, minutes * MINUTE);
    return hear.mock.calls.length > 0;
  };
}

it("tells a reminder and a refresh once, for a while", () => {
  const isTold = listen();
  // The refusal at 4 does not extend the wait, so 5 is told; that restarts it, and 9 is only four
  // minutes later.
  expect([0, 4, 5, 9].map((minutes) => isTold(reminder, minutes))).toEqual([true, false, true, false]);
  // Without a time the key becomes "i1:unknown", which differs from "i1:10:00"; without an
  // interview it is empty, and nothing is held back.
  expect(isTold({ ...reminder, payload: { interviewId: "i1" } }, 5)).toBe(true);
  expect(isTold({ ...reminder, payload: {} }, 5)).toBe(true);
  expect(isTold({ ...reminder, payload: {} }, 5)).toBe(true);
  // The ids differ, but the shared dateKey is the key, so 719 minutes is still too soon.
  expect([0, 719, 720].map((minutes) => isTold({ ...refresh, id: `r${minutes}` }, minutes))).toEqual([
    true,
    false,
    true,
  ]);
  expect([isTold({}), isTold({}), isTold({ message: " " })]).toEqual([true, true, false]);
});

it("remembers the last 200 reminders", () => {
  const isTold = listen();
  const about = (interviewId: string) => ({ type: "interview_reminder", payload: { interviewId } });
  // These are 201 keys, so the last one pushes out many-0.
  for (let index = 0; index <= 200; index++) isTold(about(`many-${index}`));
  expect([isTold(about("many-200")), isTold(about("many-0"))]).toEqual([false, true]);
});

it("keeps to itself what the filter refuses, and goes on when a listener fails", () => {
  onTestFinished(
    subscribeActivityEvents(() => {
      throw new Error("Broken view");
    }),
  );
  const isTold = listen();
  // The filter outlives the test unless it is put back.
  onTestFinished(() => setActivityEventFilter(null));
  setActivityEventFilter(({ id }) => id !== "a1");
  expect([isTold({}), isTold({ id: "a2" })]).toEqual([false, true]);
});
