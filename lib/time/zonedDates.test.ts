import { describe, expect, test } from "vitest";
import { formatDateTimeInZone, formatRelativeCreatedAt, formatTimeInZone } from "./dateTexts";
import {
  addDaysToDayKey,
  dayKeyInZone,
  deviceTimeZone,
  minutesOfDayInZone,
  weekStartDayKey,
  writtenDayKey,
  zonedDayMinutesToIso,
} from "./zonedDates";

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
          if (!sameTime) skipped.push(`${zone} ${day} ${Math.floor(minutes / 60)} h`);
        }
      }
    }
    expect([...new Set(skipped)]).toEqual([
      `${NEW_YORK} 2024-03-10 2 h`,
      "Europe/London 2024-03-31 1 h",
      "Australia/Lord_Howe 2024-10-06 2 h",
      "Pacific/Auckland 2024-09-29 2 h",
    ]);
  });

  test("a zone that the platform does not know reads as the device's", () => {
    expect(dayKeyInZone(NOON, "Mars/Olympus")).toBe(dayKeyInZone(NOON, deviceTimeZone()));
    expect(dayKeyInZone("no date", "UTC")).toBe("");
  });
});

test("what somebody filed under a day stays there for everybody from Honolulu to Auckland", () => {
  const zones = [
    "Pacific/Honolulu",
    "America/Los_Angeles",
    "America/Sao_Paulo",
    "UTC",
    "Europe/Berlin",
  ].concat(["Asia/Tehran", "Asia/Kathmandu", "Asia/Tokyo", "Australia/Adelaide", "Pacific/Auckland"]);
  for (const day of ["2026-01-01", "2026-07-14"]) {
    for (const writer of zones) {
      const midnight = Date.parse(zonedDayMinutesToIso(day, 0, writer));
      expect(zones.map((reader) => writtenDayKey(midnight, reader))).toEqual(zones.map(() => day));
    }
  }
});

test("days are counted over months, years and weeks", () => {
  expect(addDaysToDayKey("2024-03-09", 1)).toBe("2024-03-10");
  expect(addDaysToDayKey("2024-01-01", -1)).toBe("2023-12-31");
  expect(weekStartDayKey("2024-03-10")).toBe("2024-03-10");
  expect(weekStartDayKey("2024-03-02")).toBe("2024-02-25");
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
