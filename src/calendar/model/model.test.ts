/*
 * Checks the calendar's pure calculations with fixed input: times and lengths, days and ranges,
 * the layout of the grid, the place of the details, and the rules for entries. Zones and instants
 * are passed in, so the results do not hang on the clock or the zone of the machine. Two small
 * builders supply the grid's items and Google's events; the other records are cast from just the
 * fields that a case needs.
 */
import { expect, test } from "vitest";
import type { GoogleCalendarEvent } from "#lib/records/google";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { placeAgendaPopover } from "../agenda/placement";
import { boxOf, hourRangeOf, layoutDayColumnEvents, pointerToMinutes } from "../grid/layout";
import { buildMonthGridDays, rangeTitle, shownDaysOf, stepFocusDay, visibleRangeOf } from "./days";
import {
  entryHoldsText,
  entryOf,
  isInterviewOutsideAnalytics,
  nameWithPerson,
  placeGoogleEvent,
} from "./entries";
import {
  buildTimeOptions,
  defaultNewInterviewSlot,
  isoToZonedDateTime,
  nearestDurationOption,
  normalizeDragRange,
  parseClockMinutes,
  zonedDateTimeToIso,
} from "./times";

/**
 * `last` is the last hour drawn, not the end: with 23 the grid runs to midnight.
 */
const WHOLE_DAY = { first: 0, last: 23 };
/**
 * The clock text doubles as the id, so that expected lists read as times. `startMs` holds minutes
 * of the day here, enough to put the items in order.
 */
const item = (clock: string, durationMinutes = 60) => {
  const startMinutes = parseClockMinutes(clock) ?? 0;
  return { id: clock, startMs: startMinutes, dayKey: "2026-03-02", startMinutes, durationMinutes };
};
/**
 * Events are placed on the week of 2 March 2026, so a case outside that week needs other days.
 */
const googleItems = (fields: Partial<GoogleCalendarEvent>, zone: string) =>
  placeGoogleEvent(
    { id: "e", integrationId: "a", ...fields } as GoogleCalendarEvent,
    "",
    zone,
    shownDaysOf("week", "2026-03-02"),
  );

// An hour is added before rounding up: 10:07 gives 667 minutes and so 675, or 11:15, while 10:00
// is on a slot already. 23:10 gives 1450, then 1455, which is 00:15 of the next day.
test.each([
  ["10:07", "2026-03-02", "11:15"],
  ["10:00", "2026-03-02", "11:00"],
  ["23:10", "2026-03-03", "00:15"],
])("at %s a new interview is offered for %s %s", (clock, date, time) => {
  // The offset is Tokyo's, so the clock in the table is the time of day in the zone under test.
  expect(defaultNewInterviewSlot("Asia/Tokyo", Date.parse(`2026-03-02T${clock}+09:00`))).toEqual({
    date,
    time,
  });
});

test("the forms read and write times on the quarter hours of a zone", () => {
  // 09:40 is 580 minutes and snaps to 585, or 09:45; New York is five hours behind UTC on that
  // day.
  expect(zonedDateTimeToIso("2024-03-05", "09:40", "America/New_York")).toBe("2024-03-05T14:45:00.000Z");
  expect(zonedDateTimeToIso("2024-3-5", "09:40", "UTC")).toBeNull();
  expect(zonedDateTimeToIso("2024-03-05", "24:00", "UTC")).toBeNull();
  // 23:55 would snap to 1440, which belongs to the next day; the clamp brings it back to 1425.
  expect(isoToZonedDateTime("2024-03-05T23:55:00Z", "UTC")).toEqual({ date: "2024-03-05", time: "23:45" });
  // Slots 0 and 49 are the hours where `hour % 12` is 0 and has to be shown as 12.
  expect([0, 49, 95].map((slot) => buildTimeOptions(false)[slot].label)).toEqual([
    "12:00 AM",
    "12:15 PM",
    "11:45 PM",
  ]);
});

test("a drag gives the nearest length on offer, upwards as downwards", () => {
  // 100 snaps to 105, as far from 90 as from 120, and the shorter wins; 135 and 165 are ties too.
  // 5 snaps to 0 and is raised to one slot.
  expect([5, 100, 135, 165, 400].map(nearestDurationOption)).toEqual([15, 90, 120, 150, 180]);
  expect(normalizeDragRange(660, 600)).toEqual({ start: 600, end: 660, duration: 60 });
  expect(normalizeDragRange(600, 600).duration).toBe(15);
  // Eighteen hours of 72 pixels make a quarter hour 18 pixels high. So 108, 8 pixels down, stays
  // at 06:00, while 109, at 9 pixels, is halfway and rounds up to 06:15. Pointers beyond the grid
  // end at its first or last slot.
  const minutesAt = (y: number) => pointerToMinutes(y, { top: 100, height: 18 * 72 }, { first: 6, last: 23 });
  expect([0, 108, 109, 5000].map(minutesAt)).toEqual([360, 360, 375, 1425]);
});

test("a month is shown in whole weeks, and a range follows the clock changes of its zone", () => {
  // February 2026 begins on a Sunday and fills four weeks exactly; August begins on a Saturday and
  // needs six.
  expect(["2026-02-10", "2026-03-31", "2026-08-01"].map((day) => buildMonthGridDays(day).length)).toEqual([
    28, 35, 42,
  ]);
  // A step lands on the first of the month, so the 31st never has to be found in a shorter one.
  expect(stepFocusDay("month", "2026-01-31", "forward")).toBe("2026-02-01");
  expect(stepFocusDay("month", "2026-01-31", "backward")).toBe("2025-12-01");
  expect(rangeTitle("week", "2026-01-01")).toBe("2025/12/28 - 2026/01/03");
  // The clocks go forward on 8 March, so the two midnights lie at different hours of UTC and the
  // week has 167 hours. The end is the midnight after the last day.
  expect(visibleRangeOf(shownDaysOf("week", "2026-03-10"), "America/New_York")).toEqual({
    startIso: "2026-03-08T05:00:00.000Z",
    endIso: "2026-03-15T04:00:00.000Z",
  });
});

