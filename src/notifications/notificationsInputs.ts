import type { InboxNotification } from "#lib/records/notifications";
import type { WorkspaceView } from "#lib/records/settings";
import type { Readable } from "#lib/store";

/** How whoever opens a notification gets to what it is about. */
export interface NavigationHandlers {
  canAccessChat(): boolean;
  canAccessProfiles(): boolean;
  canAccessInterviews(): boolean;
  switchTab(view: WorkspaceView): void;
  /** False when the person stays where they are: they would rather, or the switch has failed. */
  switchOrganization(orgId: string): Promise<boolean>;
  enterWorkspace(): void;
  openProfile(profileId: string): void;
  openProfileSidebar(): void;
  /** False when the person would rather stay. */
  openGroupManager(orgId: string): Promise<boolean>;
  openChatChannel(orgId: string, channelId: string, messageId?: string, isReply?: boolean): void;
  openJobRow(rowId: string): void;
  highlightInterview(interviewId: string): void;
}

export interface NotificationInboxState {
  /** Those of the open organisation and those for everybody, newest first. */
  notifications: readonly InboxNotification[];
  unreadCount: number;
  /** "waiting" until the first list has come. */
  load: "waiting" | "failed" | "done";
}

export interface NotificationInbox extends Readable<NotificationInboxState> {
  refresh(): void;
  markRead(notificationId: string): void;
  markAllRead(): void;
  open(notification: InboxNotification): void;
}
