import { describe, expect, test } from "vitest";
import { testStorage } from "../../lib/testStorage";
import { formatDateTimeInZone, formatRelativeCreatedAt, formatTimeInZone } from "../../lib/time/dateTexts";
import {
  addDaysToDayKey,
  dayKeyInZone,
  deviceTimeZone,
  minutesOfDayInZone,
  weekStartDayKey,
  zonedDayMinutesToIso,
} from "../../lib/time/zonedDates";
import {
  CALENDAR_TIMEZONE_KEY,
  readCalendarPrefs,
  saveCalendarPrefs,
  setAppTimeZone,
  USER_TIMEZONE_CHANGED_EVENT,
} from "./calendarPrefs";
import {
  displayedTimeZones,
  formatUtcOffset,
  hourLabel,
  hourLabelInZone,
  shortTimeZoneName,
  timeZoneCandidates,
  timeZoneOptions,
} from "./zoneLabels";

const NEW_YORK = "America/New_York";
const NOON = Date.parse("2026-06-01T12:00:00Z");

describe("wall-clock times", () => {
  test.each([
    ["a summer day", "2024-07-01", 540, "Europe/Berlin", "2024-07-01T07:00:00.000Z"],
    [
      "after the spring change of the same day",
      "2024-03-10",
      540,
      "America/Los_Angeles",
      "2024-03-10T16:00:00.000Z",
    ],
    ["before the spring change", "2024-03-10", 60, "America/Los_Angeles", "2024-03-10T09:00:00.000Z"],
    ["after the autumn change", "2024-11-03", 540, "America/Los_Angeles", "2024-11-03T17:00:00.000Z"],
    ["just after the change, east of UTC", "2024-10-27", 180, "Europe/Berlin", "2024-10-27T02:00:00.000Z"],
    ["a time that the change skips", "2024-03-10", 150, "America/Los_Angeles", "2024-03-10T10:30:00.000Z"],
    ["minutes past the day's end", "2024-03-05", 1440, "UTC", "2024-03-06T00:00:00.000Z"],
    ["a day past the month's end", "2026-02-30", 0, "UTC", "2026-03-02T00:00:00.000Z"],
  ])("%s", (_case, dayKey, minutes, zone, iso) => {
    expect(zonedDayMinutesToIso(dayKey, minutes, zone)).toBe(iso);
  });

  test("every quarter of an hour that a clock shows reads back, also on days of a change", () => {
    const skipped: string[] = [];
    for (const zone of [
      NEW_YORK,
      "Europe/London",
      "Australia/Lord_Howe",
      "Asia/Kolkata",
      "Pacific/Auckland",
    ]) {
      for (const day of [
        "2024-03-10",
        "2024-03-31",
        "2024-04-07",
        "2024-09-29",
        "2024-10-06",
        "2024-10-27",
      ]) {
        for (let minutes = 0; minutes < 1440; minutes += 15) {
          const instant = zonedDayMinutesToIso(day, minutes, zone);
          const sameTime =
            minutesOfDayInZone(instant, zone) === minutes && dayKeyInZone(instant, zone) === day;
          if (!sameTime) skipped.push(`${zone} ${day} ${hourLabel(Math.floor(minutes / 60), true)}`);
        }
      }
    }
    expect([...new Set(skipped)]).toEqual([
      `${NEW_YORK} 2024-03-10 02:00`,
      "Europe/London 2024-03-31 01:00",
      "Australia/Lord_Howe 2024-10-06 02:00",
      "Pacific/Auckland 2024-09-29 02:00",
    ]);
  });

  test("a zone that the platform does not know reads as the device's", () => {
    expect(dayKeyInZone(NOON, "Mars/Olympus")).toBe(dayKeyInZone(NOON, deviceTimeZone()));
    expect(formatUtcOffset("Mars/Olympus_Mons", NOON)).toBe("UTC+00:00");
    expect(shortTimeZoneName("Mars/Olympus_Mons", NOON)).toBe("Olympus Mons");
    expect(dayKeyInZone("no date", "UTC")).toBe("");
  });
});

test("days are counted over months, years and weeks", () => {
  expect(addDaysToDayKey("2024-03-09", 1)).toBe("2024-03-10");
  expect(addDaysToDayKey("2024-01-01", -1)).toBe("2023-12-31");
  expect(weekStartDayKey("2024-03-10")).toBe("2024-03-10");
  expect(weekStartDayKey("2024-03-02")).toBe("2024-02-25");
});

