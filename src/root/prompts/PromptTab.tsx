/*
 * Connects the prompt library panel to the workspace. The prompts store, the loading and saving
 * functions and the right to edit, which is false without an active profile, go into one object
 * that the component passes on.
 */
import { canEditProfile } from "#lib/profiles/shares";
import { derive, patchStore } from "#lib/store";
import { PromptLibraryPanel } from "../../tailoring/prompts/PromptLibraryPanel";
import type { PromptLibrary } from "../../tailoring/prompts/promptsInputs";
import { activeProfile } from "../profiles/profiles";
import { access } from "../session/access";
import { askWorkspace } from "../session/connection";
import { clientId } from "../session/session";
import {
  draftPrompts,
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  removePrompt,
  savePromptAppState,
  savePromptLock,
} from "./library";
import { prompts, requestPromptUnlock, starPrompt } from "./prompts";

/** The server's rule for saving them. The star is everybody's own. */
const mayEdit = derive(
  [activeProfile, access, clientId],
  (profile, { canEditProfiles }, client) =>
    profile !== undefined && canEditProfiles && canEditProfile(profile, client),
);

const library: PromptLibrary = {
  get: prompts.get,
  subscribe: prompts.subscribe,
  activeProfile,
  mayEdit,
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  savePromptAppState,
  removePrompt,
  draftPrompts,
  starPrompt,
  savePromptLock,
  requestPromptUnlock,
  // Changes the store alone; savePromptLock is what sends a lock to the server.
  setSessionUnlocked: (gptPromptSessionUnlocked) => patchStore(prompts, { gptPromptSessionUnlocked }),
  // An answer without data counts as no model, since undefined is not true. A rejected request is
  // not caught here and reaches the caller.
  fetchHasModel: async () => (await askWorkspace("GET /api/ai/status")).data?.hasModel === true,
};

export function PromptTab() {
  return <PromptLibraryPanel library={library} />;
}
