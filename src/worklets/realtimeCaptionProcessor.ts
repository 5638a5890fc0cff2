import { joinAudioChunks, trimCaptionAudioChunks } from "#lib/captionStrategy";
import { CAPTION_PROCESSOR_NAME, type FlushRequest, type WorkletMessage } from "./messages";
import { audioLevel, downsampleAudio, floatToPcm16, mixToMono } from "./pcm";

// What the audio thread has in place of a window.
declare const sampleRate: number;
declare const AudioWorkletProcessor: new () => { readonly port: MessagePort };
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void;

/** Turns what one lane hears into caption audio. Its own output stays silent, as the browser hands it over. */
class RealtimeCaptionProcessor extends AudioWorkletProcessor {
  /** About 21 ms: a message for every block would be four times as many. */
  readonly minEmitBytes = 1024;
  pendingChunks: Uint8Array[] = [];
  latestLevel = 0;

  constructor() {
    super();
    this.port.onmessage = ({ data }: MessageEvent<FlushRequest | null>) => {
      if (data?.type !== "flush") return;
      this.emitPending();
      this.post({ type: "flush-complete", requestId: data.requestId });
    };
  }

  process([channels]: Float32Array[][]): boolean {
    if (!channels?.[0]?.length) return true;
    const mono = mixToMono(channels);
    this.latestLevel = audioLevel(mono);
    const pcm = floatToPcm16(downsampleAudio(mono, sampleRate));
    const { chunks, bytes: pendingBytes } = trimCaptionAudioChunks([...this.pendingChunks, pcm]);
    this.pendingChunks = chunks;
    if (pendingBytes >= this.minEmitBytes) this.emitPending();
    return true;
  }

  emitPending(): void {
    if (this.pendingChunks.length === 0) return;
    const { buffer: chunk } = joinAudioChunks(this.pendingChunks);
    this.pendingChunks = [];
    this.post({ type: "audio-chunk", chunk, level: this.latestLevel }, [chunk]);
  }

  post(message: WorkletMessage, moved: Transferable[] = []): void {
    this.port.postMessage(message, moved);
  }
}

registerProcessor(CAPTION_PROCESSOR_NAME, RealtimeCaptionProcessor);
