import { publishToast } from "#client/ui/toastBus";
import {
  type ApiClientError,
  apiErrorMessage,
  backendRetryMessage,
  CANCELLED_TEXT,
  isAbortError,
  isAiBusyError,
  isApiClientError,
  isCancellationError,
  isRetryableNetworkError,
} from "#lib/backend/errors";
import { LONGEST_REQUEST_MS } from "#lib/backend/timeLimits";

export interface RetryOptions {
  /** Calls in all. */
  maxAttempts?: number;
  initialDelayMs?: number;
  maxDelayMs?: number;
  shouldRetry?: (error: unknown, failedAttempts: number) => boolean;
  /** Told before each wait. */
  onRetry?: (failedAttempts: number, error: unknown) => void;
  signal?: AbortSignal;
}

/** Repeats a call with growing waits. The last failure reaches the caller as it is. */
export async function retryWithBackoff<Result>(
  call: () => Promise<Result>,
  options: RetryOptions = {},
): Promise<Result> {
  const { maxAttempts = 4, initialDelayMs = 800, maxDelayMs = 12_000, signal, onRetry } = options;
  const { shouldRetry = isRetryableNetworkError } = options;
  for (let failedAttempts = 1; ; failedAttempts++) {
    if (signal?.aborted) throw new Error(CANCELLED_TEXT);
    try {
      return await call();
    } catch (error) {
      const isOver = isAbortError(error) || signal?.aborted || failedAttempts >= maxAttempts;
      if (isOver || !shouldRetry(error, failedAttempts)) throw error;
      onRetry?.(failedAttempts, error);
      await sleepWithAbort(computeRetryDelay(failedAttempts, initialDelayMs, maxDelayMs, error), signal);
    }
  }
}

/**
 * A line that breaks for a moment is nobody's business. A file takes minutes over a slow one, and is worth more patience than
 * a text. What is sent needs a key of its own, or it may arrive twice.
 */
export function sendAcrossBreaks<Result>(
  send: () => Promise<Result>,
  { hasFile }: { hasFile: boolean },
): Promise<Result> {
  let beganAt = 0;
  const sendOnce = () => {
    beganAt = Date.now();
    return send();
  };
  // Unlike a server that has not answered for as long as it may take.
  const isBrokenLine = (error: unknown) => isApiClientError(error) && error.kind === "network";
  return retryWithBackoff(sendOnce, {
    maxAttempts: hasFile ? 6 : 4,
    shouldRetry: (error) => isBrokenLine(error) && Date.now() - beganAt < LONGEST_REQUEST_MS,
  });
}

/** The server's own hint, or twice the last wait. */
export function computeRetryDelay(
  failedAttempts: number,
  initialDelayMs: number,
  maxDelayMs: number,
  error: unknown,
): number {
  const hint = isApiClientError(error) ? error.retryAfterMs : undefined;
  return Math.min(maxDelayMs, hint || initialDelayMs * 2 ** (failedAttempts - 1));
}

export function sleepWithAbort(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(new Error(CANCELLED_TEXT));
    };
    const timer = setTimeout(() => {
      signal?.removeEventListener("abort", stop);
      resolve();
    }, ms);
    if (signal?.aborted) stop();
    else signal?.addEventListener("abort", stop, { once: true });
  });
}

// Calls to the AI, which is busy now and then

export function isUpstreamAiError(error: unknown): boolean {
  return /openai|upstream|rate limit|overloaded|50[234]/i.test(apiErrorMessage(error, ""));
}

/** A model that was too slow once will be too slow again, and the next answer costs as much as this one. */
const isTimeout = (error: unknown) =>
  isApiClientError(error) && (error.kind === "timeout" || /_TIMEOUT$/.test(error.code ?? ""));

export function withAiBusyRetry<Result>(
  call: () => Promise<Result>,
  { signal, onRetry, isSlow }: Pick<RetryOptions, "signal" | "onRetry"> & { isSlow?: boolean } = {},
): Promise<Result> {
  return retryWithBackoff(call, {
    maxAttempts: 6,
    maxDelayMs: 30_000,
    shouldRetry: (error) =>
      !(isSlow && isTimeout(error)) &&
      (isAiBusyError(error) || isRetryableNetworkError(error) || isUpstreamAiError(error)),
    onRetry(failedAttempts, error) {
      showAiBusyToast(error);
      onRetry?.(failedAttempts, error);
    },
    signal,
  });
}

function aiBusyMessage({ retryAfterMs }: ApiClientError): string {
  const seconds = retryAfterMs && Math.max(1, Math.round(retryAfterMs / 1000));
  return `The AI service is busy. Retrying${seconds ? ` in ${seconds}s` : ""}…`;
}

export function showAiBusyToast(error: unknown): void {
  if (isAiBusyError(error)) publishToast({ message: aiBusyMessage(error) });
}

export interface AiRetryInfo {
  /** Which connection failed: the server's to the AI, or ours to the server. */
  scope: "backend-openai" | "client-backend" | "unknown";
  /** Empty when there is nothing to show. */
  message: string;
  retryable: boolean;
}

export function describeAiRetryError(error: unknown): AiRetryInfo {
  if (isCancellationError(error)) return { scope: "unknown", message: "", retryable: false };
  // Our own server is there, and said so.
  if (isAiBusyError(error))
    return { scope: "backend-openai", message: aiBusyMessage(error), retryable: true };
  const retryable = isRetryableNetworkError(error);
  const text = apiErrorMessage(error);
  if (isUpstreamAiError(error)) {
    const message = retryable
      ? "OpenAI connection was interrupted. Retrying automatically…"
      : `OpenAI error: ${text}`;
    return { scope: "backend-openai", message, retryable };
  }
  return retryable
    ? { scope: "client-backend", message: backendRetryMessage(error), retryable }
    : { scope: "unknown", message: text, retryable };
}
