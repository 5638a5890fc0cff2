import { requestGroupManagerOpen } from "../../lib/people/groupManagerRequest";
import type { NavigationHandlers } from "../../notifications/inputs";
import { selectProfiles } from "../profiles/profiles";
import { access } from "../session/access";
import { switchOrganization } from "../session/signIn";
import { enterWorkspace, leaveWorkspace } from "../workspace/load";
import { openAccountDrawer } from "./drawer";
import { switchTabWithFly } from "./switchView";

/** How a notification leads to what it is about. */
export const navigationHandlers: NavigationHandlers = {
  canAccessChat: () => access.get().canAccessChat,
  canAccessProfiles: () => access.get().canAccessProfiles,
  canAccessInterviews: () => access.get().canAccessInterviews,
  switchTab: switchTabWithFly,
  // Whoever cannot get there stays where they are.
  switchOrganization: (orgId) => switchOrganization(orgId).catch(() => {}),
  enterWorkspace,
  openProfile: (selectedProfileId) => selectProfiles({ selectedProfileId }),
  openProfileSidebar: openAccountDrawer,
  openGroupManager(orgId) {
    leaveWorkspace();
    requestGroupManagerOpen(orgId);
  },
};
