import type { WindowBounds } from "../records/settings";
import { isFiniteNumber, isRecord } from "../values";

/** The opacities through which the control steps the answer overlay. */
export const ANSWER_OVERLAY_OPACITY_STEPS = [1, 0.85, 0.68, 0.5, 0.35] as const;

export function nearestOpacityStepIndex(opacity: number): number {
  const clamped = Math.min(1, Math.max(0.05, opacity));
  const distances = ANSWER_OVERLAY_OPACITY_STEPS.map((step) => Math.abs(step - clamped));
  return distances.indexOf(Math.min(...distances));
}

export function nextAnswerOverlayOpacity(opacity: number): number {
  const next = nearestOpacityStepIndex(opacity) + 1;
  return ANSWER_OVERLAY_OPACITY_STEPS[next % ANSWER_OVERLAY_OPACITY_STEPS.length]!;
}

/** Whole pixels, or null for anything that is no place on a screen. */
export function normalizeWindowBounds(value: unknown): WindowBounds | null {
  if (!isRecord(value)) return null;
  const { x, y, width, height } = value;
  if (!isFiniteNumber(x) || !isFiniteNumber(y) || !isFiniteNumber(width) || !isFiniteNumber(height))
    return null;
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}

export function windowBoundsKey({ x, y, width, height }: WindowBounds): string {
  return [x, y, width, height].join(":");
}

/** Window systems report bounds a pixel or two off; such a move is none. */
export function windowBoundsNearlyEqual(a: WindowBounds, b: WindowBounds, tolerance = 2): boolean {
  const sides = ["x", "y", "width", "height"] as const;
  return sides.every((side) => Math.abs(a[side] - b[side]) <= tolerance);
}
