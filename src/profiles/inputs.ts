/** What the profiles view is given: state to follow, with what can be done to it. */
import type { PresetResume, ProfileQuota, ProfileShareSync, ResumeProfile } from "../lib/records/profiles";
import type { Readable } from "../lib/store";

export interface ProfilesInputs {
  workspace: Readable<{ serverUrl: string; clientId: string }>;
  profiles: Profiles;
  /** Comes with tailoring; until then the editor has no tab for presets. */
  presets?: ProfilePresets;
}

export interface ProfilesState {
  profiles: readonly ResumeProfile[];
  selectedProfileId: string;
  profileQuota: ProfileQuota | null;
  /** What the role allows; `canCreateProfiles` also asks for room in the quota. */
  canCreateProfilesByRole: boolean;
  canCreateProfiles: boolean;
}

export interface Profiles extends Readable<ProfilesState> {
  setSelectedProfileId(id: string): void;
  addProfile(): ResumeProfile;
  handleRemoveProfile(id: string): void;
  /**
   * Answers the profile as the server now holds it, or undefined when its answer lacks it. A save that did not reach
   * the server fails; the person has then been told why.
   */
  saveProfile(profile: ResumeProfile, shares?: ProfileShareSync): Promise<ResumeProfile | undefined>;
  /** While there are unsaved edits, lists that arrive from the server wait. */
  setProfileEditorDirty(isDirty: boolean): void;
  /** Reads the list again, whatever is unsaved: after a profile was handed over. */
  refreshProfiles(): Promise<void>;
}

export interface ProfilePresets extends Readable<{ uploadBusyProfileId: string | null }> {
  getProfilePresets(profileId: string): readonly PresetResume[];
  fetchProfilePresets(profileId: string): Promise<void>;
  uploadPresetResume(profileId: string, file: File, tag: string): Promise<void>;
  removePresetResume(profileId: string, presetId: string): Promise<void>;
  loadPresetPdf(profileId: string, presetId: string): Promise<Blob | null>;
}
