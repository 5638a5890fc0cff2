/** One stretch of capture after the other: how it starts, and how what it produced is put away. */
import { patchStore } from "#lib/store";
import type { Assistant } from "../assist/assistant";
import { captureCall } from "../audio/capture";
import type { Captioning } from "../captions/captioning";
import type { CopilotContext } from "../context";
import type { Form } from "../form/form";
import type { Recording } from "../recording/recording";
import { UNSAVED_TEXT } from "./sessionState";
import { untilAborted, withTimeout } from "./waiting";

const RECORDING_STOP_TIMEOUT_MS = 20_000;
/** What a server that hangs is not told now it is told later: lines and links are kept on the device. */
const SERVER_TIMEOUT_MS = 2000;
const PAUSED_TEXT = "The session is paused: press Resume live to go on.";

export interface RunParts {
  captioning: Captioning;
  recording: Recording;
  assistant: Pick<Assistant, "beginRun">;
  form: Pick<Form, "beginRun">;
}

interface Run {
  /** Aborting it releases the microphone and the screen. */
  over: AbortController;
  started: Promise<void>;
  hasStarted: boolean;
  isStopping: boolean;
}

function startedText(
  languages: readonly string[],
  recording: "off" | "on" | "failed",
  isStored: boolean,
): string {
  const unsaved = isStored ? "" : `${UNSAVED_TEXT} `;
  if (recording === "failed")
    return `Live captions started. ${unsaved}Recording could not start - check Interview Recording settings.`;
  const saving =
    recording === "on"
      ? "Captions always run on separate mic and system lanes. "
      : "Captions are saving without video recording. ";
  return `Live session started (${languages.join(", ").toUpperCase()}). ${unsaved || saving}Press {processCaption} to generate a suggested reply.`;
}

