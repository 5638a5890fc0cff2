/** Times of day and lengths, on the calendar's grid of quarter hours. */

import {
  addDaysToDayKey,
  dayKeyInZone,
  type Instant,
  minutesOfDayInZone,
  parseInstant,
  twoDigits,
  zonedDayMinutesToIso,
} from "#client/time/zones";
import { DEFAULT_DURATION_MINUTES, SLOT_MINUTES } from "#lib/interviews/list";
import type { RegisteredInterview } from "#lib/records/interviews";
import { isFiniteNumber } from "#lib/values";

const DAY_MINUTES = 1440;
const LATEST_START_MINUTES = DAY_MINUTES - SLOT_MINUTES;

export const DURATION_OPTIONS = [15, 30, 45, 60, 75, 90, 120, 150, 180];

/** A day and a time of day as the forms hold them: "2024-03-05", "09:45". */
export interface ZonedDateTime {
  date: string;
  time: string;
}

export function minutesToClockText(minutes: number): string {
  const since = Math.max(0, minutes);
  return `${twoDigits(Math.floor(since / 60))}:${twoDigits(since % 60)}`;
}

export function parseClockMinutes(text: string): number | null {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})$/.exec(text.trim())?.map(Number) ?? [];
  return hours! <= 23 && minutes! <= 59 ? hours! * 60 + minutes! : null;
}

export function snapMinutes(minutes: number): number {
  return Math.round(minutes / SLOT_MINUTES) * SLOT_MINUTES;
}

export function clampStartMinutes(minutes: number): number {
  return Math.min(LATEST_START_MINUTES, Math.max(0, minutes));
}

/** On the nearest slot. The last minutes of a day go to its last slot, so that the day stays the same. */
export function isoToZonedDateTime(instant: Instant, timeZone: string): ZonedDateTime | null {
  if (!parseInstant(instant)) return null;
  const minutes = clampStartMinutes(snapMinutes(minutesOfDayInZone(instant, timeZone)));
  return { date: dayKeyInZone(instant, timeZone), time: minutesToClockText(minutes) };
}

export function zonedDateTimeToIso(date: string, time: string, timeZone: string): string | null {
  const minutes = parseClockMinutes(time);
  if (minutes === null || !/^\d{4}-\d{2}-\d{2}$/.test(date.trim())) return null;
  return zonedDayMinutesToIso(date.trim(), snapMinutes(minutes), timeZone);
}

/** The first slot that is at least an hour away. */
export function defaultNewInterviewSlot(timeZone: string, now: number): ZonedDateTime {
  const minutes = Math.ceil((minutesOfDayInZone(now, timeZone) + 60) / SLOT_MINUTES) * SLOT_MINUTES;
  return {
    date: addDaysToDayKey(dayKeyInZone(now, timeZone), Math.floor(minutes / DAY_MINUTES)),
    time: minutesToClockText(minutes % DAY_MINUTES),
  };
}

/** "9:30" and "14:00" are typed whichever clock is shown. */
export function buildTimeOptions(use24HourClock: boolean) {
  return Array.from({ length: DAY_MINUTES / SLOT_MINUTES }, (_, slot) => {
    const value = minutesToClockText(slot * SLOT_MINUTES);
    const hour = Math.floor((slot * SLOT_MINUTES) / 60);
    return {
      value,
      label: use24HourClock ? value : `${hour % 12 || 12}${value.slice(2)} ${hour < 12 ? "AM" : "PM"}`,
      otherNames: [value, value.replace(/^0/, "")],
    };
  });
}

/** A length that the grid can draw. */
export function snapDuration(minutes: number): number {
  return Math.max(SLOT_MINUTES, snapMinutes(minutes));
}

export function interviewDurationMinutes({ durationMinutes }: Partial<RegisteredInterview>): number {
  return isFiniteNumber(durationMinutes) ? snapDuration(durationMinutes) : DEFAULT_DURATION_MINUTES;
}

export function googleEventDurationMinutes({
  startIso,
  endIso,
}: {
  startIso: string;
  endIso: string;
}): number {
  const minutes = (Date.parse(endIso) - Date.parse(startIso)) / 60_000;
  return minutes > 0 ? Math.max(SLOT_MINUTES, Math.round(minutes)) : DEFAULT_DURATION_MINUTES;
}

/** Between two that are equally near, the shorter. */
export function nearestDurationOption(minutes: number): number {
  const distance = (option: number) => Math.abs(option - snapDuration(minutes));
  return DURATION_OPTIONS.reduce((best, option) => (distance(option) < distance(best) ? option : best));
}

/** What a drag covers, be it upwards or downwards; a press alone covers one slot. */
export function normalizeDragRange(anchorMinutes: number, currentMinutes: number) {
  const start = Math.min(anchorMinutes, currentMinutes);
  const end = Math.max(anchorMinutes, currentMinutes, start + SLOT_MINUTES);
  return { start, end, duration: end - start };
}
