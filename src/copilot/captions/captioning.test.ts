/*
 * Plays the moment at which both caption lanes reach their time limit, and checks whether the run
 * goes on in new lanes or is paused. A fake bridge hands out sessions and passes on events, while
 * the lanes and the transcript state are the real ones. What decides is how long ago each side was
 * heard, whether new lanes can be had, and whether the run is still wanted by then.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CaptionSpeaker, RealtimeCaptionEvent } from "#bridge";
import { openTestWindow } from "#client/backend/testWindow";
import { createStore } from "#lib/store";
import { createContext, type LiveRun } from "../context";
import type { CopilotInputs } from "../copilotInputs";
import { createCaptioning } from "./captioning";

// Audio has no part in these cases, so the graph is replaced by one that does nothing.
vi.mock("../audio/graph", () => ({
  buildLaneAudioGraph: async () => ({ flushProcessing: async () => {}, close() {} }),
}));

// The clock is faked too, so a line's age doesn't drift while a test runs.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A call whose lanes have been open for two hours, in which these sides were heard so many minutes ago. */
async function reachTimeLimit(
  heard: Partial<Record<CaptionSpeaker, number>>,
  startAgain = async (): Promise<void> => {},
) {
  const listeners = new Set<(event: RealtimeCaptionEvent) => void>();
  const started: string[] = [];
  const bridge = {
    async copilotStartRealtimeCaptionStream({ streamRole }: { streamRole: string }) {
      // The first two starts are the original lanes; from the third on, a start belongs to the
      // renewal and can be made to fail.
      if (started.length >= 2) await startAgain();
      // push returns the new length, which gives the ids candidate-1 and interviewer-2 that the
      // closing events below use.
      return { sessionId: `${streamRole}-${started.push(streamRole)}` };
    },
    copilotStopRealtimeCaptionStream: async () => ({ ok: true }),
    onCopilotRealtimeCaptionEvent(listener: (event: RealtimeCaptionEvent) => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  openTestWindow({ bridge: bridge as never });
  const inputs = {
    workspace: createStore({ clientId: "ann", serverUrl: "http://127.0.0.1:1" }),
    profiles: createStore([]),
    interviews: createStore({ activeInterview: null }),
  };
  const context = createContext(inputs as unknown as CopilotInputs, {});
  const pauseLiveSession = vi.fn();
  const captioning = createCaptioning(context, { pauseLiveSession, recordingsRoot: async () => "" });
  const over = new AbortController();
  await captioning.startCaptionLanes({ signal: over.signal } as LiveRun);

  const captionLines = Object.entries(heard).map(([speaker, minutes]) => {
    const ts = Date.now() - 60_000 * minutes;
    return { id: speaker, ts, text: "Yes.", speaker: speaker as CaptionSpeaker, pending: false };
  });
  // The swap is set so that a renewal which went through the full teardown would show: that resets
  // it to false.
  context.state.captions.set({ ...context.state.captions.get(), captionLines, speakersSwapped: true });
  const event = { type: "caption.session.closed", code: 1000, reason: "session-duration-limit" } as const;
  for (const sessionId of ["candidate-1", "interviewer-2"])
    for (const listener of listeners) listener({ sessionId, event });
  return { over, started, pauseLiveSession, captions: context.state.captions };
}

test("a conversation goes on after two hours, in new lanes and with its speakers", async () => {
  const { started, pauseLiveSession, captions } = await reachTimeLimit({ candidate: 29, interviewer: 1 });
  await vi.waitFor(() => expect(captions.get().connectionState).toBe("live"));
  expect(captions.get().speakersSwapped).toBe(true);
  // Two lanes at first and two after the limit, though the closing event came for both sessions.
  expect(started).toHaveLength(4);
  expect(pauseLiveSession).not.toHaveBeenCalled();
});

test("what only one side was heard in, or has no new lanes, is paused, and never a later run", async () => {
  // 31 minutes is past the 30 that count as recent, so no new lanes are even tried.
  const radio = await reachTimeLimit({ candidate: 31, interviewer: 1 });
  expect(radio.started).toHaveLength(2);
  expect(radio.pauseLiveSession).toHaveBeenCalledOnce();

  const fail = () => Promise.reject(new Error("Not there."));
  const refused = await reachTimeLimit({ candidate: 1, interviewer: 1 }, fail);
  await vi.waitFor(() => expect(refused.pauseLiveSession).toHaveBeenCalledOnce());

  const late = () => new Promise<void>((_, reject) => setTimeout(reject, 5000));
  const paused = await reachTimeLimit({ candidate: 1, interviewer: 1 }, late);
  // The run is given up while its new lanes are still starting. Their failure five seconds later
  // must not pause whatever runs by then.
  paused.over.abort();
  await vi.advanceTimersByTimeAsync(5000);
  expect(paused.pauseLiveSession).not.toHaveBeenCalled();
});
