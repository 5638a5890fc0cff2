import { createId } from "../../src/lib/ids";
import { trimmedText } from "../../src/lib/values";
import type { StoredNotification } from "../data";
import { openEventStream } from "../frame/eventStream";
import { RELOAD, type Reader } from "../frame/live";
import { refuse } from "../frame/refusals";
import type { Server } from "../frame/server";
import { findPerson } from "./accounts/records";
import { creditsOf } from "./credits";

const LIST_SIZE = 50;

export interface News {
  orgId: string;
  /** One of the window's notification types. */
  type: string;
  /** The person who did it; none for the server itself. */
  actorId?: string;
  /** What it is about: `profileId`, `interviewId`, `jobId`, `channelId`, … */
  about?: Record<string, unknown>;
}

function actorFields(server: Server, actorId: string | undefined) {
  const actor = actorId && findPerson(server, actorId);
  if (!actor) return { actorClientId: "system", actorDisplayName: "Kestrova" };
  return {
    actorClientId: actor.clientId,
    actorDisplayName: actor.fullName,
    actorUsername: actor.username,
    actorEmail: actor.email,
    actorHasAvatar: actor.hasAvatar,
    actorAvatarUpdatedAt: actor.avatarUpdatedAt,
  };
}

/** A passing word to those who are there: a toast, perhaps a desktop notice. Nothing is kept. */
export function announce(
  server: Server,
  news: News & { message: string; notificationId?: string },
  isFor: (reader: Reader) => boolean,
): void {
  const { orgId, type, actorId, about, message, notificationId } = news;
  const activity = {
    id: createId(),
    type,
    message,
    ...actorFields(server, actorId),
    payload: { ...about, orgId },
    notificationId,
    createdAt: server.now(),
  };
  server.live.tell((reader) => (isFor(reader) ? { type: "activity", data: { activity } } : undefined));
}

/** Goes into a person's inbox, and is announced where they are signed in. */
export function notify(server: Server, clientId: string, news: News & { title: string; body: string }): void {
  const { orgId, type, actorId, about, title, body } = news;
  const now = server.now();
  const notification = server.data.notifications.put({
    id: createId(),
    clientId,
    orgId,
    type,
    title,
    body,
    payload: { ...about, orgId, ...actorFields(server, actorId) },
    createdAt: now,
    visibleAt: now,
    readAt: null,
  });
  sendNotifications(server, clientId, [notification]);
  const isTheirs = (reader: Reader) => reader.clientId === clientId;
  announce(server, { ...news, message: body || title, notificationId: notification.id }, isTheirs);
}

function sendNotifications(
  server: Server,
  clientId: string,
  list: StoredNotification[],
  except?: string,
): void {
  const notifications = list.map(withoutRecipient);
  server.live.tell((reader) =>
    reader.clientId === clientId && reader.sessionId !== except
      ? { type: "batch", data: { notifications } }
      : undefined,
  );
}

function withoutRecipient({ clientId: _, ...notification }: StoredNotification) {
  return notification;
}

export function notificationRoutes(server: Server): void {
  const { routes, data, write, live, now } = server;

  const newest = (where: Partial<StoredNotification>) =>
    data.notifications.list(where, { newest: LIST_SIZE }).map(withoutRecipient);

  /** Read marks reach the person's other windows too. */
  const markRead = (unread: StoredNotification[], sessionId: string) => {
    const read = unread.map((notification) => data.notifications.put({ ...notification, readAt: now() }));
    if (read.length > 0) sendNotifications(server, read[0].clientId, read, sessionId);
  };

  // Never refused for anything but the token: the window takes a refusal as the end and stays deaf.
  routes.account("GET /api/notifications/stream", ({ account, session, orgId, reply }) => {
    const clientId = account.id;
    const isMember = data.members.find({ orgId, clientId }) !== undefined;
    const reader = { clientId, orgId: isMember ? orgId : "", sessionId: session.id };
    const snapshot = { type: "snapshot", data: snapshotFor(reader) } as const;
    if (!session.hadFeed) write(() => data.sessions.put({ ...session, hadFeed: true }));
    live.open(reader, openEventStream(reply), session.hadFeed ? [snapshot, RELOAD] : [snapshot]);
    return reply;
  });

  function snapshotFor({ clientId, orgId }: Reader) {
    const unread = data.notifications.list({ clientId, readAt: null });
    const member = data.members.find({ orgId, clientId });
    return {
      notifications: newest({ clientId }),
      unreadCount: unread.length,
      unreadCountByOrgId: countBy(unread, (notification) => notification.orgId),
      serverTime: now(),
      creditsState: member && creditsOf(server, member),
    };
  }

  routes.account("GET /api/notifications", ({ account, orgId, query }) => ({
    notifications: newest(query.allOrgs === "1" ? { clientId: account.id } : { clientId: account.id, orgId }),
  }));

  routes.account("PATCH /api/notifications/read", ({ account, session, body }) => {
    const id = trimmedText(body.notificationId);
    const notification = data.notifications.find({ id, clientId: account.id });
    if (!notification) throw refuse(404, "Notification not found.");
    markRead([notification], session.id);
  });

  routes.account("PATCH /api/notifications/read-all", ({ account, session, orgId }) =>
    markRead(data.notifications.list({ clientId: account.id, orgId, readAt: null }), session.id),
  );
}

function countBy<T>(list: T[], keyOf: (item: T) => string): Record<string, number> {
  const counts = new Map<string, number>();
  for (const item of list) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return Object.fromEntries(counts);
}
