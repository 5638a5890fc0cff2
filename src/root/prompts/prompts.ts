import { loadLocalUiPrefs } from "#client/ui/localUiState";
import type { AppStateSnapshot } from "#lib/api/settings";
import { normalizeStringMap, resolveActivePromptPresetId } from "#lib/profiles/preferences";
import { loadPromptPresets, resolveWorkspacePromptPresetId } from "#lib/profiles/prompts";
import type { PromptLock, PromptPreset } from "#lib/records/prompts";
import { patchStore } from "#lib/store";
import { asText, isRecord, ownEntry, trimmedText } from "#lib/values";
import type { PromptLibraryState } from "../../tailoring/prompts/promptsInputs";
import { outside } from "../outside";
import { profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";

/** The instructions that resumes are tailored by. */
export const prompts = workspaceStore<PromptLibraryState>(() => ({
  gptPrompt: "",
  gptPromptPresets: loadPromptPresets([], ""),
  gptPromptActivePresetId: "preset-primary",
  gptPromptActivePresetIdByProfileId: {},
  gptPromptLock: null,
  gptPromptSessionUnlocked: false,
  promptUnlockRequestToken: 0,
  promptLibraryLoaded: false,
  loadedPromptProfileIds: [],
}));

/** The prompt of whoever has no library, and the stars. */
export const choicesOf = (state: PromptLibraryState) => ({
  gptPrompt: state.gptPrompt,
  gptPromptActivePresetId: state.gptPromptActivePresetId,
  gptPromptActivePresetIdByProfileId: state.gptPromptActivePresetIdByProfileId,
});

/** As the server told them last: what a change of them is made from. */
export const storedChoices = workspaceStore<ReturnType<typeof choicesOf>>(() => ({
  gptPrompt: "",
  gptPromptActivePresetId: "",
  gptPromptActivePresetIdByProfileId: {},
}));

/** Until the server has answered, the copy of this device stands in. */
export function restorePrompts(): void {
  const prefs = loadLocalUiPrefs(outside.storage);
  patchStore(prompts, {
    gptPromptPresets: loadPromptPresets(prefs.gptPromptPresets, ""),
    gptPromptActivePresetId: prefs.gptPromptActivePresetId ?? "preset-primary",
    gptPromptActivePresetIdByProfileId: prefs.gptPromptActivePresetIdByProfileId ?? {},
  });
}

export function profileIds(): string[] {
  return profiles
    .get()
    .map(({ id }) => id)
    .filter((id) => id.trim());
}

/**
 * Takes over what the server keeps of the prompts. Often that is all but the prompts themselves; which of them are
 * starred is then kept as it comes, for there is nothing yet to check it against.
 */
export function applyServerPrompts(state: AppStateSnapshot): void {
  const gptPrompt = asText(state.gptPrompt);
  const starredId = state.gptPromptActivePresetId;
  patchStore(prompts, {
    gptPrompt,
    gptPromptActivePresetId: trimmedText(starredId),
    gptPromptActivePresetIdByProfileId: normalizeStringMap(state.gptPromptActivePresetIdByProfileId),
    gptPromptLock: isRecord(state.gptPromptLock) ? (state.gptPromptLock as unknown as PromptLock) : null,
  });
  storedChoices.set(choicesOf(prompts.get()));
  if (state.promptLibraryIncluded !== true || !Array.isArray(state.gptPromptPresets)) return;
  const gptPromptPresets = loadPromptPresets(state.gptPromptPresets, gptPrompt, profileIds());
  patchStore(prompts, {
    gptPromptPresets,
    gptPromptActivePresetId: resolveWorkspacePromptPresetId(starredId, gptPromptPresets),
    promptLibraryLoaded: true,
    loadedPromptProfileIds: profileIds(),
  });
}

export function starPrompt(profileId: string, { id, text }: PromptPreset): void {
  patchStore(prompts, {
    gptPrompt: text,
    gptPromptActivePresetId: id,
    gptPromptActivePresetIdByProfileId: {
      ...prompts.get().gptPromptActivePresetIdByProfileId,
      [profileId]: id,
    },
  });
}

/** A star on a prompt that is gone, or is another profile's, goes to the profile's catch-all. */
export function settleStarredPrompts(ids: readonly string[], library: readonly PromptPreset[]): void {
  const { gptPromptActivePresetId, gptPromptActivePresetIdByProfileId: starred } = prompts.get();
  const settled = ids.flatMap((profileId) => {
    const wanted = ownEntry(starred, profileId) ?? gptPromptActivePresetId;
    const id = resolveActivePromptPresetId(profileId, wanted, library);
    return id ? [[profileId, id]] : [];
  });
  patchStore(prompts, { gptPromptActivePresetIdByProfileId: { ...starred, ...Object.fromEntries(settled) } });
}

/** Opens the form that opens the lock. */
export function requestPromptUnlock(): void {
  prompts.set((state) => ({ ...state, promptUnlockRequestToken: state.promptUnlockRequestToken + 1 }));
}
