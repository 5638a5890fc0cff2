/*
 * Reads a user's notifications across organisations and marks them as read, one or all; the
 * variants ending in `InOrg` name the organisation through the call's options, not the body.
 */
import { route } from "./route";

const getNotifications = route<[], { notifications: unknown[] }>("GET /api/notifications", {
  skipOrgHeader: true,
});

/** Those of all organisations of the user. */
export function fetchNotifications(serverUrl: string, clientId: string, limit = 50) {
  // A `limit` of 20 gives `?clientId=me&limit=20&allOrgs=1`; the client id is in the query because
  // the route has no body.
  return getNotifications(serverUrl, clientId, { query: { limit, allOrgs: 1 } });
}

export const markNotificationRead = route<[notificationId: string]>("PATCH /api/notifications/read", {
  body: ["notificationId"],
});
export const markAllNotificationsRead = route<[]>("PATCH /api/notifications/read-all", { body: [] });

export function markNotificationReadInOrg(
  serverUrl: string,
  clientId: string,
  notificationId: string,
  orgId: string,
) {
  return markNotificationRead(serverUrl, clientId, notificationId, { orgId });
}

export function markAllNotificationsReadInOrg(serverUrl: string, clientId: string, orgId: string) {
  return markAllNotificationsRead(serverUrl, clientId, { orgId });
}
