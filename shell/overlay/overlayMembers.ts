import type { AnswerDisplayPayload, AnswerDisplayStyle } from "#bridge";
import { data, event, oneWay, type PageBridge, signal } from "#bridge/kinds";
import { bridgeMembers } from "#bridge/members";

interface Done {
  ok: boolean;
}

export interface DragRequest {
  active: boolean;
  /** Where on the screen the pointer took hold. */
  startX?: number;
  startY?: number;
}

/** All that the overlay's page can say and hear. It shows what a model wrote, so it gets nothing of the files. */
export const overlayMembers = {
  engageToolbar: oneWay<[]>("copilot:answer-display:engage-toolbar"),
  setInteractive: bridgeMembers.copilotAnswerDisplaySetInteractive,
  setCodingInteractive: data<[shown: boolean], Done>("copilot:answer-display:set-coding-interactive"),
  setCodingActivePath: data<[file: { path: string }], Done>("copilot:answer-display:set-coding-active-path"),
  removeCapture: data<[capture: { id: string }], Done>("copilot:answer-display:remove-capture"),
  updateStyle: bridgeMembers.copilotAnswerDisplayUpdateStyle,
  pickScreenRegion: bridgeMembers.pickScreenRegion,
  setBounds: bridgeMembers.copilotAnswerDisplaySetBounds,
  requestNoteTake: bridgeMembers.requestCopilotNoteTake,
  toggleAutoPref: data<[preference: { key: "auto-notes" | "auto-reply" }], { key: string }>(
    "copilot:auto-pref:toggle",
  ),
  openShortcuts: data<[], boolean>("copilot:open-shortcuts"),
  toggleStealth: data<[], Done>("copilot:stealth:toggle"),
  toggleDraggable: bridgeMembers.copilotAnswerDisplayToggleDraggable,
  setEnabled: bridgeMembers.copilotAnswerDisplaySetEnabled,
  setDragActive: data<[drag: DragRequest], Done>("copilot:answer-display:set-drag-active"),

  onUpdate: event<Partial<AnswerDisplayPayload>>("copilot:answer-display:update"),
  onClear: signal("copilot:answer-display:clear"),
  onStyle: event<AnswerDisplayStyle>("copilot:answer-display:style"),
  onDraggable: event<boolean>("copilot:answer-display:draggable"),
  onInteractive: event<boolean>("copilot:answer-display:interactive"),
  onToolbarPeek: event<boolean>("copilot:answer-display:toolbar-peek"),
  onCodingInteractive: event<boolean>("copilot:answer-display:coding-interactive"),
} as const;

type OverlayBridge = PageBridge<typeof overlayMembers>;

declare global {
  interface Window {
    __answerOverlay: OverlayBridge;
  }
}
