/** Instants and wall-clock times in a time zone, on the platform's own zone data. */

export type Instant = Date | number | string;

/** Wall-clock time in a zone; months count from 1, weekdays from Sunday as 0. */
export interface ZonedDateParts {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
  weekday: number;
}

const WEEKDAYS = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];
const EPOCH_PARTS: ZonedDateParts = {
  year: 1970,
  month: 1,
  day: 1,
  hour: 0,
  minute: 0,
  second: 0,
  weekday: 0,
};

/** Formatters are dear to make and asked for again and again; null stands for a zone the platform lacks. */
const clocks = new Map<string, Intl.DateTimeFormat | null>();

function clockOf(timeZone: string): Intl.DateTimeFormat | null {
  let clock = clocks.get(timeZone);
  if (clock === undefined) {
    clock = createClock(timeZone);
    clocks.set(timeZone, clock);
  }
  return clock;
}

function createClock(timeZone: string): Intl.DateTimeFormat | null {
  try {
    return new Intl.DateTimeFormat("en-US", {
      timeZone,
      hourCycle: "h23",
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
      hour: "2-digit",
      minute: "2-digit",
      second: "2-digit",
      weekday: "short",
    });
  } catch {
    return null;
  }
}

export function deviceTimeZone(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone || "UTC";
  } catch {
    return "UTC";
  }
}

export function isKnownTimeZone(timeZone: string): boolean {
  return clockOf(timeZone) !== null;
}

/** Each zone once, by the first of its names: Asia/Calcutta and Asia/Kolkata are one. */
export function distinctTimeZones(timeZones: Iterable<string>): string[] {
  const byIdentity = new Map<string, string>();
  for (const timeZone of timeZones) {
    const identity = clockOf(timeZone)?.resolvedOptions().timeZone ?? timeZone;
    if (!byIdentity.has(identity)) byIdentity.set(identity, timeZone);
  }
  return [...byIdentity.values()];
}

export function parseInstant(value: Instant | null | undefined): Date | null {
  if (value === null || value === undefined) return null;
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** A blank zone, or one that the platform does not know, reads as the device's own. */
export function zonedDateParts(instant: Instant, timeZone: string): ZonedDateParts {
  const clock = clockOf(timeZone) ?? clockOf(deviceTimeZone()) ?? clockOf("UTC")!;
  const parts = { ...EPOCH_PARTS };
  for (const { type, value } of clock.formatToParts(new Date(instant))) {
    if (type === "weekday") parts.weekday = Math.max(0, WEEKDAYS.indexOf(value));
    else if (type in parts) parts[type as keyof ZonedDateParts] = Number(value);
  }
  return parts;
}

/** How far the zone is ahead of UTC at that instant. */
export function timeZoneOffsetMs(instant: Instant, timeZone: string): number {
  const { year, month, day, hour, minute, second } = zonedDateParts(instant, timeZone);
  const wholeSeconds = Math.floor(new Date(instant).getTime() / 1000) * 1000;
  return Date.UTC(year, month - 1, day, hour, minute, second) - wholeSeconds;
}

export function utcOffsetMinutes(timeZone: string, at: Instant): number {
  const instant = parseInstant(at);
  if (!instant || !isKnownTimeZone(timeZone)) return 0;
  return Math.round(timeZoneOffsetMs(instant, timeZone) / 60_000);
}

/**
 * The instant at which a zone's clock shows that many minutes of that day; days and minutes out of range roll
 * over. A time that a clock change skips resolves with the offset in force at the same time in UTC.
 */
export function zonedDayMinutesToIso(dayKey: string, minutes: number, timeZone: string): string {
  const wallClock = dayKeyToUtcMs(dayKey) + minutes * 60_000;
  const guess = wallClock - timeZoneOffsetMs(wallClock, timeZone);
  // Near a clock change the offset at the guess is another one than at the wall-clock time read as UTC.
  const corrected = wallClock - timeZoneOffsetMs(guess, timeZone);
  const readsBack = corrected + timeZoneOffsetMs(corrected, timeZone) === wallClock;
  return new Date(readsBack ? corrected : guess).toISOString();
}

export function minutesOfDayInZone(instant: Instant, timeZone: string): number {
  const date = parseInstant(instant);
  if (!date) return 0;
  const { hour, minute } = zonedDateParts(date, timeZone);
  return hour * 60 + minute;
}

/** Two digits at least, as months, days and clock times are written. */
export function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

/** Days travel as text, "YYYY-MM-DD": it sorts, compares and stores as it is. */
export function makeDayKey(year: number, month: number, day: number): string {
  return `${year}-${twoDigits(month)}-${twoDigits(day)}`;
}

export function dayKeyInZone(instant: Instant, timeZone: string): string {
  const date = parseInstant(instant);
  if (!date) return "";
  const { year, month, day } = zonedDateParts(date, timeZone);
  return makeDayKey(year, month, day);
}

export function todayKeyInZone(timeZone: string, now: Instant): string {
  return dayKeyInZone(now, timeZone);
}

/** The day key of a date's own year, month and day on this device. */
export function localDayKey(date: Date): string {
  return makeDayKey(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

/** Noon, so that no clock change of the device moves the day. */
export function dayKeyToLocalNoon(dayKey: string): Date {
  const [year, month, day] = dayKeyNumbers(dayKey);
  return new Date(year, month - 1, day, 12);
}

export function addDaysToDayKey(dayKey: string, days: number): string {
  return utcDayKey(dayKeyToUtcMs(dayKey) + days * 86_400_000);
}

const HOUR_MS = 3_600_000;

/**
 * The day that somebody meant whose entry is stored as their own midnight: further west, that is the day before. Where it
 * is no midnight here, the next 10:00 UTC lies on the writer's day, from Honolulu to Auckland.
 */
export function writtenDayKey(midnight: number, timeZone: string): string {
  if (minutesOfDayInZone(midnight, timeZone) === 0) return dayKeyInZone(midnight, timeZone);
  return utcDayKey(midnight + 14 * HOUR_MS - 1);
}

/** The Sunday that starts the day's week. */
export function weekStartDayKey(dayKey: string): string {
  return addDaysToDayKey(dayKey, -new Date(dayKeyToUtcMs(dayKey)).getUTCDay());
}

function dayKeyNumbers(dayKey: string): [year: number, month: number, day: number] {
  const [year = Number.NaN, month = Number.NaN, day = Number.NaN] = dayKey.split("-").map(Number);
  return [year, month, day];
}

function dayKeyToUtcMs(dayKey: string): number {
  const [year, month, day] = dayKeyNumbers(dayKey);
  return Date.UTC(year, month - 1, day);
}

function utcDayKey(ms: number): string {
  const date = new Date(ms);
  return makeDayKey(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate());
}
