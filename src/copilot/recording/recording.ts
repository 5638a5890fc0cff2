/** The recording of a run: written to a hidden file while it runs, and given its name when it stops. */
import { failureText } from "#lib/backend/errors";
import { randomSuffix } from "#lib/ids";
import type { RegisteredInterview } from "#lib/records/interviews";
import { patchStore } from "#lib/store";
import { trimmedText } from "#lib/values";
import type { CopilotContext, LiveRun } from "../context";
import { stopTracks } from "../devices/media";
import { untilAborted } from "../session/waiting";
import { createRecordingOptions } from "./options";
import { type Recorder, startRecorder } from "./recorder";
import { createStreamFile, DISK_FULL } from "./streamFile";

export type Recording = ReturnType<typeof createRecording>;

/** One file, from the recorder's start to its end. */
interface Part {
  recorder: Recorder;
  file: ReturnType<typeof createStreamFile>;
  streamPath: string;
  /** Where it will be, unless there is such a file already. */
  targetPath: string;
  videoTracks: readonly MediaStreamTrack[];
  startedAt: number;
  /** Set when the recorder has stopped by itself. */
  endedBecause?: string;
}

/** A stretch of capture. What ends a recorder, such as the device's sleep, begins another part. */
interface RunningRecording {
  part: Part | null;
  /** The parts before, in their order. */
  saved: Promise<string | undefined>[];
  linkFurtherFile: ReturnType<FileLinker>;
}

/** Adds a further file to the session that is active when it is asked for. */
type FileLinker = () => (path: string, beganAt: number) => Promise<unknown>;

/** A recorder that ends sooner will do so again. */
const SHORTEST_PART_MS = 5000;

const NO_DATA_TEXT =
  "No recording data was captured. Try recording a longer segment or choose a different recording source.";
const NO_BRIDGE_TEXT = "Recording save bridge is unavailable.";

/** By what the person looks for in a folder: whose interview it was, for what, and when. */
export function recordingFileBaseName(
  interview: Pick<RegisteredInterview, "companyName" | "title"> | null,
  now: Date,
): string {
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString();
  const time = local.slice(0, 16).replace("T", "-").replace(":", ".");
  const named = [interview?.companyName, interview?.title]
    .map((text) =>
      trimmedText(text)
        .replace(/[^\p{L}\p{M}\p{N}]+/gu, "-")
        .replace(/^-|-$/g, "")
        .slice(0, 40),
    )
    .filter(Boolean);
  return ["interview", ...named, time, "mixed"].join("-");
}

