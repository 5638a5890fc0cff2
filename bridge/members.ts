import { copilotMembers } from "./copilotMembers";
import {
  checked,
  data,
  done,
  event,
  eventRead,
  type IpcResult,
  local,
  oneWay,
  orEmpty,
  reply,
  sending,
  signal,
  value,
} from "./kinds";
import { getLocalMediaUrl } from "./localMedia";
import type {
  BootstrapSyncConfig,
  Bytes,
  CaptureRegion,
  CopilotShortcutSettings,
  DisplaySourceList,
  DownloadReply,
  FfmpegStatus,
  FolderDialogOptions,
  NotificationSupport,
  ProjectFileContent,
  ProjectFileRequest,
  ProjectTree,
  ProjectTreeRequest,
  RecordingChunk,
  RecordingSettings,
  RegionPickerOptions,
  RegionScreenshot,
  RegionSelection,
  SaveFileChoice,
  SaveFileDialogOptions,
  SaveOptions,
  ScreenDisplayInfo,
  ShortcutBinding,
  SystemNotificationClick,
  SystemNotificationPayload,
  TranscodeProgressEvent,
  TranscodeRequest,
  TranscriptAppend,
  TranscriptStart,
  UpdateCheckReply,
  UpdateDownloadReply,
  UpdateInfo,
  UpdateProgress,
} from "./types";

const whole = <Reply>(result: Reply): Reply => result;

function readBootstrapSyncConfigSync(answer: unknown): BootstrapSyncConfig {
  const config = (answer ?? {}) as Record<string, unknown>;
  const text = (name: string) => (typeof config[name] === "string" ? config[name] : undefined);
  return {
    clientId: text("clientId") ?? "",
    serverUrl: text("serverUrl") ?? "",
    namedServerUrl: text("namedServerUrl"),
    localServerUrl: text("localServerUrl"),
  };
}

/**
 * Every member of `window.kestrova`: how it is called, on which channel, and what a failure says.
 * The preload script, the window's type and the main process's handlers are all made from this table.
 */
