import { requestOpenChatChannel } from "#client/chat/liveState";
import { requestGroupManagerOpen } from "#client/people/groupManagerRequest";
import { onChange } from "#lib/store";
import type { NavigationHandlers } from "../../notifications/notificationsInputs";
import { openProfile } from "../../profiles/editing";
import { showInterview } from "../interviews/loading";
import { openJobRow } from "../jobs/actions/opening";
import { profilesInputs } from "../profiles/forProfiles";
import { profiles } from "../profiles/profiles";
import { reloadProfiles } from "../profiles/saving";
import { access } from "../session/access";
import { switchOrganization } from "../session/signIn";
import { mayLeave } from "../workspace/leaving";
import { enterWorkspace, leaveWorkspace } from "../workspace/load";
import { appDataHydrated } from "../workspace/phase";
import { openAccountDrawer } from "./drawer";
import { switchTabWithFly } from "./switchView";

/** One that was shared a moment ago may not be in the list yet, and one that was taken back no longer is. */
async function showProfile(id: string): Promise<void> {
  const isKnown = () => profiles.get().some((profile) => profile.id === id);
  if (!isKnown()) await reloadProfiles();
  if (isKnown()) openProfile(profilesInputs, id);
}

/** A workspace that is still loading has nothing to open yet, and chooses a profile of its own in the end. */
function onceOpen(show: (id: string) => Promise<void>): (id: string) => void {
  return (id) => {
    if (appDataHydrated.get()) {
      void show(id);
      return;
    }
    const end = onChange(appDataHydrated, () => {
      end();
      void show(id);
    });
  };
}

/** How a notification leads to what it is about. */
export const navigationHandlers: NavigationHandlers = {
  canAccessChat: () => access.get().canAccessChat,
  canAccessProfiles: () => access.get().canAccessProfiles,
  canAccessInterviews: () => access.get().canAccessInterviews,
  switchTab: switchTabWithFly,
  // Whoever cannot get there stays where they are.
  switchOrganization: (orgId) => switchOrganization(orgId).catch(() => false),
  enterWorkspace,
  openChatChannel: requestOpenChatChannel,
  openProfile: onceOpen(showProfile),
  openJobRow: onceOpen(openJobRow),
  highlightInterview: onceOpen(showInterview),
  openProfileSidebar: openAccountDrawer,
  async openGroupManager(orgId) {
    if (!(await mayLeave())) return false;
    leaveWorkspace();
    requestGroupManagerOpen(orgId);
    return true;
  },
};
