import type { WindowBounds } from "#lib/records/settings";
import type { Bytes } from "./types";

/** The records that cross while the Co-pilot follows a call. */

// Live captions

export type CaptionSpeaker = "candidate" | "interviewer";

export interface CaptionStreamStartRequest {
  serverUrl: string;
  clientId: string;
  language: string;
  languageWhitelist: string[];
  streamRole: CaptionSpeaker;
}

/** Times are milliseconds since the epoch. */
export interface CaptionStreamSession {
  sessionId: string;
  expiresAt: number;
  overallExpiresAt: number;
}

export interface CaptionAudioPacket {
  sessionId: string;
  /** 16-bit little-endian mono PCM at 24 kHz. */
  audioChunk: Bytes;
}

/** One piece of recognised speech; fields that are not named here pass through. */
export interface CaptionToken {
  text: string;
  is_final: boolean;
  speaker?: string;
  [field: string]: unknown;
}

export interface CaptionSessionOpen {
  type: "caption.session.open";
  expiresAt?: number;
  overallExpiresAt?: number;
  /** What the user should know about the captions that this server makes. */
  notice?: string;
}

export interface CaptionSessionRenewed {
  type: "caption.session.renewed";
  sessionId: string;
  previousSessionId: string;
  newSessionId: string;
  previousExpiresAt: number | null;
  expiresAt: number;
  overallExpiresAt: number;
}

export interface CaptionSessionClosed {
  type: "caption.session.closed";
  reason: string;
  code: number;
}

export interface CaptionError {
  type: "caption.error";
  message: string;
  /** Asking again is of no use. */
  isFinal?: boolean;
}

export interface CaptionResult {
  type: "soniox.result";
  tokens: CaptionToken[];
  finished?: boolean;
}

/** The server may send further types; whoever reads events skips what they do not know. */
export type CaptionEvent =
  CaptionSessionOpen | CaptionSessionRenewed | CaptionSessionClosed | CaptionError | CaptionResult;

export interface RealtimeCaptionEvent {
  sessionId: string;
  event: CaptionEvent;
}

export interface CaptionChunkRequest {
  sessionId: string;
  audioChunk: Bytes;
  mimeType?: string;
  language?: string;
}

// Answer overlay

export interface ContextSection {
  label: string;
  text: string;
  color: string;
}

export interface OverlayCapture {
  id: string;
  dataUrl: string;
  capturedAt: number;
}

export interface OverlayTranscriptBubble {
  id: string;
  speaker: CaptionSpeaker;
  text: string;
  ts: number;
  sonioxSpeaker?: string;
  pending: boolean;
}

export interface OverlayCodingFile {
  path: string;
  language: string;
  content: string;
}

export interface OverlayFileChange {
  path: string;
  language: string;
  unifiedDiff: string;
  before: string;
  after: string;
}

export interface OverlayCommit {
  id: string;
  index: number;
  label: string;
  message: string;
  isBaseline: boolean;
  summary: string;
  filePaths: string[];
  files: OverlayFileChange[];
}

export interface OverlayCodingSolution {
  id: string;
  folderName: string;
  slug: string;
  title: string;
  kind: "design" | "code";
  files: OverlayCodingFile[];
  commits: OverlayCommit[];
}

/** All that the answer overlay shows. An update may leave fields out. */
export interface AnswerDisplayPayload {
  question: string;
  answer: string;
  /** Without a value when there is no earlier answer to keep on show. */
  previousAnswer: string | undefined;
  answerStreaming: boolean;
  /** Raised by one when a new reply begins. */
  answerStreamKey: number;
  caption: string;
  candidateCaption: string;
  context: string;
  contextSections: ContextSection[];
  questionTypeChip: string;
  statusLabel: string;
  statusDetail: string;
  alternate: { question: string; answer: string } | null;
  keywords: string[];
  autoNotesEnabled: boolean;
  autoReplyEnabled: boolean;
  stealthEnabled: boolean;
  stealthArmed: boolean;
  activeAnswerVariantId: "primary" | "alt";
  codingExpanded: boolean;
  codingPaneOpen: boolean;
  codeCollapsed: boolean;
  codingSolutionLabel: string;
  codingActivePath: string | null;
  codingPreview: string;
  codingFileCount: number;
  codingFiles: OverlayCodingFile[];
  codingSolutions: OverlayCodingSolution[];
  codingActiveSolutionId: string | null;
  codingIsDesignWorkspace: boolean;
  captures: OverlayCapture[];
  transcriptBubbles: OverlayTranscriptBubble[];
  interviewerName: string;
  candidateName: string;
  candidateBadgeColor: string | undefined;
  contextHintText: string;
  isContextAnalyzing: boolean;
  liveCandidateText: string;
}

export interface AnswerDisplayStyle {
  fontSize: number;
  width: number;
  minHeight: number;
  backgroundColor: string;
  textColor: string;
  questionColor: string;
  textShadow: boolean;
  opacity: number;
}

export interface AnswerDisplayStatus {
  enabled: boolean;
  /** Unlocked: it can be moved and takes clicks. */
  draggable: boolean;
  style: AnswerDisplayStyle | null;
  bounds: WindowBounds | null;
}

/** Either spelling of the size; only `width` and `height` also change the overlay's style. */
export interface AnswerDisplayBoundsRequest extends Partial<WindowBounds> {
  w?: number;
  h?: number;
}
