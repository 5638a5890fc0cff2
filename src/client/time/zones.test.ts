/*
 * Checks zone names, offsets and search, the hour labels beside a calendar grid, and the saved
 * zone of the user. The label tests pass a fixed June instant or day, because offsets can change
 * with daylight saving. The last test follows one storage from the older plain-text key through
 * two saves to the event that views listen for.
 */
import { describe, expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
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
  timeZoneCityLabel,
  timeZoneOptions,
} from "./zoneLabels";

const NEW_YORK = "America/New_York";
const NOON = Date.parse("2026-06-01T12:00:00Z");

test("zones are labelled and found", () => {
  expect(["Asia/Kolkata", "America/Sao_Paulo", "UTC"].map((zone) => formatUtcOffset(zone, NOON))).toEqual([
    "UTC+05:30",
    "UTC-03:00",
    "UTC+00:00",
  ]);
  // An unknown zone must not throw: it counts as offset zero and is named by the last part of its
  // id.
  expect(formatUtcOffset("Mars/Olympus_Mons", NOON)).toBe("UTC+00:00");
  expect(shortTimeZoneName("Mars/Olympus_Mons", NOON)).toBe("Olympus Mons");
  // A query under two characters is not matched at all, so the current zone is listed whatever the
  // letter.
  expect(timeZoneCandidates("Europe/Oslo", "t", NOON)).toContain("Europe/Oslo");
  expect(timeZoneCandidates("UTC", "xyz", NOON)).toEqual([]);
  // The former id matches "calcutta" and its city label matches "kolkata"; both spellings are one
  // zone, listed once as the current zone has it.
  expect(
    ["utc", "kolkata", "calcutta"].map((query) => timeZoneCandidates("Asia/Calcutta", query, NOON)),
  ).toEqual([["UTC"], ["Asia/Calcutta"], ["Asia/Calcutta"]]);
  expect(
    ["kathmandu", "Kyiv", "ho chi", "Asia"].map((query) => timeZoneCandidates("UTC", query, NOON)),
  ).toEqual([
    ["Asia/Kathmandu"],
    ["Europe/Kyiv"],
    ["Asia/Ho_Chi_Minh"],
    expect.not.arrayContaining(["Asia/Katmandu"]),
  ]);
  const cities = timeZoneCandidates("Asia/Calcutta", "", NOON);
  // The current zone goes in first, so its spelling is the one that stays.
  expect(cities.filter((zone) => /Kolkata|Calcutta/.test(zone))).toEqual(["Asia/Calcutta"]);
  expect(["Europe/Kiev", "Asia/Katmandu", "America/New_York"].map(timeZoneCityLabel)).toEqual([
    "Kyiv",
    "Kathmandu",
    "New York",
  ]);
  expect(timeZoneOptions("UTC", " TOKYO ", NOON)).toMatchObject([
    { value: "Asia/Tokyo", label: "Tokyo", abbreviation: "UTC+09:00" },
  ]);
  // Options run from the lowest offset up, which puts Honolulu at UTC-10:00 before the rest.
  expect(timeZoneOptions("UTC", "", NOON)[0]?.value).toBe("Pacific/Honolulu");
});

test("hours are labelled in the zones shown beside the grid", () => {
  expect([0, 12, 13].map((hour) => hourLabel(hour, false))).toEqual(["12 AM", "12 PM", "1 PM"]);
  // 09:00 in Kolkata less 5:30 is 03:30 in UTC; a half-hour offset makes the minutes matter.
  expect(hourLabelInZone(9, "2026-06-01", "Asia/Kolkata", "UTC", true)).toBe("03:30");
  expect(hourLabelInZone(8, "2026-06-01", "UTC", "Asia/Kolkata", false)).toBe("1:30 PM");
  const extra = ["UTC", " ", NEW_YORK, "UTC"];
  // The blank and the second UTC drop out, and New York, being the primary zone, moves to the end
  // next to the grid.
  expect(displayedTimeZones(NEW_YORK, extra, { showTimezone: true }, "Asia/Tokyo")).toEqual([
    "Asia/Tokyo",
    "UTC",
    NEW_YORK,
  ]);
  // The device's Calcutta is the primary Kolkata under its former name, so it gets no column of
  // its own.
  expect(displayedTimeZones("Asia/Kolkata", ["UTC"], { showTimezone: true }, "Asia/Calcutta")).toEqual([
    "UTC",
    "Asia/Kolkata",
  ]);
  // A blank primary zone falls back to the device's, and hiding zones leaves just that one.
  expect(displayedTimeZones("", extra, { showTimezone: false }, "Asia/Tokyo")).toEqual(["Asia/Tokyo"]);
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
    // Berlin is still primary here, so it is left out, and the limit of two keeps Tokyo and Paris.
    saveCalendarPrefs({ secondaryTimeZones, use24HourClock: false }, storage);
    const window = new EventTarget();
    const told: unknown[] = [];
    window.addEventListener(USER_TIMEZONE_CHANGED_EVENT, (event) => told.push((event as CustomEvent).detail));
    setAppTimeZone(" Europe/Paris ", storage, window);

    expect(told).toEqual([{ timeZone: "Europe/Paris" }]);
    // Paris has become primary and leaves the extra zones; Denver was cut by the first save and
    // does not return.
    expect(readCalendarPrefs(storage)).toEqual({
      timeZone: "Europe/Paris",
      showTimezone: true,
      use24HourClock: false,
      secondaryTimeZones: ["Asia/Tokyo"],
    });
  });
});
