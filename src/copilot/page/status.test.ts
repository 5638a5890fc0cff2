/*
 * Pins down the naming rules of the status helpers and the shape of the waveform, using plain
 * values without any rendering.
 */
import { expect, test } from "vitest";
import {
  captionSpeakerBadgeIndex,
  captionSpeakerLabel,
  formatElapsed,
  type PageFacts,
  pageStatus,
  statusTone,
} from "./status";
import { advanceHistory, barHeights } from "./waveform";

/**
 * Taken as it is, this gives "Ready"; each case below overrides only the facts it is about.
 */
const prepared: PageFacts = {
  isBusy: false,
  isTransitioning: false,
  connectionState: "idle",
  isPrepared: true,
  hasMaterials: true,
};

// The first two rows show that being busy or in transition outranks a live connection. In the
// fourth the status stays "Ready" and only the tone tells of the reconnecting.
test.each<[Partial<PageFacts>, string, string]>([
  [{ isBusy: true, connectionState: "live" }, "Preparing", "warning"],
  [{ isTransitioning: true, connectionState: "live" }, "Connecting", "warning"],
  [{ connectionState: "live" }, "Live", "accent"],
  [{ connectionState: "connecting" }, "Ready", "warning"],
  [{ isPrepared: false }, "Active", "info"],
  [{ isPrepared: false, hasMaterials: false }, "Draft", "plain"],
])("with %o the page is %s", (facts, status, tone) => {
  expect([pageStatus({ ...prepared, ...facts }), statusTone({ ...prepared, ...facts })]).toEqual([
    status,
    tone,
  ]);
});

// "5" wraps round to the first colour, as (5 - 1) % 4 is 0. "A" is no number, so its character
// code counts: 65 % 4 is 1, which gives badge 1 and the number 2.
test.each([
  [undefined, "Jana", 0],
  ["2", "Interviewer 2", 1],
  ["5", "Interviewer 5", 0],
  ["A", "Interviewer 2", 1],
])("the voice %s is %s", (sonioxSpeaker, label, badge) => {
  const voice = { speaker: "interviewer", sonioxSpeaker } as const;
  expect([captionSpeakerLabel(voice, "Elena", "Jana"), captionSpeakerBadgeIndex(voice)]).toEqual([
    label,
    badge,
  ]);
});

test("the minutes of a caption go on past the hour", () => {
  // 7,507 seconds are 125 minutes and 7 seconds. A negative time is held at zero.
  expect([7_507_000, 9000, -5].map(formatElapsed)).toEqual(["125:07", "00:09", "00:00"]);
});

test("a waveform begins as silence, and what is said enters at the right", () => {
  // A width of 300 needs 1.6 * 300 = 480 levels, so the first step fills up with zeros in front.
  const history = Array.from({ length: 20 }).reduce<number[]>((known) => advanceHistory(known, 1, 300), []);
  const bars = barHeights(history, 300, 32);
  expect([history.length, bars.length, Math.max(...bars.slice(0, 270))]).toEqual([480, 300, 0]);
  // Smoothing brings 20 loud ticks to about 0.98, close to the tallest bar of 6 at this height.
  expect(bars.at(-1)).toBeCloseTo(6, 0);
});
