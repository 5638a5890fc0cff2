import { COLOR_THEMES, type UserSettings } from "#lib/records/settings";
import { isKnownTimeZone } from "#lib/time/zonedDates";
import { isFiniteNumber, isRecord, trimmedText } from "#lib/values";

const oneOf = (values: readonly string[]) => (value: unknown) => values.includes(value as string);

const VALID: Record<keyof UserSettings, (value: unknown) => boolean> = {
  navLayout: oneOf(["top", "left"]),
  navCollapsed: (value) => typeof value === "boolean",
  windowZoomFactor: isFiniteNumber,
  appearanceMode: oneOf(["dark", "light", "system"]),
  colorTheme: oneOf(COLOR_THEMES),
  calendarTimezone: (value) => isKnownTimeZone(trimmedText(value)),
  copilotAnswerDisplay: isRecord,
};

export function firstSettings(calendarTimezone: string): UserSettings {
  return { navLayout: "left", navCollapsed: false, windowZoomFactor: 0.8, calendarTimezone };
}

/** The window saves all fields at once, so one that it got wrong must not cost the others. */
export function mergeSettings(settings: UserSettings, patch: Record<string, unknown>): UserSettings {
  const valid = Object.entries(VALID).filter(([field, isValid]) => field in patch && isValid(patch[field]));
  return { ...settings, ...Object.fromEntries(valid.map(([field]) => [field, patch[field]])) };
}
