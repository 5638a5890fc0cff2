import { CAPTION_BYTES_PER_SAMPLE, PCM_SAMPLE_RATE_HZ } from "#lib/captionStrategy";

/** From a block of an audio graph to caption audio; the worklet and the page's fallback do it alike. */

export function mixToMono(channels: readonly Float32Array[]): Float32Array {
  if (channels.length === 1) return channels[0]!;
  return channels[0]!.map(
    (_, at) => channels.reduce((sum, channel) => sum + channel[at]!, 0) / channels.length,
  );
}

/** From 0 to 1, where ordinary speech lies in the middle. */
export function audioLevel(samples: Float32Array): number {
  const squares = samples.reduce((sum, sample) => sum + sample * sample, 0);
  return Math.min(1, Math.sqrt(squares / samples.length) * 8);
}

/** Each new sample is the mean of those it stands for. */
export function downsampleAudio(samples: Float32Array, rate: number): Float32Array {
  if (rate <= PCM_SAMPLE_RATE_HZ || samples.length === 0) return samples;
  const ratio = rate / PCM_SAMPLE_RATE_HZ;
  return Float32Array.from({ length: Math.max(1, Math.round(samples.length / ratio)) }, (_, at) => {
    const range = samples.subarray(Math.round(at * ratio), Math.round((at + 1) * ratio));
    return range.reduce((sum, sample) => sum + sample, 0) / (range.length || 1);
  });
}

export function floatToPcm16(samples: Float32Array): Uint8Array {
  const pcm = new DataView(new ArrayBuffer(samples.length * CAPTION_BYTES_PER_SAMPLE));
  samples.forEach((value, at) => {
    const sample = Math.max(-1, Math.min(1, value));
    pcm.setInt16(at * CAPTION_BYTES_PER_SAMPLE, sample * (sample < 0 ? 32768 : 32767), true);
  });
  return new Uint8Array(pcm.buffer);
}
