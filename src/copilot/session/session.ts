/** The way of an interview: prepared, live and paused any number of times, and ended or left for another. */
import { derive, onChange, patchStore, together } from "#lib/store";
import type { Assistant } from "../assist/assistant";
import type { Captures } from "../captures/captures";
import { type CopilotContext, interviewKey } from "../context";
import type { Devices } from "../devices/devices";
import type { Form } from "../form/form";
import { createRuns, type RunParts } from "./runs";
import { INITIAL_STATUS, workspaceOpen } from "./sessionState";
import { withTimeout } from "./waiting";

export type Session = ReturnType<typeof createSession>;

const LIVE_CAPTURE_STOP_TIMEOUT_MS = 25_000;
const SERVER_TIMEOUT_MS = 8000;
const STILL_PREPARED_TEXT = "The assistant is still prepared: press Start live to go on.";

interface SessionParts extends RunParts {
  assistant: Pick<Assistant, "beginRun" | "reset">;
  devices: Devices;
  captures: Captures;
  form: Form;
  abortInterview(): void;
}

export function createSession(context: CopilotContext<"session">, parts: SessionParts) {
  const { inputs, bridge, state, activeInterview } = context;
  const { captioning, assistant, devices, captures, form } = parts;
  const { session } = state;
  const runs = createRuns(context, parts);
  let leaving = Promise.resolve();

  const dismissError = () => patchStore(session, { copilotError: null, hasStartFailed: false });

  function openStartDialog(): void {
    dismissError();
    patchStore(session, { startDialogOpen: true });
    void devices.loadDevices();
  }

  const closeStartDialog = () => patchStore(session, { startDialogOpen: false });

  async function confirmStartSession(): Promise<void> {
    const { selectedMicrophoneId, selectedSystemSourceId } = state.devices.get();
    const isThere = await bridge.displayMediaRememberSource?.(selectedSystemSourceId).catch(() => false);
    if (!session.get().startDialogOpen) return;
    if (isThere === false) {
      context.showError(
        "The selected system audio source is no longer available. Refresh the list and try again.",
      );
      return;
    }
    closeStartDialog();
    await runs.startLiveSession(selectedMicrophoneId);
  }

  /** Stores what the interview produced, then forgets it: nothing of it may go out with the next one. */
  async function putInterviewAway(isEnded: boolean): Promise<void> {
    const leftAt = Date.now();
    // Whoever has removed it themselves was told that its captions go with it.
    const isRemoved = !isEnded && !activeInterview.get();
    parts.abortInterview();
    if (state.devices.get().sourcePickerOpen) devices.cancelDisplaySource();
    captures.takeStagedCaptures();
    try {
      await withTimeout(LIVE_CAPTURE_STOP_TIMEOUT_MS, runs.stopCapture({ preserveSessionState: false }));
      runs.release();
      // What a server that hangs is not told now it is told later: lines and links are kept on the device.
      await withTimeout(
        SERVER_TIMEOUT_MS,
        Promise.all([captioning.finalizeCaptionSession(runs.lastRecordingPath()), assistant.reset(isEnded)]),
      );
    } finally {
      captioning.clearCaptions();
      // With the log gone, this is the only place left to say that captions did not reach the server.
      const failure = session.get().sessionLog.findLast(({ level, ts }) => level === "error" && ts >= leftAt);
      if (failure && !isRemoved) context.showError(failure.message);
      patchStore(session, { phase: "closed", sessionLog: [] });
    }
  }

  /** The interview is over, or another has taken its place. */
  function resetAssistantSession(isEnded = false): Promise<void> {
    if (session.get().phase === "ending") return leaving;
    patchStore(session, {
      phase: "ending",
      startedOnce: false,
      startDialogOpen: false,
      mustKnowOpen: false,
      stoppedText: "",
    });
    leaving = putInterviewAway(isEnded);
    return leaving;
  }

  function endInterview(): Promise<void> {
    if (session.get().phase === "ending") return leaving;
    patchStore(session, { copilotError: null, status: INITIAL_STATUS });
    const left = resetAssistantSession(true);
    form.reset();
    inputs.interviews.endInterview();
    devices.reset();
    captures.forgetRegion();
    return left;
  }

  const activeKey = derive([activeInterview], interviewKey);

  /** Removed from the calendar, with its profile or by itself, or not shared any more. A call that has begun goes on. */
  const isCancelled = derive(
    [inputs.interviews, session],
    ({ activeInterview: active, interviews, load }, { phase, startedOnce }) =>
      active !== null &&
      load === "done" &&
      !interviews.some(({ id }) => id === active.id) &&
      !startedOnce &&
      (phase === "closed" || phase === "ready"),
  );

  /** After a restart. Without its interview, nothing of the rest of the call would be stored. */
  async function resumeInterview(id: string): Promise<void> {
    const signal = context.interviewSignal();
    const outcome = await inputs.resumeInterview(id);
    if (outcome === "gone" && !signal.aborted) void resetAssistantSession();
  }

  /**
   * A prepared assistant opens the workspace, unless what it remembers is of another interview. Asked after a restart, a
   * preparation and a change of interview.
   */
  function followPreparation(): void {
    const { assistantSnapshot, preparedInterviewKey } = state.preparation.get();
    const { phase, status } = session.get();
    const isInUse = assistantSnapshot.isPrepared || workspaceOpen(session.get());
    if (phase === "ending" || !isInUse) return;

    const isRestarted = phase === "closed" && !activeInterview.get();
    if (isRestarted && assistantSnapshot.interviewId) {
      // Once it is active, this is asked again.
      void resumeInterview(assistantSnapshot.interviewId);
      return;
    }
    if (activeKey.get() !== preparedInterviewKey) {
      void resetAssistantSession();
      return;
    }
    if (phase !== "closed") return;
    const wasPreparedBefore = status === INITIAL_STATUS;
    patchStore(session, { phase: "ready", status: wasPreparedBefore ? STILL_PREPARED_TEXT : status });
  }

  const stopFollowing = together(
    onChange(isCancelled, (isOver) => isOver && inputs.interviews.endInterview()),
    onChange(activeKey, () => {
      if (state.preparation.get().isPreparingAgent) void resetAssistantSession();
      else followPreparation();
    }),
    onChange(
      derive([state.preparation], ({ assistantSnapshot }) => assistantSnapshot),
      followPreparation,
    ),
  );

  /** Before the person signs out, changes the group or quits. Null when there is nothing to wait for. */
  function settle(): Promise<void> | null {
    if (!context.hasWorkInHand.get()) return null;
    if (state.devices.get().sourcePickerOpen) devices.cancelDisplaySource();
    return withTimeout(LIVE_CAPTURE_STOP_TIMEOUT_MS, Promise.all([runs.settle(), leaving])).then(() => {});
  }

  return {
    openStartDialog,
    closeStartDialog,
    confirmStartSession,
    pauseLiveSession: runs.pauseLiveSession,
    endInterview,
    /** Somebody is in an interview at this moment, or about to be. */
    isCallRunning: () => ["starting", "capturing"].includes(session.get().phase),
    settle,
    setMustKnowOpen: (mustKnowOpen: boolean) => patchStore(session, { mustKnowOpen }),
    dismissError,
    /** A workspace can close without warning, when its sign-in runs out: what can still be saved is. */
    async stop(): Promise<void> {
      stopFollowing();
      parts.abortInterview();
      await settle();
      runs.release();
    },
  };
}
