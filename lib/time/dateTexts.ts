/** Dates and times as the workspace writes them. An instant that is none gives the empty text. */
import { counted } from "../counted";
import { type Instant, parseInstant, twoDigits, type ZonedDateParts, zonedDateParts } from "./zonedDates";

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

export function zonedPartsForDisplay(instant: Instant, timeZone: string): ZonedDateParts | null {
  const date = parseInstant(instant);
  return date && zonedDateParts(date, timeZone);
}

function formatInZone(instant: Instant, timeZone: string, format: (parts: ZonedDateParts) => string): string {
  const parts = zonedPartsForDisplay(instant, timeZone);
  return parts ? format(parts) : "";
}

/** YYYY/MM/DD */
export function formatDateParts({
  year,
  month,
  day,
}: Pick<ZonedDateParts, "year" | "month" | "day">): string {
  return `${year}/${twoDigits(month)}/${twoDigits(day)}`;
}

function formatClock({ hour, minute }: ZonedDateParts): string {
  return `${twoDigits(hour)}:${twoDigits(minute)}`;
}

export function formatDateInZone(instant: Instant, timeZone: string): string {
  return formatInZone(instant, timeZone, formatDateParts);
}

export function formatDateTimeInZone(instant: Instant, timeZone: string): string {
  return formatInZone(instant, timeZone, (parts) => `${formatDateParts(parts)} ${formatClock(parts)}`);
}

/** HH:MM, on request with seconds or with milliseconds. */
export function formatTimeInZone(
  instant: Instant,
  timeZone: string,
  { seconds = false, milliseconds = false } = {},
): string {
  return formatInZone(instant, timeZone, (parts) => {
    const fraction = String(new Date(instant).getUTCMilliseconds()).padStart(3, "0");
    if (milliseconds) return `${formatClock(parts)}:${twoDigits(parts.second)}.${fraction}`;
    return seconds ? `${formatClock(parts)}:${twoDigits(parts.second)}` : formatClock(parts);
  });
}

/** A day key as the workspace writes dates; any other text as it is. */
export function formatDayKeyLabel(text: string): string {
  const trimmed = text.trim();
  return /^\d{4}-\d{2}-\d{2}$/.test(trimmed) ? trimmed.replaceAll("-", "/") : trimmed;
}

/** When a record came: its exact time where it is known, else only its day. */
interface Created {
  createdAtMs?: number;
  createdAt?: string;
}

function createdMs({ createdAtMs }: Created): number | null {
  const ms = Number(createdAtMs);
  return Number.isFinite(ms) && ms > 0 ? ms : null;
}

/** "5 mins ago", "1 hr ago", and from a day on the date. */
export function formatRelativeCreatedAt(item: Created, timeZone: string, now: number): string {
  const created = createdMs(item);
  if (created === null) return item.createdAt?.trim() ?? "";
  const age = Math.max(0, now - created);
  if (age < HOUR_MS) return `${counted(Math.max(1, Math.floor(age / 60_000)), "min")} ago`;
  if (age < DAY_MS) return `${counted(Math.floor(age / HOUR_MS), "hr")} ago`;
  return formatDateInZone(created, timeZone);
}

export function isCreatedWithin24h(item: Created, now: number): boolean {
  const created = createdMs(item);
  return created !== null && now - created < DAY_MS;
}