export const bridgeMembers = {
  // Links and notifications
  openExternal: sending(
    (url: string): [{ url: string }] => [{ url }],
    checked<[{ url: string }], IpcResult, IpcResult>("system:open-external", "Failed to open link.", whole),
  ),
  getNotificationSupport: checked<[], IpcResult & NotificationSupport, NotificationSupport>(
    "system:get-notification-support",
    "Failed to read notification support",
    ({ supported, permission }) => ({
      supported: Boolean(supported),
      permission: permission === "granted" ? "granted" : "denied",
    }),
  ),
  showSystemNotification: orEmpty(
    checked<[notification: SystemNotificationPayload], IpcResult, IpcResult>(
      "system:show-notification",
      "Failed to show system notification",
      whole,
    ),
  ),
  onSystemNotificationClick: eventRead("system:notification-click", (click?: SystemNotificationClick) => [
    click ?? {},
  ]),

  // Connection and settings that outlive the window
  bootstrapSyncConfig: value("appData:getBootstrapSync", readBootstrapSyncConfigSync),
  saveBootstrapSyncConfig: orEmpty(
    data<[config: Partial<BootstrapSyncConfig>], BootstrapSyncConfig>(
      "appData:saveBootstrapSync",
      "Failed to save bootstrap sync config",
    ),
  ),
  loadRecordingSettings: reply<[], IpcResult<RecordingSettings | null>>("appData:loadRecordingSettings"),
  saveRecordingSettings: reply<[settings: RecordingSettings], IpcResult>("appData:saveRecordingSettings"),
  loadCopilotShortcuts: reply<[], IpcResult<Partial<CopilotShortcutSettings> | null>>(
    "appData:loadCopilotShortcuts",
  ),
  saveCopilotShortcuts: reply<[shortcuts: CopilotShortcutSettings], IpcResult>(
    "appData:saveCopilotShortcuts",
  ),
  updateCopilotGlobalShortcuts: reply<[bindings?: ShortcutBinding[]], IpcResult>(
    "copilot:updateGlobalShortcuts",
  ),
  stealthSetEnabled: orEmpty(
    data<[stealth: { enabled: boolean }], { enabled: boolean }>(
      "stealth:set-enabled",
      "Failed to update stealth mode",
    ),
  ),
  stealthGetStatus: data<[], { enabled: boolean; supported: boolean; partial?: boolean }>(
    "stealth:get-status",
    "Failed to read stealth mode",
  ),

  // Files, folders and dialogs
  saveBlob: reply<[bytes: Bytes, path: string, options?: SaveOptions], IpcResult>("save-blob"),
  fileExists: reply<[path: string], boolean>("file:exists"),
  readFile: data<[path: string], Uint8Array>("file:read"),
  deleteFile: done<[path: string]>("file:delete", "Failed to delete file"),
  getResumesDir: reply<[], string>("get-resumes-dir"),
  getVideosDir: reply<[], string>("get-videos-dir"),
  openPath: done<[path: string]>("path:open", "Failed to open path"),
  showSaveFileDialog: orEmpty(
    data<[options: SaveFileDialogOptions], SaveFileChoice>(
      "dialog:show-save-file",
      "Failed to open save dialog.",
      { cancelled: true, filePath: "" },
    ),
  ),
  pickDirectory: orEmpty(
    data<[options: FolderDialogOptions], string | null>(
      "dialog:pick-directory",
      "Failed to pick directory",
      null,
    ),
  ),
  writeClipboardText: done<[text: string]>("clipboard:write-text", "Failed to write clipboard text"),
  downloadToProfileFolder: reply<[bytes: Bytes, profileName: string, fileName: string], DownloadReply>(
    "download-to-profile-folder",
  ),
  downloadFromPath: reply<[sourcePath: string, profileName: string, fileName: string], DownloadReply>(
    "download-from-path",
  ),
  startDrag: oneWay<[path: string, fileName?: string]>("ondragstart"),

  // Recordings, transcripts and media
  appendRecordingChunk: orEmpty(
    done<[chunk: RecordingChunk]>("append-recording-chunk", "Failed to append recording chunk."),
  ),
  /** Gives a recording its name, or that name with a number where it is taken. Answers the path. */
  finishRecording: data<[recording: { streamPath: string; targetPath: string }], string>(
    "finish-recording",
    "Failed to save mixed interview recording.",
  ),
  /** While held, quitting waits and `onQuitWaiting` asks the page to finish. */
  holdQuitting: reply<[isHeld: boolean], void>("app:hold-quitting"),
  onQuitWaiting: signal("app:quit-waiting"),
  /** Somebody chose to quit while it is held. `answerQuit` says whether they are sure. */
  onQuitChosen: signal("app:quit-chosen"),
  answerQuit: reply<[isSure: boolean], void>("app:answer-quit"),
  initInterviewTranscript: orEmpty(
    data<[transcript: TranscriptStart], { transcriptPath: string }>(
      "interview-transcript:init",
      "Failed to initialize interview transcript.",
    ),
  ),
  appendInterviewTranscriptLine: orEmpty(
    done<[entry: TranscriptAppend]>(
      "interview-transcript:append-line",
      "Failed to append interview transcript line.",
    ),
  ),
  getLocalMediaUrl: local(getLocalMediaUrl),
  transcodeToMp4: orEmpty(
    done<[request: TranscodeRequest]>("media:transcode-to-mp4", "Failed to transcode recording to mp4"),
  ),
  onTranscodeProgress: eventRead(
    "media:transcode-progress",
    (progress: TranscodeProgressEvent | undefined, requestId: string) =>
      progress?.requestId === requestId ? [progress] : null,
  ),
  getFfmpegStatus: data<[], FfmpegStatus>("media:get-ffmpeg-status", "Failed to inspect FFmpeg status"),

  // Screens and regions
  pickScreenRegion: sending(
    (options?: RegionPickerOptions): [RegionPickerOptions | null] => [options ?? null],
    data<[RegionPickerOptions | null], RegionSelection | null>(
      "pick-screen-region",
      "Region selection failed",
      null,
    ),
  ),
  captureScreenRegion: data<[region: CaptureRegion], RegionScreenshot>(
    "capture-screen-region",
    "Screen region capture failed",
  ),
  listScreenDisplays: data<[], ScreenDisplayInfo[]>("list-screen-displays", "Could not list displays", []),
  displayMediaListSources: reply<[], DisplaySourceList>("display-media:list-sources"),
  displayMediaSelectSource: reply<[sourceId: string], boolean>("display-media:select-source"),
  displayMediaRememberSource: reply<[sourceId: string], boolean>("display-media:remember-source"),
  displayMediaCancel: reply<[], void>("display-media:cancel"),
  onDisplayMediaRequest: signal("display-media:request-source"),

  // Source code for the Co-pilot
  listProjectTree: data<[request: ProjectTreeRequest], ProjectTree>(
    "copilot:list-project-tree",
    "Could not list project tree",
  ),
  readProjectFile: data<[request: ProjectFileRequest], ProjectFileContent>(
    "copilot:read-project-file",
    "Could not read project file",
  ),

  // Window and tray
  windowMinimize: reply<[], boolean>("window:minimize"),
  windowToggleMaximize: reply<[], boolean>("window:toggle-maximize"),
  windowClose: reply<[], boolean>("window:close"),
  windowIsMaximized: reply<[], boolean>("window:is-maximized"),
  onWindowMaximizedChanged: eventRead("window:maximized-changed", (change?: { isMaximized: boolean }) => [
    change?.isMaximized === true,
  ]),
  windowGetZoomFactor: reply<[], number>("window:get-zoom-factor"),
  windowSetZoomFactor: reply<[factor: number], number>("window:set-zoom-factor"),
  setWindowBackgroundThrottling: reply<[allowed: boolean], boolean>("window:set-background-throttling"),
  setTrayBuilding: reply<[building: boolean], void>("tray:set-building"),
  setTrayProgress: reply<[percent: number], void>("tray:set-progress"),
  setTrayTooltip: reply<[text: string], void>("tray:set-tooltip"),
  setTrayBatchRunning: reply<[running: boolean], void>("tray:set-batch-running"),
  onBatchStop: signal("batch:stop"),

  // Updates
  checkForUpdates: reply<[], UpdateCheckReply>("check-for-updates"),
  downloadUpdate: reply<[], UpdateDownloadReply>("download-update"),
  installUpdate: reply<[], void>("install-update"),
  onCheckingForUpdate: signal("checking-for-update"),
  onUpdateAvailable: event<UpdateInfo>("update-available"),
  onUpdateNotAvailable: event<UpdateInfo>("update-not-available"),
  onDownloadProgress: event<UpdateProgress>("download-progress"),
  onUpdateDownloaded: event<{ version: string }>("update-downloaded"),
  onUpdateError: event<string>("update-error"),
  onAppUpdateApplied: event<{ version: string }>("app-update-applied"),

  // Job postings
  fetchJobText: data<[url: string], string>("job:fetchText"),

  ...copilotMembers,
} as const;

/**
 * The access token of the signed-in user, which must not lie readable in the page's storage. Where the system has
 * no credential store the token lasts as long as the application runs.
 */
export const credentialMembers = {
  /** Null when there is none. */
  getAccessToken: data<[], string | null>("credentials:get", "Failed to read the saved sign-in", null),
  setAccessToken: done<[token: string]>("credentials:set", "Failed to save the sign-in"),
  clearAccessToken: done<[]>("credentials:clear", "Failed to remove the saved sign-in"),
} as const;
