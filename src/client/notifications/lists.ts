/** Whose a notification is, how lists of them are joined, and what waits to be read. */

import { isHeavyNotification } from "#lib/notifications/types";
import type { Group } from "#lib/records/groups";
import type { InboxNotification } from "#lib/records/notifications";
import { asRecord, firstText, isFiniteNumber, ownEntry, trimmedText } from "#lib/values";

export const GLOBAL_NOTIFICATION_RECIPIENT = "__global__";

type List = readonly InboxNotification[];

// Organisations

/** Meant for everybody, in every organisation. */
export function isGlobalNotification({ recipientClientId, scope }: InboxNotification): boolean {
  return trimmedText(recipientClientId) === GLOBAL_NOTIFICATION_RECIPIENT || scope === "global";
}

/** "" when it tells of none. */
export function notificationOrgId({ orgId, payload }: InboxNotification): string {
  const about = asRecord(payload);
  const interview = asRecord(about.interview);
  return firstText(orgId, about.orgId, interview.orgId, interview.org_id);
}

export function notificationBelongsToOrg(notification: InboxNotification, orgId: string): boolean {
  const organization = orgId.trim();
  if (!organization) return false;
  return isGlobalNotification(notification) || notificationOrgId(notification) === organization;
}

export function notificationsForOrg(list: List, orgId: string): InboxNotification[] {
  return list.filter((notification) => notificationBelongsToOrg(notification, orgId));
}

/** Adds the name and the picture of the group that each one belongs to, where the person is in it. */
export function decorateNotificationsWithOrg(list: List, groups: readonly Group[]): InboxNotification[] {
  const groupsById = new Map(groups.map((group) => [group.id, group]));
  return list.map((notification) => {
    const group = groupsById.get(notificationOrgId(notification));
    if (!group) return notification;
    const { id: orgId, name: orgName, avatarUrl } = group;
    return { ...notification, orgId, orgName, ...(avatarUrl && { orgAvatarUrl: avatarUrl }) };
  });
}

// Lists

function newestFirst(a: InboxNotification, b: InboxNotification): number {
  const later = (one: unknown, other: unknown) =>
    isFiniteNumber(one) && isFiniteNumber(other) ? other - one : 0;
  return later(a.visibleAt, b.visibleAt) || later(a.createdAt, b.createdAt);
}

/** Newest first. What is incoming replaces what is known of the same notification. */
export function mergeNotificationLists(current: List, incoming: List): InboxNotification[] {
  const byId = new Map([...current, ...incoming].map((notification) => [notification.id, notification]));
  return [...byId.values()].sort(newestFirst);
}

// What waits to be read

export function isUnread({ readAt }: InboxNotification): boolean {
  return readAt === undefined || readAt === null;
}

/** The others only pass by. */
export const inboxNotificationsOnly = (list: List) => list.filter(isHeavyNotification);

const countUnreadInboxNotifications = (list: List) => inboxNotificationsOnly(list).filter(isUnread).length;

export function countUnreadForOrg(list: List, orgId: string): number {
  return countUnreadInboxNotifications(notificationsForOrg(list, orgId));
}

/** Those that belong to no organisation, such as messages to everybody, count nowhere. */
export function countUnreadByOrg(list: List): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const notification of inboxNotificationsOnly(list).filter(isUnread)) {
    const orgId = notificationOrgId(notification);
    if (orgId) counts[orgId] = (ownEntry(counts, orgId) ?? 0) + 1;
  }
  return counts;
}

/** What the server counted holds while there is no list to count in. */
export function resolveUnreadCountsByOrg(
  snapshotCounts: Readonly<Record<string, number>>,
  list: List,
): Readonly<Record<string, number>> {
  return list.length > 0 ? countUnreadByOrg(list) : snapshotCounts;
}
