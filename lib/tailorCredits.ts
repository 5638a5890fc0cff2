/** The daily allowance of tailored resumes: when its day begins, and what is said when it is used up. */
import { isFiniteNumber } from "./values";

export const DAILY_TAILOR_CREDIT_LIMIT = 40;
export const TAILOR_CREDITS_RESET_HOUR_UTC = 9;
export const OUT_OF_TAILOR_CREDITS = "OUT_OF_TAILOR_CREDITS";

const DAY_START_MS = TAILOR_CREDITS_RESET_HOUR_UTC * 3_600_000;
const DAY_MS = 24 * 3_600_000;

/** A day of credits bears the date on which it starts. */
export function tailorCreditsDayKey(now: number): string {
  return new Date(now - DAY_START_MS).toISOString().slice(0, 10);
}

export function nextTailorCreditsReset(now: number): number {
  return Date.parse(tailorCreditsDayKey(now)) + DAY_START_MS + DAY_MS;
}

/** What a server names, in milliseconds or seconds, stands only where it is the start of a day to come. */
export function normalizeTailorCreditsResetAt(value: unknown, now: number): number {
  const given = isFiniteNumber(value) ? Math.floor(value) : 0;
  const instant = given < 1e12 ? given * 1000 : given;
  return instant > now && instant % DAY_MS === DAY_START_MS ? instant : nextTailorCreditsReset(now);
}

export function outOfTailorCreditsMessage(limit: number): string {
  const allowance = limit > 0 ? `${Math.floor(limit)}/day` : "today";
  return `Daily tailor credits are used up (${allowance}). Use Suggest on result chips for preset resumes.`;
}

export function isOutOfTailorCreditsError(error: unknown): boolean {
  const { message, code, status } = Object(error);
  return message === OUT_OF_TAILOR_CREDITS || code === OUT_OF_TAILOR_CREDITS || Number(status) === 402;
}
