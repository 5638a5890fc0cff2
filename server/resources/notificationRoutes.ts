import type { NotificationApi } from "#lib/api/notifications";
import { trimmedText } from "#lib/values";
import type { StoredNotification } from "../data";
import { openEventStream } from "../frame/eventStream";
import { RELOAD, type Reader } from "../frame/live";
import { originOf } from "../frame/origin";
import { refuse } from "../frame/refusals";
import type { Server } from "../frame/server";
import { creditsOf } from "./credits";
import { sendNotifications, withoutRecipient } from "./notifications";

const LIST_SIZE = 50;

export function notificationRoutes(server: Server): void {
  const { routes, data, write, live, now } = server;

  /** What waits comes first: behind newer ones that were read, it would never be seen. */
  const newest = (where: Partial<StoredNotification>) => {
    const latest = { descending: true, limit: LIST_SIZE };
    const unread = data.notifications.list({ ...where, readAt: null }, latest);
    const read = data.notifications.list(where, latest).filter(({ readAt }) => readAt !== null);
    return [...unread, ...read].slice(0, LIST_SIZE).map(withoutRecipient);
  };

  /** Those of all groups, and as many of the open one: another's must not hide what waits here. */
  const newestFor = ({ clientId, orgId }: Pick<Reader, "clientId" | "orgId">) => {
    const here = newest({ clientId, orgId });
    const known = new Set(here.map(({ id }) => id));
    return [...here, ...newest({ clientId }).filter(({ id }) => !known.has(id))];
  };

  /** Read marks reach the person's other windows too. */
  const markRead = (unread: StoredNotification[], sessionId: string) => {
    const read = unread.map((notification) => data.notifications.put({ ...notification, readAt: now() }));
    if (read.length > 0) sendNotifications(server, read[0]!.clientId, read, sessionId);
  };

  function snapshotFor({ clientId, orgId }: Reader) {
    const unread = data.notifications.list({ clientId, readAt: null });
    const member = data.members.find({ orgId, clientId });
    return {
      notifications: newestFor({ clientId, orgId }),
      unreadCount: unread.length,
      unreadCountByOrgId: countBy(unread, (notification) => notification.orgId),
      serverTime: now(),
      creditsState: member && creditsOf(server, member),
    };
  }

  routes.account<NotificationApi>({
    // Never refused for anything but the token: the window takes a refusal as the end and stays deaf.
    "GET /api/notifications/stream": ({ account, session, orgId, reply }) => {
      const clientId = account.id;
      const isMember = data.members.find({ orgId, clientId }) !== undefined;
      const origin = originOf(reply.request);
      const reader = { clientId, orgId: isMember ? orgId : "", sessionId: session.id, origin };
      const snapshot = { type: "snapshot", data: snapshotFor(reader) } as const;
      if (!session.hadFeed) write(() => data.sessions.put({ ...session, hadFeed: true }), true);
      const isSignedIn = () => (data.sessions.find({ id: session.id })?.expiresAt ?? 0) > now();
      const first = session.hadFeed ? [snapshot, RELOAD] : [snapshot];
      live.open(reader, openEventStream(reply, isSignedIn), first);
      return reply;
    },

    "GET /api/notifications": ({ account, orgId, query }) => ({
      notifications: (query.allOrgs === "1" ? newestFor : newest)({ clientId: account.id, orgId }),
    }),

    "PATCH /api/notifications/read": ({ account, session, body }) => {
      const id = trimmedText(body.notificationId);
      const notification = data.notifications.find({ id, clientId: account.id });
      if (!notification) throw refuse(404, "Notification not found.");
      markRead([notification], session.id);
    },

    "PATCH /api/notifications/read-all": ({ account, session, orgId }) =>
      markRead(data.notifications.list({ clientId: account.id, orgId, readAt: null }), session.id),
  });
}

function countBy<T>(list: T[], keyOf: (item: T) => string): Record<string, number> {
  const counts = new Map<string, number>();
  for (const item of list) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return Object.fromEntries(counts);
}
