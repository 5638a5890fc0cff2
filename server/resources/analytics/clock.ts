import { makeDayKey, timeZoneOffsetMs } from "#lib/time/zonedDates";

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
const WEEK_MS = 7 * DAY_MS;
/** Clocks are changed on a full quarter of an hour. */
const QUARTER_MS = HOUR_MS / 4;

/** Reads instants in one time zone, tens of thousands at a time. */
export interface Clock {
  dayKey(at: number): string;
  /** From Monday as 0. */
  weekday(at: number): number;
  hour(at: number): number;
}

function remembering<Key, Value>(find: (key: Key) => Value): (key: Key) => Value {
  const known = new Map<Key, Value>();
  return (key) => {
    let value = known.get(key);
    if (value === undefined) {
      value = find(key);
      known.set(key, value);
    }
    return value;
  };
}

const keyOfDay = remembering((day: number) => {
  const date = new Date(day * DAY_MS);
  return makeDayKey(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate());
});

/** Asking the platform for each record would cost ten times the counting. It is asked once for a week. */
export const clockIn = remembering((timeZone: string): Clock => {
  const offsetOfQuarter = remembering((quarter: number) => timeZoneOffsetMs(quarter * QUARTER_MS, timeZone));
  const offsetAt = (at: number) => offsetOfQuarter(Math.floor(at / QUARTER_MS));
  /** Null for a week in which the clocks are changed. */
  const offsetOfWeek = remembering((week: number) => {
    const offset = offsetAt(week * WEEK_MS);
    return offset === offsetAt((week + 1) * WEEK_MS) ? offset : null;
  });
  const wallClock = (at: number) => at + (offsetOfWeek(Math.floor(at / WEEK_MS)) ?? offsetAt(at));
  const day = (at: number) => Math.floor(wallClock(at) / DAY_MS);
  return {
    dayKey: (at) => keyOfDay(day(at)),
    // The first day of 1970 was a Thursday.
    weekday: (at) => (day(at) + 3) % 7,
    hour: (at) => Math.floor(wallClock(at) / HOUR_MS) % 24,
  };
});
