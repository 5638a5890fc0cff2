import type { PromptPreset, PromptState } from "../records/prompts";
import type { Based } from "./kinds";

/** What is left out stays, and so does a text that the window has not loaded. */
export interface SavedPrompts {
  state: Partial<PromptState>;
}

/** All prompts of one profile. */
interface ProfilePrompts {
  state: { gptPromptPresets: PromptPreset[] };
}

export interface PromptApi {
  "GET /api/prompts/:id": { reply: { prompt: PromptPreset } };
  "GET /api/prompts/profiles/:profileId": { query: { includePromptBodies?: 0 | 1 }; reply: ProfilePrompts };
  "PUT /api/prompts/profiles/:profileId": { body: SavedPrompts & Based<SavedPrompts>; reply: ProfilePrompts };
  /** Of several profiles at once. Those that are not named stay as they are. */
  "PUT /api/prompts": {
    body: SavedPrompts & Based<SavedPrompts>;
    reply: { state: Omit<PromptState, "gptPromptLock"> };
  };
}
