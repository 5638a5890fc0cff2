/**
 * Every answer of the server is the whole list. So profiles are read and written one request at a time: the last answer
 * is then the newest.
 */
import { ensureProfileCatchAllPrompts } from "../../lib/profiles/prompts";
import { canEditProfile, isProfileOwner } from "../../lib/profiles/shares";
import type { ProfileShareSync, ResumeProfile } from "../../lib/records/profiles";
import { patchStore } from "../../lib/store";
import { outside } from "../outside";
import { prompts } from "../prompts/prompts";
import { access } from "../session/access";
import { recordFailure, recordSuccess, type WorkspaceTarget, workspaceTarget } from "../session/connection";
import { clientId } from "../session/session";
import { showFailure, showToast } from "../toast";
import { rememberWorkspace } from "../workspace/phase";
import {
  applyServerProfiles,
  newProfileIds,
  profileQuota,
  profileQuotaReached,
  profileSelection,
  profiles,
  selectProfiles,
} from "./profiles";

type ProfilesAnswer = Awaited<ReturnType<typeof outside.client.saveWorkspaceProfile>>;

let lastRequest: Promise<unknown> = Promise.resolve();

function inTurn<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const answer = lastRequest.then(request);
  lastRequest = answer.catch(() => {});
  return answer;
}

/** Makes the change on the server and takes over its list. A failure is told to the person and passed on. */
async function persistProfiles(send: (target: WorkspaceTarget) => Promise<ProfilesAnswer>): Promise<void> {
  const isSameWorkspace = rememberWorkspace();
  try {
    const target = workspaceTarget();
    if (!target) throw new Error("Profile save failed.");
    const { state } = await inTurn(() => send(target));
    if (!isSameWorkspace()) return;
    applyServerProfiles(state);
    recordSuccess();
  } catch (error) {
    showFailure(error, "Profile save failed.");
    throw error;
  }
}

const findProfile = (id: string) => profiles.get().find((profile) => profile.id === id);

function sendProfile(
  { serverUrl, clientId, orgId }: WorkspaceTarget,
  profile: ResumeProfile,
  shares?: ProfileShareSync,
) {
  const options = { orgId, profileShareSync: shares };
  return outside.client.saveWorkspaceProfile(serverUrl, clientId, { ...profile, presetResumes: [] }, options);
}

async function storeProfile(
  profile: ResumeProfile,
  shares?: ProfileShareSync,
): Promise<ResumeProfile | undefined> {
  await persistProfiles((target) => sendProfile(target, profile, shares));
  return findProfile(profile.id);
}

/** Only the owner decides with whom a profile is shared. The list changes with the server's answer alone. */
export async function saveProfile(
  profile: ResumeProfile,
  shares?: ProfileShareSync,
): Promise<ResumeProfile | undefined> {
  const client = clientId.get();
  if (!canEditProfile(profile, client)) {
    showToast("You do not have permission to edit this profile.", "error");
    throw new Error("You do not have permission to edit this profile.");
  }
  return storeProfile(profile, isProfileOwner(profile, client) ? shares : undefined);
}

function refusalToCreate(): string | null {
  if (!access.get().canCreateProfilesByRole) return "Your group role cannot create resume profiles.";
  const quota = profileQuota.get();
  if (!quota || !profileQuotaReached.get()) return null;
  return `Profile limit reached (${quota.used}/${quota.limit}). Ask your group manager for more allowance.`;
}

export function addProfile(): ResumeProfile {
  const refusal = refusalToCreate();
  if (refusal) {
    showToast(refusal, "error");
    return profiles.get()[0] ?? profiles.addProfile();
  }
  const { id } = profiles.addProfile();
  newProfileIds.set((ids) => [...ids, id]);
  profiles.updateProfile(id, { profileAccess: "owner" });
  const ids = profiles.get().map((profile) => profile.id);
  patchStore(prompts, {
    gptPromptPresets: ensureProfileCatchAllPrompts(prompts.get().gptPromptPresets, ids),
  });
  selectProfiles({ selectedProfileId: id, selectedProfileIds: [id] });
  const profile = findProfile(id)!;
  storeProfile(profile).catch(() => {
    // They have been told, and may write on: saving the profile tries again.
  });
  return profile;
}

export function handleRemoveProfile(id: string): void {
  const profile = findProfile(id);
  if (!profile) return;
  if (!isProfileOwner(profile, clientId.get())) {
    showToast("You cannot delete a shared profile.", "error");
    return;
  }
  const wasSelected = profileSelection.get().selectedProfileId === id;
  profiles.removeProfile(id);
  if (wasSelected) selectProfiles({ selectedProfileId: profiles.get()[0]?.id ?? "" });
  persistProfiles(({ serverUrl, clientId, orgId }) =>
    outside.client.deleteWorkspaceProfile(serverUrl, clientId, id, { orgId }),
  ).catch(reloadProfiles);
}

/** For when the server lost a profile that a later step needs. */
export async function resaveOwnedProfile(id: string): Promise<void> {
  const profile = findProfile(id);
  const target = workspaceTarget();
  if (!profile || !target || !isProfileOwner(profile, target.clientId)) return;
  try {
    await sendProfile(target, profile);
    recordSuccess();
  } catch (error) {
    recordFailure(error, "Could not save workspace state.");
  }
}

/** Reads the list again. A failure is silent: the next change, or the next start, reads it once more. */
export async function reloadProfiles(): Promise<void> {
  const target = workspaceTarget();
  if (!target) return;
  const isSameWorkspace = rememberWorkspace();
  const { serverUrl, clientId, orgId } = target;
  try {
    const { state } = await inTurn(() =>
      outside.client.fetchWorkspaceProfiles(serverUrl, clientId, { orgId }),
    );
    if (!isSameWorkspace()) return;
    applyServerProfiles(state);
    recordSuccess();
  } catch {
    // Silent, as said above.
  }
}
