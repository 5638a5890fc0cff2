import { PCM_SAMPLE_RATE_HZ } from "#lib/captionStrategy";

/** For sound that is heard and recorded, never played: no loudspeaker is kept open for it. */
export function createSilentContext(): AudioContext {
  // Browsers that don't know the sink ignore it, and so do TypeScript's types.
  const options = { sampleRate: PCM_SAMPLE_RATE_HZ, sinkId: { type: "none" } };
  return new AudioContext(options);
}
