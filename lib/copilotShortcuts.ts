/** What the Co-pilot can be told from the keyboard, whichever program has the focus. */
import type { CopilotShortcutId, CopilotShortcutSettings, ShortcutBinding } from "#bridge";

export const COPILOT_SHORTCUT_GROUPS = [
  { id: "interview", label: "Interview" },
  { id: "capture", label: "Capture screen" },
  { id: "ui", label: "UI" },
] as const;

interface ShortcutAction {
  /** Until the user chooses another. */
  accelerator: string;
  /** What the workspace hears when it is pressed. */
  key: string;
  label: string;
  helper: string;
  group: (typeof COPILOT_SHORTCUT_GROUPS)[number]["id"];
}

/** In the order in which the actions are listed, matched and registered. */
export const COPILOT_SHORTCUT_META: Readonly<Record<CopilotShortcutId, ShortcutAction>> = {
  noteTake: {
    accelerator: "Shift+Space",
    key: "note-take",
    label: "Note take",
    helper: "Refresh interview context notes from the current exchange.",
    group: "interview",
  },
  helpMe: {
    accelerator: "Control+Shift+H",
    key: "help-me",
    label: "Help me",
    helper: "Generate a suggested reply from the latest interviewer message.",
    group: "interview",
  },
  toggleAnswerVariant: {
    accelerator: "Control+Shift+A",
    key: "toggle-answer-variant",
    label: "View primary / alternative answer",
    helper: "Switch between primary and alternate suggested answers.",
    group: "interview",
  },
  processCaption: {
    accelerator: "Control+Space",
    key: "space",
    label: "Process caption segment",
    helper: "Send the latest caption segment while live capture is on.",
    group: "interview",
  },
  captureScreen: {
    accelerator: "Control+Shift+S",
    key: "capture-screen",
    label: "Screen capture",
    helper: "Capture the IDE / screen region for the next reply.",
    group: "capture",
  },
  pickCaptureRegion: {
    accelerator: "Control+Shift+R",
    key: "pick-capture-region",
    label: "Capture region selection",
    helper: "Pick or change the screen region used for captures.",
    group: "capture",
  },
  clearCaptures: {
    accelerator: "Control+Shift+X",
    key: "clear-captures",
    label: "Remove pending capture images",
    helper: "Clear all staged screenshots before the next reply.",
    group: "capture",
  },
  toggleCopilotAssist: {
    accelerator: "Control+Shift+O",
    key: "toggle-copilot-assist",
    label: "Hide / show Copilot assist",
    helper: "Toggle the floating external answer overlay.",
    group: "ui",
  },
  toggleCodePanel: {
    accelerator: "Control+Shift+K",
    key: "toggle-code-panel",
    label: "Toggle code panel",
    helper: "Open or close the coding and diagrams workspace.",
    group: "ui",
  },
  assistantRegionSelection: {
    accelerator: "Control+Shift+L",
    key: "assistant-region",
    label: "Assistant region selection",
    helper: "Resize the external assist overlay to a screen region.",
    group: "ui",
  },
  lockUnlockCopilotAssist: {
    accelerator: "Control+Shift+D",
    key: "toggle-assist-lock",
    label: "Lock / unlock Copilot assist",
    helper: "Lock or unlock dragging on the external assist overlay.",
    group: "ui",
  },
};

export const COPILOT_SHORTCUT_IDS = Object.keys(COPILOT_SHORTCUT_META) as readonly CopilotShortcutId[];

/** One text for each action. */
export const forEachShortcut = (textOf: (id: CopilotShortcutId) => string): CopilotShortcutSettings =>
  Object.fromEntries(COPILOT_SHORTCUT_IDS.map((id) => [id, textOf(id)])) as CopilotShortcutSettings;

export const DEFAULT_COPILOT_SHORTCUTS: Readonly<CopilotShortcutSettings> = forEachShortcut(
  (id) => COPILOT_SHORTCUT_META[id].accelerator,
);

export const SHORTCUT_GLOBAL_KEYS: Readonly<Record<CopilotShortcutId, string>> = forEachShortcut(
  (id) => COPILOT_SHORTCUT_META[id].key,
);

/** Other event keys that are understood. */
export const LEGACY_GLOBAL_SHORTCUT_KEYS: Readonly<Record<string, CopilotShortcutId>> = { shift: "noteTake" };

export function copilotShortcutsToBindings(
  settings: CopilotShortcutSettings,
  ids: readonly CopilotShortcutId[] = COPILOT_SHORTCUT_IDS,
): ShortcutBinding[] {
  return ids.map((id) => ({ accelerator: settings[id], key: SHORTCUT_GLOBAL_KEYS[id] }));
}
