/** The zone and clock that the user reads the workspace's times in, as this device remembers them. */
import {
  type KeyValueStorage,
  readStoredJson,
  readStoredText,
  writeStoredJson,
  writeStoredText,
} from "#lib/storage";
import { deviceTimeZone, distinctTimeZones } from "#lib/time/zonedDates";
import { asList, firstText, isRecord, trimmedText } from "#lib/values";

export const CALENDAR_PREFS_KEY = "kestrova.calendar-prefs.v1";
/** The primary zone alone, as plain text; read where the preferences hold none. */
export const CALENDAR_TIMEZONE_KEY = "kestrova.calendar-timezone.v1";
/** Window event, its detail `{ timeZone }`. */
export const USER_TIMEZONE_CHANGED_EVENT = "kestrova:user-timezone-changed";

const MAX_SECONDARY_ZONES = 2;

export interface CalendarPrefs {
  timeZone: string;
  showTimezone: boolean;
  use24HourClock: boolean;
  secondaryTimeZones: string[];
}

type StoredPrefs = { [Field in keyof CalendarPrefs]?: unknown };

export function readCalendarPrefsRecord(storage: KeyValueStorage | null): StoredPrefs | null {
  const stored = readStoredJson(CALENDAR_PREFS_KEY, storage);
  return isRecord(stored) ? stored : null;
}

export function readStoredTimeZone(storage: KeyValueStorage | null): string | null {
  const inPrefs = readCalendarPrefsRecord(storage)?.timeZone;
  return firstText(inPrefs, readStoredText(CALENDAR_TIMEZONE_KEY, storage)) || null;
}

export function getAppTimeZone(storage: KeyValueStorage | null): string {
  return readStoredTimeZone(storage) ?? deviceTimeZone();
}

export function readCalendarPrefs(storage: KeyValueStorage | null): CalendarPrefs {
  const defaults: CalendarPrefs = {
    timeZone: getAppTimeZone(storage),
    showTimezone: true,
    use24HourClock: true,
    secondaryTimeZones: [],
  };
  return mergeCalendarPrefs(defaults, readCalendarPrefsRecord(storage) ?? {});
}

export function saveCalendarPrefs(
  changes: Partial<CalendarPrefs>,
  storage: KeyValueStorage | null,
): CalendarPrefs {
  const prefs = mergeCalendarPrefs(readCalendarPrefs(storage), changes);
  writeStoredJson(CALENDAR_PREFS_KEY, prefs, storage);
  writeStoredText(CALENDAR_TIMEZONE_KEY, prefs.timeZone, storage);
  return prefs;
}

/** What is missing or of another kind keeps its value. */
function mergeCalendarPrefs(prefs: CalendarPrefs, changes: StoredPrefs): CalendarPrefs {
  const { showTimezone, use24HourClock, secondaryTimeZones } = changes;
  const timeZone = trimmedText(changes.timeZone) || prefs.timeZone;
  return {
    timeZone,
    showTimezone: typeof showTimezone === "boolean" ? showTimezone : prefs.showTimezone,
    use24HourClock: typeof use24HourClock === "boolean" ? use24HourClock : prefs.use24HourClock,
    secondaryTimeZones: cleanSecondaryTimeZones(secondaryTimeZones ?? prefs.secondaryTimeZones, timeZone),
  };
}

export function cleanSecondaryTimeZones(value: unknown, primaryZone: string): string[] {
  const zones = asList(value).map(trimmedText).filter(Boolean);
  return distinctTimeZones([primaryZone.trim(), ...zones]).slice(1, 1 + MAX_SECONDARY_ZONES);
}

/** Changes the zone everywhere: saved on this device and told to every view. A blank zone means the device's. */
export function setAppTimeZone(
  timeZone: string,
  storage: KeyValueStorage | null,
  events: EventTarget,
): CalendarPrefs {
  const prefs = saveCalendarPrefs({ timeZone: timeZone.trim() || deviceTimeZone() }, storage);
  dispatchTimeZoneChanged(prefs.timeZone, events);
  return prefs;
}

export function dispatchTimeZoneChanged(timeZone: string, events: EventTarget): void {
  events.dispatchEvent(new CustomEvent(USER_TIMEZONE_CHANGED_EVENT, { detail: { timeZone } }));
}

/** Tells of each zone that the window is told of, also where the device could not store it. Returns what ends it. */
export function subscribeAppTimeZone(
  listener: (timeZone: string) => void,
  storage: KeyValueStorage | null,
  events: EventTarget,
): () => void {
  const tell = (event: Event) => {
    const { timeZone } = (event as CustomEvent<{ timeZone?: unknown } | null>).detail ?? {};
    listener(trimmedText(timeZone) || getAppTimeZone(storage));
  };
  events.addEventListener(USER_TIMEZONE_CHANGED_EVENT, tell);
  return () => events.removeEventListener(USER_TIMEZONE_CHANGED_EVENT, tell);
}
