import type { CSSProperties } from "react";
import { tintedText } from "#client/jobs/colors";

/** A column's own hue. */
function tint(hue: string): CSSProperties {
  return { color: tintedText(hue, 72) };
}

export const dateLabelStyle = tint("#34d399");
export const jobLinkLabelStyle = tint("#a78bfa");
export const postingLabelStyle = tint("#38bdf8");
export const companyLabelStyle = tint("#f59e0b");
export const tagsLabelStyle = tint("#fb7185");
export const techLabelStyle = tint("#38bdf8");
/** Of a profile that has no colour of its own. */
export const PROFILE_NAME_TEXT_STYLE = tint("#fb7185");