export function createRecording(context: CopilotContext<"recording">, fileLinker: FileLinker) {
  const { bridge, state, showError, setStatus, tellInCall, appendSessionLog } = context;
  const { recording } = state;
  const { pickRegion, ...options } = createRecordingOptions(context);
  let running: RunningRecording | null = null;

  function tellWriteFailure(reason: string): void {
    const isFull = reason === DISK_FULL;
    const text = isFull ? `${reason}. The recording waits for room, captions go on.` : reason;
    showError(text);
    if (isFull) tellInCall(text);
  }

  async function startPart(run: LiveRun, videoTracks: readonly MediaStreamTrack[]): Promise<Part> {
    const { recordMicAudio, recordSystemAudio } = recording.get();
    const folder = await options.recordingsRoot();
    if (!folder || !bridge.appendRecordingChunk) throw new Error(NO_BRIDGE_TEXT);
    const streamPath = `${folder}/.stream-${Date.now()}-${randomSuffix(7)}.webm`;
    const file = createStreamFile(streamPath, bridge.appendRecordingChunk, tellWriteFailure);
    const recorder = await startRecorder({
      sounds: [...(recordMicAudio ? [run.micStream] : []), ...(recordSystemAudio ? [run.systemStream] : [])],
      videoTracks,
      onChunk: file.add,
      onEnded(reason) {
        part.endedBecause = reason;
        if (running?.part === part) void goOn(run, part, running);
      },
    });
    const name = recordingFileBaseName(context.activeInterview.get(), new Date());
    const targetPath = `${folder}/${name}.webm`;
    const part: Part = { recorder, file, streamPath, targetPath, videoTracks, startedAt: Date.now() };
    return part;
  }

  async function throwAway({ recorder, file, streamPath }: Part): Promise<void> {
    await recorder.stop();
    await file.close();
    await bridge.deleteFile?.(streamPath).catch(() => {});
  }

  /** Gives the part that ended its name, and records on. */
  async function goOn(run: LiveRun, ended: Part, current: RunningRecording): Promise<void> {
    const reason = ended.endedBecause ?? "";
    current.part = null;
    saveAsNext(current, ended, (text) => appendSessionLog(text, "error"));
    try {
      if (Date.now() - ended.startedAt < SHORTEST_PART_MS) throw new Error(reason);
      const next = await startPart(
        run,
        ended.videoTracks.filter(({ readyState }) => readyState === "live"),
      );
      if (running !== current) return await throwAway(next);
      current.part = next;
      appendSessionLog(`${reason} The recording goes on in another file.`, "warn");
    } catch (error) {
      if (running !== current) return;
      patchStore(recording, { isRecording: false });
      tellInCall("Recording stopped");
      appendSessionLog(`The recording has stopped: ${failureText(error, reason)}`, "error");
    }
  }

  /**
   * Captions are timed from the start of their session, so the recorder starts at once too: a caption then leads to its
   * own moment of the video. What was recorded is thrown away unless the lanes start and a region is picked.
   */
  async function begin(
    run: LiveRun,
    videoTracks: MediaStreamTrack[],
    lanesStarted: Promise<void>,
  ): Promise<void> {
    const part = await startPart(run, videoTracks);
    try {
      await lanesStarted;
      const needsRegion = videoTracks.length > 0 && !recording.get().region;
      if (needsRegion && !(await untilAborted(run.signal, pickRegion()))) {
        throw new Error("Recording region selection was cancelled.");
      }
      run.signal.throwIfAborted();
    } catch (error) {
      await throwAway(part);
      throw error;
    }
    running = { part, saved: [], linkFurtherFile: fileLinker() };
    patchStore(recording, { isRecording: true });
    if (part.endedBecause) await goOn(run, part, running);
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

  async function saveInterviewRecordings({ recorder, file, streamPath, targetPath }: Part): Promise<string> {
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

  /** Nothing when it could not be saved, which the person is told. */
  async function save(part: Part, tellFailure: (text: string) => void): Promise<string | undefined> {
    try {
      return await saveInterviewRecordings(part);
    } catch (error) {
      tellFailure(failureText(error, "Failed to save mixed interview recording."));
    } finally {
      patchStore(recording, { saveProgress: null });
    }
  }

  /** The session is linked to the first file by whoever stops the recording. */
  function saveAsNext(current: RunningRecording, part: Part, tellFailure: (text: string) => void): void {
    const isFurther = current.saved.length > 0;
    const saved = save(part, tellFailure).then(async (path) => {
      if (path && isFurther) await current.linkFurtherFile(path, part.startedAt);
      return path;
    });
    current.saved.push(saved);
  }

  /** The saved file, or the first of several, which began with the captions; nothing when no recording ran. */
  async function stopInterviewRecording(): Promise<string | undefined> {
    const stopped = running;
    if (!stopped) return;
    running = null;
    patchStore(recording, { isRecording: false });
    const { part, saved } = stopped;
    if (part)
      saveAsNext(stopped, part, saved.length > 0 ? (text) => appendSessionLog(text, "warn") : showError);
    const paths = await Promise.all(saved);
    if (part) stopTracks(part.videoTracks);
    return paths.find(Boolean) ?? undefined;
  }

  async function selectRecordingRegion(): Promise<void> {
    if (!recording.get().recordInterviewAudio)
      return showError("Turn on interview recording before selecting a region.");
    patchStore(recording, { isSelectingRegion: true });
    try {
      const region = await (running?.part ? running.part.recorder.without(pickRegion) : pickRegion());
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
