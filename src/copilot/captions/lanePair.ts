/*
 * Ties one run's audio graph to its two caption lanes. Sound goes from the graph into a queue for
 * each side and over the bridge to that side's session; results come back through
 * `handleCaptionResult` as line updates for `onUpdate`. `start` opens the lanes before the graph,
 * because the queues need the session ids. `stop` ends the sound first and keeps the lanes open
 * for late words, whereas `teardown` drops both at once.
 */
import type { CaptionResult, CaptionSpeaker, KestrovaBridge } from "#bridge";
import { sleepWithAbort } from "#client/backend/retry";
import { buildLaneAudioGraph, type LaneAudioGraph } from "../audio/graph";
import { createLaneAudio, type LaneAudio } from "../audio/laneAudio";
import type { LevelMeter } from "../audio/levels";
import type { LiveRun } from "../context";
import { createLanes, type Lane, type LanesInputs } from "./lanes";
import { applyCaptionResult, type CaptionLineUpdate, flushCaptionTracks } from "./tokens";

/** So long after the last voice a stop still waits for its words: a lane that is stopped hears no more results. */
const LAST_WORDS_MS = 2500;
const LAST_WORDS_POLL_MS = 50;

interface LanePairInputs extends Omit<LanesInputs, "bridge" | "onResult" | "onInterrupted"> {
  bridge: KestrovaBridge;
  run: LiveRun;
  meter: LevelMeter;
  onUpdate(update: CaptionLineUpdate): void;
}

export type CaptureLanePair = ReturnType<typeof createLanePair>;

/** The way of one run's sound: through the audio graph and the two lanes, and back as words. */
export function createLanePair({ run, meter, onUpdate, ...inputs }: LanePairInputs) {
  let graph: LaneAudioGraph | undefined;
  let audio: Record<CaptionSpeaker, LaneAudio> | undefined;
  /** When each lane finished its last line; 0 while one is under way. */
  const settledAt = { candidate: 0, interviewer: 0 };

  const lanes = createLanes({
    ...inputs,
    onResult: handleCaptionResult,
    onInterrupted: ({ kind, captionTrackStates }) =>
      flushCaptionTracks(captionTrackStates, kind).forEach(onUpdate),
  });

  function handleCaptionResult({ id, kind, captionTrackStates }: Lane, result: CaptionResult): void {
    for (const update of applyCaptionResult(captionTrackStates, id, kind, result)) {
      // If one result gives several updates, the last decides: a pending one leaves 0, which is
      // earlier than any voice and so keeps `stop` waiting.
      settledAt[kind] = update.pending ? 0 : performance.now();
      onUpdate(update);
    }
  }

  function teardown(): void {
    graph?.close();
    lanes.close();
  }

  function requireOpen(): void {
    run.signal.throwIfAborted();
    if (lanes.isClosed())
      throw new Error(lanes.refusal() || "The captions ended while they were starting. Start again.");
  }

  async function start(): Promise<void> {
    const { candidateSessionId, interviewerSessionId } = await lanes.start();
    // The run can be aborted, or the lanes can close, during either wait in `start`, so this is
    // asked after each of them.
    requireOpen();
    const audioOf = (sessionId: string) =>
      createLaneAudio((audioChunk) =>
        inputs.bridge.copilotSendRealtimeCaptionAudio({ sessionId, audioChunk }),
      );
    const both = { candidate: audioOf(candidateSessionId), interviewer: audioOf(interviewerSessionId) };
    audio = both;
    graph = await buildLaneAudioGraph(run, (lane, chunk, level, levels) => {
      meter.measure(levels, performance.now());
      both[lane].queueLaneAudio(chunk, level);
    });
    requireOpen();
  }

  function awaitsWords(lane: CaptionSpeaker): boolean {
    const voiceAt = audio?.[lane].laneLastVoiceAt() ?? 0;
    // With a voice at 10,000 ms and the last line settled at 9,000, the lane is waited for until
    // 12,500 at the latest. A lane without audio compares with 0 and is never waited for.
    return settledAt[lane] < voiceAt && performance.now() - voiceAt < LAST_WORDS_MS;
  }

  /** Lets the last words through first. */
  async function stop(): Promise<void> {
    // From here a lost lane is dropped instead of retried. Once both are gone the lanes are
    // closed, which also ends the loop below.
    lanes.stopReconnecting();
    await graph?.flushProcessing();
    graph?.close();
    for (const { flushLaneAudio } of Object.values(audio ?? {})) flushLaneAudio();
    while (!lanes.isClosed() && (awaitsWords("candidate") || awaitsWords("interviewer"))) {
      await sleepWithAbort(LAST_WORDS_POLL_MS);
    }
    teardown();
  }

  return { start, stop, teardown };
}
