/** The one channel on which the server speaks up by itself: news, live changes of the workspace, credits. */

import {
  type EventStreamEnvelope,
  openReconnectingEventStream,
  type ReconnectingStream,
} from "#client/backend/eventStream";
import { parseWorkspaceSyncPatch, publishWorkspaceSync } from "#client/backend/workspaceSync";
import { normalizeServerUrl } from "#lib/backend/serverUrl";
import type { ActivityEvent, InboxNotification, NotificationSnapshot } from "#lib/records/notifications";
import { asList, asRecord, hasTexts, ownEntry, toCount } from "#lib/values";
import { broadcastTailorCredits, isTailorCreditsState } from "./credits";

/**
 * Credits and workspace changes don't come through here; they are broadcast to their own
 * subscribers.
 */
export interface NotificationStreamHandlers {
  onSnapshot?(snapshot: NotificationSnapshot): void;
  onNotifications?(notifications: InboxNotification[]): void;
  onActivity?(event: ActivityEvent): void;
  /** The server should have been heard by now. */
  onSilence?(): void;
}

/**
 * Checks just the two texts that the lists can't do without; the other fields stay as the server
 * sent them.
 */
export function isNotificationRecord(value: unknown): value is InboxNotification {
  return hasTexts(value, "id", "type");
}

export function isActivityEventRecord(value: unknown): value is ActivityEvent {
  return hasTexts(value, "id", "message", "actorClientId");
}

/** Null for what holds no list. */
export function parseNotificationSnapshot(value: unknown): NotificationSnapshot | null {
  const { notifications, unreadCount, unreadCountByOrgId, serverTime, subscriptions, creditsState } =
    asRecord(value);
  if (!Array.isArray(notifications)) return null;
  // Of { " g1 ": "3.7", g2: -1, " ": 4 } this leaves g1 with 3 and g2 with 0; the blank name is
  // dropped after trimming.
  const counts = Object.entries(asRecord(unreadCountByOrgId))
    .map(([orgId, count]) => [orgId.trim(), toCount(count)] as const)
    .filter(([orgId]) => orgId);
  // One bad part doesn't cost the whole: malformed notifications are left out singly, and optional
  // fields of the wrong kind become undefined.
  return {
    notifications: notifications.filter(isNotificationRecord),
    unreadCount: toCount(unreadCount),
    unreadCountByOrgId: Object.fromEntries(counts),
    serverTime: typeof serverTime === "number" ? serverTime : undefined,
    subscriptions: Array.isArray(subscriptions)
      ? subscriptions.filter((name) => typeof name === "string")
      : undefined,
    creditsState: isTailorCreditsState(creditsState) ? creditsState : undefined,
  };
}

type Reader = (data: Record<string, unknown>, handlers: NotificationStreamHandlers) => void;

/**
 * Serves both a single notification and a batch. The handler is not called with an empty list, but
 * repeats in a batch are passed on; mergeNotificationLists is what joins them by id.
 */
const tellNotifications: (list: unknown[], handlers: NotificationStreamHandlers) => void = (
  list,
  { onNotifications },
) => {
  const notifications = list.filter(isNotificationRecord);
  if (notifications.length > 0) onNotifications?.(notifications);
};

/**
 * Keyed by the envelope's type. Each reader checks its own data or hands it to something that
 * does, and stays silent when nothing usable is left.
 */
const readers: Record<string, Reader> = {
  snapshot(data, { onSnapshot }) {
    // Credits that came with a snapshot travel inside it and are not broadcast from here.
    const snapshot = parseNotificationSnapshot(data);
    if (snapshot) onSnapshot?.(snapshot);
  },
  notification: ({ notification }, handlers) => tellNotifications([notification], handlers),
  batch: ({ notifications }, handlers) => tellNotifications(asList(notifications), handlers),
  activity({ activity }, { onActivity }) {
    if (isActivityEventRecord(activity)) onActivity?.(activity);
  },
  credits: (data) => broadcastTailorCredits(data),
  sync({ patch }) {
    const change = parseWorkspaceSyncPatch(patch);
    if (change) publishWorkspaceSync(change);
  },
};

/** What is malformed or unknown says nothing. */
export function dispatchNotificationEnvelope(
  { channel, task, type = "", data }: EventStreamEnvelope,
  handlers: NotificationStreamHandlers,
): void {
  // Envelopes of other channels or tasks may come by and are passed over.
  if (channel !== "notifications" || task !== "feed") return;
  // Looks among the table's own entries, so a type such as "constructor" doesn't reach an
  // inherited function.
  ownEntry(readers, type)?.(asRecord(data), handlers);
}

/**
 * Sent to the server as the limit of the request.
 */
const LIST_SIZE = 50;

/** Stays open over lost connections, until it is closed or refused. */
export function openNotificationStream(
  serverUrl: string,
  clientId: string,
  handlers: NotificationStreamHandlers,
): ReconnectingStream {
  const query = new URLSearchParams({ clientId, limit: String(LIST_SIZE) });
  return openReconnectingEventStream(`${normalizeServerUrl(serverUrl)}/api/notifications/stream?${query}`, {
    // The handlers are looked up anew for each envelope, while onSilence is read once, at opening:
    // replacing it on the object later has no effect on an open stream.
    onEnvelope: (envelope) => dispatchNotificationEnvelope(envelope, handlers),
    onSilence: handlers.onSilence,
  });
}