test("what overlaps shares the width, and what follows has it whole", () => {
  // The input is out of order on purpose. 11:00 takes the column that 10:00 has just left, beside
  // 10:30; at 11:30 both have ended, so the last one stands alone.
  const layout = layoutDayColumnEvents(
    [item("11:30"), item("10:30"), item("10:00"), item("11:00", 30)],
    WHOLE_DAY,
  );
  expect(layout.map(({ item: { id }, leftPct, widthPct }) => [id, leftPct, widthPct])).toEqual([
    ["10:00", 0, 50],
    ["10:30", 50, 50],
    ["11:00", 0, 50],
    ["11:30", 0, 100],
  ]);
});

test("what runs into the night ends with the grid, and hides nothing on its way up", () => {
  expect(boxOf(23.5 * 60, 60, WHOLE_DAY)).toEqual({ top: 23 * 72, height: 72 });
  // Twelve hours from 20:00 do not fit, so the block is moved up to begin at 12:00. There it meets
  // 15:00, which is why the two share the width and why it comes first.
  const layout = layoutDayColumnEvents([item("09:00"), item("15:00"), item("20:00", 12 * 60)], WHOLE_DAY);
  expect(layout.map(({ item: { id }, widthPct }) => [id, widthPct])).toEqual([
    ["09:00", 100],
    ["20:00", 50],
    ["15:00", 50],
  ]);
});

test("the 12-hour clock shows the working day, and widens to what there is", () => {
  const late = googleItems({ startIso: "2026-03-02T22:00:00Z", endIso: "2026-03-02T23:30:00Z" }, "UTC");
  expect(hourRangeOf(false, 14, [], [])).toEqual({ first: 6, last: 22 });
  expect(hourRangeOf(false, 14, [item("05:30")], late)).toEqual({ first: 4, last: 23 });
  expect(hourRangeOf(true, 14, [], [])).toEqual({ first: 0, last: 23 });
});

test.each(["Pacific/Honolulu", "UTC", "Pacific/Auckland"])(
  "an event of whole days keeps its dates in %s",
  (zone) => {
    // The end date is not part of the event. On the zone's own clock the start would fall on 2
    // March in Honolulu, and the end well into 5 March in Auckland.
    const event = { allDay: true, startIso: "2026-03-03T00:00:00.000Z", endIso: "2026-03-05T00:00:00.000Z" };
    expect(googleItems(event, zone).map(({ dayKey }) => dayKey)).toEqual(["2026-03-03", "2026-03-04"]);
  },
);

test("only an interview that is known to have no application is outside the analytics", () => {
  const interview = { rowId: "j1", profileId: "p1" } as RegisteredInterview;
  const bucket = (...ids: string[]) => ({
    totalCount: 1,
    hiddenCount: 0,
    visibleProfiles: ids.map((profileId) => ({ profileId, profileName: "" })),
  });
  const withApplicationOf = (id: string) => ({
    resultsByRowAndProfile: {},
    jobProfileActivityByRowId: {
      j1: {
        interviews: bucket("p1"),
        applications: bucket(),
        appliedStatus: { applied: bucket(id), notApplied: bucket() },
        actorRegisteredProfileIds: [],
      },
    },
  });
  // The application belongs to another profile, so this one is known to have none. In the last
  // case the row has no activity at all, which proves nothing and gives false.
  expect(isInterviewOutsideAnalytics(interview, withApplicationOf("p2"))).toBe(true);
  expect(isInterviewOutsideAnalytics(interview, withApplicationOf("p1"))).toBe(false);
  expect(isInterviewOutsideAnalytics({ ...interview, rowId: "j2" }, withApplicationOf("p2"))).toBe(false);
});

// A gap of 10 parts the box from its anchor: 100 + 100 + 10 = 210. In the last case neither below
// (440 + 400) nor above (380 - 410) fits in 800, so the top is held at 388.
test.each([
  ["below and at the right", 100, 100, { left: 210, top: 160 }],
  ["at the left and above", 800, 700, { left: 390, top: 290 }],
  ["at the window's foot", 100, 380, { left: 210, top: 388 }],
])("the details of an interview open %s", (_where, x, y, place) => {
  expect(
    placeAgendaPopover(
      { x, y, width: 100, height: 50 },
      { width: 400, height: 400 },
      { width: 1000, height: 800 },
    ),
  ).toEqual(place);
});

test("an interview names its candidate where many have one label, and is found by that name", () => {
  const profile = { id: "p1", name: "Front desk", fullName: "Małgorzata Woźniak" } as ResumeProfile;
  const interview = { id: "i1", profileId: "p1", scheduleIso: "2026-03-02T09:00:00Z" } as RegisteredInterview;
  const entry = entryOf(interview, [profile], { clientId: "", currentOrgRole: "owner", timeZone: "UTC" });
  expect(nameWithPerson(entry)).toBe("Front desk · Małgorzata Woźniak");
  // The search passes over case and accents: "wozniak" finds "Woźniak".
  for (const typed of ["małgorzata", "wozniak"]) expect(entryHoldsText(entry, typed)).toBe(true);
});
