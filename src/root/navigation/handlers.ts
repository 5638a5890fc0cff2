import { requestGroupManagerOpen } from "../../lib/people/groupManagerRequest";
import { onChange } from "../../lib/store";
import type { NavigationHandlers } from "../../notifications/inputs";
import { openJobRow } from "../jobs/opening";
import { selectProfiles } from "../profiles/profiles";
import { access } from "../session/access";
import { switchOrganization } from "../session/signIn";
import { enterWorkspace, leaveWorkspace } from "../workspace/load";
import { isWorkspaceOpen } from "../workspace/phase";
import { openAccountDrawer } from "./drawer";
import { switchTabWithFly } from "./switchView";

/** A workspace that is still loading chooses a profile of its own in the end. */
function openProfile(selectedProfileId: string): void {
  const select = () => selectProfiles({ selectedProfileId });
  if (isWorkspaceOpen.get()) {
    select();
    return;
  }
  const end = onChange(isWorkspaceOpen, () => {
    end();
    select();
  });
}

/** How a notification leads to what it is about. */
export const navigationHandlers: NavigationHandlers = {
  canAccessChat: () => access.get().canAccessChat,
  canAccessProfiles: () => access.get().canAccessProfiles,
  canAccessInterviews: () => access.get().canAccessInterviews,
  switchTab: switchTabWithFly,
  // Whoever cannot get there stays where they are.
  switchOrganization: (orgId) => switchOrganization(orgId).catch(() => {}),
  enterWorkspace,
  openProfile,
  openJobRow: (rowId) => void openJobRow(rowId),
  openProfileSidebar: openAccountDrawer,
  openGroupManager(orgId) {
    leaveWorkspace();
    requestGroupManagerOpen(orgId);
  },
};
