/** The one entry to zoned dates: conversions, labels, texts, and the zone that the user chose. */
export * from "./calendarPrefs";
export * from "./dateTexts";
export * from "./zonedDates";
export * from "./zoneLabels";
