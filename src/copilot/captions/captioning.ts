import type { CaptionSpeaker } from "#bridge";
import { patchStore } from "#lib/store";
import { createLevelMeter } from "../audio/levels";
import type { CopilotContext, LiveRun } from "../context";
import { type CaptionStorage, createCaptionStorage } from "../storage/captionStorage";
import { type CaptureLanePair, createLanePair } from "./lanePair";
import { createTranscript } from "./transcript";

const RECENT_MS = 30 * 60_000;

interface CaptioningInputs {
  /** No more captions will come: they are refused, the connection is given up, or the lanes ran out of time. */
  pauseLiveSession(reason: string): unknown;
  /** "" where there is no folder for recordings. */
  recordingsRoot(): Promise<string>;
}

export interface Captioning extends Omit<CaptionStorage, "takeLine"> {
  beginStart(): void;
  /** Both lanes or none. They end with the run's signal at the latest; its tracks stay the caller's. */
  startCaptionLanes(run: LiveRun): Promise<void>;
  /** Lets the last words through, then ends both lanes. */
  stopCaptionLanes(): Promise<void>;
  /** Ends them at once. */
  teardownCaptureLanes(): void;
  /** Empties the page. What is still on its way to the server is not lost by that. */
  clearCaptions(): void;
  swapSpeakers(): void;
  /** How loud each side is at this moment, from 0 to 1. */
  levels(): Record<CaptionSpeaker, number>;
}

/** From the sound of a call to its stored lines. */
export function createCaptioning(
  context: CopilotContext<"audio" | "captions" | "storage">,
  { pauseLiveSession, recordingsRoot }: CaptioningInputs,
): Captioning {
  const { state, appendSessionLog } = context;
  const meter = createLevelMeter(state.audio);
  const { takeLine, ...storage } = createCaptionStorage(context, state.storage, recordingsRoot);
  const transcript = createTranscript(state.captions, takeLine);
  let pair: CaptureLanePair | null = null;

  function teardownCaptureLanes(): void {
    pair?.teardown();
    pair = null;
    meter.reset();
    patchStore(state.captions, { connectionState: "idle", speakersSwapped: false });
  }

  /** One side alone may be a radio, or the room after the call. */
  const isInConversation = () =>
    (["candidate", "interviewer"] as const).every((side) =>
      state.captions
        .get()
        .captionLines.some(({ speaker, ts }) => speaker === side && ts > Date.now() - RECENT_MS),
    );

  /** The limit is for calls that somebody forgot. One that is still held gets new lanes on the same sound. */
  async function goOnOrPause(run: LiveRun): Promise<void> {
    if (isInConversation()) {
      patchStore(state.captions, { connectionState: "connecting" });
      if (
        await startCaptionLanes(run).then(
          () => true,
          () => false,
        )
      )
        return;
    }
    // A later run may have begun.
    if (!run.signal.aborted) pauseLiveSession("Live captions end after two hours.");
  }

  async function startCaptionLanes(run: LiveRun): Promise<void> {
    run.signal.throwIfAborted();
    const bridge = window.kestrova;
    if (!bridge) throw new Error("Live captions are only available in the desktop app.");
    const target = context.syncTarget();
    if (!target) throw new Error("Sync backend is not configured for live captions.");
    const chosen = state.form.get().selectedInterviewLanguages;
    const languageWhitelist = chosen.length > 0 ? [...chosen] : ["en"];

    let isRunning = false;
    pair?.teardown();
    const own: CaptureLanePair = createLanePair({
      bridge,
      run,
      meter,
      request: { ...target, language: languageWhitelist[0] ?? "en", languageWhitelist },
      appendSessionLog,
      onConnection: (connectionState) => patchStore(state.captions, { connectionState }),
      onUpdate: transcript.upsertCaptionLine,
      onEnded: (reason) => isRunning && pauseLiveSession(reason || "The captions have stopped."),
      onTimeUp: () => isRunning && void goOnOrPause(run),
    });
    pair = own;
    // A later run may have begun when this one is let go.
    const release = () => (pair === own ? teardownCaptureLanes() : own.teardown());
    run.signal.addEventListener("abort", release, { once: true });
    try {
      await own.start();
      isRunning = true;
    } catch (error) {
      release();
      throw error;
    }
  }

  return {
    ...storage,
    beginStart: () => patchStore(state.captions, { connectionState: "connecting", speakersSwapped: false }),
    startCaptionLanes,
    stopCaptionLanes: async () => pair?.stop(),
    teardownCaptureLanes,
    clearCaptions: () => patchStore(state.captions, { captionLines: [], speakersSwapped: false }),
    swapSpeakers() {
      transcript.swapSpeakers();
      context.setStatus("Swapped Me and Interviewer labels for this session.");
    },
    levels: meter.levels,
    stop() {
      teardownCaptureLanes();
      storage.stop();
    },
  };
}
