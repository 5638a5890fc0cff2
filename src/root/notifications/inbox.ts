/** What the shell shows of the notifications, and the way from each to what it is about. */
import {
  countUnreadForOrg,
  decorateNotificationsWithOrg,
  inboxNotificationsOnly,
  isUnread,
  notificationsForOrg,
  resolveUnreadCountsByOrg,
} from "#client/notifications/lists";
import {
  type NotificationTarget,
  notificationClickTarget,
  notificationTargetFor,
} from "#client/notifications/targets";
import { isHeavyNotification } from "#lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { derive } from "#lib/store";
import { navigateToNotificationTarget } from "../../notifications/navigate";
import type { NotificationInbox } from "../../notifications/notificationsInputs";
import { navigationHandlers } from "../navigation/handlers";
import { session } from "../session/session";
import { feed, markAllNotificationsRead, markNotificationRead, refreshNotifications } from "./feed";

/** For the groups to choose from. */
export const railUnreadCountByOrgId = derive([feed], ({ streamNotifications, snapshotUnreadCountByOrgId }) =>
  resolveUnreadCountsByOrg(snapshotUnreadCountByOrgId, streamNotifications),
);

const inboxState = derive([feed, session], ({ streamNotifications, load }, current) => {
  const { orgId = "", groups = [] } = current ?? {};
  const kept = notificationsForOrg(inboxNotificationsOnly(streamNotifications), orgId);
  return {
    notifications: decorateNotificationsWithOrg(kept, groups),
    unreadCount: countUnreadForOrg(streamNotifications, orgId),
    load,
  };
});

export const notificationInbox: NotificationInbox = {
  ...inboxState,
  refresh: refreshNotifications,
  markRead: markNotificationRead,
  markAllRead: markAllNotificationsRead,
  open: openNotification,
};

/** Answers whether the person is there. */
async function follow(target: NotificationTarget): Promise<boolean> {
  const current = session.get();
  // A notice stays on the desktop after the person has signed out.
  if (!current) return false;
  return navigateToNotificationTarget(
    { ...target, orgId: target.orgId || current.orgId },
    navigationHandlers,
  );
}

export async function openNotification(notification: InboxNotification): Promise<void> {
  const isThere = await follow(notificationTargetFor(notification));
  if (isThere && isUnread(notification)) await markNotificationRead(notification.id);
}

/** From its toast, or from its notice on the desktop. Where it announced a notification, that one is read then. */
export async function openActivityEvent(event: ActivityEvent): Promise<void> {
  const announced = feed
    .get()
    .streamNotifications.find(
      (notification) => notification.id === event.notificationId && isHeavyNotification(notification),
    );
  await (announced ? openNotification(announced) : follow(notificationClickTarget(event)));
}
