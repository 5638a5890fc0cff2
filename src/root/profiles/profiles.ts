import { createProfilesStore } from "#client/profiles/store";
import { normalizeProfile } from "#lib/profiles/record";
import {
  applicableProfiles,
  expandOptionalSharePermissions,
  pickDefaultProfileId,
} from "#lib/profiles/shares";
import type { ProfileQuota, ResumeProfile } from "#lib/records/profiles";
import { stripProfilePresetContent } from "#lib/resume/presets";
import { derive, patchStore } from "#lib/store";
import { outside } from "../outside";
import { access } from "../session/access";
import { clientId } from "../session/session";
import { emptiedWithWorkspace, workspaceStore } from "../stores";

export const profiles = emptiedWithWorkspace(createProfilesStore(), (): ResumeProfile[] => []);

export const profileQuota = workspaceStore<ProfileQuota | null>(() => null);

export const profileQuotaReached = derive([profileQuota], (quota) => quota !== null && quota.remaining <= 0);

export const canCreateProfiles = derive(
  [access, profileQuotaReached],
  ({ canCreateProfilesByRole }, isReached) => canCreateProfilesByRole && !isReached,
);

// Which profile the workspace works for

interface ProfileSelection {
  selectedProfileId: string;
  /** At most one. */
  selectedProfileIds: string[];
}

/** As it was chosen. What comes of it depends on the profiles there are. */
const chosenProfiles = workspaceStore<ProfileSelection>(() => ({
  selectedProfileId: "",
  selectedProfileIds: [],
}));

export function selectProfiles(selection: Partial<ProfileSelection>): void {
  patchStore(chosenProfiles, selection);
}

/** Whom the job table is for. It stays as it is for somebody who is not offered there. */
export function chooseProfile(id: string): void {
  const selectedProfileIds = [id];
  const chosen = pickDefaultProfileId(profiles.get(), { selectedProfileIds }, clientId.get());
  if (id && chosen === id) selectProfiles({ selectedProfileIds });
}

/** For the one that an interview or a link is about. */
export function turnToProfile(id: string): void {
  selectProfiles({ selectedProfileId: id });
  chooseProfile(id);
}

export function resolveProfileSelection(
  known: readonly ResumeProfile[],
  chosen: ProfileSelection,
  client: string,
): ProfileSelection {
  const isKnown = (wanted: string) => known.some(({ id }) => id === wanted);
  const selectedProfileId = isKnown(chosen.selectedProfileId)
    ? chosen.selectedProfileId
    : (applicableProfiles(known, client)[0]?.id ?? "");
  const selected =
    chosen.selectedProfileIds.find(isKnown) ??
    pickDefaultProfileId(known, { selectedProfileId, selectedProfileIds: [] }, client);
  return { selectedProfileId, selectedProfileIds: selected ? [selected] : [] };
}

export const profileSelection = derive([profiles, chosenProfiles, clientId], resolveProfileSelection);

/** Its results are shown, and new ones are made for it; "" without a profile. */
export const activeProfileId = derive([profiles, profileSelection, clientId], pickDefaultProfileId);

export const activeProfile = derive([profiles, activeProfileId], (known, id) =>
  known.find((profile) => profile.id === id),
);

// Profiles as they come from the server

function readServerProfile(value: unknown): ResumeProfile {
  const profile = normalizeProfile(value, outside.now());
  const sharePermissions =
    profile.profileAccess === "collaborator"
      ? expandOptionalSharePermissions(profile.sharePermissions)
      : profile.sharePermissions;
  return stripProfilePresetContent({ ...profile, ...(sharePermissions && { sharePermissions }) });
}

/** Made here, and not in a list of the server yet: it may have been out of reach. */
export const newProfileIds = workspaceStore<readonly string[]>(() => []);

/** Takes over the server's list. What is unsaved in the editor lies over it, and stays; so does a new profile. */
export function applyServerProfiles(
  state: { profiles?: unknown[]; profileQuota?: ProfileQuota } | undefined,
): void {
  if (!Array.isArray(state?.profiles)) return;
  profileQuota.set(state.profileQuota ?? null);
  const known = state.profiles.map(readServerProfile);
  newProfileIds.set((ids) => ids.filter((id) => !known.some((profile) => profile.id === id)));
  const unknown = profiles.get().filter(({ id }) => newProfileIds.get().includes(id));
  profiles.set([...known, ...unknown]);
}
