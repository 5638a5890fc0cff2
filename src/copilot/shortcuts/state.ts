import type { CopilotShortcutId, CopilotShortcutSettings } from "../../../bridge";

export interface ShortcutsState {
  settings: CopilotShortcutSettings;
  dialogOpen: boolean;
  /** The action whose new keys are being pressed. No shortcut fires meanwhile. */
  listeningFor: CopilotShortcutId | null;
  status: string;
  error: string;
}

export const initialShortcuts: ShortcutsState = {
  settings: {
    noteTake: "Shift+Space",
    helpMe: "Control+Shift+H",
    toggleAnswerVariant: "Control+Shift+A",
    processCaption: "Control+Space",
    captureScreen: "Control+Shift+S",
    pickCaptureRegion: "Control+Shift+R",
    clearCaptures: "Control+Shift+X",
    toggleCopilotAssist: "Control+Shift+O",
    toggleCodePanel: "Control+Shift+K",
    assistantRegionSelection: "Control+Shift+L",
    lockUnlockCopilotAssist: "Control+Shift+D",
  },
  dialogOpen: false,
  listeningFor: null,
  status: "",
  error: "",
};
