/** The one entry to zoned dates: conversions, labels, texts, and the zone that the user chose. */

export * from "#lib/time/dateTexts";
export * from "#lib/time/zonedDates";
export * from "./calendarPrefs";
export * from "./zoneLabels";
