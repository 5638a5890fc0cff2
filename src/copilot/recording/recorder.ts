/** Records the shared screen with the chosen sounds mixed into one track. */
import { createSilentContext } from "../audio/silentContext";

const CHUNK_INTERVAL_MS = 2500;
const VIDEO_FORMATS = [
  "video/webm;codecs=vp9,opus",
  "video/webm;codecs=vp8,opus",
  "video/webm;codecs=h264,opus",
  "video/webm",
];
const AUDIO_FORMATS = ["audio/webm;codecs=opus", "audio/webm"];
const LAST_RESORT_FORMATS = ["video/webm", "audio/webm"];

/**
 * While the device sleeps, the recorder's clock stands still. Captions are timed by the wall's, and would lead to the wrong
 * moment of a file in which the two have come so far apart.
 */
const MOST_ASLEEP_MS = 3000;
const sleptSoFar = () => Date.now() - performance.now();

interface RecorderInputs {
  sounds: readonly MediaStream[];
  videoTracks: readonly MediaStreamTrack[];
  onChunk(chunk: Blob): void;
  /** It has stopped by itself, after its last chunk. The tracks are left as they are. */
  onEnded(reason: string): void;
}

export interface Recorder {
  /** Nothing is recorded while `work` runs. */
  without<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Done when the last chunk was handed over. */
  stop(): Promise<void>;
}

function supportedFormats(hasVideo: boolean): string[] {
  const supported = (formats: string[]) => formats.filter((format) => MediaRecorder.isTypeSupported(format));
  const formats = supported(hasVideo ? VIDEO_FORMATS : AUDIO_FORMATS);
  return formats.length > 0 ? formats : supported(LAST_RESORT_FORMATS).slice(0, 1);
}

function startMediaRecorder(stream: MediaStream): MediaRecorder {
  const hasVideo = stream.getVideoTracks().length > 0;
  const formats = supportedFormats(hasVideo);
  if (formats.length === 0)
    throw new Error("The media recorder is unavailable for this recording source on this device.");
  for (const mimeType of formats) {
    try {
      const rates = { audioBitsPerSecond: 128_000, ...(hasVideo && { videoBitsPerSecond: 2_400_000 }) };
      const recorder = new MediaRecorder(stream, { mimeType, ...rates });
      recorder.start(CHUNK_INTERVAL_MS);
      return recorder;
    } catch {
      // A format that is called supported can still refuse this source.
    }
  }
  throw new Error(
    "The media recorder failed to start. Try a different screen or window source for recording.",
  );
}

export async function startRecorder({
  sounds,
  videoTracks,
  onChunk,
  onEnded,
}: RecorderInputs): Promise<Recorder> {
  const audio = createSilentContext();
  const sources: AudioNode[] = [];
  const cleanupRecording = () => {
    for (const source of sources) source.disconnect();
    audio.close().catch(() => {});
  };
  let recorder: MediaRecorder;
  try {
    const mixed = audio.createMediaStreamDestination();
    sources.push(...sounds.map((sound) => audio.createMediaStreamSource(sound)));
    for (const source of sources) source.connect(mixed);
    await audio.resume();
    recorder = startMediaRecorder(new MediaStream([...mixed.stream.getAudioTracks(), ...videoTracks]));
  } catch (error) {
    cleanupRecording();
    throw error;
  }

  let isAskedToStop = false;
  let reason = "The shared picture has ended.";
  const stopRecorder = () => {
    if (recorder.state !== "inactive") recorder.stop();
  };
  const sleptBefore = sleptSoFar();
  recorder.ondataavailable = ({ data }) => {
    onChunk(data);
    if (sleptSoFar() - sleptBefore <= MOST_ASLEEP_MS) return;
    reason = "The device was asleep, or its clock was set.";
    stopRecorder();
  };
  recorder.onerror = ({ error }) => {
    reason = `Recording error occurred on mixed channel${error?.message ? `: ${error.message}` : ""}`;
  };
  const stopped = new Promise((resolve) => recorder.addEventListener("stop", resolve)).then(() => {
    cleanupRecording();
    if (!isAskedToStop) onEnded(reason);
  });
  // The file would wait for the next picture, and take no more sound.
  for (const track of videoTracks) track.addEventListener("ended", stopRecorder, { once: true });

  return {
    async without(work) {
      if (recorder.state === "recording") recorder.pause();
      try {
        return await work();
      } finally {
        if (recorder.state === "paused") recorder.resume();
      }
    },
    stop() {
      isAskedToStop = true;
      stopRecorder();
      return stopped;
    },
  };
}
