import { type Edits, mergeEdits, rebaseEdits } from "#lib/mergeEdits";
import { type ProfilePatch, patchProfile, profilesEqual } from "#lib/profiles/record";
import {
  buildProfileShareSync,
  canEditProfile,
  isProfileOwner,
  normalizeShareDraft,
  serializeProfileShareDraft,
} from "#lib/profiles/shares";
import type { ProfileShareDraft, ResumeProfile } from "#lib/records/profiles";
import type { ProfileTab } from "./editor/sections";
import type { ProfilesInputs, ProfilesState, ProfilesWorkspace } from "./profilesInputs";

type ById<Value> = Readonly<Record<string, Value>>;

/** Which profile is open, and what is unsaved: of each profile, until it is saved or given up. */
export interface ProfileEditorState {
  /** Null while all profiles are shown as cards. */
  open: { id: string; tab: ProfileTab } | null;
  /** Which one was closed last. */
  closedId?: string;
  profiles: ById<Edits<ResumeProfile>>;
  /** Of profiles whose shares were loaded, edited or not. */
  shares: ById<Edits<ProfileShareDraft>>;
}

/** The profile with its unsaved edits. */
export interface EditedProfile {
  stored: ResumeProfile;
  profile: ResumeProfile;
  /** What the edits were made to: as stored, but for texts that somebody else has changed too. */
  base: ResumeProfile;
  shareDraft: ProfileShareDraft | null;
  isProfileChanged: boolean;
  areSharesChanged: boolean;
  isOwner: boolean;
  /** Why nothing can be changed; null where it can. */
  lock: ProfileLock | null;
}

/** It was not shared to be edited; the role may only read; or it can't be edited any more, and what was typed is left. */
export type ProfileLock = "share" | "role" | "gone";

export function withEdits(
  known: ResumeProfile,
  { profiles, shares }: Pick<ProfileEditorState, "profiles" | "shares">,
  workspace: ProfilesWorkspace,
  isDeleted = false,
): EditedProfile {
  const unsaved = profiles[known.id];
  const right = lockOf(known, workspace);
  const isTyped = unsaved !== undefined && !profilesEqual(unsaved.edited, unsaved.base);
  // Whoever may not edit it any more sees less of it, but still what they typed, and into what.
  const lock = isDeleted || (right === "share" && isTyped) ? "gone" : right;
  const stored = lock === "gone" && unsaved ? unsaved.base : known;
  const { base, edited: profile } = unsaved ? rebaseEdits(unsaved, stored) : { base: stored, edited: stored };
  const shareEdits = shares[stored.id];
  return {
    stored,
    profile,
    base,
    shareDraft: shareEdits?.edited ?? null,
    isProfileChanged: !profilesEqual(profile, stored),
    areSharesChanged:
      shareEdits !== undefined &&
      serializeProfileShareDraft(shareEdits.edited) !== serializeProfileShareDraft(shareEdits.base),
    isOwner: isProfileOwner(stored, workspace.clientId),
    lock,
  };
}

function lockOf(
  profile: ResumeProfile,
  { clientId, canEditProfiles }: ProfilesWorkspace,
): ProfileLock | null {
  if (canEditProfiles && canEditProfile(profile, clientId)) return null;
  return isProfileOwner(profile, clientId) ? "role" : "share";
}

/** The profile that is open. One that was deleted stays in sight for as long as something of it is unsaved. */
export function openedProfile(
  { profiles, isLoaded }: ProfilesState,
  editor: ProfileEditorState,
  workspace: ProfilesWorkspace,
): EditedProfile | null {
  const id = editor.open?.id ?? "";
  const stored = profiles.find((profile) => profile.id === id);
  if (stored) return withEdits(stored, editor, workspace);
  const unsaved = isLoaded ? editor.profiles[id] : undefined;
  return unsaved ? withEdits(unsaved.base, editor, workspace, true) : null;
}

export const isUnsaved = ({ isProfileChanged, areSharesChanged }: EditedProfile) =>
  isProfileChanged || areSharesChanged;

function findEdited({ profiles, editor, workspace }: ProfilesInputs, id: string): EditedProfile | null {
  const stored = profiles.get().profiles.find((profile) => profile.id === id);
  return stored ? withEdits(stored, editor.get(), workspace.get()) : null;
}

// What can be done

