import { expect, onTestFinished, test, vi } from "vitest";
import { createStore } from "../../lib/store";
import type { CopilotContext } from "../context";
import { createRuns, type RunParts } from "./runs";

vi.mock("../audio/capture", () => {
  const stream = { getTracks: () => [] };
  return { captureCall: async () => ({ micStream: stream, systemStream: stream }) };
});

/** A call that is being recorded. */
async function startRun(saveRecording: () => Promise<string>, flushCaptionPersistence = async () => {}) {
  const context = {
    activeInterview: createStore({ id: "first" }),
    appendSessionLog() {},
    state: {
      session: createStore({ phase: "ready" }),
      storage: createStore({ activeSession: { sessionId: "first-1" } }),
      form: createStore({ selectedInterviewLanguages: ["en"] }),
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
    { captioning, recording, assistant: { beginRun: done } } as unknown as RunParts,
  );

  await runs.startLiveSession("headset");
  return { runs, captioning, linkLater, phase: () => context.state.session.get().phase };
}

test("a pause links its recording at once, also while the server keeps the last lines waiting", async () => {
  const { runs, captioning } = await startRun(
    async () => "/videos/call.webm",
    () => new Promise(() => {}),
  );
  void runs.pauseLiveSession();
  await vi.waitFor(() => expect(captioning.saveSessionArtifactSnapshot).toBeCalledWith("/videos/call.webm"));
});

test("a recording that outlasts the pause is linked when it is saved, and whoever leaves waits for that", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runs, linkLater, phase } = await startRun(
    () => new Promise((resolve) => setTimeout(resolve, 30_000, "/videos/call.webm")),
  );
  const leave = vi.fn();
  void runs.settle().then(leave);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([phase(), leave.mock.calls]).toEqual(["ready", []]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([linkLater.mock.calls, leave.mock.calls.length]).toEqual([[["/videos/call.webm"]], 1]);
});
