/** The person's notifications in all their organisations: one stream brings them, for as long as they are signed in. */

import { callServer } from "#client/backend/callServer";
import { onWindowEvent } from "#client/backend/environment";
import type { ReconnectingStream } from "#client/backend/eventStream";
import {
  getChannelUnreadCounts,
  isSeen,
  signalChatRefresh,
  subscribeServerAnswers,
} from "#client/chat/liveState";
import { createHub } from "#client/hub";
import { latest } from "#client/latest";
import { publishActivityEvent } from "#client/notifications/activity";
import { broadcastTailorCredits } from "#client/notifications/credits";
import {
  countUnreadByOrg,
  isUnread,
  mergeNotificationLists,
  notificationBelongsToOrg,
} from "#client/notifications/lists";
import { isNotificationRecord, openNotificationStream } from "#client/notifications/stream";
import type { InboxNotification } from "#lib/records/notifications";
import type { AuthSession } from "#lib/records/session";
import { onChange, patchStore, together } from "#lib/store";
import { asList, asRecord, ownEntry, trimmedText } from "#lib/values";
import { outside } from "../outside";
import { connection, doubtConnection } from "../session/connection";
import { session, workspaceIdentity } from "../session/session";
import { windowStore } from "../stores";
import { rememberWorkspace } from "../workspace/phase";

export interface NotificationFeed {
  /** Read ones and those that only pass by too, newest first. */
  streamNotifications: readonly InboxNotification[];
  /** As the server counts what waits. It counts while there is no list. */
  snapshotUnreadCountByOrgId: Readonly<Record<string, number>>;
  /** "waiting" until the first list has come. */
  load: "waiting" | "failed" | "done";
}

const NOTHING: NotificationFeed = {
  streamNotifications: [],
  snapshotUnreadCountByOrgId: {},
  load: "waiting",
};

export const feed = windowStore<NotificationFeed>(() => NOTHING);

function applyInboxNotifications(
  notifications: InboxNotification[],
  counts: Record<string, number> = {},
): void {
  const snapshotUnreadCountByOrgId =
    Object.keys(counts).length > 0 ? counts : countUnreadByOrg(notifications);
  feed.set({ streamNotifications: notifications, snapshotUnreadCountByOrgId, load: "done" });
}

/** Said in the chat, where the person has it before them. */
export function isSeenInChat({ type, payload }: Pick<InboxNotification, "type" | "payload">): boolean {
  const { orgId, channelId, messageId, isReply, alsoIn } = asRecord(payload);
  return isSeen({
    orgId: trimmedText(orgId),
    channelId: trimmedText(channelId),
    // A reply's is found under the message that it answers.
    threadId: isReply === true ? trimmedText(messageId) : undefined,
    alsoIn: trimmedText(alsoIn),
    isForPerson: type === "chat_mention" || type === "chat_dm_message",
  });
}

/** What waits in the channel of a notification keeps its mark, and with it the notification. */
function hasUnseenBeside({ payload }: InboxNotification): boolean {
  const { orgId, channelId } = asRecord(payload);
  return !!ownEntry(getChannelUnreadCounts(trimmedText(orgId)), trimmedText(channelId))?.unreadCount;
}

/** The chat tells the server so in a moment; until then the bell would count it, and blink with every message. */
const readIfSeen = (notification: InboxNotification): InboxNotification =>
  isUnread(notification) && isSeenInChat(notification) && !hasUnseenBeside(notification)
    ? { ...notification, readAt: outside.now() }
    : notification;

const returns = createHub<void>();
/** Tells that the stream is back after a loss. Of what was done meanwhile it tells only the notifications. */
export const subscribeFeedReturn = returns.subscribe;

/** Tells that the server can be reached again, whatever noticed that it could not. */
export function subscribeServerReturn(listener: () => void): () => void {
  return together(
    subscribeFeedReturn(listener),
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && listener()),
  );
}

// The stream. The server knows the organisation from the session, so another one needs another stream.

