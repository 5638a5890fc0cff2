/**
 * Every answer of the server is the whole list. So profiles are read and written one request at a time: the last answer
 * is then the newest.
 */

import type { Reply } from "#client/backend/callServer";
import { takeTurns } from "#client/takeTurns";
import type { SavedProfile } from "#lib/api/profiles";
import type { Edits } from "#lib/mergeEdits";
import { ensureProfileCatchAllPrompts } from "#lib/profiles/prompts";
import { canEditProfile, isProfileOwner } from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import { patchStore } from "#lib/store";
import { sendEdit } from "../edits";
import { prompts } from "../prompts/prompts";
import { access } from "../session/access";
import { askWorkspace, recordFailure, recordSuccess, workspaceTarget } from "../session/connection";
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

type ProfilesAnswer = Reply<"PUT /api/workspace/profiles/:id">;

const inTurn = takeTurns();

/** Makes the change on the server and takes over its list. A failure is told to the person and passed on. */
async function persistProfiles(send: () => Promise<ProfilesAnswer>): Promise<void> {
  const isSameWorkspace = rememberWorkspace();
  try {
    if (!workspaceTarget()) throw new Error("Profile save failed.");
    const { state } = await send();
    if (!isSameWorkspace()) return;
    applyServerProfiles(state);
    recordSuccess();
  } catch (error) {
    showFailure(error, "Profile save failed.");
    throw error;
  }
}

const findProfile = (id: string) => profiles.get().find((profile) => profile.id === id);

/** Their presets are saved on their own. */
const withoutPresets = ({ profile, ...shares }: SavedProfile): SavedProfile => ({
  profile: { ...profile, presetResumes: [] },
  ...shares,
});

/** Without a base, the server has not been told of the profile yet. */
function sendProfile({
  base,
  edited,
}: {
  base?: SavedProfile;
  edited: SavedProfile;
}): Promise<ProfilesAnswer> {
  const { id } = edited.profile;
  const body = { ...withoutPresets(edited), base: base && withoutPresets(base) };
  // The person is asked between two turns, or the question would hold up every read.
  return sendEdit((replace) =>
    inTurn(() => askWorkspace("PUT /api/workspace/profiles/:id", { id, body: { ...body, replace } })),
  );
}

/**
 * Saves a profile as it was edited. Only the owner decides with whom it is shared. The list changes with the server's
 * answer alone.
 */
export async function saveProfile({ base, edited }: Edits<SavedProfile>): Promise<ResumeProfile | undefined> {
  const client = clientId.get();
  const { profile } = edited;
  if (!canEditProfile(profile, client)) {
    showToast("You do not have permission to edit this profile.", "error");
    throw new Error("You do not have permission to edit this profile.");
  }
  const allowed = (saved: SavedProfile) =>
    isProfileOwner(profile, client) ? saved : { profile: saved.profile };
  const isNew = newProfileIds.get().includes(profile.id);
  await persistProfiles(() =>
    sendProfile({ base: isNew ? undefined : allowed(base), edited: allowed(edited) }),
  );
  return findProfile(profile.id);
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
  persistProfiles(() => sendProfile({ edited: { profile } })).catch(() => {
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
  persistProfiles(async () => {
    const answer = await inTurn(() => askWorkspace("DELETE /api/workspace/profiles/:id", { id }));
    // One that never reached the server would stay beside the server's list.
    newProfileIds.set((ids) => ids.filter((other) => other !== id));
    return answer;
  }).catch(reloadProfiles);
}

/** For when the server lost a profile that a later step needs. */
export async function resaveOwnedProfile(id: string): Promise<void> {
  const profile = findProfile(id);
  if (!profile || !workspaceTarget() || !isProfileOwner(profile, clientId.get())) return;
  try {
    await sendProfile({ edited: { profile } });
    recordSuccess();
  } catch (error) {
    recordFailure(error, "Could not save workspace state.");
  }
}

/** Reads the list again. A failure is silent: the next change, or the next start, reads it once more. */
export async function reloadProfiles(): Promise<void> {
  if (!workspaceTarget()) return;
  const isSameWorkspace = rememberWorkspace();
  try {
    const { state } = await inTurn(() => askWorkspace("GET /api/workspace/profiles"));
    if (!isSameWorkspace()) return;
    applyServerProfiles(state);
    recordSuccess();
  } catch {
    // Silent, as said above.
  }
}
