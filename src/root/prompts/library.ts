/** Loading and saving the prompts. Lists come with titles only; the texts are fetched where they are needed. */

import { type Draft, hasDraft, openDraft } from "#client/drafts";
import { patchLocalUiPrefs } from "#client/ui/localUiState";
import type { AppStateSnapshot } from "#lib/api/settings";
import { apiErrorStatus } from "#lib/backend/errors";
import { loadPromptPresets, normalizePromptPreset } from "#lib/profiles/prompts";
import type { PromptLock, PromptPreset } from "#lib/records/prompts";
import { onChange, patchStore } from "#lib/store";
import { isRecord } from "#lib/values";
import { sendEdit } from "../edits";
import { outside } from "../outside";
import { askWorkspace, recordSuccess, workspaceTarget } from "../session/connection";
import { workspaceIdentity } from "../session/session";
import { showFailure } from "../toast";
import { workspacePhase } from "../workspace/phase";
import {
  applyServerPrompts,
  choicesOf,
  profileIds,
  prompts,
  settleStarredPrompts,
  storedChoices,
} from "./prompts";

/** The loads under way, so that whoever asks for the same prompts waits for one answer. */
const loads = new Map<string, Promise<void>>();

function isLoaded(profileId: string): boolean {
  const { promptLibraryLoaded, loadedPromptProfileIds } = prompts.get();
  return profileId ? loadedPromptProfileIds.includes(profileId) : promptLibraryLoaded;
}

/** The prompts of one profile, or without one the whole library. */
export async function ensurePromptLibraryLoaded(profileId = ""): Promise<void> {
  if (!workspaceTarget() || isLoaded(profileId)) return;
  const key = JSON.stringify([workspaceIdentity.get(), profileId]);
  const load = loads.get(key) ?? loadPrompts(profileId).finally(() => loads.delete(key));
  loads.set(key, load);
  await load;
}

async function loadPrompts(profileId: string): Promise<void> {
  try {
    if (profileId) {
      await loadProfilePrompts(profileId);
    } else {
      const state = await fetchLibrary(profileIds().some((id) => hasDraft(draftName(id))));
      if (state.promptLibraryIncluded === true) applyServerPrompts(state);
    }
    recordSuccess();
  } catch (error) {
    showFailure(error, "Could not load prompt library.");
  }
}

async function loadProfilePrompts(profileId: string): Promise<void> {
  // A draft is laid over whole prompts.
  const query = { includePromptBodies: hasDraft(draftName(profileId)) ? 1 : 0 } as const;
  const { state } = await askWorkspace("GET /api/prompts/profiles/:profileId", { profileId, query });
  takeProfilePrompts(profileId, readPrompts(state?.gptPromptPresets, profileId));
}

const draftName = (profileId: string) => `prompts ${profileId}`;

/** The prompts of a profile as they are being written, over those that the server told last. */
export const draftPrompts = (profileId: string): Draft<PromptPreset[]> =>
  openDraft(draftName(profileId), ofProfile(profileId, prompts.get().gptPromptPresets));

/** Titles and stars, and the texts only where something is laid over them. */
async function fetchLibrary(areWhole = false): Promise<AppStateSnapshot> {
  const query = { includePrompts: 1, includePromptBodies: areWhole ? undefined : 0 } as const;
  const { state = {} } = await askWorkspace("GET /api/app-state/settings", { query });
  return state;
}

function readPrompts(list: unknown, profileId: string): PromptPreset[] {
  const library = loadPromptPresets(list, prompts.get().gptPrompt, [profileId]);
  return library.filter((prompt) => prompt.profileId === profileId);
}

const ofProfile = (profileId: string, list: readonly PromptPreset[]) =>
  list.filter((prompt) => prompt.profileId === profileId);

/** What is being written goes on over what the server tells. */
function takeProfilePrompts(profileId: string, told: PromptPreset[]): void {
  prompts.set((state) => ({
    ...state,
    gptPromptPresets: [...state.gptPromptPresets.filter((prompt) => prompt.profileId !== profileId), ...told],
    loadedPromptProfileIds: [...new Set([...state.loadedPromptProfileIds, profileId])],
  }));
  settleStarredPrompts([profileId], draftPrompts(profileId).get());
}

/** The workspace comes with its stars but without its prompts, of which a teammate may have removed one since. */
export function followStarredPrompts(): () => void {
  const check = async () => {
    const state = await fetchLibrary();
    const unchecked = profileIds().filter((id) => !isLoaded(id));
    if (state.promptLibraryIncluded === true) {
      settleStarredPrompts(unchecked, loadPromptPresets(state.gptPromptPresets, "", unchecked));
    }
  };
  return onChange(workspacePhase, ({ load }) => {
    const { gptPromptActivePresetId, gptPromptActivePresetIdByProfileId: starred } = prompts.get();
    const hasStars = gptPromptActivePresetId !== "" || Object.keys(starred).length > 0;
    // Unchecked, a star costs nothing: the server passes over a prompt that it doesn't know.
    if (load === "done" && hasStars) check().catch(() => {});
  });
}

// Texts

