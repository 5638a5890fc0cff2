/** What the Prompt tab is given: the library to follow, together with what can be done to it. */
import type { Draft } from "#client/drafts";
import type { ResumeProfile } from "#lib/records/profiles";
import type { PromptLock, PromptPreset } from "#lib/records/prompts";
import type { Readable } from "#lib/store";

export interface PromptLibraryState {
  gptPrompt: string;
  /** As the server told them last. */
  gptPromptPresets: PromptPreset[];
  gptPromptActivePresetId: string;
  gptPromptActivePresetIdByProfileId: Record<string, string>;
  gptPromptLock: PromptLock | null;
  gptPromptSessionUnlocked: boolean;
  /** Each new number asks for the form that opens the lock. */
  promptUnlockRequestToken: number;
  promptLibraryLoaded: boolean;
  /** Prompts of other profiles cannot be saved yet, so there is nothing to edit. */
  loadedPromptProfileIds: readonly string[];
}

export interface PromptLibrary extends Readable<PromptLibraryState> {
  activeProfile: Readable<ResumeProfile | undefined>;
  /** Else the person may only read the profile's prompts, and star one. */
  mayEdit: Readable<boolean>;
  /** Tells its own failure, as saving does. */
  ensurePromptLibraryLoaded(profileId?: string): Promise<void>;
  loadPromptPresetBody(presetId: string): Promise<PromptPreset | null>;
  savePromptAppState(presets: PromptPreset[], profileId: string): Promise<void>;
  /** Stored at once, for it was asked about. Tells its own failure. */
  removePrompt(prompt: PromptPreset): Promise<void>;
  /** The prompts of a profile that was loaded, as they are being written. */
  draftPrompts(profileId: string): Draft<PromptPreset[]>;
  /** Marks the prompt for the profile's single job runs. */
  starPrompt(profileId: string, prompt: PromptPreset): void;
  /** Together with what is not saved yet. The lock holds once the server has it; else this fails. */
  savePromptLock(lock: PromptLock): Promise<void>;
  requestPromptUnlock(): void;
  setSessionUnlocked(isUnlocked: boolean): void;
  /** Whether the server has a model, which alone follows prompts. */
  fetchHasModel(): Promise<boolean>;
}
