import { createId } from "#lib/ids";
import type { NotificationTypeId } from "#lib/notifications/types";
import type { StoredNotification } from "../data";
import type { Reader } from "../frame/live";
import type { Server } from "../frame/server";
import { findPerson } from "./accounts/people";

/** What happened, for the people whom it concerns. */
export interface Notice {
  orgId: string;
  type: NotificationTypeId;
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
  notice: Notice & { message: string; notificationId?: string },
  isFor: (reader: Reader) => boolean,
): void {
  const { orgId, type, actorId, about, message, notificationId } = notice;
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
export function notify(
  server: Server,
  clientId: string,
  notice: Notice & { title: string; body: string },
): StoredNotification {
  const { orgId, type, actorId, about, title, body } = notice;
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
  announce(server, { ...notice, message: body || title, notificationId: notification.id }, isTheirs);
  return notification;
}

/** Changes an entry of an inbox without announcing it again. */
export function reviseNotification(server: Server, notification: StoredNotification): void {
  sendNotifications(server, notification.clientId, [server.data.notifications.put(notification)]);
}

/** The windows that have it are told that it was read, which takes it off their lists. */
export function withdrawNotification(server: Server, notification: StoredNotification): void {
  const { id, clientId, readAt } = notification;
  server.data.notifications.remove({ id });
  if (readAt === null) sendNotifications(server, clientId, [{ ...notification, readAt: server.now() }]);
}

export function sendNotifications(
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

export function withoutRecipient({ clientId: _, ...notification }: StoredNotification) {
  return notification;
}
