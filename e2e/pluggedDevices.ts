import { execFileSync } from "node:child_process";
import type { Page } from "puppeteer-core";
import { speechFilter, type Voice } from "./sound";

interface Plugged {
  audio: AudioContext;
  inputs: Record<Voice, GainNode>;
  /** Sharing the screen waits for this. */
  sharing: Promise<void>;
  refuse?(error: Error): void;
}
type WithDevices = typeof window & { plugged: Plugged };

/** A headless browser has no microphone and no call. This gives the page both, silent until they are spoken into. */
export async function plugInDevices(page: Page): Promise<void> {
  await page.evaluate(() => {
    const audio = new AudioContext();
    const plugged: Plugged = {
      audio,
      inputs: { microphone: audio.createGain(), call: audio.createGain() },
      sharing: Promise.resolve(),
    };
    const soundOf = (voice: Voice) => {
      const output = audio.createMediaStreamDestination();
      plugged.inputs[voice].connect(output);
      return output.stream;
    };
    Object.assign(window, { plugged });
    Object.assign(navigator.mediaDevices, {
      enumerateDevices: async () => [{ kind: "audioinput", deviceId: "headset", label: "Headset" }],
      getUserMedia: async () => soundOf("microphone"),
      async getDisplayMedia() {
        await plugged.sharing;
        return soundOf("call");
      },
    });
  });
}

/** The next sharing of the screen gets no answer until it is refused. */
export async function holdSharing(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { plugged } = window as WithDevices;
    plugged.sharing = new Promise((_share, refuse) => Object.assign(plugged, { refuse }));
  });
}

export async function refuseSharing(page: Page, reason: string): Promise<void> {
  await page.evaluate((reason) => {
    const { plugged } = window as WithDevices;
    plugged.refuse?.(new Error(reason));
    plugged.sharing = Promise.resolve();
  }, reason);
}

/** Settles when the sentence has been said. */
export async function speakInto(page: Page, voice: Voice, sentence: string): Promise<void> {
  const speech = execFileSync("ffmpeg", [
    "-v",
    "error",
    "-f",
    "lavfi",
    "-i",
    speechFilter(sentence),
    "-f",
    "wav",
    "-",
  ]);
  await page.evaluate(
    async (voice, base64) => {
      const { audio, inputs } = (window as WithDevices).plugged;
      const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
      const source = new AudioBufferSourceNode(audio, { buffer: await audio.decodeAudioData(bytes.buffer) });
      source.connect(inputs[voice]);
      await audio.resume();
      source.start();
      await new Promise((resolve) => source.addEventListener("ended", resolve));
    },
    voice,
    speech.toString("base64"),
  );
}