export function createRuns(
  context: CopilotContext<"session">,
  { captioning, recording, assistant, form }: RunParts,
) {
  const { state, appendSessionLog } = context;
  const { session } = state;
  const phase = () => session.get().phase;
  let run: Run | null = null;
  let stopped = Promise.resolve();
  let lateRecordings: Promise<unknown> = Promise.resolve();
  let lastRecording: { sessionId: string | undefined; path: string } | null = null;

  const activeSessionId = () => state.storage.get().activeSession?.sessionId;
  /** A recording is linked to the caption session that it was made in, and to no other. */
  const lastRecordingPath = () =>
    lastRecording?.sessionId === activeSessionId() ? lastRecording?.path : undefined;

  async function capture(microphoneId: string, signal: AbortSignal): Promise<string> {
    const call = await untilAborted(signal, captureCall(microphoneId, signal));
    const live = { micStream: call.micStream, systemStream: call.systemStream, signal };
    const pauseWhenEnded = (stream: MediaStream, reason: string) => {
      for (const track of stream.getTracks()) {
        track.addEventListener("ended", () => void pauseLiveSession(reason), { signal });
      }
    };
    pauseWhenEnded(call.micStream, "The microphone is no longer available.");
    pauseWhenEnded(call.systemStream, "The screen or window is no longer shared.");

    // Waited for in any case: a session that the server has opened must be known when the interview is ended.
    await captioning.startCaptionStorage(context.activeInterview.get()?.id ?? null);
    signal.throwIfAborted();
    assistant.beginRun();
    form.beginRun();
    const lanesStarted = untilAborted(signal, captioning.startCaptionLanes(live));
    const videoTracks = call.videoStream?.getVideoTracks() ?? [];
    const recordingStarted = recording.startInterviewRecording(live, videoTracks, lanesStarted);
    const [recorded] = await Promise.all([untilAborted(signal, recordingStarted), lanesStarted]);
    return startedText(
      state.form.get().selectedInterviewLanguages,
      recorded,
      activeSessionId() !== undefined,
    );
  }

  async function startLiveSession(microphoneId: string): Promise<void> {
    if (phase() !== "ready") return;
    const over = new AbortController();
    const { status: invitation } = session.get();
    patchStore(session, { phase: "starting", copilotError: null, stoppedText: "", status: "" });
    captioning.beginStart();

    const started = capture(microphoneId, over.signal).then(
      (status) => {
        if (over.signal.aborted) return;
        current.hasStarted = true;
        patchStore(session, { phase: "capturing", startedOnce: true, status });
      },
      (error) => {
        if (over.signal.aborted) return;
        context.showError(error, "Failed to start audio capture.");
        patchStore(session, { hasStartFailed: true, status: invitation });
        release();
        patchStore(session, { phase: "ready" });
      },
    );
    const current: Run = { over, started, hasStarted: false, isStopping: false };
    run = current;
    await started;
  }

  /** Lets go of everything at once. */
  function release(): void {
    captioning.teardownCaptureLanes();
    run?.over.abort();
    run = null;
  }

  /** A recording that takes long to save is not waited for, but never given up: it is linked when it is there. */
  async function stopRecording(): Promise<void> {
    const sessionId = activeSessionId();
    const link = captioning.recordingLinker();
    const saved = recording.stopInterviewRecording();
    if (await withTimeout(RECORDING_STOP_TIMEOUT_MS, saved)) {
      const path = await saved;
      if (path) lastRecording = { sessionId, path };
      return;
    }
    lateRecordings = Promise.all([lateRecordings, saved.then(link)]);
    appendSessionLog(`The recording is still being saved into ${await recording.recordingsRoot()}.`, "warn");
  }

  async function putAway(ending: Run, preserveSessionState: boolean): Promise<void> {
    if (!ending.hasStarted) ending.over.abort();
    const recorded = stopRecording();
    // Lanes that could not be stopped in order are torn down below.
    await captioning.stopCaptionLanes().catch(() => {});
    // The server may be slow to take the last lines; microphone and screen are not held for that.
    const flushed = captioning.flushCaptionPersistence();
    await recorded;
    if (run === ending) release();
    await withTimeout(SERVER_TIMEOUT_MS, ending.started);
    // The interview's end sends it all once more.
    if (!preserveSessionState) return;
    // The recording's link doesn't wait for the lines: a quit may come before these have arrived.
    const linked = captioning.saveSessionArtifactSnapshot(lastRecordingPath());
    await withTimeout(SERVER_TIMEOUT_MS, Promise.all([flushed, linked]));
  }

  /** Stops the run, once however often it is asked for. A start is given up where it stands. */
  function stopCapture({ preserveSessionState }: { preserveSessionState: boolean }): Promise<void> {
    if (run && !run.isStopping) {
      run.isStopping = true;
      stopped = putAway(run, preserveSessionState).catch((error) => context.showError(error));
    }
    return stopped;
  }

  /** `reason` says why, where nobody asked for the pause. */
  async function pause(reason?: string): Promise<void> {
    if (phase() === "starting" || phase() === "capturing") {
      const stopped = state.recording.get().isRecording
        ? "Captions and recording stopped"
        : "Captions stopped";
      patchStore(session, { phase: "pausing", status: "", stoppedText: reason === undefined ? "" : stopped });
    }
    await stopCapture({ preserveSessionState: true });
    if (phase() !== "pausing") return;
    const status = reason ? `${reason} ${PAUSED_TEXT}` : session.get().status || PAUSED_TEXT;
    patchStore(session, { phase: "ready", status });
  }

  /** Asked for during a start, it follows the start: that may yet fail, and say why. */
  async function pauseLiveSession(reason?: string): Promise<void> {
    if (phase() === "starting") await run?.started;
    if (phase() === "capturing") await pause(reason);
  }

  /** Pauses, and waits also for the recordings that a pause does not wait for. */
  const settle = () => pause().then(() => lateRecordings);

  return { startLiveSession, pauseLiveSession, settle, stopCapture, release, lastRecordingPath };
}