export function openProfile({ profiles, editor }: ProfilesInputs, id: string): void {
  profiles.setSelectedProfileId(id);
  editor.set((state) => ({ ...state, open: { id, tab: "overview" } }));
}

export function createProfile(inputs: ProfilesInputs): void {
  if (inputs.profiles.get().canCreateProfiles) openProfile(inputs, inputs.profiles.addProfile().id);
}

export function showTab({ editor }: ProfilesInputs, tab: ProfileTab): void {
  editor.set((state) => (state.open ? { ...state, open: { ...state.open, tab } } : state));
}

function without<Value>(record: ById<Value>, id: string): ById<Value> {
  const { [id]: _, ...others } = record;
  return others;
}

/** Gives up what is unsaved of it. Back to the cards, unless another one is open by now. */
export function closeProfile({ editor }: ProfilesInputs, id: string): void {
  editor.set((state) => ({
    ...state,
    ...(state.open?.id === id && { open: null, closedId: id }),
    profiles: without(state.profiles, id),
    shares: without(state.shares, id),
  }));
}

export function deleteProfile(inputs: ProfilesInputs, id: string): void {
  closeProfile(inputs, id);
  inputs.profiles.handleRemoveProfile(id);
}

export function editProfile(inputs: ProfilesInputs, id: string, patch: ProfilePatch): void {
  const known = findEdited(inputs, id);
  if (!known || known.lock) return;
  const edits = { base: known.base, edited: patchProfile(known.profile, patch) };
  inputs.editor.set((state) => ({ ...state, profiles: { ...state.profiles, [id]: edits } }));
}

/**
 * The server's list becomes what edits are compared with; edits from before are laid over it. A list that was asked for
 * before the last save, when another was `known`, is out of date.
 */
export function takeLoadedShares(
  { editor }: ProfilesInputs,
  loaded: ProfileShareDraft,
  known: ProfileShareDraft | undefined,
): void {
  editor.set((state) => {
    const edits = state.shares[loaded.profileId];
    if (edits?.base !== known) return state;
    const { base, edited } = rebaseEdits(edits ?? { base: loaded, edited: loaded }, loaded);
    const shareEdits = { base, edited: edits ? normalizeShareDraft(edited) : loaded };
    return { ...state, shares: { ...state.shares, [loaded.profileId]: shareEdits } };
  });
}

/** Only a list that was loaded can be edited: the one that is saved replaces all that the server has. */
export function editShares(
  { editor }: ProfilesInputs,
  profileId: string,
  change: (shares: ProfileShareDraft["shares"]) => ProfileShareDraft["shares"],
): void {
  editor.set((state) => {
    const edits = state.shares[profileId];
    if (!edits) return state;
    const edited = normalizeShareDraft({ profileId, shares: change(edits.edited.shares) });
    return { ...state, shares: { ...state.shares, [profileId]: { ...edits, edited } } };
  });
}

/** What was edited while the save was under way stays unsaved. Fails when the save does; then nothing has changed. */
export async function saveProfile(inputs: ProfilesInputs, id: string): Promise<void> {
  const sent = findEdited(inputs, id);
  if (!sent || sent.lock || !isUnsaved(sent)) return;
  const { base, profile, shareDraft } = sent;
  const { editor } = inputs;
  const { profiles, shares } = editor.get();
  const sentEdits = profiles[id];
  const sentShares = sent.areSharesChanged ? shares[id] : undefined;
  const withShares = (saved: ResumeProfile, draft: ProfileShareDraft | undefined) => ({
    profile: saved,
    ...(draft && { profileShareSync: buildProfileShareSync(draft) }),
  });
  await inputs.profiles.saveProfile({
    base: withShares(base, sentShares?.base),
    edited: withShares(profile, sentShares?.edited),
  });
  const stored = inputs.profiles.get().profiles.find((known) => known.id === id) ?? profile;
  editor.set((state) => {
    const edits = state.profiles[id];
    const shareEdits = state.shares[id];
    return {
      ...state,
      profiles:
        edits && edits !== sentEdits
          ? {
              ...state.profiles,
              // The server's answer may hold more than was sent.
              [id]: { base: stored, edited: mergeEdits({ base: profile, edited: edits.edited }, stored) },
            }
          : without(state.profiles, id),
      shares:
        shareEdits && shareDraft
          ? { ...state.shares, [id]: { ...shareEdits, base: shareDraft } }
          : state.shares,
    };
  });
}
