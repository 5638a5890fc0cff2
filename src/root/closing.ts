/** Changes are saved a moment after they were made. The window, or its person, may go before that. */
import { onWindowEvent } from "../client/backend/environment";
import { together } from "../lib/store";
import { keepUnsavedProfiles } from "./profiles/editor";
import { keepUnsavedPrompts } from "./prompts/library";
import { keepUnsavedSettings, saveSettingsNow } from "./settings/settings";
import { keepUnsavedAppState, saveAppStateNow } from "./workspace/saving";

export async function saveChangesNow(): Promise<void> {
  await Promise.allSettled([saveAppStateNow(), saveSettingsNow()]);
}

/** For when no request is sure to arrive any more. */
export function keepUnsavedChanges(): void {
  keepUnsavedAppState();
  keepUnsavedProfiles();
  keepUnsavedPrompts();
  keepUnsavedSettings();
}

export function followClosing(): () => void {
  return together(
    // Whoever turns away from the window may be about to quit.
    onWindowEvent("blur", saveChangesNow),
    onWindowEvent("pagehide", keepUnsavedChanges),
  );
}
