/*
 * Keeps a zoom factor between its limits and writes it as a percentage, so 2 reads as "140%".
 */
import { isFiniteNumber } from "#lib/values";

export const MIN_WINDOW_ZOOM = 0.7;
export const MAX_WINDOW_ZOOM = 1.4;
export const DEFAULT_WINDOW_ZOOM = 0.8;

export function clampWindowZoomFactor(factor: number): number {
  // Math.min and Math.max would hand NaN on.
  if (!isFiniteNumber(factor)) return DEFAULT_WINDOW_ZOOM;
  return Math.min(MAX_WINDOW_ZOOM, Math.max(MIN_WINDOW_ZOOM, factor));
}

export function formatZoomPercent(factor: number): string {
  return `${Math.round(clampWindowZoomFactor(factor) * 100)}%`;
}
