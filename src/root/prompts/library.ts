/** Loading and saving the prompts. Lists come with titles only; the texts are fetched where they are needed. */

import { patchLocalUiPrefs } from "../../client/ui/localUiState";
import type { AppStateSnapshot } from "../../lib/api/settings";
import { apiErrorStatus } from "../../lib/backend/errors";
import { type Edits, isSame, mergeEdits, rebaseEdits } from "../../lib/mergeEdits";
import { loadPromptPresets, normalizePromptPreset } from "../../lib/profiles/prompts";
import type { PromptLock, PromptPreset } from "../../lib/records/prompts";
import { onChange, patchStore } from "../../lib/store";
import { isRecord } from "../../lib/values";
import { sendEdit } from "../edits";
import { outside } from "../outside";
import { askWorkspace, recordSuccess, workspaceTarget } from "../session/connection";
import { workspaceIdentity } from "../session/session";
import { showFailure } from "../toast";
import { hasUnsaved, keepUnsaved, takeUnsaved } from "../unsaved";
import { rememberWorkspace, workspacePhase } from "../workspace/phase";
import {
  applyServerPrompts,
  choicesOf,
  profileIds,
  prompts,
  settleStarredPrompts,
  storedPrompts,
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
      const state = await fetchLibrary();
      if (state.promptLibraryIncluded === true) applyServerPrompts(state);
    }
    recordSuccess();
  } catch (error) {
    showFailure(error, "Could not load prompt library.");
  }
}

async function loadProfilePrompts(profileId: string): Promise<void> {
  const owner = keptFor(profileId);
  // What was typed is laid over whole prompts.
  const query = { includePromptBodies: hasUnsaved(owner) ? 1 : 0 } as const;
  const { state } = await askWorkspace("GET /api/prompts/profiles/:profileId", { profileId, query });
  const stored = readPrompts(state?.gptPromptPresets, profileId);
  takeProfilePrompts(profileId, stored);
  // Not before: the window may go, or the server not answer.
  const unsaved = takeUnsaved(owner) as Edits<PromptPreset[]> | null;
  if (unsaved) layOver(profileId, rebaseEdits(unsaved, stored));
}

const keptFor = (profileId: string) => `${workspaceIdentity.get()} prompts ${profileId}`;

/** For a window that is about to go. They are there again when the profile's prompts are next loaded. */
export function keepUnsavedPrompts(): void {
  for (const profileId of prompts.get().loadedPromptProfileIds) {
    const base = ofProfile(profileId, storedPrompts.get().gptPromptPresets);
    const edited = ofProfile(profileId, prompts.get().gptPromptPresets);
    if (!isSame(base, edited)) keepUnsaved(keptFor(profileId), { base, edited });
  }
}

function layOver(profileId: string, { base, edited }: Edits<PromptPreset[]>): void {
  const withOwn =
    (own: readonly PromptPreset[]) =>
    <State extends { gptPromptPresets: PromptPreset[] }>(state: State): State => ({
      ...state,
      gptPromptPresets: withPromptsOf(profileId, state.gptPromptPresets, own),
    });
  storedPrompts.set(withOwn(base));
  prompts.set(withOwn(edited));
}

/** Titles and stars. */
async function fetchLibrary(): Promise<AppStateSnapshot> {
  const query = { includePrompts: 1, includePromptBodies: 0 } as const;
  const { state = {} } = await askWorkspace("GET /api/app-state/settings", { query });
  return state;
}

function readPrompts(list: unknown, profileId: string): PromptPreset[] {
  const library = loadPromptPresets(list, prompts.get().gptPrompt, [profileId]);
  return library.filter((prompt) => prompt.profileId === profileId);
}

const ofProfile = (profileId: string, list: readonly PromptPreset[]) =>
  list.filter((prompt) => prompt.profileId === profileId);

const withPromptsOf = (profileId: string, list: readonly PromptPreset[], own: readonly PromptPreset[]) => [
  ...list.filter((prompt) => prompt.profileId !== profileId),
  ...own,
];

