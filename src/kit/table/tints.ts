import type { CSSProperties } from "react";
import { tintedText } from "../../lib/jobs/colors";

/** A column's own hue. */
function tint(hue: string): CSSProperties {
  return { color: tintedText(hue, 72) };
}

export const DATE_TEXT_STYLE = tint("#34d399");
export const JOB_LINK_TEXT_STYLE = tint("#a78bfa");
export const JOB_TITLE_TEXT_STYLE = tint("#38bdf8");
export const COMPANY_NAME_TEXT_STYLE = tint("#f59e0b");
/** Of tags too, and of a profile that has no colour of its own. */
export const PROFILE_NAME_TEXT_STYLE = tint("#fb7185");
