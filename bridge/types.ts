import type { BootstrapSyncConfig } from "#lib/records/session";

export type { BootstrapSyncConfig };

/** File contents, recording chunks and audio cross as they are. */
export type Bytes = ArrayBuffer | Uint8Array;

// Files and dialogs

export interface SaveOptions {
  /** Milliseconds since the epoch; the file gets it as its own time. */
  modifiedTimeMs?: number;
}

export interface FileFilter {
  name: string;
  extensions: string[];
}

export interface SaveFileDialogOptions {
  title?: string;
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface SaveFileChoice {
  cancelled: boolean;
  /** Empty when cancelled. */
  filePath: string;
}

export interface FolderDialogOptions {
  title?: string;
  defaultPath?: string;
}

export interface DownloadReply {
  ok: boolean;
  filePath?: string;
  error?: string;
}

// Notifications

export type NotificationPermission = "granted" | "denied";

export interface NotificationSupport {
  supported: boolean;
  permission: NotificationPermission;
}

export interface SystemNotificationPayload {
  title: string;
  body: string;
  silent: boolean;
  iconUrl?: string;
  /** Comes back with the click; leave it out when nobody waits for one. */
  clickToken?: string;
}

export interface SystemNotificationClick {
  clickToken?: string;
}

// Settings kept beside the workspace

export interface RecordingSettings {
  /** The folder for interview recordings that the user chose. */
  recordingsFolderPath?: string;
}

export type CopilotShortcutId =
  | "noteTake"
  | "helpMe"
  | "toggleAnswerVariant"
  | "processCaption"
  | "captureScreen"
  | "pickCaptureRegion"
  | "clearCaptures"
  | "toggleCopilotAssist"
  | "toggleCodePanel"
  | "assistantRegionSelection"
  | "lockUnlockCopilotAssist";

/** An accelerator text, such as "Control+Shift+H", for each action. */
export type CopilotShortcutSettings = Record<CopilotShortcutId, string>;

export interface ShortcutBinding {
  accelerator: string;
  /** What the workspace hears when the accelerator is pressed. */
  key: string;
}

// Recordings, transcripts and media

export interface RecordingChunk {
  filePath: string;
  arrayBuffer: Bytes;
  /** Begins the file anew. */
  truncate?: boolean;
  /** Cuts the file back to this length first. */
  keptBytes?: number;
}

export interface TranscriptStart {
  sessionDir: string;
  sessionId?: string;
  interviewId?: string;
  startedAt?: number;
}

export interface TranscriptAppend {
  transcriptPath: string;
  line: object;
}

export interface FfmpegStatus {
  available: boolean;
  path: string | null;
  /** Empty when none. */
  version: string;
  searched: string[];
  message: string;
}

export interface TranscodeRequest {
  requestId: string;
  /** Label of the recorded channel; may be empty. */
  channel: string;
  sourcePath: string;
  targetPath: string;
  /** Pixels of the source video. */
  cropX?: number;
  cropY?: number;
  cropWidth?: number;
  cropHeight?: number;
}

export interface TranscodeProgressEvent {
  requestId: string;
  phase: "starting" | "probing" | "transcoding" | "completed" | "error";
  channel?: string;
  /** Whole number from 0 to 100. */
  percent: number;
  message: string;
  detail?: string;
}

// Project files

export interface ProjectTreeRequest {
  rootPath: string;
  maxDepth?: number;
  maxEntries?: number;
}

export type ProjectTreeNode =
  | { name: string; path: string; kind: "directory"; children: ProjectTreeNode[] }
  | { name: string; path: string; kind: "file" };

export interface ProjectTree {
  rootPath: string;
  tree: ProjectTreeNode[];
}

export interface ProjectFileRequest {
  filePath: string;
  maxBytes?: number;
}

export interface ProjectFileContent {
  path: string;
  content: string;
  /** The file is longer than `content`. */
  truncated: boolean;
}

// Screens and regions. Lengths are device-independent pixels; x and y count from the top-left corner of the union
// of all displays, which lies at (anchorMinX, anchorMinY) on the desktop.

export type RegionPickerMode = "recording" | "capture" | "assistant";

export interface RegionPickerOptions {
  mode?: RegionPickerMode;
}

export interface CaptureRegion {
  x: number;
  y: number;
  width: number;
  height: number;
  anchorMinX?: number;
  anchorMinY?: number;
}

export interface RegionSelection extends Required<CaptureRegion> {
  /** Size of the union of all displays at the time of the pick. */
  referenceWidth: number;
  referenceHeight: number;
}

export interface RegionScreenshot {
  dataUrl: string;
  mimeType: "image/png";
}

export interface ScreenDisplayInfo extends Required<CaptureRegion> {
  id: string;
  /** "Display 2 (primary)" */
  label: string;
  isPrimary: boolean;
}

/** A screen or a window that can be shared. */
export interface DisplaySource {
  id: string;
  name: string;
  thumbnail: string;
  appIcon: string | null;
  isScreen: boolean;
  /** Empty for a window. */
  displayId: string;
  /** "Display 1", counted from the top; empty for a window. */
  displayOrdinalLabel: string;
}

export interface DisplaySourceList {
  sources: DisplaySource[];
  /** Empty when there is nothing to suggest. */
  suggestedSourceId: string;
  /** Why the system lists nothing, and what a person can do about it. */
  refusal?: string;
}

// Updates

export interface UpdateCheckReply {
  success?: true;
  version?: string;
  error?: string;
}

export interface UpdateDownloadReply {
  success?: true;
  error?: string;
}

export interface UpdateInfo {
  version: string;
  releaseDate?: string;
  releaseNotes?: string | { version: string; note: string | null }[] | null;
}

export interface UpdateProgress {
  percent: number;
  bytesPerSecond: number;
  transferred: number;
  total: number;
}