/** Lays over the server's prompts what was changed here since they were sent, or loaded. */
function takeProfilePrompts(profileId: string, told: PromptPreset[], sent?: PromptPreset[]): void {
  const { gptPromptPresets, loadedPromptProfileIds } = prompts.get();
  const edited = ofProfile(profileId, gptPromptPresets);
  const own = sent ? mergeEdits({ base: sent, edited }, told) : told;
  patchStore(prompts, {
    gptPromptPresets: withPromptsOf(profileId, gptPromptPresets, own),
    loadedPromptProfileIds: [...new Set([...loadedPromptProfileIds, profileId])],
  });
  storedPrompts.set((stored) => ({
    ...stored,
    gptPromptPresets: withPromptsOf(profileId, stored.gptPromptPresets, told),
  }));
  settleStarredPrompts([profileId], own);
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
  // Its other fields may have been edited meanwhile.
  const withText = (list: readonly PromptPreset[]) =>
    list.map((preset) =>
      preset.id === presetId ? { ...preset, text: stored.text, textLoaded: true } : preset,
    );
  storedPrompts.set((told) => ({ ...told, gptPromptPresets: withText(told.gptPromptPresets) }));
  prompts.set((state) => ({
    ...state,
    gptPromptPresets: withText(state.gptPromptPresets),
    ...(state.gptPromptActivePresetId === presetId && { gptPrompt: stored.text }),
  }));
  return find() ?? { ...stored, textLoaded: true };
}

/**
 * An older server would take a text that is left out for an empty one. One after the other, and in their order; a prompt
 * that was removed elsewhere is left out.
 */
async function withTexts(presets: readonly PromptPreset[]): Promise<PromptPreset[]> {
  const whole: PromptPreset[] = [];
  for (const preset of presets) {
    if (preset.textLoaded !== false) {
      whole.push(preset);
      continue;
    }
    const loaded = await loadPromptPresetBody(preset.id).catch((error) => {
      if (apiErrorStatus(error) === 404) return null;
      throw error;
    });
    if (loaded) whole.push({ ...preset, text: loaded.text, textLoaded: true });
  }
  return whole;
}

// Saving

/** Sends the prompts of one profile beside what they were made from, and takes over what the server made of both. */
async function sendProfilePrompts(profileId: string, presets: readonly PromptPreset[]): Promise<void> {
  if (!isLoaded(profileId)) throw new Error("Prompt save failed.");
  const gptPromptPresets = await withTexts(ofProfile(profileId, presets));
  const choices = choicesOf(prompts.get());
  const stored = storedPrompts.get();
  const body = {
    state: { ...choices, gptPromptPresets },
    base: { state: { ...stored, gptPromptPresets: ofProfile(profileId, stored.gptPromptPresets) } },
  };
  const { state } = await sendEdit((replace) =>
    askWorkspace("PUT /api/prompts/profiles/:profileId", { profileId, body: { ...body, replace } }),
  );
  const saved = state?.gptPromptPresets;
  storedPrompts.set((told) => ({ ...told, ...choices }));
  takeProfilePrompts(profileId, saved ? readPrompts(saved, profileId) : gptPromptPresets, gptPromptPresets);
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
  const others = (list: readonly PromptPreset[]) => list.filter((other) => other.id !== id);
  const stored = storedPrompts.get().gptPromptPresets;
  const isSameWorkspace = rememberWorkspace();
  prompts.set((state) => ({ ...state, gptPromptPresets: others(state.gptPromptPresets) }));
  const isStored = others(stored).length < stored.length;
  if (!isStored || (await isDone(sendProfilePrompts(profileId, others(stored))))) return;
  if (!isSameWorkspace()) return;
  prompts.set((state) => ({ ...state, gptPromptPresets: [...state.gptPromptPresets, prompt] }));
}

/** With all that is not saved yet, for nothing can be saved while it is shut. */
export async function savePromptLock(gptPromptLock: PromptLock): Promise<void> {
  for (const profileId of prompts.get().loadedPromptProfileIds) {
    const { gptPromptPresets } = prompts.get();
    const [edited, stored] = [gptPromptPresets, storedPrompts.get().gptPromptPresets].map((list) =>
      ofProfile(profileId, list),
    );
    if (!isSame(edited, stored)) await sendProfilePrompts(profileId, edited!);
  }
  const choices = { ...choicesOf(prompts.get()), gptPromptPresets: [] };
  const base = { state: { ...storedPrompts.get(), gptPromptPresets: [] } };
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
