import { derive } from "#lib/store";
import type { ProfilesInputs } from "../../profiles/profilesInputs";
import { subscribeServerReturn } from "../notifications/feed";
import { profilePresets } from "../presets/forPresets";
import { access } from "../session/access";
import { session } from "../session/session";
import { loadWorkspaceAgain, workspacePhase } from "../workspace/phase";
import { profileEditor } from "./editor";
import { canCreateProfiles, profileQuota, profiles, selectProfiles } from "./profiles";
import { addProfile, handleRemoveProfile, reloadProfiles, saveProfile } from "./saving";

/** Where the workspace could not be loaded, the profiles are not all that is missing. */
async function refreshProfiles(): Promise<void> {
  if (workspacePhase.get().load === "failed") loadWorkspaceAgain();
  else await reloadProfiles();
}

/** For the profiles view. */
export const profilesInputs: ProfilesInputs = {
  workspace: derive([session, access], (current, { canEditProfiles }) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
    canEditProfiles,
  })),
  profiles: {
    ...derive(
      [profiles, profileQuota, access, canCreateProfiles, workspacePhase],
      (list, quota, { canCreateProfilesByRole }, canCreate, { load }) => ({
        profiles: list,
        // One that was read since, or made here, shows that all is well again.
        isLoaded: load === "done" || quota !== null || list.length > 0,
        // Slots mean nothing to whoever may not fill them.
        profileQuota: canCreateProfilesByRole ? quota : null,
        canCreateProfilesByRole,
        canCreateProfiles: canCreate,
      }),
    ),
    setSelectedProfileId: (selectedProfileId) => selectProfiles({ selectedProfileId }),
    addProfile,
    handleRemoveProfile,
    saveProfile,
    refreshProfiles,
  },
  get editor() {
    return profileEditor.get();
  },
  presets: profilePresets,
  onReturn: subscribeServerReturn,
};
