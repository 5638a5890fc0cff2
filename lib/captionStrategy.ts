/** What the audio thread, the page, the relay and the server agree on about captions. */

/** Caption audio is 16-bit little-endian mono PCM at this rate. */
export const PCM_SAMPLE_RATE_HZ = 24_000;
export const CAPTION_BYTES_PER_SAMPLE = 2;
export const CAPTION_STREAM_PATH = "/api/captions/realtime/stream";

const CAPTION_MIN_WINDOW_MS = 45;
/** No queue on the way holds more: a caption that comes late is of no use in a call. */
const CAPTION_AUDIO_QUEUE_MAX_MS = 600;

const captionAudioBytes = (ms: number) =>
  Math.ceil((PCM_SAMPLE_RATE_HZ * CAPTION_BYTES_PER_SAMPLE * ms) / 1000);

export const CAPTION_MIN_WINDOW_BYTES = captionAudioBytes(CAPTION_MIN_WINDOW_MS);
const CAPTION_QUEUE_MAX_BYTES = captionAudioBytes(CAPTION_AUDIO_QUEUE_MAX_MS);

const totalBytes = (chunks: readonly Uint8Array[]) => chunks.reduce((sum, { length }) => sum + length, 0);

export function joinAudioChunks(chunks: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(totalBytes(chunks));
  let at = 0;
  for (const chunk of chunks) {
    joined.set(chunk, at);
    at += chunk.length;
  }
  return joined;
}

/** A queue that is too long loses its oldest audio. */
export function trimCaptionAudioChunks(chunks: Uint8Array[], limit = CAPTION_QUEUE_MAX_BYTES) {
  const bytes = totalBytes(chunks);
  if (bytes <= limit) return { chunks, bytes, droppedBytes: 0 };
  const newest: Uint8Array[] = [joinAudioChunks(chunks).slice(-limit)];
  return { chunks: newest, bytes: limit, droppedBytes: bytes - limit };
}

/** The recogniser takes no further stream of this organisation: trying again only makes it worse. */
export function isConcurrentLimitError(message: string): boolean {
  return /concurrent requests limit/i.test(message);
}

// A recogniser sometimes repeats what it was told about the languages, as if somebody had said it.

const ECHO_PHRASES = [
  "interviewer may switch between these languages",
  "handle mixed-language speech naturally",
  "transcribe only in",
  "transcribe speech only in this language",
  "do not auto-detect or switch to other languages",
  "keep transcription constrained to the requested language",
];
const ECHO_OPENINGS = ["context: interviewer may switch", "context: ### transcribe only in"];

export function isTranscriptionPromptEcho(text: string): boolean {
  const said = text.trim().toLowerCase();
  return (
    ECHO_PHRASES.some((phrase) => said.includes(phrase)) ||
    ECHO_OPENINGS.some((opening) => said.startsWith(opening))
  );
}

const ECHOES = [
  /context:\s*#{0,3}\s*transcribe\s+only\s+in.*/is,
  /transcribe\s+only\s+in\s+[a-z-]+\..*/is,
  /transcribe\s+speech\s+only\s+in\s+this\s+language\s*:.*/is,
  /do\s+not\s+auto-detect\s+or\s+switch\s+to\s+other\s+languages\.?/gi,
  /keep\s+transcription\s+constrained\s+to\s+the\s+requested\s+language\.?/gi,
];

/** Cleans a token. It keeps a blank at either end, and one that is a blank stays one: they part the words. */
export function stripTranscriptionPromptEcho(text: string): string {
  if (text && !text.trim()) return " ";
  return ECHOES.reduce((rest, echo) => rest.replace(echo, ""), text)
    .replace(/<\/?end>/gi, " ")
    .replace(/\s{2,}/g, " ");
}
