/** The overlay's look and measures, as the main process and the page both know them. */
import type { AnswerDisplayStyle } from "#bridge";
import { clamp, isFiniteNumber } from "#lib/values";

export const TOOL_RAIL_WIDTH = 38;
export const OVERLAY_CHROME_HEIGHT = 30;
export const OVERLAY_FONT_SIZE_MIN = 9;
export const OVERLAY_FONT_SIZE_MAX = 18;
export const OVERLAY_FONT_SIZE_STEP = 1;

export const DEFAULT_STYLE: Readonly<AnswerDisplayStyle> = {
  fontSize: 11,
  width: 1168,
  minHeight: 520,
  backgroundColor: "rgba(12, 16, 28, 0.84)",
  textColor: "#ffffff",
  questionColor: "#b7deff",
  textShadow: true,
  opacity: 0.6,
};

export const clampOverlayFontSize = (size: number) =>
  clamp(Math.round(size), OVERLAY_FONT_SIZE_MIN, OVERLAY_FONT_SIZE_MAX);

export function mergeStyle(
  style: AnswerDisplayStyle,
  patch: Partial<AnswerDisplayStyle>,
): AnswerDisplayStyle {
  const fontSize = isFiniteNumber(patch.fontSize) ? clampOverlayFontSize(patch.fontSize) : style.fontSize;
  return { ...style, ...patch, fontSize };
}
