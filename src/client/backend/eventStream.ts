import {
  ApiClientError,
  isAiBusyError,
  isApiClientError,
  isRetryableNetworkError,
  toApiClientError,
} from "#lib/backend/errors";
import { asRecord, asText, isFiniteNumber, isRecord, parseJsonOrNull } from "#lib/values";
import { buildRequestHeaders, readRefusal } from "./request";
import { type RetryOptions, retryWithBackoff, sleepWithAbort } from "./retry";
import { authorizationFor, endRefusedSession } from "./session";

export interface EventStreamBlock {
  event: string;
  data: string;
}

/** What a block of the server carries. */
export interface EventStreamEnvelope {
  type?: string;
  data?: unknown;
  /** Of the notification stream. */
  channel?: string;
  task?: string;
}

interface StreamOptions {
  signal?: AbortSignal;
  onEnvelope?: (envelope: EventStreamEnvelope) => void;
  /** The server is still there. */
  onHeartbeat?: () => void;
  /** It should have been heard by now. For streams that connect again. */
  onSilence?: () => void;
  /** Told what the server says before it ends the stream. */
  onError?: (message: string) => void;
}

// Framing: only line feeds end a line, and an empty line ends a block

export function parseEventStreamBlock(text: string): EventStreamBlock | null {
  const lines = text.trim().split("\n");
  const valuesOf = (field: string) =>
    lines.filter((line) => line.startsWith(field)).map((line) => line.slice(field.length).trimStart());
  const data = valuesOf("data:");
  if (data.length === 0) return null;
  return { event: valuesOf("event:").at(-1)?.trim() ?? "message", data: data.join("\n") };
}

/** The blocks of a body as they arrive, wherever the pieces that the network makes of it begin and end. */
async function* readBlocks(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = "";
  for await (const bytes of body) {
    const blocks = (rest + decoder.decode(bytes, { stream: true })).split("\n\n");
    rest = blocks.pop() ?? "";
    yield* blocks;
  }
  yield rest + decoder.decode();
}

/** "done" and events still unknown say nothing. An "error" is the server's last word. */
export function handleEventStreamBlock(
  text: string,
  url: string,
  method: string,
  options: StreamOptions,
): void {
  const block = parseEventStreamBlock(text);
  if (block?.event === "error") {
    const said = parseJsonOrNull(block.data);
    const { message: given, code, ...numbers } = asRecord(said);
    const message = said === null ? block.data : asText(given, "Stream failed.");
    options.onError?.(message);
    const [status, retryAfterMs] = [numbers.status, numbers.retryAfterMs].map((value) =>
      isFiniteNumber(value) ? value : undefined,
    );
    const refusal = { status, retryAfterMs, code: asText(code) || undefined };
    throw new ApiClientError(message, { kind: "parse", url, method, ...refusal });
  }
  if (block?.event === "heartbeat") options.onHeartbeat?.();
  if (block?.event !== "message") return;
  const envelope = parseJsonOrNull(block.data);
  if (isRecord(envelope)) options.onEnvelope?.(envelope as EventStreamEnvelope);
}

async function readStream(url: string, init: RequestInit & { method: string }, options: StreamOptions) {
  const { method } = init;
  try {
    const response = await fetch(url, { ...init, signal: options.signal });
    if (!response.ok) {
      const text = await response.text().catch(() => "");
      const { message, ...fields } = readRefusal(response, text, `Request failed (${response.status})`);
      endRefusedSession(new Headers(init.headers), fields.code);
      throw new ApiClientError(message, { kind: "http", status: response.status, url, method, ...fields });
    }
    if (!response.body) {
      const message = "Streaming response body is not available in this environment.";
      throw new ApiClientError(message, { kind: "parse", url, method });
    }
    for await (const block of readBlocks(response.body)) handleEventStreamBlock(block, url, method, options);
  } catch (thrown) {
    throw toApiClientError(url, method, thrown, "Stream connection lost.");
  }
}

// Answers of the AI, read until the result is there

interface AnswerStreamOptions extends StreamOptions {
  onProgress?: (data: unknown) => void;
  onResult?: (data: unknown) => void;
}

