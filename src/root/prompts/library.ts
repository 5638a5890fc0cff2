/** Loading and saving the prompts. Lists come with titles only; the texts are fetched where they are needed. */

import { loadPromptPresets, normalizePromptPreset } from "../../lib/profiles/prompts";
import type { PromptLock, PromptPreset, PromptState } from "../../lib/records/prompts";
import { onChange, patchStore, sameShallow } from "../../lib/store";
import { patchLocalUiPrefs } from "../../lib/ui/localUiState";
import { asList, isRecord } from "../../lib/values";
import type { PromptLibraryState } from "../../tailoring/prompts/inputs";
import { outside } from "../outside";
import { askWorkspace, recordSuccess, type WorkspaceTarget, workspaceTarget } from "../session/connection";
import { workspaceIdentity } from "../session/session";
import { showFailure, showToast } from "../toast";
import { rememberWorkspace, workspacePhase } from "../workspace/phase";
import { applyServerPrompts, profileIds, prompts, settleStarredPrompts } from "./prompts";

/** The loads under way, so that whoever asks for the same prompts waits for one answer. */
const loads = new Map<string, Promise<void>>();

function isLoaded(profileId: string): boolean {
  const { promptLibraryLoaded, loadedPromptProfileIds } = prompts.get();
  return profileId ? loadedPromptProfileIds.includes(profileId) : promptLibraryLoaded;
}

/** The prompts of one profile, or without one the whole library. */
export async function ensurePromptLibraryLoaded(profileId = ""): Promise<void> {
  const target = workspaceTarget();
  if (!target || isLoaded(profileId)) return;
  const key = JSON.stringify([workspaceIdentity.get(), profileId]);
  const load = loads.get(key) ?? loadPrompts(target, profileId).finally(() => loads.delete(key));
  loads.set(key, load);
  await load;
}

async function loadPrompts(target: WorkspaceTarget, profileId: string): Promise<void> {
  const { serverUrl, clientId, orgId } = target;
  const { client } = outside;
  const isSameWorkspace = rememberWorkspace();
  const options = { orgId, includePromptBodies: false };
  try {
    const answer = profileId
      ? await client.fetchProfilePrompts(serverUrl, clientId, profileId, options)
      : await client.fetchAppStateSettings(serverUrl, clientId, { ...options, includePrompts: true });
    if (!isSameWorkspace()) return;
    const state: Record<string, unknown> = answer.state ?? {};
    if (profileId) replaceProfilePrompts(profileId, readPrompts(state.gptPromptPresets, profileId));
    else if (state.promptLibraryIncluded === true) applyServerPrompts(state);
    recordSuccess();
  } catch (error) {
    if (isSameWorkspace()) showFailure(error, "Could not load prompt library.");
  }
}

function readPrompts(list: unknown, profileId: string): PromptPreset[] {
  const library = loadPromptPresets(list, prompts.get().gptPrompt, [profileId]);
  return library.filter((prompt) => prompt.profileId === profileId);
}

function replaceProfilePrompts(profileId: string, own: PromptPreset[]): void {
  prompts.set((state) => ({
    ...state,
    gptPromptPresets: [...state.gptPromptPresets.filter((prompt) => prompt.profileId !== profileId), ...own],
    loadedPromptProfileIds: [...new Set([...state.loadedPromptProfileIds, profileId])],
  }));
  settleStarredPrompts([profileId], own);
}

