import type { NotificationTarget } from "#client/notifications/targets";
import { recordNavigationIntent } from "#client/ui/navigationIntent";
import type { WorkspaceView } from "#lib/records/settings";
import { deviceStorage } from "#lib/storage";
import type { NavigationHandlers } from "./notificationsInputs";

/**
 * Leads the person to what a notification is about, in its organisation. A view that they may not use gives way. Answers
 * false when they have stayed where they were.
 */
export async function navigateToNotificationTarget(
  target: NotificationTarget,
  handlers: NavigationHandlers,
): Promise<boolean> {
  const { orgId, channelId, messageId, isReply, profileId, interviewId, rowId } = target;
  if (orgId && !(await handlers.switchOrganization(orgId))) return false;
  if (target.tab === "groups" && orgId) return handlers.openGroupManager(orgId);
  handlers.enterWorkspace();

  // Asked only now: the role may be another one there.
  const isRefused =
    (target.tab === "chat" && !handlers.canAccessChat()) ||
    (target.tab === "profiles" && !handlers.canAccessProfiles()) ||
    (target.tab === "interviews" && !handlers.canAccessInterviews());
  const view: WorkspaceView = isRefused || target.tab === "groups" ? "jobs" : target.tab;
  // A workspace that is still loading must not bring back the view that was last open there.
  recordNavigationIntent(view, Date.now(), deviceStorage());
  handlers.switchTab(view);
  if (isRefused) return true;

  if (channelId && orgId) handlers.openChatChannel(orgId, channelId, messageId, isReply);
  if (profileId) handlers.openProfile(profileId);
  if (interviewId) handlers.highlightInterview(interviewId);
  if (rowId) handlers.openJobRow(rowId);
  return true;
}