export function followFeed(): () => void {
  let stream: ReconnectingStream | undefined;
  /** The workspace in which the stream was heard last. */
  let heardIn = "";
  const open = () => {
    stream?.close();
    const current = session.get();
    if (!current) {
      feed.set(NOTHING);
      return;
    }
    stream = openNotificationStream(current.serverUrl, current.clientId, {
      onSnapshot({ notifications, unreadCountByOrgId, creditsState }) {
        applyInboxNotifications(mergeNotificationLists([], notifications), unreadCountByOrgId);
        broadcastTailorCredits(creditsState);
        signalChatRefresh();
        const workspace = workspaceIdentity.get();
        if (heardIn === workspace) returns.publish();
        heardIn = workspace;
      },
      onNotifications(incoming) {
        const streamNotifications = mergeNotificationLists(
          feed.get().streamNotifications,
          incoming.map(readIfSeen),
        );
        patchStore(feed, { streamNotifications });
      },
      onActivity: (event) => publishActivityEvent(event),
      onSilence: () => void doubtConnection(),
    });
  };
  open();
  return together(
    // A stream that the device slept through may be dead without knowing it.
    onWindowEvent("online", open),
    // One that breaks now and then waits longer each time. Whoever turns to the window wants to see what is.
    onWindowEvent("focus", () => stream?.retryNow()),
    subscribeServerAnswers(() => stream?.retryNow()),
    onChange(workspaceIdentity, open),
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && stream?.retryNow()),
    () => stream?.close(),
  );
}

// What is asked for. Failures are silent: everything stays as it was, and the stream goes on telling.

const newestRefresh = latest();

export async function refreshNotifications(): Promise<void> {
  const current = session.get();
  if (!current) return;
  const signal = newestRefresh.begin();
  const isSameWorkspace = rememberWorkspace();
  const isWanted = () => !signal.aborted && isSameWorkspace();
  const known = feed.get();
  if (known.load === "failed") patchStore(feed, { load: "waiting" });
  try {
    const { serverUrl, clientId } = current;
    const { notifications } = await callServer({ serverUrl, clientId }, "GET /api/notifications", {
      query: { limit: 50, allOrgs: 1 },
      skipOrgHeader: true,
      signal,
    });
    if (!isWanted()) return;
    const answered = asList(notifications).filter(isNotificationRecord);
    // What the stream brought meanwhile is newer than the answer, and may be missing in it.
    const newer = feed
      .get()
      .streamNotifications.filter((notification) => !known.streamNotifications.includes(notification));
    applyInboxNotifications(mergeNotificationLists(answered, newer));
  } catch {
    if (isWanted() && feed.get().load === "waiting") patchStore(feed, { load: "failed" });
  }
}

function dismissNotificationLocally(id: string): void {
  applyInboxNotifications(feed.get().streamNotifications.filter((notification) => notification.id !== id));
}

function dismissNotificationsForOrgLocally(orgId: string): void {
  const waitsThere = (item: InboxNotification) => isUnread(item) && notificationBelongsToOrg(item, orgId);
  applyInboxNotifications(feed.get().streamNotifications.filter((notification) => !waitsThere(notification)));
}

/** The server is told first. Only then do they leave the list, which is asked for once more. */
async function markRead(
  tellServer: (session: AuthSession) => Promise<unknown>,
  dismiss: (session: AuthSession) => void,
): Promise<void> {
  const current = session.get();
  if (!current) return;
  const isSameWorkspace = rememberWorkspace();
  try {
    await tellServer(current);
  } catch {
    return;
  }
  // Another workspace has another stream, which tells of it.
  if (!isSameWorkspace()) return;
  dismiss(current);
  await refreshNotifications();
}

export function markNotificationRead(id: string): Promise<void> {
  return markRead(
    (target) => callServer(target, "PATCH /api/notifications/read", { body: { notificationId: id } }),
    () => dismissNotificationLocally(id),
  );
}

/** All that wait in the open organisation, and those for everybody. */
export function markAllNotificationsRead(): Promise<void> {
  return markRead(
    (target) => callServer(target, "PATCH /api/notifications/read-all", { body: {} }),
    ({ orgId }) => dismissNotificationsForOrgLocally(orgId),
  );
}
