import type { CaptionSpeaker } from "../../../bridge";

export interface LaneLevel {
  /** Of the newest chunk, from 0 to 1. */
  raw: number;
  smoothed: number;
}

/** They change fifty times a second, so nobody is told: whoever draws them reads them at each frame. */
export type AudioLevels = Readonly<Record<CaptionSpeaker, Readonly<LaneLevel>>>;

const SMOOTHING_INTERVAL_MS = 16;

export type LevelMeter = ReturnType<typeof createLevelMeter>;

export function createLevelMeter() {
  const levels = { candidate: { raw: 0, smoothed: 0 }, interviewer: { raw: 0, smoothed: 0 } };
  let smoothedAt = Number.NEGATIVE_INFINITY;
  return {
    levels: levels as AudioLevels,
    measure(heard: Record<CaptionSpeaker, number>, now: number): void {
      levels.candidate.raw = heard.candidate;
      levels.interviewer.raw = heard.interviewer;
      if (now - smoothedAt <= SMOOTHING_INTERVAL_MS) return;
      smoothedAt = now;
      for (const level of Object.values(levels)) level.smoothed = level.smoothed * 0.7 + level.raw * 0.3;
    },
    reset(): void {
      for (const level of Object.values(levels)) Object.assign(level, { raw: 0, smoothed: 0 });
    },
  };
}
