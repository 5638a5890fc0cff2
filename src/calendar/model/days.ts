/** The days that a view shows. They are keys throughout, so that neither the device's zone nor a clock change moves one. */
import {
  addDaysToDayKey,
  formatDayKeyLabel,
  weekStartDayKey,
  zonedDayMinutesToIso,
} from "#client/time/zones";
import type { CalendarVisibleRange } from "../calendarInputs";

export type ViewMode = "day" | "week" | "month";
export type Direction = "forward" | "backward";

/**
 * Sunday must stay first: `weekdayLabel` indexes this list with `getUTCDay`, where Sunday is 0,
 * and `weekOf` takes its seven offsets from it.
 */
export const WEEKDAY_LABELS = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

/**
 * A bare date is parsed as midnight UTC, so the weekday has to be read in UTC as well. Read in
 * local time, it would be the day before anywhere west of Greenwich.
 */
export function weekdayLabel(dayKey: string): string {
  return WEEKDAY_LABELS[new Date(dayKey).getUTCDay()]!;
}

export function dayNumber(dayKey: string): number {
  return Number(dayKey.slice(-2));
}

export function firstOfMonth(dayKey: string): string {
  return `${dayKey.slice(0, -2)}01`;
}

/** The first day of the month before or after. */
export function neighbourMonth(dayKey: string, direction: Direction): string {
  // No month has more than 31 days, so 31 days after a first is always in the next month: from
  // February 1st it is March 3rd or 4th, which `firstOfMonth` takes back to the 1st. One day
  // before a first is in the month before.
  return firstOfMonth(addDaysToDayKey(firstOfMonth(dayKey), direction === "forward" ? 31 : -1));
}

/**
 * A step by months lands on the first of the month; the day within the month is not carried over.
 */
export function stepFocusDay(mode: ViewMode, dayKey: string, direction: Direction): string {
  if (mode === "month") return neighbourMonth(dayKey, direction);
  return addDaysToDayKey(dayKey, (mode === "week" ? 7 : 1) * (direction === "forward" ? 1 : -1));
}

function weekOf(dayKey: string): string[] {
  const sunday = weekStartDayKey(dayKey);
  return WEEKDAY_LABELS.map((_, index) => addDaysToDayKey(sunday, index));
}

/** The month in whole weeks. */
export function buildMonthGridDays(dayKey: string): { key: string; inMonth: boolean }[] {
  const first = firstOfMonth(dayKey);
  const next = neighbourMonth(dayKey, "forward");
  const keys: string[] = [];
  // Keys compare as strings in the order of their dates, being year, month and day with leading
  // zeros. The loop begins with the week that holds the first and stops at a Sunday in the next
  // month. A month of 31 days that begins on a Friday takes six weeks, 42 keys.
  for (let sunday = weekStartDayKey(first); sunday < next; sunday = addDaysToDayKey(sunday, 7)) {
    keys.push(...weekOf(sunday));
  }
  return keys.map((key) => ({ key, inMonth: firstOfMonth(key) === first }));
}

export function shownDaysOf(mode: ViewMode, focusDay: string): string[] {
  if (mode === "month") return buildMonthGridDays(focusDay).map(({ key }) => key);
  return mode === "week" ? weekOf(focusDay) : [focusDay];
}

/** The days that the sidebar counts: a month's neighbours are shown, and do not count. */
export function countedDaysOf(mode: ViewMode, focusDay: string): string[] {
  return shownDaysOf(mode, focusDay).filter(
    (key) => mode !== "month" || firstOfMonth(key) === firstOfMonth(focusDay),
  );
}

/**
 * Expects at least one day. The end is found by stepping the key and not by adding 24 hours, so a
 * last day of 23 or 25 hours is still covered exactly.
 */
export function visibleRangeOf(days: readonly string[], timeZone: string): CalendarVisibleRange {
  return {
    startIso: zonedDayMinutesToIso(days[0]!, 0, timeZone),
    endIso: zonedDayMinutesToIso(addDaysToDayKey(days[days.length - 1]!, 1), 0, timeZone),
  };
}

/** YYYY/MM */
export function monthLabel(dayKey: string): string {
  // Cuts the slash and the two digits of the day off the label.
  return formatDayKeyLabel(dayKey).slice(0, -3);
}

function weekRangeLabel(dayKey: string): string {
  const week = weekOf(dayKey).map(formatDayKeyLabel);
  return `${week[0]} - ${week[6]}`;
}

export function rangeTitle(mode: ViewMode, focusDay: string): string {
  return { day: formatDayKeyLabel, week: weekRangeLabel, month: monthLabel }[mode](focusDay);
}
