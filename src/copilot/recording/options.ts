/** What is recorded and where: the folder, the region, and whether ffmpeg is there. */
import { failureText } from "#lib/backend/errors";
import { defaultRecordingsFolder } from "#lib/recordingsFolder";
import { patchStore } from "#lib/store";
import { firstText, trimmedText } from "#lib/values";
import type { CopilotContext } from "../context";
import { initialRecording, type RecordingRegion, type RecordingState } from "./recordingState";

/**
 * The settings the view may set directly. The folder error, FFmpeg health and region are left out,
 * since the functions here set them from their own results.
 */
type Choices = Pick<
  RecordingState,
  "recordInterviewAudio" | "recordMicAudio" | "recordSystemAudio" | "recordingsFolderPath"
>;
type FolderCheck = { ok: true; path: string } | { ok: false; message: string };

/**
 * In both directions and inclusive: 16 by 16 passes, 200 by 15 does not.
 */
const LEAST_REGION_SIDE = 16;

export function createRecordingOptions({ bridge, state, showError }: CopilotContext<"recording">) {
  const { recording } = state;

  /** Asking for it makes the main process create it. */
  async function defaultFolder(): Promise<string> {
    // A missing function and a failed call both end as an empty string, so this never rejects for
    // want of a videos folder.
    const videosDir = await bridge.getVideosDir?.().catch(() => "");
    return videosDir ? defaultRecordingsFolder(videosDir) : "";
  }

  /** Empty without the desktop. */
  async function recordingsRoot(): Promise<string> {
    // The saved path is in the store once this is done. `loadSettings` therefore calls
    // `defaultFolder` and not this function, or it would wait for itself.
    await settingsLoaded;
    const fallback = await defaultFolder();
    // An empty fallback makes the whole result empty, even when a path is stored.
    return fallback && firstText(recording.get().recordingsFolderPath, fallback);
  }

  async function checkFolder(): Promise<FolderCheck> {
    // The stored path is tried again because `recordingsRoot` ignores it when there is no default
    // folder.
    const path = firstText(await recordingsRoot(), recording.get().recordingsFolderPath);
    if (!path) return { ok: false, message: "Choose a recording folder before preparing the assistant." };
    // Where the bridge can't look for files, the path is accepted unchecked.
    if (!bridge.fileExists || (await bridge.fileExists(path))) return { ok: true, path };
    return {
      ok: false,
      message: `Recording folder not found. Browse to a valid folder - saved path: ${path}`,
    };
  }

  /** What is wrong with the folder is also shown under its field. */
  async function validateRecordingsFolder(): Promise<FolderCheck> {
    const check = await checkFolder();
    patchStore(recording, { recordingsFolderError: check.ok ? null : check.message });
    return check;
  }

  async function loadSettings(): Promise<void> {
    const [fallback, saved] = await Promise.all([
      defaultFolder(),
      bridge.loadRecordingSettings?.().catch(() => null),
    ]);
    // A failed or missing load leaves this without a path, and the default folder is taken.
    const savedPath = saved?.ok ? saved.data?.recordingsFolderPath : "";
    patchStore(recording, { recordingsFolderPath: firstText(savedPath, fallback) });
  }

  // An emptied field is put in the store but not saved, and `recordingsRoot` then falls back to
  // the default folder. The check comes last because it reads the path from the store.
  async function keepFolder(typed: string): Promise<void> {
    const recordingsFolderPath = typed.trim();
    patchStore(recording, { recordingsFolderPath });
    // Unsaved, the folder still holds until the application is closed.
    if (recordingsFolderPath) await bridge.saveRecordingSettings?.({ recordingsFolderPath }).catch(() => {});
    await validateRecordingsFolder();
  }

  async function pickRecordingsFolder(): Promise<void> {
    if (!bridge.pickDirectory) throw new Error("Folder selection needs the desktop application.");
    const defaultPath = firstText(recording.get().recordingsFolderPath, await bridge.getVideosDir?.());
    const picked = trimmedText(
      await bridge.pickDirectory({ title: "Select interview recordings folder", defaultPath }),
    );
    // A cancelled dialog leaves the folder as it was.
    if (picked) await keepFolder(picked);
  }

  async function openRecordingsFolder(): Promise<void> {
    if (!bridge.openPath) throw new Error("Opening the folder needs the desktop application.");
    await bridge.openPath(await recordingsRoot());
  }

  async function refreshFfmpegStatus(): Promise<void> {
    const checking = initialRecording.ffmpegHealth;
    patchStore(recording, { ffmpegHealth: checking });
    try {
      if (!bridge.getFfmpegStatus) throw new Error("FFmpeg diagnostics need the desktop application.");
      const status = await bridge.getFfmpegStatus();
      const message = firstText(status.message, status.available ? "FFmpeg is ready." : "FFmpeg not found.");
      // `loading` is set after the spread, so the check ends whatever the status holds.
      patchStore(recording, { ffmpegHealth: { ...status, message, loading: false } });
    } catch (error) {
      const message = failureText(error, "FFmpeg not found.");
      patchStore(recording, { ffmpegHealth: { ...checking, message, loading: false } });
    }
  }

  /** Null when the person cancelled. What was picked is remembered. */
  async function pickRegion(): Promise<RecordingRegion | null> {
    if (!bridge.pickScreenRegion) throw new Error("Region selection is only available in the desktop app.");
    const picked = await bridge.pickScreenRegion();
    if (!picked) return null;
    const { x, y, width, height } = picked;
    // The finite check is needed beside the size check: NaN compared with 16 is false and would
    // pass as large enough. `Number.isFinite` also refuses numbers given as strings.
    if (![x, y, width, height].every(Number.isFinite) || Math.min(width, height) < LEAST_REGION_SIDE) {
      throw new Error("Selected recording region is invalid (minimum size is 16x16).");
    }
    const region = { x, y, width, height };
    patchStore(recording, { region });
    return region;
  }

  // Must be assigned before the validation below, which reads it synchronously on its way through
  // `checkFolder` and `recordingsRoot`.
  const settingsLoaded = loadSettings();
  if (bridge.getVideosDir) validateRecordingsFolder().catch(() => {});
  void refreshFfmpegStatus();

  // Turns an action into a handler that reports its failure itself. `pickRegion` is returned
  // without it, so its callers receive the error and decide what follows.
  const showingFailure = (action: () => Promise<void>) => () => action().catch((error) => showError(error));
  return {
    choose: (choices: Partial<Choices>) => patchStore<RecordingState>(recording, choices),
    recordingsRoot,
    validateRecordingsFolder,
    keepTypedFolder: showingFailure(() => keepFolder(recording.get().recordingsFolderPath)),
    pickRecordingsFolder: showingFailure(pickRecordingsFolder),
    openRecordingsFolder: showingFailure(openRecordingsFolder),
    refreshFfmpegStatus,
    pickRegion,
  };
}
