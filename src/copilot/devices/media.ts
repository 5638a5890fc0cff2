/*
 * Wraps the device calls of the browser and of the desktop bridge, so that a caller gets a plain
 * list, or an error where the environment lacks the call.
 */
import type { KestrovaBridge } from "#bridge";
import type { MicrophoneOption } from "./devicesState";

export function stopTracks(tracks: readonly MediaStreamTrack[]): void {
  for (const track of tracks) track.stop();
}

export async function listSystemAudioSources(bridge: Partial<KestrovaBridge>) {
  if (!bridge.displayMediaListSources)
    throw new Error("System audio sources are not available in this environment.");
  return bridge.displayMediaListSources();
}

export async function listMicrophones(): Promise<MicrophoneOption[]> {
  const media = navigator.mediaDevices;
  if (!media?.enumerateDevices)
    throw new Error("Microphone enumeration is not available in this environment.");
  const list = async () => (await media.enumerateDevices()).filter(({ kind }) => kind === "audioinput");
  let inputs = await list();
  // One unnamed input is enough to ask for the microphone. The stream is stopped at once, and a
  // refusal makes the whole listing fail.
  if (inputs.some(({ label }) => !label)) {
    // The names are told only to a page that has used a microphone once.
    stopTracks((await media.getUserMedia({ audio: true })).getTracks());
    inputs = await list();
  }
  // An input still without a name is numbered by its place: the second becomes "Microphone 2".
  return inputs.map(({ deviceId, label }, index) => ({
    deviceId,
    label: label || `Microphone ${index + 1}`,
  }));
}
