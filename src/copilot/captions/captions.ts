/*
 * Turns a captured call into transcript lines and keeps them in a store. Starting opens the
 * caption lanes first, then the audio graph that feeds them; results come back through the lanes
 * and are merged into lines by their id. One teardown serves a stop, an abort and a failed start,
 * and the phase of the run decides what late events may still do. The lines outlive the lanes,
 * while the connection state and the speaker swap are reset with them.
 */
import type { CaptionResult, CaptionSpeaker } from "../../../bridge";
import { sleepWithAbort } from "../../lib/backend/retry";
import { normalizeServerUrl } from "../../lib/backend/serverUrl";
import { createStore, patchStore, type Readable } from "../../lib/store";
import { withoutMissing } from "../../lib/values";
import type { CapturedCall } from "../audio/capture";
import { buildLaneAudioGraph, type LaneAudioGraph } from "../audio/graph";
import { createLaneAudio } from "../audio/laneAudio";
import { type AudioLevels, createLevelMeter } from "../audio/levels";
import { type AppendSessionLog, type ConnectionState, createLanes, type Lane } from "./lanes";
import type { CaptionLine } from "./lines";
import { cleanCaptionPromptEcho, isTranscriptionPromptEcho, tidyCaptionPunctuation } from "./text";
import { applyCaptionResult, type CaptionLineUpdate } from "./tokens";

/** So long after the last voice a stop still waits for its words: a lane that is stopped hears no more results. */
const LAST_WORDS_MS = 2500;
const LAST_WORDS_POLL_MS = 50;

interface CaptionsInputs {
  workspace: Readable<{ serverUrl: string; clientId: string }>;
  appendSessionLog: AppendSessionLog;
}

interface LanesOptions {
  languages: readonly string[];
  /** Ends the lanes at once, also while they start. */
  signal: AbortSignal;
  /** A device went away, the connection is given up or the lanes ran out of time. Told once, and never after a stop. */
  onEnded(): void;
}

export interface CaptureLanePair {
  /** Lets the last words through, then ends both lanes and releases the call. */
  stop(): Promise<void>;
}

export interface Captions {
  captionLines: Readable<readonly CaptionLine[]>;
  lanes: Readable<{ connectionState: ConnectionState; speakersSwapped: boolean }>;
  levels: AudioLevels;
  /** Tells of every line that appears or changes. Returns what ends that. */
  onLine(listener: (line: CaptionLine, isNew: boolean) => void): () => void;
  startCaptionLanes(call: CapturedCall, options: LanesOptions): Promise<CaptureLanePair>;
  swapSpeakers(): void;
  clearCaptionLines(): void;
}

const otherSpeaker = (speaker: CaptionSpeaker) => (speaker === "candidate" ? "interviewer" : "candidate");

