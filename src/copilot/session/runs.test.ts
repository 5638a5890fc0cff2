import { expect, test, vi } from "vitest";
import { createStore } from "../../lib/store";
import type { CopilotContext } from "../context";
import { createRuns, type RunParts } from "./runs";

vi.mock("../audio/capture", () => {
  const stream = { getTracks: () => [] };
  return { captureCall: async () => ({ micStream: stream, systemStream: stream }) };
});

test("a pause links its recording at once, also while the server keeps the last lines waiting", async () => {
  const context = {
    activeInterview: createStore({ id: "first" }),
    state: {
      session: createStore({ phase: "ready" }),
      storage: createStore({ activeSession: { sessionId: "first-1" } }),
      form: createStore({ selectedInterviewLanguages: ["en"] }),
    },
  };
  const done = async () => {};
  const captioning = {
    beginStart: done,
    startCaptionStorage: done,
    startCaptionLanes: done,
    stopCaptionLanes: done,
    teardownCaptureLanes: done,
    flushCaptionPersistence: () => new Promise(() => {}),
    saveSessionArtifactSnapshot: vi.fn(done),
  };
  const recording = {
    startInterviewRecording: async () => "on",
    stopInterviewRecording: async () => "/videos/call.webm",
  };
  const runs = createRuns(
    context as unknown as CopilotContext<"session">,
    { captioning, recording, assistant: { beginRun: done } } as unknown as RunParts,
  );

  await runs.startLiveSession("headset");
  void runs.pause();
  await vi.waitFor(() => expect(captioning.saveSessionArtifactSnapshot).toBeCalledWith("/videos/call.webm"));
});
