/*
 * Keeps the latest levels of both lanes for whoever asks, and beside them a smoothed copy that
 * decides the speaking flags in the store.
 */
import type { CaptionSpeaker } from "#bridge";
import { patchStore, type Store } from "#lib/store";
import type { AudioState } from "./audioState";

type Levels = Record<CaptionSpeaker, number>;

const SILENCE: Levels = { candidate: 0, interviewer: 0 };
const SMOOTHING_INTERVAL_MS = 16;
const SPEAKING_LEVEL = 0.03;

export type LevelMeter = ReturnType<typeof createLevelMeter>;

/** The levels change a hundred times a second. Whoever draws them asks; the store only learns who is speaking. */
export function createLevelMeter(audio: Store<AudioState>) {
  let raw = SILENCE;
  let smoothed = SILENCE;
  let smoothedAt = Number.NEGATIVE_INFINITY;

  function setSmoothed(levels: Levels): void {
    smoothed = levels;
    patchStore(audio, {
      candidateSpeaking: levels.candidate > SPEAKING_LEVEL,
      interviewerSpeaking: levels.interviewer > SPEAKING_LEVEL,
    });
  }

  return {
    levels: () => raw,
    measure(levels: Levels, now: number): void {
      raw = levels;
      // A measurement that comes too early still replaces the raw levels but is left out of the
      // smoothing.
      if (now - smoothedAt <= SMOOTHING_INTERVAL_MS) return;
      smoothedAt = now;
      // One chunk at 0.2 after silence gives 0.06, which counts as speaking. Two silent ones then
      // give 0.042 and 0.0294, and the flag falls.
      const smooth = (lane: CaptionSpeaker) => smoothed[lane] * 0.7 + levels[lane] * 0.3;
      setSmoothed({ candidate: smooth("candidate"), interviewer: smooth("interviewer") });
    },
    reset(): void {
      raw = SILENCE;
      setSmoothed(SILENCE);
    },
  };
}
