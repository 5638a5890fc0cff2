/** What a zone is called, which zones are offered, and the hour labels beside a calendar grid. */
import {
  deviceTimeZone,
  distinctTimeZones,
  type Instant,
  isKnownTimeZone,
  twoDigits,
  utcOffsetMinutes,
  zonedDateParts,
  zonedDayMinutesToIso,
} from "#lib/time/zonedDates";

export const COMMON_TIME_ZONES: readonly string[] = [
  "UTC",
  "Pacific/Honolulu",
  "America/Anchorage",
  "America/Los_Angeles",
  "America/Denver",
  "America/Chicago",
  "America/New_York",
  "America/Sao_Paulo",
  "Europe/London",
  "Europe/Paris",
  "Europe/Berlin",
  "Europe/Moscow",
  "Africa/Cairo",
  "Asia/Dubai",
  "Asia/Kolkata",
  "Asia/Bangkok",
  "Asia/Singapore",
  "Asia/Hong_Kong",
  "Asia/Tokyo",
  "Asia/Seoul",
  "Australia/Sydney",
  "Pacific/Auckland",
];

/** The platform knows these by their former names only, under which few would look. A device calls its own zone so, too. */
const RENAMED_TIME_ZONES: Readonly<Record<string, string>> = {
  "Africa/Asmera": "Africa/Asmara",
  "America/Godthab": "America/Nuuk",
  "Asia/Calcutta": "Asia/Kolkata",
  "Asia/Katmandu": "Asia/Kathmandu",
  "Asia/Rangoon": "Asia/Yangon",
  "Asia/Saigon": "Asia/Ho_Chi_Minh",
  "Atlantic/Faeroe": "Atlantic/Faroe",
  "Europe/Kiev": "Europe/Kyiv",
  "Pacific/Enderbury": "Pacific/Kanton",
  "Pacific/Ponape": "Pacific/Pohnpei",
  "Pacific/Truk": "Pacific/Chuuk",
};

const MAX_ZONE_MATCHES = 120;

/** One zone as a select offers it. */
export interface TimeZoneOption {
  value: string;
  label: string;
  abbreviation: string;
  helper: string;
}

/** "UTC+05:30" */
export function formatUtcOffset(timeZone: string, at: Instant): string {
  const offset = utcOffsetMinutes(timeZone, at);
  const minutes = Math.abs(offset);
  return `UTC${offset < 0 ? "-" : "+"}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

const namers = new Map<string, Intl.DateTimeFormat>();

/** The platform's short name ("GMT+2", "PST"), which changes with daylight saving. */
export function shortTimeZoneName(timeZone: string, at: Instant): string {
  if (!isKnownTimeZone(timeZone)) return timeZoneCityLabel(timeZone);
  let namer = namers.get(timeZone);
  if (!namer) {
    namer = new Intl.DateTimeFormat(undefined, { timeZone, timeZoneName: "short" });
    namers.set(timeZone, namer);
  }
  return namer.formatToParts(new Date(at)).find(({ type }) => type === "timeZoneName")?.value || timeZone;
}

/** "America/New_York" is "New York", and "Europe/Kiev" is "Kyiv". */
export function timeZoneCityLabel(timeZone: string): string {
  const name = RENAMED_TIME_ZONES[timeZone] ?? timeZone;
  return name.slice(name.lastIndexOf("/") + 1).replaceAll("_", " ");
}

export function compareTimeZones(a: string, b: string, at: Instant): number {
  return (
    utcOffsetMinutes(a, at) - utcOffsetMinutes(b, at) ||
    timeZoneCityLabel(a).localeCompare(timeZoneCityLabel(b))
  );
}

export function timeZoneMatchesQuery(timeZone: string, query: string, at: Instant): boolean {
  const wanted = query.trim().toLowerCase();
  const fits = (name: string) => name.toLowerCase().includes(wanted);
  return fits(timeZone) || fits(timeZoneCityLabel(timeZone)) || fits(shortTimeZoneName(timeZone, at));
}

/** The common zones and the current one until the query says more; then every zone that fits it. */
export function timeZoneCandidates(currentZone: string, query: string, now: Instant): string[] {
  if (query.trim().length < 2) return distinctTimeZones([currentZone, ...COMMON_TIME_ZONES]);
  // The platform leaves out UTC.
  const renamed = Object.values(RENAMED_TIME_ZONES);
  const known = new Set([currentZone, ...COMMON_TIME_ZONES, ...renamed, ...platformTimeZones()]);
  const matches = [...known].filter((timeZone) => timeZoneMatchesQuery(timeZone, query, now));
  return distinctTimeZones(matches).slice(0, MAX_ZONE_MATCHES);
}

function platformTimeZones(): readonly string[] {
  try {
    return Intl.supportedValuesOf("timeZone");
  } catch {
    return [];
  }
}

export function timeZoneOptions(currentZone: string, query: string, now: Instant): TimeZoneOption[] {
  return timeZoneCandidates(currentZone, query, now)
    .toSorted((a, b) => compareTimeZones(a, b, now))
    .map((timeZone) => ({
      value: timeZone,
      label: timeZoneCityLabel(timeZone),
      abbreviation: formatUtcOffset(timeZone, now),
      helper: `${shortTimeZoneName(timeZone, now)} · ${timeZone}`,
    }));
}

export interface DisplayedTimeZonesOptions {
  showTimezone: boolean;
  includeDeviceTimeZone?: boolean;
}

/** The zones whose hours stand side by side: the device's, the extra ones, and the primary next to the grid. */
export function displayedTimeZones(
  primaryZone: string,
  extraZones: readonly string[],
  { showTimezone, includeDeviceTimeZone = true }: DisplayedTimeZonesOptions,
  deviceZone = deviceTimeZone(),
): string[] {
  const primary = primaryZone.trim() || deviceZone;
  if (!showTimezone) return [primary];
  const others = includeDeviceTimeZone ? [deviceZone, ...extraZones] : extraZones;
  const named = others.map((timeZone) => timeZone.trim()).filter(Boolean);
  return [...distinctTimeZones([primary, ...named]).slice(1), primary];
}

export function hourLabel(hour: number, use24HourClock: boolean, minute = 0): string {
  if (use24HourClock) return `${twoDigits(hour)}:${twoDigits(minute)}`;
  const minutes = minute > 0 ? `:${twoDigits(minute)}` : "";
  return `${hour % 12 || 12}${minutes} ${hour < 12 ? "AM" : "PM"}`;
}

/** The label, in another zone, of an hour of the grid on that day. */
export function hourLabelInZone(
  gridHour: number,
  dayKey: string,
  gridZone: string,
  labelZone: string,
  use24HourClock: boolean,
): string {
  if (labelZone === gridZone) return hourLabel(gridHour, use24HourClock);
  const instant = zonedDayMinutesToIso(dayKey, gridHour * 60, gridZone);
  const { hour, minute } = zonedDateParts(instant, labelZone);
  return hourLabel(hour, use24HourClock, minute);
}

/** Pixels that the hour labels take beside the grid. */
export function timeGutterWidth(zoneCount: number): number {
  return zoneCount > 1 ? zoneCount * 54 : 68;
}
