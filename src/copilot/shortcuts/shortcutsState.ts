import type { CopilotShortcutId, CopilotShortcutSettings } from "#bridge";
import { DEFAULT_COPILOT_SHORTCUTS } from "#lib/copilotShortcuts";

export interface ShortcutsState {
  settings: CopilotShortcutSettings;
  dialogOpen: boolean;
  /** The action whose new keys are being pressed. No shortcut fires meanwhile. */
  listeningFor: CopilotShortcutId | null;
  status: string;
  error: string;
}

export const initialShortcuts: ShortcutsState = {
  settings: DEFAULT_COPILOT_SHORTCUTS,
  dialogOpen: false,
  listeningFor: null,
  status: "",
  error: "",
};
