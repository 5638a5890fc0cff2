import { fetchAiStatus } from "../../lib/backend/requests/aiStatus";
import { patchStore } from "../../lib/store";
import type { PromptLibrary } from "../../tailoring/prompts/inputs";
import { PromptLibraryPanel } from "../../tailoring/prompts/PromptLibraryPanel";
import { activeProfile } from "../profiles/profiles";
import { askWorkspace } from "../session/connection";
import {
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  removePrompt,
  savePromptAppState,
  savePromptLock,
} from "./library";
import { prompts, requestPromptUnlock, starPrompt } from "./prompts";

const library: PromptLibrary = {
  get: prompts.get,
  subscribe: prompts.subscribe,
  activeProfile,
  ensurePromptLibraryLoaded,
  loadPromptPresetBody,
  savePromptAppState,
  removePrompt,
  setPromptPresets: (gptPromptPresets) => patchStore(prompts, { gptPromptPresets }),
  starPrompt,
  savePromptLock,
  requestPromptUnlock,
  setSessionUnlocked: (gptPromptSessionUnlocked) => patchStore(prompts, { gptPromptSessionUnlocked }),
  fetchHasModel: async () => (await askWorkspace(fetchAiStatus)).hasModel === true,
};

export function PromptTab() {
  return <PromptLibraryPanel library={library} />;
}
