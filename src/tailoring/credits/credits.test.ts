/*
 * Pins down the day boundary at 09:00 UTC and the wording built on it. Times are passed in as
 * fixed instants, so the outcome does not hang on the real clock.
 */
import { expect, test } from "vitest";
import { normalizeTailorCreditsResetAt, tailorCreditsDayKey } from "#lib/tailorCredits";
import { describeTailorCredits, tailorCreditsCountdownLabel } from "./creditTexts";

const at = (time: string, day = 2) => Date.parse(`2025-03-0${day}T${time}Z`);

test("a day of credits runs from 09:00 UTC, and only such an instant to come ends it", () => {
  expect([at("08:59:59"), at("09:00")].map(tailorCreditsDayKey)).toEqual(["2025-03-01", "2025-03-02"]);
  // With now at 09:00 on the 2nd, the second value is in seconds and is still understood. 09:01 is
  // off the hour, 09:00 on the 2nd is not to come, and undefined names nothing: all three fall
  // back to the 3rd.
  const named = [at("09:00", 4), at("09:00", 4) / 1000, at("09:01", 4), at("09:00"), undefined];
  expect(named.map((value) => normalizeTailorCreditsResetAt(value, at("09:00")))).toEqual(
    [4, 4, 3, 3, 3].map((day) => at("09:00", day)),
  );
});

// In the last row 25 hours are 1500 minutes, past the 1440 of a day, so the hour itself is named.
test.each([
  [at("08:18:30"), at("09:00"), "in 42m"],
  [at("05:55"), at("09:00"), "in 3h 5m"],
  [at("09:00"), at("09:00"), "in 24h"],
  [at("08:00"), at("09:00", 3), "09:00 UTC"],
])("at %i the reset of %i is %s", (now, resetAt, label) => {
  expect(tailorCreditsCountdownLabel(resetAt, now)).toBe(label);
});

test.each([
  [1, 1, "1 of 1 tailor credit left today. Daily credits reset in 3h."],
  [
    0,
    0,
    "Daily tailor credits are used up (today). Use Suggest on result chips for preset resumes. Daily credits reset in 3h.",
  ],
  [-1, 40, "Loading tailor credits…. Daily credits reset in 3h."],
])("the chip with %i of %i", (remaining, limit, tooltip) => {
  expect(describeTailorCredits({ remaining, limit, dateKey: "", nextRefreshAt: 0 }, "in 3h").tooltip).toBe(
    tooltip,
  );
});
