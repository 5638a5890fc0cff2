/*
 * Checks how a live session is paused and put away when the server or the recording is slow, and
 * what its status says. Each test starts a run with mocked parts through startRun, then ends it or
 * reads the state. Where waiting is the subject, fake timers step through the limits that the runs
 * set.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createStore } from "#lib/store";
import type { CopilotContext } from "../context";
import { createRuns, type RunParts } from "./runs";

/**
 * Hoisted because vi.mock is moved above the imports, where an ordinary constant would not be set
 * yet. A bare EventTarget will do as a track, since the runs only listen for its "ended" event.
 */
const sharedSound = vi.hoisted(() => new EventTarget());
vi.mock("../audio/capture", () => ({
  captureCall: async () => ({
    micStream: { getTracks: () => [] },
    systemStream: { getTracks: () => [sharedSound] },
  }),
}));

/** A call that is being recorded. */
async function startRun(
  saveRecording: () => Promise<string>,
  flushCaptionPersistence = async () => {},
  activeSession: { sessionId: string } | null = { sessionId: "first-1" },
) {
  // Holds just the parts of the context that these runs read. With activeSession null, the
  // captions count as not saved.
  const context = {
    activeInterview: createStore({ id: "first" }),
    appendSessionLog() {},
    state: {
      session: createStore({ phase: "ready" }),
      storage: createStore({ activeSession }),
      form: createStore({ selectedInterviewLanguages: ["en"] }),
      recording: createStore({ isRecording: true }),
    },
  };
  const done = async () => {};
  const linkLater = vi.fn(done);
  const captioning = {
    beginStart: done,
    startCaptionStorage: done,
    startCaptionLanes: done,
    stopCaptionLanes: done,
    teardownCaptureLanes: done,
    flushCaptionPersistence,
    // Hands out the function that receives the path of a recording saved after the pause.
    recordingLinker: () => linkLater,
    saveSessionArtifactSnapshot: vi.fn(done),
  };
  const recording = {
    startInterviewRecording: async () => "on",
    stopInterviewRecording: saveRecording,
    recordingsRoot: async () => "/videos",
  };
  const runs = createRuns(
    context as unknown as CopilotContext<"session">,
    { captioning, recording, assistant: { beginRun: done }, form: { beginRun: done } } as unknown as RunParts,
  );

  // Waits for the whole start, so the tests begin with a session that is capturing.
  await runs.startLiveSession("headset");
  return { runs, captioning, linkLater, session: context.state.session };
}

test("a server that hangs delays neither the recording's link nor, for more than 2 seconds, who quits", async () => {
  vi.useFakeTimers();
  // Registered up front, so real timers return even if the test fails.
  onTestFinished(() => void vi.useRealTimers());
  const { runs, captioning, session } = await startRun(
    async () => "/videos/call.webm",
    () => new Promise(() => {}),
  );
  // Not awaited, because it cannot finish until the fake clock moves.
  void runs.settle();
  // Advancing by 0 ms lets pending promises run without using up any of the time limit.
  await vi.advanceTimersByTimeAsync(0);
  // The link is sent although the caption lines, whose flush never ends here, have not arrived.
  expect(captioning.saveSessionArtifactSnapshot).toBeCalledWith("/videos/call.webm");
  expect(session.get().phase).toBe("pausing");
  await vi.advanceTimersByTimeAsync(2000);
  expect(session.get().phase).toBe("ready");
});

test("a recording that outlasts the pause is linked when it is saved, and whoever leaves waits for that", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runs, linkLater, session } = await startRun(
    () => new Promise((resolve) => setTimeout(resolve, 30_000, "/videos/call.webm")),
  );
  const leave = vi.fn();
  void runs.settle().then(leave);
  await vi.advanceTimersByTimeAsync(20_000);
  // After 20 seconds the pause stops waiting for the recording, so the session is ready again, but
  // settle still holds back whoever leaves.
  expect([session.get().phase, leave.mock.calls]).toEqual(["ready", []]);
  await vi.advanceTimersByTimeAsync(10_000);
  // At 30 seconds in all the file is saved: its path is linked once, and leaving may go on.
  expect([linkLater.mock.calls, leave.mock.calls.length]).toEqual([[["/videos/call.webm"]], 1]);
});

test("a call whose captions are not saved says so, also when it is recorded", async () => {
  // Passing undefined keeps the default flush, while null takes away the caption session.
  const { session } = await startRun(async () => "/videos/call.webm", undefined, null);
  expect(session.get()).toMatchObject({ status: expect.stringContaining("Captions are not being saved.") });
});

test("a call whose sharing is ended from outside pauses, and says why", async () => {
  const { session } = await startRun(async () => "/videos/call.webm");
  sharedSound.dispatchEvent(new Event("ended"));
  // The event starts a pause that nobody here can await, so the state is polled until it has gone
  // through.
  await vi.waitFor(() =>
    expect(session.get()).toMatchObject({
      phase: "ready",
      status: expect.stringContaining("no longer shared"),
      stoppedText: "Captions and recording stopped",
    }),
  );
});
