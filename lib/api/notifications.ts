import type { InboxNotification } from "../records/notifications";
import type { Nothing, Unparsed } from "./kinds";

export interface NotificationApi {
  "GET /api/notifications/stream": { query: { limit?: number }; reply: Unparsed };
  "GET /api/notifications": {
    query: { limit?: number /** Those of all groups, and not of the open one alone. */; allOrgs?: 1 };
    reply: { notifications: InboxNotification[] };
  };
  "PATCH /api/notifications/read": { body: { notificationId: string } };
  "PATCH /api/notifications/read-all": { body: Nothing };
}
