/** The recording of a run: written to a hidden file while it runs, and given its name when it stops. */
import { failureText } from "../../lib/backend/errors";
import { randomSuffix } from "../../lib/ids";
import { patchStore } from "../../lib/store";
import type { CopilotContext, LiveRun } from "../context";
import { stopTracks } from "../devices/media";
import { untilAborted } from "../session/waiting";
import { safeFileId } from "../storage/paths";
import type { ActiveCaptionSession } from "../storage/state";
import { createRecordingOptions } from "./options";
import { type Recorder, startRecorder } from "./recorder";
import { createStreamFile } from "./streamFile";

export type Recording = ReturnType<typeof createRecording>;

interface RunningRecording {
  recorder: Recorder;
  file: ReturnType<typeof createStreamFile>;
  streamPath: string;
  folder: string;
}

const NO_DATA_TEXT =
  "No recording data was captured. Try recording a longer segment or choose a different recording source.";
const NO_BRIDGE_TEXT = "Recording save bridge is unavailable.";

function recordingFileBaseName(
  session: Pick<ActiveCaptionSession, "interviewId" | "sessionId"> | null,
  now: Date,
) {
  const parts = session
    ? [safeFileId(session.interviewId), safeFileId(session.sessionId)]
    : ["session", now.toISOString().replace(/[:.]/g, "-")];
  return ["interview", ...parts, "mixed"].join("-");
}

export function createRecording(context: CopilotContext<"recording">) {
  const { bridge, state, showError, setStatus, appendSessionLog } = context;
  const { recording } = state;
  const { pickRegion, ...options } = createRecordingOptions(context);
  let running: RunningRecording | null = null;

  /**
   * Captions are timed from the start of their session, so the recorder starts at once too: a caption then leads to its
   * own moment of the video. What was recorded is thrown away unless the lanes start and a region is picked.
   */
  async function begin(
    run: LiveRun,
    videoTracks: MediaStreamTrack[],
    lanesStarted: Promise<void>,
  ): Promise<void> {
    const { recordMicAudio, recordSystemAudio, region } = recording.get();
    const folder = await options.recordingsRoot();
    if (!folder || !bridge.appendRecordingChunk) throw new Error(NO_BRIDGE_TEXT);

    const streamPath = `${folder}/.stream-${Date.now()}-${randomSuffix(7)}.webm`;
    const file = createStreamFile(streamPath, bridge.appendRecordingChunk, showError);
    const recorder = await startRecorder({
      sounds: [...(recordMicAudio ? [run.micStream] : []), ...(recordSystemAudio ? [run.systemStream] : [])],
      videoTracks,
      onChunk: file.add,
      onError: showError,
    });
    try {
      await lanesStarted;
      if (videoTracks.length > 0 && !region && !(await untilAborted(run.signal, pickRegion()))) {
        throw new Error("Recording region selection was cancelled.");
      }
      run.signal.throwIfAborted();
    } catch (error) {
      await recorder.stop();
      await file.close();
      await bridge.deleteFile?.(streamPath).catch(() => {});
      throw error;
    }
    running = { recorder, file, streamPath, folder };
    patchStore(recording, { isRecording: true });
  }

  /** Records when that is asked for. A recording that can't start never stops the captions. */
  async function startInterviewRecording(
    run: LiveRun,
    videoTracks: MediaStreamTrack[],
    lanesStarted: Promise<void>,
  ): Promise<"off" | "on" | "failed"> {
    const { recordInterviewAudio, recordMicAudio, recordSystemAudio } = recording.get();
    if (!recordInterviewAudio || !(recordMicAudio || recordSystemAudio)) {
      stopTracks(videoTracks);
      if (recordInterviewAudio) {
        appendSessionLog(
          "Interview recording is on but no audio channels are selected - captions will still run.",
          "warn",
        );
      }
      return "off";
    }
    try {
      await begin(run, videoTracks, lanesStarted);
      return "on";
    } catch (error) {
      stopTracks(videoTracks);
      const reason = failureText(error, "");
      const text = `Video/audio recording did not start${reason && ` (${reason})`}. Live captions are still running.`;
      if (!run.signal.aborted) appendSessionLog(text, "warn");
      return "failed";
    }
  }

  const showProgress = (percent: number, message: string, detail: string) =>
    patchStore(recording, { saveProgress: { percent, message, detail } });

  async function saveInterviewRecordings({
    recorder,
    file,
    streamPath,
    folder,
  }: RunningRecording): Promise<string> {
    const targetPath = `${folder}/${recordingFileBaseName(state.storage.get().activeSession, new Date())}.webm`;
    showProgress(3, "Preparing interview recordings...", "1 file(s) queued");
    await recorder.stop();
    const { writtenBytes, failure } = await file.close();
    if (writtenBytes === 0)
      throw new Error(failure ? `The recording could not be written: ${failure}` : NO_DATA_TEXT);
    if (!bridge.finishRecording) throw new Error(NO_BRIDGE_TEXT);

    showProgress(50, "Saving mixed recording (WebM)...", "1 of 1");
    const path = await bridge.finishRecording({ streamPath, targetPath }).catch((error) => {
      throw new Error(
        `${failureText(error, "Failed to save mixed interview recording.")}\nThe recording is kept as ${streamPath}`,
      );
    });
    if (failure)
      showError(
        `The recording is incomplete: its end could not be written (${failure}).\nThe rest is saved as ${path}`,
      );
    else setStatus(`Interview recordings saved: ${path.split(/[\\/]/).at(-1)}`);
    return path;
  }

  /** The saved file; nothing when no recording ran, or when it could not be saved, which the person is told. */
  async function stopInterviewRecording(): Promise<string | undefined> {
    const stopped = running;
    if (!stopped) return;
    running = null;
    patchStore(recording, { isRecording: false });
    try {
      return await saveInterviewRecordings(stopped);
    } catch (error) {
      showError(failureText(error, "Failed to save mixed interview recording."));
    } finally {
      patchStore(recording, { saveProgress: null });
    }
  }

  async function selectRecordingRegion(): Promise<void> {
    if (!recording.get().recordInterviewAudio)
      return showError("Turn on interview recording before selecting a region.");
    patchStore(recording, { isSelectingRegion: true });
    try {
      const region = await (running ? running.recorder.without(pickRegion) : pickRegion());
      setStatus(
        region
          ? `Recording region set (${region.width}×${region.height} at ${region.x}, ${region.y}).`
          : "Recording region selection cancelled.",
      );
    } catch (error) {
      showError(error);
    } finally {
      patchStore(recording, { isSelectingRegion: false });
    }
  }

  return { ...options, startInterviewRecording, stopInterviewRecording, selectRecordingRegion };
}