/** The prompt with its text, fetched when it came without. A failure is the caller's to tell. */
export async function loadPromptPresetBody(presetId: string): Promise<PromptPreset | null> {
  const find = () => prompts.get().gptPromptPresets.find(({ id }) => id === presetId);
  const known = find() ?? null;
  if (!presetId.trim() || !workspaceTarget() || (known && known.textLoaded !== false)) return known;
  const { prompt } = await askWorkspace("GET /api/prompts/:id", { id: presetId });
  if (!isRecord(prompt)) return known;
  const stored = normalizePromptPreset(prompt);
  prompts.set((state) => ({
    ...state,
    gptPromptPresets: state.gptPromptPresets.map((preset) =>
      preset.id === presetId ? { ...preset, text: stored.text, textLoaded: true } : preset,
    ),
    ...(state.gptPromptActivePresetId === presetId && { gptPrompt: stored.text }),
  }));
  // Its other fields may be being written.
  if (known?.profileId) draftPrompts(known.profileId);
  return find() ?? { ...stored, textLoaded: true };
}

/** Removed elsewhere, it would come back with the draft. */
function forgetPrompt({ id, profileId = "" }: PromptPreset): void {
  const known = ofProfile(profileId, prompts.get().gptPromptPresets);
  takeProfilePrompts(
    profileId,
    known.filter((prompt) => prompt.id !== id),
  );
}

/**
 * Prompts are saved whole, with the texts that nobody has opened. One after the other, and in their order; a prompt that was
 * removed elsewhere is left out.
 */
async function withTexts(presets: readonly PromptPreset[]): Promise<PromptPreset[]> {
  const whole: PromptPreset[] = [];
  for (const preset of presets) {
    if (preset.textLoaded !== false) {
      whole.push(preset);
      continue;
    }
    const loaded = await loadPromptPresetBody(preset.id).catch((error) => {
      if (apiErrorStatus(error) !== 404) throw error;
      forgetPrompt(preset);
      return null;
    });
    if (loaded) whole.push({ ...preset, text: loaded.text, textLoaded: true });
  }
  return whole;
}

// Saving

/** Sends the prompts of one profile beside what they were made from, and takes over what the server made of both. */
async function sendProfilePrompts(profileId: string, presets: readonly PromptPreset[]): Promise<void> {
  if (!isLoaded(profileId)) throw new Error("Prompt save failed.");
  const draft = draftPrompts(profileId);
  const gptPromptPresets = await withTexts(presets);
  const choices = choicesOf(prompts.get());
  const body = {
    state: { ...choices, gptPromptPresets },
    base: { state: { ...storedChoices.get(), gptPromptPresets: draft.base() } },
  };
  const { state } = await sendEdit((replace) =>
    askWorkspace("PUT /api/prompts/profiles/:profileId", { profileId, body: { ...body, replace } }),
  );
  const saved = state?.gptPromptPresets;
  storedChoices.set(choices);
  draft.end(gptPromptPresets);
  takeProfilePrompts(profileId, saved ? readPrompts(saved, profileId) : gptPromptPresets);
  recordSuccess();
  rememberPrompts();
}

/** Answers whether it was done; what went wrong has then been told. */
async function isDone(save: Promise<void>): Promise<boolean> {
  try {
    await save;
    return true;
  } catch (error) {
    showFailure(error, "Prompt save failed.");
    return false;
  }
}

export async function savePromptAppState(presets: PromptPreset[], profileId: string): Promise<void> {
  await isDone(sendProfilePrompts(profileId, presets));
}

/** At once, and without what else is being edited. */
export async function removePrompt(prompt: PromptPreset): Promise<void> {
  const { id, profileId = "" } = prompt;
  const draft = draftPrompts(profileId);
  const stored = draft.base();
  const others = (list: readonly PromptPreset[]) => list.filter((other) => other.id !== id);
  const place = draft.get().findIndex((other) => other.id === id);
  draft.set(others);
  const isStored = others(stored).length < stored.length;
  if (!isStored || (await isDone(sendProfilePrompts(profileId, others(stored))))) return;
  draft.set((list) => list.toSpliced(place, 0, prompt));
}

/** With all that is not saved yet, for nothing can be saved while it is shut. */
export async function savePromptLock(gptPromptLock: PromptLock): Promise<void> {
  for (const profileId of prompts.get().loadedPromptProfileIds) {
    if (hasDraft(draftName(profileId))) {
      await sendProfilePrompts(profileId, draftPrompts(profileId).get());
    }
  }
  const choices = { ...choicesOf(prompts.get()), gptPromptPresets: [] };
  const base = { state: { ...storedChoices.get(), gptPromptPresets: [] } };
  await askWorkspace("PUT /api/prompts", { body: { state: { ...choices, gptPromptLock }, base } });
  patchStore(prompts, { gptPromptLock });
}

/** The device keeps a copy. */
function rememberPrompts(): void {
  const { gptPromptPresets, gptPromptActivePresetId, gptPromptActivePresetIdByProfileId } = prompts.get();
  patchLocalUiPrefs(
    { gptPromptPresets, gptPromptActivePresetId, gptPromptActivePresetIdByProfileId },
    outside.storage,
  );
}
