import { derive } from "../../lib/store";
import type { ProfilesInputs } from "../../profiles/inputs";
import { access } from "../session/access";
import { session } from "../session/session";
import {
  canCreateProfiles,
  profileEditor,
  profileQuota,
  profileSelection,
  profiles,
  selectProfiles,
} from "./profiles";
import { addProfile, handleRemoveProfile, reloadProfiles, saveProfile } from "./saving";

const state = derive(
  [profiles, profileSelection, profileQuota, access, canCreateProfiles],
  (list, { selectedProfileId }, quota, { canCreateProfilesByRole }, canCreate) => ({
    profiles: list,
    selectedProfileId,
    profileQuota: quota,
    canCreateProfilesByRole,
    canCreateProfiles: canCreate,
  }),
);

/** For the profiles view. */
export const profilesInputs: ProfilesInputs = {
  workspace: derive([session], (current) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
  })),
  profiles: {
    ...state,
    setSelectedProfileId: (selectedProfileId) => selectProfiles({ selectedProfileId }),
    addProfile,
    handleRemoveProfile,
    saveProfile,
    setProfileEditorDirty: (isDirty) => profileEditor.set({ isDirty }),
    refreshProfiles: () => reloadProfiles({ force: true }),
  },
};