test("zones are labelled and found", () => {
  expect(["Asia/Kolkata", "America/Sao_Paulo", "UTC"].map((zone) => formatUtcOffset(zone, NOON))).toEqual([
    "UTC+05:30",
    "UTC-03:00",
    "UTC+00:00",
  ]);
  expect(timeZoneCandidates("Europe/Oslo", "t", NOON)).toContain("Europe/Oslo");
  expect(timeZoneCandidates("UTC", "xyz", NOON)).toEqual([]);
  expect(
    ["utc", "kolkata", "calcutta"].map((query) => timeZoneCandidates("Asia/Calcutta", query, NOON)),
  ).toEqual([["UTC"], ["Asia/Kolkata"], ["Asia/Calcutta"]]);
  const cities = timeZoneCandidates("Asia/Calcutta", "", NOON);
  expect(cities.filter((zone) => /Kolkata|Calcutta/.test(zone))).toEqual(["Asia/Calcutta"]);
  expect(timeZoneOptions("UTC", " TOKYO ", NOON)).toMatchObject([
    { value: "Asia/Tokyo", label: "Tokyo", abbreviation: "UTC+09:00" },
  ]);
  expect(timeZoneOptions("UTC", "", NOON)[0]?.value).toBe("Pacific/Honolulu");
});

test("hours are labelled in the zones shown beside the grid", () => {
  expect([0, 12, 13].map((hour) => hourLabel(hour, false))).toEqual(["12 AM", "12 PM", "1 PM"]);
  expect(hourLabelInZone(9, "2026-06-01", "Asia/Kolkata", "UTC", true)).toBe("03:30");
  expect(hourLabelInZone(8, "2026-06-01", "UTC", "Asia/Kolkata", false)).toBe("1:30 PM");
  const extra = ["UTC", " ", NEW_YORK, "UTC"];
  expect(displayedTimeZones(NEW_YORK, extra, { showTimezone: true }, "Asia/Tokyo")).toEqual([
    "Asia/Tokyo",
    "UTC",
    NEW_YORK,
  ]);
  expect(displayedTimeZones("Asia/Kolkata", ["UTC"], { showTimezone: true }, "Asia/Calcutta")).toEqual([
    "UTC",
    "Asia/Kolkata",
  ]);
  expect(displayedTimeZones("", extra, { showTimezone: false }, "Asia/Tokyo")).toEqual(["Asia/Tokyo"]);
});

test("dates and times are written in the zone", () => {
  const instant = Date.parse("2026-06-02T02:05:09.007Z");
  expect(formatDateTimeInZone(instant, NEW_YORK)).toBe("2026/06/01 22:05");
  expect(formatTimeInZone(instant, "UTC", { seconds: true, milliseconds: true })).toBe("02:05:09.007");
  expect(formatTimeInZone(Number.NaN, "UTC")).toBe("");
});

test.each([
  [-300_000, "1 min ago"],
  [30_000, "1 min ago"],
  [300_000, "5 mins ago"],
  [5_400_000, "1 hr ago"],
  [108_000_000, "2026/05/31"],
])("a job created %i ms ago", (age, text) => {
  expect(formatRelativeCreatedAt({ createdAtMs: NOON - age }, "UTC", NOON)).toBe(text);
});

describe("the user's zone", () => {
  test("is taken from the older key, kept with the other preferences, and told to every view", () => {
    const storage = testStorage({ [CALENDAR_TIMEZONE_KEY]: "Europe/Berlin" });
    expect(readCalendarPrefs(storage).timeZone).toBe("Europe/Berlin");

    const secondaryTimeZones = [
      "Asia/Tokyo",
      "Asia/Tokyo",
      " ",
      "Europe/Berlin",
      "Europe/Paris",
      "America/Denver",
    ];
    saveCalendarPrefs({ secondaryTimeZones, use24HourClock: false }, storage);
    const window = new EventTarget();
    const told: unknown[] = [];
    window.addEventListener(USER_TIMEZONE_CHANGED_EVENT, (event) => told.push((event as CustomEvent).detail));
    setAppTimeZone(" Europe/Paris ", storage, window);

    expect(told).toEqual([{ timeZone: "Europe/Paris" }]);
    expect(readCalendarPrefs(storage)).toEqual({
      timeZone: "Europe/Paris",
      showTimezone: true,
      use24HourClock: false,
      secondaryTimeZones: ["Asia/Tokyo"],
    });
  });
});
