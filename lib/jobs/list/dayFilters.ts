import {
  addDaysToDayKey,
  type Instant,
  makeDayKey,
  minutesOfDayInZone,
  zonedDateParts,
  zonedDayMinutesToIso,
} from "../../time/zonedDates";
import { isFiniteNumber } from "../../values";

/** How a typed day looks; shown in empty date filters. */
export const DAY_FILTER_PLACEHOLDER = "YYYY/MM/DD";

/** From the midnight that starts the day up to, not including, the one that ends it. */
export interface DayRange {
  fromMs: number;
  toMs: number;
}

export interface DayFilter extends DayRange {
  dayKey: string;
}

const YEAR_FIRST = /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})$/;
const MONTH_FIRST = /^(\d{1,2})[-/](\d{1,2})(?:[-/](\d{2,4}))?$/;

/** Reads "2026-06-01", "2026/6/1", "6/1" or "6/1/26" as a day in the zone, also in the wide digits of East Asia. */
export function parseDayFilter(text: string, timeZone: string, now: Instant): DayFilter | null {
  const dayKey = parseDay(text.normalize("NFKC").trim(), () => String(zonedDateParts(now, timeZone).year));
  return dayKey === null ? null : zonedDayRange(dayKey, timeZone);
}

function parseDay(text: string, currentYear: () => string): string | null {
  const yearFirst = YEAR_FIRST.exec(text);
  if (yearFirst) {
    const [, year, , month, day] = yearFirst;
    return makeDayKey(Number(year), Number(month), Number(day));
  }
  const monthFirst = MONTH_FIRST.exec(text);
  if (!monthFirst) return null;
  const [, month, day, year = currentYear()] = monthFirst;
  const isDay = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31;
  // A shortened year is one of this century: "26" is 2026.
  const fullYear = "2000".slice(0, 4 - year.length) + year;
  return isDay ? makeDayKey(Number(fullYear), Number(month), Number(day)) : null;
}

/** A day on which the clocks change lasts 23 or 25 hours. */
export function zonedDayRange(dayKey: string, timeZone: string): DayFilter {
  return {
    fromMs: dayStartMs(dayKey, timeZone),
    toMs: dayStartMs(addDaysToDayKey(dayKey, 1), timeZone),
    dayKey,
  };
}

function dayStartMs(dayKey: string, timeZone: string): number {
  const atMinute = (minute: number) => Date.parse(zonedDayMinutesToIso(dayKey, minute, timeZone));
  const midnight = atMinute(0);
  // Where the clocks go forward at midnight, the day starts at one o'clock.
  return minutesOfDayInZone(midnight, timeZone) === 0 ? midnight : atMinute(60);
}

/** The day that a text means; "" for a blank text, null for one that is no day. */
export function dayFilterKey(text: string, timeZone: string, now: Instant): string | null {
  return text.trim() === "" ? "" : (parseDayFilter(text, timeZone, now)?.dayKey ?? null);
}

/** The day as the job list request carries it; null when the text is no day. */
export function dayFilterQueryParams(
  text: string,
  timeZone: string,
  now: Instant,
): { createdAtFrom: string; createdAtTo: string } | null {
  const day = parseDayFilter(text, timeZone, now);
  return day && { createdAtFrom: String(day.fromMs), createdAtTo: String(day.toMs) };
}

function isInstantMs(value: unknown): value is number {
  return isFiniteNumber(value) && value > 0;
}

/** The filter, read once for many rows. A blank one lets every row through, one that is no day none. */
export function matchesCreatedAtFilter(
  text: string,
  timeZone: string,
  now: Instant,
): (createdAtMs: number | undefined) => boolean {
  if (text.trim() === "") return () => true;
  const day = parseDayFilter(text, timeZone, now);
  return (ms) => day !== null && isInstantMs(ms) && day.fromMs <= ms && ms < day.toMs;
}
