import { firstCharacters } from "#lib/values";

/** The dates of an experience entry as its card shows them. */
export function formatExperienceDates(start: string, end: string): string {
  const dates = [start.trim(), end.trim()].filter(Boolean);
  return dates.join(" – ") || "Dates not set";
}

/** Education entries show their dates in the same way. */
export const formatEducationDates = formatExperienceDates;

/** The letter in the badge of an education entry. */
export function institutionInitial(institution: string): string {
  return firstCharacters(institution.trim(), 1).toUpperCase() || "?";
}
