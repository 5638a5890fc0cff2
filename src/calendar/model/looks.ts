/** The colours that tell profiles, holds and Google's calendars apart. */
import type { CSSProperties } from "react";
import { calendarHoldStripeStyle, normalizeProfileColor, profileColorHash } from "#lib/profiles/colors";
import type { Entry } from "./entries";

/**
 * The place in this list is what a profile's hash picks, so adding, removing or moving a tone
 * recolours profiles.
 */
const INTERVIEW_EVENT_TONES = ["blue", "emerald", "rose", "amber", "cyan", "indigo", "teal", "orange"].map(
  (color) => `iv-event-tone iv-event-tone--${color}`,
);

const GOOGLE_CALENDAR_COLORS = ["#94a3b8", "#64748b", "#78716c", "#71717a", "#6b7280", "#84a0b8"];

/**
 * The tone depends on the key alone. A hash of 10 gives 10 % 8 = 2, the rose tone; two profiles
 * may share one.
 */
function interviewToneForProfile(profileKey: string): string {
  return INTERVIEW_EVENT_TONES[profileColorHash(profileKey) % INTERVIEW_EVENT_TONES.length]!;
}

export function googleCalendarColor(email: string, accountIndex: number): string {
  // The account's index shifts the sum, so one address under two neighbouring accounts gets two
  // colours: "ab" gives 195 % 6 = 3 at index 0, and 212 % 6 = 2 at index 1.
  const sum = email.split("").reduce((total, unit) => total + unit.charCodeAt(0), 17 * accountIndex);
  return GOOGLE_CALENDAR_COLORS[Math.abs(sum) % GOOGLE_CALENDAR_COLORS.length]!;
}

export function googleEventStyle(color: string): CSSProperties {
  return { "--google-stripe-color": color } as CSSProperties;
}

/** Of a colour with three digits or six. */
function hexToRgba(hex: string, alpha: number): string {
  // The length of 4 counts the "#", which `\w` does not match: "#1af" becomes "#11aaff", and then
  // 17, 170, 255.
  const digits = hex.length === 4 ? hex.replace(/\w/g, "$&$&") : hex;
  const channels = [1, 3, 5].map((at) => Number.parseInt(digits.slice(at, at + 2), 16));
  return `rgba(${channels.join(", ")}, ${alpha})`;
}

/** Of a block, or a pill of the month. A profile's own colour goes before its tone. */
export function entryLook(
  { isHold, profile, profileKey }: Entry,
  borderAlpha = 0.6,
): {
  className: string;
  style: CSSProperties;
} {
  // A hold is settled first, so a profile's colour reaches it only through the stripes.
  if (isHold) return { className: "event-block-reservation", style: calendarHoldStripeStyle(profile?.color) };
  if (!profile?.color) return { className: interviewToneForProfile(profileKey), style: {} };
  const color = normalizeProfileColor(profile.color);
  return {
    className: "",
    style: { backgroundColor: hexToRgba(color, 0.2), borderColor: hexToRgba(color, borderAlpha) },
  };
}
