import { CAPTION_MIN_WINDOW_BYTES, joinAudioChunks, trimCaptionAudioChunks } from "../../lib/captionStrategy";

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
  let pendingBytes = 0;
  let lastFlushAt = now();
  let lastVoiceAt = Number.NEGATIVE_INFINITY;
  let lastKeepAliveAt = Number.NEGATIVE_INFINITY;

  function throughGate(chunk: Uint8Array, level: number): Uint8Array | null {
    const at = now();
    if (level >= VOICE_LEVEL_THRESHOLD) lastVoiceAt = at;
    if (at - lastVoiceAt < VOICE_HANGOVER_MS) return chunk;
    if (at - lastKeepAliveAt < KEEPALIVE_INTERVAL_MS) return null;
    lastKeepAliveAt = at;
    return new Uint8Array(CAPTION_MIN_WINDOW_BYTES);
  }

  const shouldFlushCaptionAudio = () =>
    pendingBytes >= CAPTION_MIN_WINDOW_BYTES || now() - lastFlushAt >= CAPTION_FLUSH_INTERVAL_MS;

  function flushLaneAudio(): void {
    if (pendingBytes === 0) return;
    const audio = joinAudioChunks(queue);
    for (let at = 0; at < audio.length; at += CAPTION_SEND_SLICE_BYTES) {
      send(audio.slice(at, at + CAPTION_SEND_SLICE_BYTES).buffer);
    }
    queue = [];
    pendingBytes = 0;
    lastFlushAt = now();
  }

  function queueLaneAudio(chunk: Uint8Array, level: number): void {
    const passed = chunk.length > 0 && throughGate(chunk, level);
    if (!passed) return;
    const { chunks, bytes, droppedBytes } = trimCaptionAudioChunks([...queue, passed]);
    queue = chunks;
    pendingBytes = bytes;
    if (droppedBytes > 0 || shouldFlushCaptionAudio()) flushLaneAudio();
  }

  return { queueLaneAudio, flushLaneAudio, lastVoiceAt: () => lastVoiceAt };
}
