/*
 * Words the credit count and the time to its reset, without state or clock of its own. The
 * countdown label is made first and handed to describeTailorCredits, which sets it into the
 * sentence.
 */
import type { TailorCreditsState } from "#lib/records/credits";
import {
  normalizeTailorCreditsResetAt,
  outOfTailorCreditsMessage,
  TAILOR_CREDITS_RESET_HOUR_UTC,
} from "#lib/tailorCredits";

const DAY_MINUTES = 1440;

/** "in 42m", "in 3h 5m", "in 3h"; further off than a day, the hour itself. */
export function tailorCreditsCountdownLabel(resetAt: number, now: number): string {
  // Rounded up: 41.5 minutes give "in 42m", and the last seconds still read "in 1m".
  const minutes = Math.ceil((normalizeTailorCreditsResetAt(resetAt, now) - now) / 60_000);
  if (minutes > DAY_MINUTES) return `${String(TAILOR_CREDITS_RESET_HOUR_UTC).padStart(2, "0")}:00 UTC`;
  if (minutes < 60) return `in ${minutes}m`;
  return `in ${Math.floor(minutes / 60)}h${minutes % 60 ? ` ${minutes % 60}m` : ""}`;
}

/**
 * "in 3h" follows "reset" directly, while "09:00 UTC" needs the "at".
 */
const tailorCreditsResetText = (countdown: string) =>
  `Daily credits reset ${countdown.startsWith("in ") ? "" : "at "}${countdown}`;

/** All that the chip says. */
export function describeTailorCredits({ remaining, limit }: TailorCreditsState, countdown: string) {
  const reset = tailorCreditsResetText(countdown);
  // A negative count means not yet known; 0 is a real count and gets the used-up message below.
  if (remaining < 0) {
    return { value: "…", label: "Loading tailor credits", tooltip: `Loading tailor credits…. ${reset}.` };
  }
  const left = `${remaining} of ${limit} tailor ${limit === 1 ? "credit" : "credits"} left today.`;
  return {
    value: String(remaining),
    label: `${remaining} of ${limit} tailor credits remaining today. ${reset}`,
    tooltip: `${remaining === 0 ? outOfTailorCreditsMessage(limit) : left} ${reset}.`,
  };
}
