import { CAPTION_MIN_WINDOW_BYTES, joinAudioChunks, trimCaptionAudioChunks } from "#lib/captionStrategy";

const CAPTION_FLUSH_INTERVAL_MS = 20;
const CAPTION_SEND_SLICE_BYTES = 32_768;
const VOICE_LEVEL_THRESHOLD = 0.06;
/** The quiet ends of words, and the pauses between them, belong to the speech. */
const VOICE_HANGOVER_MS = 450;
/** A recogniser closes a stream on which nothing arrives. */
const KEEPALIVE_INTERVAL_MS = 2000;

export type LaneAudio = ReturnType<typeof createLaneAudio>;

/** The voice gate and the queue of one lane. It has no timer: the chunks that arrive drive the sending. */
export function createLaneAudio(send: (audioChunk: ArrayBuffer) => void, now = () => performance.now()) {
  let queue: Uint8Array[] = [];
  let lanePendingBytes = 0;
  let laneLastFlushAt = now();
  let laneLastVoiceAt = Number.NEGATIVE_INFINITY;
  let laneLastKeepAliveAt = Number.NEGATIVE_INFINITY;

  function throughGate(chunk: Uint8Array, level: number): Uint8Array | null {
    const at = now();
    if (level >= VOICE_LEVEL_THRESHOLD) laneLastVoiceAt = at;
    if (at - laneLastVoiceAt < VOICE_HANGOVER_MS) return chunk;
    if (at - laneLastKeepAliveAt < KEEPALIVE_INTERVAL_MS) return null;
    laneLastKeepAliveAt = at;
    return new Uint8Array(CAPTION_MIN_WINDOW_BYTES);
  }

  const shouldFlushCaptionAudio = () =>
    lanePendingBytes >= CAPTION_MIN_WINDOW_BYTES || now() - laneLastFlushAt >= CAPTION_FLUSH_INTERVAL_MS;

  function flushLaneAudio(): void {
    if (lanePendingBytes === 0) return;
    const audio = joinAudioChunks(queue);
    for (let at = 0; at < audio.length; at += CAPTION_SEND_SLICE_BYTES) {
      send(audio.slice(at, at + CAPTION_SEND_SLICE_BYTES).buffer);
    }
    queue = [];
    lanePendingBytes = 0;
    laneLastFlushAt = now();
  }

  function queueLaneAudio(chunk: Uint8Array, level: number): void {
    const passed = chunk.length > 0 && throughGate(chunk, level);
    if (!passed) return;
    const { chunks, bytes, droppedBytes } = trimCaptionAudioChunks([...queue, passed]);
    queue = chunks;
    lanePendingBytes = bytes;
    if (droppedBytes > 0 || shouldFlushCaptionAudio()) flushLaneAudio();
  }

  return { queueLaneAudio, flushLaneAudio, laneLastVoiceAt: () => laneLastVoiceAt };
}
