/*
 * Drives `createLanes` through a played bridge and fake timers, so that waits of seconds pass at
 * once and can be checked to the millisecond. Each test opens its lanes, sends events with `tell`,
 * moves the clock, and then reads what the callbacks left in `seen`. The played start answers with
 * the side as the session id, which is why events are addressed to "candidate" and "interviewer".
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CaptionEvent, RealtimeCaptionEvent } from "#bridge";
import { createLanes } from "./lanes";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const closed = (reason: string): CaptionEvent => ({ type: "caption.session.closed", code: 1006, reason });
const LOST = closed("realtime-connection-lost");

/** Lanes on a relay that the test plays. Each is named after its side. */
function openLanes(started: (side: string) => Promise<void> = async () => {}) {
  let listener: ((event: RealtimeCaptionEvent) => void) | null = null;
  const seen = {
    log: [] as string[],
    stopped: [] as string[],
    connection: "",
    endings: 0,
    results: 0,
    interrupted: 0,
  };
  // Reconnects fail unless a test says otherwise, so a lost lane runs through all its tries by
  // default.
  const reconnect = vi.fn().mockRejectedValue(new Error("Realtime caption reconnect failed."));
  const lanes = createLanes({
    bridge: {
      copilotStartRealtimeCaptionStream: ({ streamRole }) =>
        started(streamRole).then(() => ({ sessionId: streamRole, expiresAt: 0, overallExpiresAt: 0 })),
      copilotReconnectRealtimeCaptionStream: reconnect,
      copilotStopRealtimeCaptionStream: async ({ sessionId }) => ({ ok: seen.stopped.push(sessionId) > 0 }),
      onCopilotRealtimeCaptionEvent(hear) {
        listener = hear;
        // After the lanes unsubscribe, `tell` reaches nobody, just as with a real subscription
        // that has ended.
        return () => {
          listener = null;
        };
      },
    },
    request: { serverUrl: "http://sync", clientId: "ann", language: "en", languageWhitelist: ["en"] },
    appendSessionLog: (message) => message && seen.log.push(message),
    onConnection: (state) => Object.assign(seen, { connection: state }),
    onResult: () => seen.results++,
    onInterrupted: () => seen.interrupted++,
    onEnded: () => seen.endings++,
    // `push` answers with the new length, which is never 0 here, so the ending is counted as well
    // as logged.
    onTimeUp: () => seen.log.push("two hours") && seen.endings++,
  });
  const tell = (sessionId: string, event: CaptionEvent) => listener?.({ sessionId, event });
  return { lanes, seen, reconnect, tell };
}

test("a lost lane is tried after 2, 4 and 8 seconds; then the session is paused", async () => {
  const { lanes, seen, reconnect, tell } = openLanes();
  await lanes.start();
  tell("candidate", LOST);
  expect(seen.connection).toBe("connecting");
  // The tries fall at 2, 6 and 14 seconds. One millisecond before the last, two calls have been
  // made and nothing has ended; the third failure then uses up the count and stops both lanes.
  await vi.advanceTimersByTimeAsync(13_999);
  expect([reconnect.mock.calls.length, seen.endings]).toEqual([2, 0]);
  await vi.advanceTimersByTimeAsync(1);
  expect(seen).toMatchObject({ connection: "idle", endings: 1, stopped: ["candidate", "interviewer"] });
  expect(seen.log.join("\n")).toMatch(/in 2s…\n.*in 4s…\n.*in 8s…\n.*stopped auto-reconnect/);
});

test("an error and the close after it make one reconnect, and a success starts the count anew", async () => {
  const { lanes, seen, reconnect, tell } = openLanes();
  await lanes.start();
  reconnect.mockResolvedValue({});
  tell("candidate", { type: "caption.error", message: "Hiccup" });
  // The error has already set a 2 second timer. The close replaces it with one of 4 seconds
  // instead of adding a second, so a single call is made. Its success sets the count to 0, and the
  // next loss starts at 2 seconds again.
  tell("candidate", LOST);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reconnect.mock.calls).toEqual([[{ sessionId: "candidate" }]]);
  expect(seen).toMatchObject({ connection: "live", interrupted: 1 });
  tell("candidate", LOST);
  expect(seen.log.at(-1)).toContain("in 2s…");
});

test.each<[string, CaptionEvent, string]>([
  [
    "the recogniser's limit",
    { type: "caption.error", message: "Concurrent requests limit" },
    "session limit",
  ],
  ["a refused key", { type: "caption.error", message: "The key is refused.", isFinal: true }, "refused"],
  ["the end of two hours", closed("session-duration-limit"), "two hours"],
])("%s pauses the session once, and nothing is tried or heard again", async (_, event, reason) => {
  const { lanes, seen, reconnect, tell } = openLanes();
  await lanes.start();
  // Each event goes to both lanes. An error ends the run at the first lane, while the two-hour
  // close ends it when the second lane has closed too. What follows finds no listener, so there is
  // one log entry and no result.
  for (const next of [event, LOST, { type: "soniox.result", tokens: [] } satisfies CaptionEvent]) {
    for (const lane of ["candidate", "interviewer"]) tell(lane, next);
  }
  await vi.runAllTimersAsync();
  expect(reconnect).not.toHaveBeenCalled();
  expect(seen).toMatchObject({ endings: 1, results: 0, log: [expect.stringContaining(reason)] });
  expect(seen.stopped).toEqual(["candidate", "interviewer"]);
});

test("when one lane can't start the other is stopped, however late it answers", async () => {
  const { lanes, seen } = openLanes((side) =>
    side === "candidate"
      ? new Promise((done) => setTimeout(done, 500))
      : Promise.reject(new Error("Not set up.")),
  );
  // The interviewer's refusal rejects `start` at once. The candidate's session answers 500 ms
  // later, finds the lanes closed and is stopped then. A failed start is told by the rejection, so
  // `endings` stays 0.
  await expect(lanes.start()).rejects.toThrow("Not set up.");
  await vi.runAllTimersAsync();
  expect(seen).toMatchObject({ stopped: ["candidate"], endings: 0 });
});

test("what a lane reports before its start has answered is not missed", async () => {
  const { lanes, seen, tell } = openLanes();
  const started = lanes.start();
  // These events arrive before the start has given its ids. They are kept and played afterwards,
  // so the notice is logged first and the loss then turns "live" into "connecting".
  tell("candidate", { type: "caption.session.open", notice: "Basic captions." });
  tell("candidate", LOST);
  await started;
  expect(seen).toMatchObject({ connection: "connecting", log: ["Basic captions.", expect.any(String)] });
});
