import type { TailorCreditsState } from "./credits";

/**
 * A notification as the server sends it. It is kept as it comes, so whoever reads a field that may be missing checks
 * it.
 */
export interface InboxNotification {
  id: string;
  /** As a rule one of the types that the window knows. */
  type: string;
  title?: unknown;
  body?: unknown;
  /** What it is about, and who did it. */
  payload?: unknown;
  /** Null or missing while it is unread. */
  readAt?: unknown;
  createdAt?: unknown;
  /** Since when it is shown. */
  visibleAt?: unknown;
  /** "heavy" or "light", where the type does not decide. */
  tier?: unknown;
  /** "__global__" stands for everybody, in every organisation. */
  recipientClientId?: unknown;
  scope?: unknown;
  orgId?: unknown;
  /** Of its organisation, added before it is shown. */
  orgName?: string;
  orgAvatarUrl?: string;
}

/** The whole list as the server sees it. */
export interface NotificationSnapshot {
  notifications: InboxNotification[];
  unreadCount: number;
  unreadCountByOrgId: Record<string, number>;
  serverTime?: number;
  subscriptions?: string[];
  creditsState?: TailorCreditsState;
}

/** Something that somebody, the server or the window itself has just done. */
export interface ActivityEvent {
  id: string;
  type: string;
  message: string;
  tier?: string;
  /** "system" when it was no person. */
  actorClientId: string;
  actorDisplayName?: string;
  actorUsername?: string;
  actorEmail?: string;
  actorHasAvatar?: boolean;
  actorAvatarUpdatedAt?: number | null;
  payload?: unknown;
  /** The notification that it announces. */
  notificationId?: string;
  createdAt: number;
}
