import type { WindowBounds } from "#lib/records/settings";
import type {
  AnswerDisplayBoundsRequest,
  AnswerDisplayPayload,
  AnswerDisplayStatus,
  AnswerDisplayStyle,
  CaptionAudioPacket,
  CaptionChunkRequest,
  CaptionStreamSession,
  CaptionStreamStartRequest,
  RealtimeCaptionEvent,
} from "./copilotTypes";
import { data, event, eventRead, oneWay, signal } from "./kinds";

/** The members by which the Co-pilot follows a call; a part of the table in `members.ts`. */
export const copilotMembers = {
  // Live captions
  copilotStartRealtimeCaptionStream: data<[request: CaptionStreamStartRequest], CaptionStreamSession>(
    "copilot:caption:realtime-stream:start",
  ),
  copilotReconnectRealtimeCaptionStream: data<[session: { sessionId: string }], CaptionStreamSession>(
    "copilot:caption:realtime-stream:reconnect",
  ),
  copilotRenewRealtimeCaptionStream: data<[session: { oldSessionId: string }], CaptionStreamSession>(
    "copilot:caption:realtime-stream:renew",
  ),
  copilotSendRealtimeCaptionAudio: oneWay<[packet: CaptionAudioPacket]>(
    "copilot:caption:realtime-stream:audio",
  ),
  copilotStopRealtimeCaptionStream: data<[session: { sessionId: string }], { ok: boolean }>(
    "copilot:caption:realtime-stream:stop",
  ),
  onCopilotRealtimeCaptionEvent: event<RealtimeCaptionEvent>("copilot:caption:realtime-event"),
  copilotCreateRealtimeCaptionSession: data<[request?: object], CaptionStreamSession>(
    "copilot:caption:realtime-session",
  ),
  copilotStartCaptionSession: data<[options?: { language?: string; model?: string }], { sessionId: string }>(
    "copilot:caption:start",
  ),
  copilotTranscribeCaptionChunk: data<[chunk: CaptionChunkRequest], { text: string }>(
    "copilot:caption:chunk",
  ),
  copilotEndCaptionSession: data<[session: { sessionId: string }], { ok: boolean }>("copilot:caption:end"),

  // Answer overlay
  copilotAnswerDisplaySetEnabled: data<
    [display: { enabled: boolean }],
    { enabled: boolean; draggable?: boolean }
  >("copilot:answer-display:set-enabled"),
  copilotAnswerDisplayUpdate: data<[payload: Partial<AnswerDisplayPayload>], { ok: boolean }>(
    "copilot:answer-display:update",
  ),
  copilotAnswerDisplayClear: data<[], { ok: boolean }>("copilot:answer-display:clear"),
  copilotAnswerDisplayGetStatus: data<[], AnswerDisplayStatus>("copilot:answer-display:get-status"),
  copilotAnswerDisplayToggleDraggable: data<[wanted?: { draggable: boolean }], boolean>(
    "copilot:answer-display:toggle-draggable",
  ),
  copilotAnswerDisplaySetInteractive: data<[interactive: boolean], boolean>(
    "copilot:answer-display:set-interactive",
  ),
  copilotAnswerDisplayUpdateStyle: data<[style: Partial<AnswerDisplayStyle>], AnswerDisplayStyle | null>(
    "copilot:answer-display:update-style",
  ),
  copilotAnswerDisplayGetBounds: data<[], WindowBounds | null>("copilot:answer-display:get-bounds"),
  copilotAnswerDisplaySetBounds: data<[bounds: AnswerDisplayBoundsRequest], boolean>(
    "copilot:answer-display:set-bounds",
  ),
  copilotAnswerDisplayResetPosition: data<[], boolean>("copilot:answer-display:reset-position"),
  onCopilotAnswerDisplayBoundsChanged: event<WindowBounds>("copilot:answer-display:bounds-changed"),
  onCopilotAnswerDisplayUserClosed: signal("copilot:answer-display:user-closed"),
  onCopilotAnswerDisplayDraggableChanged: eventRead(
    "copilot:answer-display:draggable-changed",
    (draggable?: boolean) => [Boolean(draggable)],
  ),
  onCopilotAnswerDisplayStyleChanged: event<AnswerDisplayStyle>("copilot:answer-display:style-changed"),

  // What the answer overlay and the global shortcuts ask of the live session
  copilotResetContextConversation: data<[conversation: { conversationId?: string }], { ok: boolean }>(
    "copilot:context:reset",
  ),
  requestCopilotNoteTake: data<[], boolean>("copilot:request-note-take", "Failed to request note take"),
  onCopilotRequestNoteTake: signal("copilot:request-note-take"),
  onCopilotGlobalShortcut: event<{ key: string }>("copilot:global-shortcut"),
  onCopilotAutoPrefToggle: eventRead("copilot:auto-pref:toggle", (toggle?: { key: string }) =>
    typeof toggle?.key === "string" && toggle.key ? [toggle.key] : null,
  ),
  onCopilotStealthToggle: signal("copilot:stealth:toggle"),
  onCopilotOpenShortcuts: signal("copilot:open-shortcuts"),
  onCopilotInterviewCaptureRemove: event<{ id: string }>("copilot:interview-capture:remove"),
  onCopilotAnswerDisplaySetCodingActivePath: eventRead(
    "copilot:answer-display:set-coding-active-path",
    (file?: { path?: string | null }) => [file ?? {}],
  ),
} as const;