/** The server's last result. */
export async function postEventStream(
  url: string,
  body: object = {},
  options: AnswerStreamOptions = {},
): Promise<unknown> {
  const headers = {
    Accept: "text/event-stream",
    "Content-Type": "application/json",
    ...authorizationFor(url),
  };
  let result: { data: unknown } | undefined;
  await readStream(
    url,
    { method: "POST", headers, body: JSON.stringify(body) },
    {
      ...options,
      onEnvelope(envelope) {
        options.onEnvelope?.(envelope);
        const { type, data } = envelope;
        if (type === "progress") options.onProgress?.(data);
        if (type !== "result") return;
        result = { data };
        options.onResult?.(data);
      },
    },
  );
  if (!result) throw new ApiClientError(NO_RESULT_TEXT, { kind: "parse", url, method: "POST" });
  return result.data;
}

const NO_RESULT_TEXT = "Stream ended without a result event.";

export function isRetryableAiStreamError(error: unknown): boolean {
  // Also where the server says it of the AI's own stream.
  const endedEarly =
    isApiClientError(error) && error.kind === "parse" && /stream ended without a result/i.test(error.message);
  return endedEarly || isAiBusyError(error) || isRetryableNetworkError(error);
}

export function postAiStreamWithRetry(
  url: string,
  body: object | undefined,
  options: AnswerStreamOptions & Pick<RetryOptions, "maxAttempts" | "onRetry"> = {},
): Promise<unknown> {
  const { maxAttempts = 3, onRetry, signal } = options;
  return retryWithBackoff(() => postEventStream(url, body, options), {
    maxAttempts,
    maxDelayMs: 30_000,
    shouldRetry: isRetryableAiStreamError,
    onRetry,
    signal,
  });
}

// The stream that stays open while the user is signed in

/** Ends when the server ends it. */
export function readEventStream(url: string, options: StreamOptions = {}): Promise<void> {
  const headers = buildRequestHeaders(url, { headers: { Accept: "text/event-stream" } });
  return readStream(url, { method: "GET", headers }, options);
}

/** Whether to connect again. A refusal stays one, and so does an "error" of the server. */
export function isRetryableStreamError(error: unknown): boolean {
  if (!isApiClientError(error)) return true;
  const { kind, status = 0 } = error;
  return kind === "network" || kind === "timeout" || (kind === "http" && (status === 429 || status >= 500));
}

/** One heartbeat of the server is late, and three have not come. */
const SILENCE_MS = 30_000;
const LONGEST_SILENCE_MS = 60_000;

/** A connection can die without a word, in the device's sleep for one. It is over when the heartbeats stay away. */
async function readWhileAlive(url: string, options: StreamOptions & { signal: AbortSignal }): Promise<void> {
  const silence = new AbortController();
  let timers: ReturnType<typeof setTimeout>[] = [];
  const stopWaiting = () => timers.forEach(clearTimeout);
  const onHeartbeat = () => {
    stopWaiting();
    timers = [
      setTimeout(() => options.onSilence?.(), SILENCE_MS),
      setTimeout(() => silence.abort(), LONGEST_SILENCE_MS),
    ];
  };
  // A server may take the request and never answer it.
  onHeartbeat();
  try {
    const signal = AbortSignal.any([options.signal, silence.signal]);
    await readEventStream(url, { ...options, signal, onHeartbeat });
  } catch (error) {
    if (!silence.signal.aborted) throw error;
  } finally {
    stopWaiting();
  }
}

const LONGEST_RECONNECT_MS = 60_000;

export interface ReconnectingStream {
  close(): void;
  /** Cuts short the wait after a loss. */
  retryNow(): void;
}

/** Reads in the background and connects again after a loss, until it is closed or refused. */
export function openReconnectingEventStream(
  url: string,
  options: StreamOptions & { minReconnectMs?: number } = {},
): ReconnectingStream {
  const closing = new AbortController();
  const signal = options.signal ? AbortSignal.any([options.signal, closing.signal]) : closing.signal;
  const firstDelay = Math.max(1000, options.minReconnectMs ?? 5000);

  let pause = new AbortController();

  async function keepReading() {
    for (let losses = 0; ; losses++) {
      // Also after the server ended the stream by itself.
      await readWhileAlive(url, { ...options, signal }).catch((error) => {
        if (!isRetryableStreamError(error)) throw error;
      });
      // Never reset: a server that drops its readers again and again is not asked more often for it.
      const delay = Math.min(LONGEST_RECONNECT_MS, firstDelay * 2 ** Math.min(losses, 4));
      pause = new AbortController();
      const isOver = AbortSignal.any([signal, pause.signal]);
      await sleepWithAbort(delay, isOver).catch(() => signal.throwIfAborted());
    }
  }
  // Whoever needs to know why was told through `onError`.
  keepReading().catch(() => {});
  return { close: () => closing.abort(), retryNow: () => pause.abort() };
}