/** From the sound of a call to the lines of its transcript. */
export function createCaptions({ workspace, appendSessionLog }: CaptionsInputs): Captions {
  const captionLines = createStore<readonly CaptionLine[]>([]);
  const state = createStore({ connectionState: "idle" as ConnectionState, speakersSwapped: false });
  const meter = createLevelMeter();
  const listeners = new Set<(line: CaptionLine, isNew: boolean) => void>();

  function upsertCaptionLine(update: CaptionLineUpdate): void {
    const { lineKey: id, pending, sonioxSpeaker, transcriptSpeaker } = update;
    // Cleaning comes first, since a text may be empty or a mere echo only afterwards. Such an
    // update is dropped, and an earlier version of its line stays as it was.
    const text = tidyCaptionPunctuation(cleanCaptionPromptEcho(update.text));
    if (!text || isTranscriptionPromptEcho(text)) return;
    const lines = captionLines.get();
    const at = lines.findLastIndex((line) => line.id === id);
    const known: CaptionLine | undefined = lines[at];
    // A repeated result changes nothing, so neither the listeners nor the store hear of it.
    if (known?.text === text && known.pending === pending) return;
    // Counts for new lines alone. A known line keeps its speaker and its time, which a swap or a
    // later result would otherwise disturb.
    const side = state.get().speakersSwapped ? otherSpeaker(transcriptSpeaker) : transcriptSpeaker;
    // Lines are ordered by their times, so two of one result must not have the same.
    const { ts, speaker } = known ?? { ts: Math.max(Date.now(), (lines.at(-1)?.ts ?? 0) + 1), speaker: side };
    const line = withoutMissing({ id, ts, text, speaker, sonioxSpeaker, pending });
    // Listeners are told before the store changes: one that reads captionLines here still finds
    // the former lines.
    for (const listener of listeners) listener(line, !known);
    captionLines.set(known ? lines.with(at, line) : [...lines, line]);
  }

  async function startCaptionLanes(call: CapturedCall, { languages, signal, onEnded }: LanesOptions) {
    signal.throwIfAborted();
    const bridge = window.kestrova;
    if (!bridge) throw new Error("Live captions are only available in the desktop app.");
    const { clientId } = workspace.get();
    const serverUrl = normalizeServerUrl(workspace.get().serverUrl);
    if (!serverUrl || !clientId) throw new Error("Sync backend is not configured for live captions.");
    const languageWhitelist = languages.length > 0 ? [...languages] : ["en"];

    /** When each lane last finished a line. */
    const settledAt = { candidate: 0, interviewer: 0 };
    let graph: LaneAudioGraph | undefined;
    // Moves forward only. An abort or a failure can lead to "over" from any earlier phase.
    let phase: "starting" | "running" | "stopping" | "over" = "starting";
    let hasEnded = false;

    function handleCaptionResult({ id, kind, tracks }: Lane, result: CaptionResult): void {
      for (const update of applyCaptionResult(tracks, id, kind, result)) {
        upsertCaptionLine(update);
        // An unfinished line sets this back to 0, so its lane counts as owing words until the line
        // is finished. If a result brings several updates, the last one decides.
        settledAt[kind] = update.pending ? 0 : performance.now();
      }
    }

    function ended(): void {
      // Noted even while starting, when nobody is told yet: the check before "running" then makes
      // the start fail.
      hasEnded = true;
      if (phase !== "running") return;
      // Changed before the call, so that a second track or lane that ends is not reported again.
      // The lanes themselves stay open until a stop or an abort.
      phase = "stopping";
      onEnded();
    }

    const lanes = createLanes({
      bridge,
      request: { serverUrl, clientId, language: languageWhitelist[0], languageWhitelist },
      appendSessionLog,
      // A lane that closes late must not overwrite the "idle" that the teardown has set.
      onConnection: (connectionState) => phase !== "over" && patchStore(state, { connectionState }),
      onResult: handleCaptionResult,
      onEnded: ended,
    });

    function teardownCaptureLanes(): void {
      // Stands before the check on purpose. An abort can come while the graph is still being
      // built; the failed start then calls this a second time, and only now is there a graph to
      // close.
      graph?.close();
      if (phase === "over") return;
      phase = "over";
      signal.removeEventListener("abort", teardownCaptureLanes);
      lanes.close();
      call.release();
      meter.reset();
      state.set({ connectionState: "idle", speakersSwapped: false });
    }
    // An abort before this point is caught by the check at the top, as a signal that has already
    // fired would not call the listener. From here on, the call is released by the teardown.
    signal.addEventListener("abort", teardownCaptureLanes);

    try {
      // The lanes come before the graph because their session ids are needed to address the audio.
      const ids = await lanes.start();
      signal.throwIfAborted();
      const audioOf = (sessionId: string) =>
        createLaneAudio((audioChunk) => bridge.copilotSendRealtimeCaptionAudio({ sessionId, audioChunk }));
      const audio = { candidate: audioOf(ids.candidate), interviewer: audioOf(ids.interviewer) };
      graph = await buildLaneAudioGraph(call, (lane, chunk, levels) => {
        meter.measure(levels, performance.now());
        audio[lane].queueLaneAudio(chunk, levels[lane]);
      });
      signal.throwIfAborted();
      const tracks = [...call.micStream.getTracks(), ...call.systemStream.getTracks()];
      // A track that ended before its listener was added would not tell of it again. Nothing is
      // awaited between this check and the listeners, so no end slips through.
      if (hasEnded || tracks.some(({ readyState }) => readyState === "ended")) {
        throw new Error("The captions ended while they were starting. Start again.");
      }
      for (const track of tracks) track.addEventListener("ended", ended);
      phase = "running";

      const awaitsWords = (lane: CaptionSpeaker) => {
        const voiceAt = audio[lane].lastVoiceAt();
        // With a voice at 10,000 ms and the last line finished at 9,000, words are still owed, and
        // are waited for until 12,500. A line finished at 10,400 ends the wait.
        return settledAt[lane] < voiceAt && performance.now() - voiceAt < LAST_WORDS_MS;
      };
      const stop = async () => {
        if (phase === "over") return;
        phase = "stopping";
        // From here the order matters: no new connections, then the graph hands over what it holds
        // and closes, then the queues are sent. Only after that can the last words come back.
        lanes.stopReconnecting();
        await graph?.flushProcessing();
        graph?.close();
        for (const { flushLaneAudio } of Object.values(audio)) flushLaneAudio();
        // Without a live connection no words can come, so the wait ends. That also holds after an
        // abort, whose teardown sets the state to "idle".
        while (
          state.get().connectionState === "live" &&
          (awaitsWords("candidate") || awaitsWords("interviewer"))
        ) {
          await sleepWithAbort(LAST_WORDS_POLL_MS);
        }
        teardownCaptureLanes();
      };
      return { stop };
    } catch (error) {
      // Also reached after an abort, where most of the teardown has been done and is skipped.
      teardownCaptureLanes();
      throw error;
    }
  }

  function swapSpeakers(): void {
    // The flag is for lines still to come; those already there are relabelled below. A second swap
    // restores both.
    patchStore(state, { speakersSwapped: !state.get().speakersSwapped });
    const swapped = captionLines
      .get()
      .map((line) => ({ ...line, speaker: otherSpeaker(line.speaker) }) as const);
    // Each line is passed on as a change, not as a new one, so that listeners can correct what
    // they took before.
    for (const listener of listeners) for (const line of swapped) listener(line, false);
    captionLines.set(swapped);
  }

  return {
    captionLines,
    lanes: state,
    levels: meter.levels,
    onLine(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    startCaptionLanes,
    swapSpeakers,
    // Listeners are not told, and the speaker swap stays. If a result for a cleared line still
    // arrives, the line appears again as a new one.
    clearCaptionLines: () => captionLines.set([]),
  };
}
