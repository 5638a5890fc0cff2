/** Days, groups and times of a list of messages, all in the application's time zone. */

import { addDaysToDayKey, dayKeyInZone, formatDateInZone, formatTimeInZone } from "#client/time/zones";
import type { ChatMessage } from "#lib/records/chat";

const MINUTE_MS = 60_000;
/**
 * A gap of exactly this length still belongs to the group.
 */
const GROUP_GAP_MS = 5 * MINUTE_MS;

export type TimelineItem =
  | { kind: "divider"; key: string; label: string; dayKey: string }
  | { kind: "message"; key: string; message: ChatMessage; showHeader: boolean };

interface TimelineSettings {
  timeZone: string;
  now: number;
  /** A thread's replies need no divider on the day of their parent. */
  skipInitialDayDividerForDay?: string;
}

function dayDividerLabel(instant: number, { timeZone, now }: TimelineSettings): string {
  // Calendar days are compared, not hours: at noon, a message from 23:59 the evening before is
  // "Yesterday" after barely twelve hours.
  const [day, today] = [dayKeyInZone(instant, timeZone), dayKeyInZone(now, timeZone)];
  if (day === today) return "Today";
  return day === addDaysToDayKey(today, -1) ? "Yesterday" : formatDateInZone(instant, timeZone);
}

/** Asking the zone is slow, and each new message has the whole list built again. */
const knownDays = new WeakMap<ChatMessage, { timeZone: string; dayKey: string }>();

function dayOf(message: ChatMessage, timeZone: string): string {
  // Found by the message object itself, so a message with another `createdAt` has to be another
  // object. One zone is remembered for each; asking for a different one replaces it.
  const known = knownDays.get(message);
  if (known?.timeZone === timeZone) return known.dayKey;
  const dayKey = dayKeyInZone(message.createdAt, timeZone);
  knownDays.set(message, { timeZone, dayKey });
  return dayKey;
}

/** Of two messages of one day. */
function startsMessageGroup(previous: ChatMessage, message: ChatMessage): boolean {
  return (
    previous.authorClientId !== message.authorClientId ||
    message.createdAt - previous.createdAt > GROUP_GAP_MS
  );
}

/**
 * Expects the messages in order of time: a day that came back after another would get a second
 * divider with the same key.
 */
export function buildMessageTimeline(
  messages: readonly ChatMessage[],
  settings: TimelineSettings,
): TimelineItem[] {
  const items: TimelineItem[] = [];
  let runningDay = "";
  for (const [index, message] of messages.entries()) {
    const dayKey = dayOf(message, settings.timeZone);
    const isNewDay = dayKey !== runningDay;
    runningDay = dayKey;
    // The exception holds for the first message alone, and only the divider is dropped: `isNewDay`
    // stays true, so the header is shown.
    if (isNewDay && !(index === 0 && dayKey === settings.skipInitialDayDividerForDay)) {
      items.push({
        kind: "divider",
        key: `day-${dayKey}`,
        label: dayDividerLabel(message.createdAt, settings),
        dayKey,
      });
    }
    // The previous message is looked at only when the day stays the same.
    const showHeader = isNewDay || startsMessageGroup(messages[index - 1]!, message);
    items.push({ kind: "message", key: message.id, message, showHeader });
  }
  return items;
}

/** The earlier in the list, where two are as near. */
export function nearestDayKey(dayKey: string, available: readonly string[]): string | undefined {
  // Keys with a date alone are parsed as UTC midnights, so no change of clocks distorts the
  // distance.
  const distance = (other: string) => Math.abs(Date.parse(other) - Date.parse(dayKey));
  // Works on a copy, and the stable sort keeps the list's order for equal distances. An empty list
  // gives undefined.
  return available.toSorted((a, b) => distance(a) - distance(b))[0];
}

/**
 * Zero, negative and non-finite instants count as no time and are shown as empty text.
 */
const isTime = (instant: number) => Number.isFinite(instant) && instant > 0;

export function formatMessageTime(instant: number, timeZone: string): string {
  return isTime(instant) ? formatTimeInZone(instant, timeZone) : "";
}

export function relativeTimeLabel(instant: number, timeZone: string, now: number): string {
  if (!isTime(instant)) return "";
  const minutes = Math.floor((now - instant) / MINUTE_MS);
  // Full spans of 24 hours count here, unlike in the dividers: 1,434 minutes are "23h ago", even
  // if midnight lay between.
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  // An instant ahead of `now` gives negative minutes and ends here.
  if (minutes < 1) return "just now";
  if (hours < 1) return `${minutes}m ago`;
  if (days < 1) return `${hours}h ago`;
  if (days === 1) return "yesterday";
  return days < 7 ? `${days} days ago` : formatDateInZone(instant, timeZone);
}
