/** Word of what has just been done, by whomever: each event is told once, as a desktop notice and to every listener. */

import { createHub } from "#client/hub";
import type { ActivityEvent } from "#lib/records/notifications";
import { asRecord, firstText, ownEntry, trimmedText } from "#lib/values";
import { notifyActivityEvent } from "./notices";

const MINUTE_MS = 60_000;
const REMINDER_REPEAT_MS = 5 * MINUTE_MS;
const CREDITS_REFRESH_REPEAT_MS = 720 * MINUTE_MS;
const MOST_KEYS = 200;

interface Repeats {
  /** How long the same is not told again. */
  withinMs: number;
  /** What makes two events the same; "" for one that is told every time. */
  keyOf(event: ActivityEvent): string;
  /** When each was last told, oldest key first. */
  told: Map<string, number>;
}

const repeatsByType: Record<string, Repeats> = {
  interview_reminder: {
    withinMs: REMINDER_REPEAT_MS,
    keyOf({ payload }) {
      const { interviewId, scheduleIso } = asRecord(payload);
      const interview = trimmedText(interviewId);
      return interview && `${interview}:${trimmedText(scheduleIso) || "unknown"}`;
    },
    told: new Map(),
  },
  credits_refreshed: {
    withinMs: CREDITS_REFRESH_REPEAT_MS,
    keyOf: ({ id, notificationId, payload }) => firstText(asRecord(payload).dateKey, notificationId, id),
    told: new Map(),
  },
};

/** Whether the same was told only just now. If not, it counts as told from now on. */
export function isRateLimitedActivity(event: ActivityEvent, now: number): boolean {
  const repeats = ownEntry(repeatsByType, event.type);
  const key = repeats?.keyOf(event);
  if (!repeats || !key) return false;
  const { told, withinMs } = repeats;
  if (now - (told.get(key) ?? Number.NEGATIVE_INFINITY) < withinMs) return true;
  told.set(key, now);
  const [earliest] = told.keys();
  if (told.size > MOST_KEYS) told.delete(earliest!);
  return false;
}

const activityEventListeners = createHub<ActivityEvent>();
export const subscribeActivityEvents = activityEventListeners.subscribe;

type ActivityFilter = (event: ActivityEvent) => boolean;
type ActivityClickHandler = (event: ActivityEvent) => void;

let accepts: ActivityFilter | null = null;
let openEvent: ActivityClickHandler | null = null;

/** Null lets every event through again. */
export function setActivityEventFilter(filter: ActivityFilter | null): void {
  accepts = filter;
}

/** Called when somebody clicks the notice of an event. */
export function setActivityClickHandler(handler: ActivityClickHandler | null): void {
  openEvent = handler;
}

export function publishActivityEvent(event: ActivityEvent, now = Date.now()): void {
  if (!event.id || !trimmedText(event.message)) return;
  // Before the filter: an event that it refuses was told all the same, by whoever made it.
  if (isRateLimitedActivity(event, now) || accepts?.(event) === false) return;
  notifyActivityEvent(event, openEvent ? () => openEvent?.(event) : undefined);
  activityEventListeners.publish(event);
}
