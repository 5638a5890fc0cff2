/** What the profiles view is given: state to follow, with what can be done to it. */
import type { SavedProfile } from "#lib/api/profiles";
import type { Edits } from "#lib/mergeEdits";
import type { PresetResume, ProfileQuota, ResumeProfile } from "#lib/records/profiles";
import type { Readable, Store } from "#lib/store";
import type { ProfileEditorState } from "./editing";

export interface ProfilesInputs {
  workspace: Readable<ProfilesWorkspace>;
  profiles: Profiles;
  /** What is open and unsaved in the workspace of now. A save that runs must keep to the one that it began with. */
  readonly editor: Store<ProfileEditorState>;
  presets: ProfilePresets;
  /** Tells that the server can be reached again. Returns what ends it. */
  onReturn(listener: () => void): () => void;
}

export interface ProfilesWorkspace {
  serverUrl: string;
  clientId: string;
  /** What the role allows, also of one's own profiles. */
  canEditProfiles: boolean;
}

export interface ProfilesState {
  profiles: readonly ResumeProfile[];
  /** False after a load that failed: then nobody knows whether there are profiles. */
  isLoaded: boolean;
  profileQuota: ProfileQuota | null;
  /** What the role allows; `canCreateProfiles` also asks for room in the quota. */
  canCreateProfilesByRole: boolean;
  canCreateProfiles: boolean;
}

export interface Profiles extends Readable<ProfilesState> {
  setSelectedProfileId(id: string): void;
  addProfile(): ResumeProfile;
  handleRemoveProfile(id: string): void;
  /** Fails when the profile was not saved; the person has then been told why. */
  saveProfile(edits: Edits<SavedProfile>): Promise<unknown>;
  /** Reads the list again: after a profile was handed over. */
  refreshProfiles(): Promise<void>;
}

interface ProfilePresetsState {
  /** A profile has no entry until its presets were listed. */
  presetsByProfileId: Readonly<Record<string, readonly PresetResume[]>>;
  presetUploadBusyProfileId: string | null;
}

/** What changes a library tells itself what came of it. */
export interface ProfilePresets extends Readable<ProfilePresetsState> {
  /** Lists them, and says nothing when that fails. */
  countPresets(profileIds: string[]): void;
  fetchProfilePresets(profileId: string): Promise<void>;
  uploadPresetResume(profileId: string, file: File, tag: string): Promise<void>;
  removePresetResume(profileId: string, presetId: string): Promise<void>;
  loadPresetPdf(profileId: string, presetId: string): Promise<Blob | null>;
}
