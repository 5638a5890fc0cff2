export interface PromptPreset {
  id: string;
  title: string;
  text: string;
  /** Present and false when the server listed the prompt without its body. */
  textLoaded?: boolean;
  profileId?: string;
  segments: string[];
  isCatchAll: boolean;
}

/** The user's own lock on editing the prompt library; it holds no password. */
export interface PromptLock {
  salt: string;
  hash: string;
}

/** The prompt library as the server keeps it. */
export interface PromptState {
  gptPrompt: string;
  gptPromptPresets: PromptPreset[];
  gptPromptActivePresetId: string;
  gptPromptActivePresetIdByProfileId: Record<string, string>;
  gptPromptLock?: PromptLock;
}
