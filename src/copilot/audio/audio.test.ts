/*
 * Checks the way from captured sound to sent audio: sample conversion, then the voice gate with
 * its queue, then the cleanup of a capture that fails. A hand-set clock drives the gate, so its
 * limits are met to the millisecond, and a stubbed navigator hands out tracks that record whether
 * they were stopped.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { downsampleAudio, floatToPcm16, mixToMono } from "../../worklets/pcm";
import { captureCall } from "./capture";
import { createLaneAudio } from "./laneAudio";

test("two channels at 48 kHz become one at 24 kHz, in 16 bits", () => {
  // The 2s are out of range and must be clipped to 32767 instead of wrapping. A level of 0.5 gives
  // 16383, since 0.5 × 32767 is 16383.5 and the fraction is cut.
  const left = Float32Array.of(1, 1, -1, -1, 2, 2, 0.5, 0);
  const right = Float32Array.of(1, 1, -1, -1, 2, 2, 0.5, 1);
  const { buffer } = floatToPcm16(downsampleAudio(mixToMono([left, right]), 48_000));
  expect([...new Int16Array(buffer)]).toEqual([32767, -32768, 32767, 16383]);
});

function openLane() {
  let now = 0;
  const sent: [at: number, bytes: number, first: number][] = [];
  const lane = createLaneAudio(
    (chunk) => sent.push([now, chunk.byteLength, new Uint8Array(chunk)[0]]),
    () => now,
  );
  const hear = (at: number, level: number, bytes = 1024) => {
    now = at;
    // The 7s mark real audio: a sent chunk that begins with 0 was made by the gate.
    lane.queueLaneAudio(new Uint8Array(bytes).fill(7), level);
  };
  return { lane, sent, hear };
}

test("speech passes with its quiet end; of silence, one empty chunk every two seconds", () => {
  const { sent, hear } = openLane();
  hear(100, 0.06);
  // With the last voice at 100, 549 is 449 ms later and passes, while 550 reaches the 450 ms limit
  // and becomes an empty chunk. The next one is due at 2550, so 1000 and 2549 send nothing.
  for (const at of [549, 550, 1000, 2549, 2550]) hear(at, 0.05);
  expect(sent).toEqual([
    [100, 1024, 7],
    [549, 1024, 7],
    [550, 2160, 0],
    [2550, 2160, 0],
  ]);
});

test("small chunks wait for more or for a flush, and no more than 600 ms are ever held", () => {
  const { lane, sent, hear } = openLane();
  for (const at of [1, 2, 3, 4]) hear(at, 1);
  lane.flushLaneAudio();
  // At 48 bytes per millisecond, 600 ms are 28,800 bytes. The rest of the 40,000 is dropped, and a
  // drop forces a send at once.
  hear(5, 1, 40_000);
  expect(sent.map(([, bytes]) => bytes)).toEqual([3072, 1024, 28_800]);
});

test.each<[string, (abort: () => void) => Promise<object>]>([
  ["is refused", () => Promise.reject(new Error("Permission denied"))],
  ["has no sound", async () => ({})],
  ["is granted after the start was given up", async (abort) => ({ aborted: abort() })],
])("nothing stays captured when the screen %s", async (_, answer) => {
  const tracks: { stop: () => void }[] = [];
  const capture = () => {
    const track = { stop: vi.fn() };
    tracks.push(track);
    return { getTracks: () => [track], getVideoTracks: () => [track], getAudioTracks: () => [] };
  };
  const start = new AbortController();
  // The tracks are made after the answer, so in the last case they arrive when the abort has
  // already stopped the microphone.
  const getDisplayMedia = () => answer(() => start.abort()).then(capture);
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia: async () => capture(), getDisplayMedia } });
  onTestFinished(() => void vi.unstubAllGlobals());
  await expect(captureCall("", start.signal)).rejects.toThrow();
  for (const { stop } of tracks) expect(stop).toHaveBeenCalled();
});
