import { ownEntry } from "#lib/values";

/** Both sides of a call, as the system hands them over. */
export interface CapturedCall {
  micStream: MediaStream;
  /** The sound of the shared screen or window alone. */
  systemStream: MediaStream;
  /** Its picture, for a recording; whoever does not record stops it. */
  videoStream: MediaStream | null;
  /** Stops every track. */
  release(): void;
}

const VOICE_PROCESSING = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };
/** Made for a microphone: it would take the call for an echo of itself, and turn it down below the voice gate. */
const NO_PROCESSING = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

const MICROPHONE_FAILURES: Readonly<Record<string, string>> = {
  NotReadableError:
    "The microphone could not be started. Another program may be using it: close that one, or choose another microphone.",
  NotAllowedError:
    "Kestrova may not use the microphone. Allow it in the system's privacy settings, then start again.",
  NotFoundError: "The chosen microphone is gone. Plug it in again, or choose another one.",
  OverconstrainedError: "The chosen microphone is gone. Plug it in again, or choose another one.",
};

async function openMicrophone(devices: MediaDevices, microphoneId: string): Promise<MediaStream> {
  const device = microphoneId ? { deviceId: { exact: microphoneId } } : {};
  try {
    return await devices.getUserMedia({ audio: { ...VOICE_PROCESSING, ...device } });
  } catch (error) {
    // The browser's own words are meant for developers.
    const text = error instanceof Error && ownEntry(MICROPHONE_FAILURES, error.name);
    throw text ? new Error(text) : error;
  }
}

/** Nothing stays captured after a failure or an abort, whenever that comes. */
export async function captureCall(microphoneId: string, signal: AbortSignal): Promise<CapturedCall> {
  const devices: Partial<MediaDevices> | undefined = navigator.mediaDevices;
  if (!devices?.getUserMedia) throw new Error("Microphone capture is not available in this environment.");
  if (!devices.getDisplayMedia) throw new Error("System audio capture is not available in this environment.");

  const tracks: MediaStreamTrack[] = [];
  const release = () => {
    for (const track of tracks) track.stop();
  };
  const hold = (stream: MediaStream) => {
    tracks.push(...stream.getTracks());
    signal.throwIfAborted();
    return stream;
  };
  signal.addEventListener("abort", release, { once: true });
  try {
    signal.throwIfAborted();
    const micStream = hold(await openMicrophone(devices as MediaDevices, microphoneId));
    const display = hold(await devices.getDisplayMedia({ video: { frameRate: 20 }, audio: NO_PROCESSING }));
    const [sound, picture] = [display.getAudioTracks(), display.getVideoTracks()];
    if (sound.length === 0) throw new Error("No system audio available in the selected source.");
    const videoStream = picture.length > 0 ? new MediaStream(picture) : null;
    return { micStream, systemStream: new MediaStream(sound), videoStream, release };
  } catch (error) {
    release();
    throw error;
  }
}