/** The workspace comes with its stars but without its prompts, of which a teammate may have removed one since. */
export function followStarredPrompts(): () => void {
  const check = async () => {
    const { state } = await askWorkspace((...target) =>
      outside.client.fetchAppStateSettings(...target, { includePrompts: true, includePromptBodies: false }),
    );
    const unchecked = profileIds().filter((id) => !isLoaded(id));
    if (state?.promptLibraryIncluded === true) {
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
  const target = workspaceTarget();
  if (!presetId.trim() || !target || (known && known.textLoaded !== false)) return known;
  const { serverUrl, clientId, orgId } = target;
  const { prompt } = await outside.client.fetchPrompt(serverUrl, clientId, presetId, { orgId });
  if (!isRecord(prompt)) return known;
  const stored = normalizePromptPreset(prompt);
  // Its other fields may have been edited meanwhile.
  const loaded = { ...(find() ?? stored), text: stored.text, textLoaded: true };
  prompts.set((state) => ({
    ...state,
    gptPromptPresets: state.gptPromptPresets.map((preset) => (preset.id === presetId ? loaded : preset)),
    ...(state.gptPromptActivePresetId === presetId && { gptPrompt: loaded.text }),
  }));
  return loaded;
}

/** One after the other, and in their order. */
async function hydratePromptTexts(presets: readonly PromptPreset[]): Promise<PromptPreset[]> {
  const hydrated: PromptPreset[] = [];
  for (const preset of presets) {
    const loaded = preset.textLoaded === false ? await loadPromptPresetBody(preset.id) : null;
    hydrated.push(loaded ? { ...preset, text: loaded.text, textLoaded: true } : preset);
  }
  return hydrated;
}

// Saving

type PromptChanges = PromptPreset[] | Partial<PromptLibraryState>;

/**
 * Saves the prompts of one profile, or without one the whole library. The server replaces what it has by what it is
 * sent, so prompts that were edited before they were loaded are refused.
 */
export async function savePromptAppState(changes: PromptChanges, profileId = ""): Promise<void> {
  const target = workspaceTarget();
  if (!target || !isLoaded(profileId)) {
    showToast("Prompt save failed.", "error");
    return;
  }
  const isSameWorkspace = rememberWorkspace();
  try {
    const state = await buildPromptState(Array.isArray(changes) ? { gptPromptPresets: changes } : changes);
    const takeAnswer = await (profileId
      ? sendProfilePrompts(target, state, profileId)
      : sendLibrary(target, state));
    if (!isSameWorkspace()) return;
    takeAnswer();
    recordSuccess();
  } catch (error) {
    if (isSameWorkspace()) showFailure(error, "Prompt save failed.");
  }
}

/** At once, for nothing can be saved while it is shut. Prompts that are being edited stay unsaved. */
export async function savePromptLock(gptPromptLock: PromptLock): Promise<void> {
  const state = await buildPromptState({ gptPromptPresets: [], gptPromptLock });
  await askWorkspace((...target) => outside.client.savePromptLibrary(...target, state));
  patchStore(prompts, { gptPromptLock });
}

async function buildPromptState(changes: Partial<PromptLibraryState>): Promise<PromptState> {
  const presets = changes.gptPromptPresets ?? prompts.get().gptPromptPresets;
  const gptPromptPresets = await hydratePromptTexts(presets);
  const state = { ...prompts.get(), ...changes };
  return {
    gptPrompt: state.gptPrompt,
    gptPromptPresets,
    gptPromptActivePresetId: state.gptPromptActivePresetId,
    gptPromptActivePresetIdByProfileId: state.gptPromptActivePresetIdByProfileId,
    gptPromptLock: state.gptPromptLock ?? undefined,
  };
}

function promptsOf(profileId: string): PromptPreset[] {
  return prompts.get().gptPromptPresets.filter((prompt) => prompt.profileId === profileId);
}

async function sendProfilePrompts(
  { serverUrl, clientId, orgId }: WorkspaceTarget,
  state: PromptState,
  profileId: string,
): Promise<() => void> {
  const sent = state.gptPromptPresets.filter((prompt) => prompt.profileId === profileId);
  const shown = promptsOf(profileId);
  const library = { ...state, gptPromptPresets: sent };
  const answer = await outside.client.saveProfilePrompts(serverUrl, clientId, profileId, library, { orgId });
  return () => {
    const saved = answer.state?.gptPromptPresets;
    // Whoever typed on while the save was under way keeps that.
    if (!sameShallow(promptsOf(profileId), shown)) return;
    replaceProfilePrompts(profileId, saved ? readPrompts(saved, profileId) : sent);
    rememberPrompts();
  };
}

async function sendLibrary(
  { serverUrl, clientId, orgId }: WorkspaceTarget,
  state: PromptState,
): Promise<() => void> {
  const sent = state.gptPromptPresets;
  const shown = prompts.get().gptPromptPresets;
  const answer = await outside.client.savePromptLibrary(serverUrl, clientId, state, { orgId });
  return () => {
    const saved = asList(answer.state?.gptPromptPresets).filter(isRecord);
    const stored = saved.length > 0 ? saved.map((prompt) => withSentSegments(prompt, sent)) : sent;
    const latest = prompts.get().gptPromptPresets;
    // Here too, whoever typed on keeps that.
    const gptPromptPresets = sameShallow(latest, shown) ? stored : latest;
    applyServerPrompts({ ...state, ...answer.state, gptPromptPresets, promptLibraryIncluded: true });
    rememberPrompts();
  };
}

/** An older server forgets which segments a prompt is for. */
function withSentSegments(
  saved: Record<string, unknown>,
  sent: readonly PromptPreset[],
): Record<string, unknown> {
  const segments = sent.find(({ id }) => id === saved.id)?.segments ?? [];
  const isForgotten = saved.isCatchAll !== true && asList(saved.segments).length === 0 && segments.length > 0;
  return isForgotten ? { ...saved, segments } : saved;
}

/** The device keeps a copy. */
function rememberPrompts(): void {
  const { gptPromptPresets, gptPromptActivePresetId, gptPromptActivePresetIdByProfileId } = prompts.get();
  patchLocalUiPrefs(
    { gptPromptPresets, gptPromptActivePresetId, gptPromptActivePresetIdByProfileId },
    outside.storage,
  );
}
