import {
  type ApiErrorDetails,
  type ApiErrorFields,
  JobApiError,
  timeoutError,
  toApiClientError,
} from "#lib/backend/errors";
import { parseRetryAfterMs } from "#lib/backend/retryAfter";
import { DEFAULT_REQUEST_TIMEOUT_MS } from "#lib/backend/timeLimits";
import { asRecord, isRecord, parseJsonOrNull, trimmedText } from "#lib/values";
import { endRefusedSession, sessionFor } from "./session";

export interface RequestOptions extends Omit<RequestInit, "body"> {
  body?: string;
  /** For the reply to begin, and again for its body to arrive. */
  timeoutMs?: number;
  /** Says nothing of who asks. */
  skipAuth?: boolean;
  skipOrgHeader?: boolean;
  /** The organisation that the request is about; the session's when blank. */
  orgId?: string;
}

/** Headers of the caller win over the common ones. Who asks is told to the session's own server alone. */
export function buildRequestHeaders(url: string, options: RequestOptions): Headers {
  const { body, skipAuth, skipOrgHeader, orgId } = options;
  const headers = new Headers(options.headers);
  const add = (name: string, value: string) => {
    if (value && !headers.has(name)) headers.set(name, value);
  };
  if (body !== undefined) add("Content-Type", "application/json");
  const session = skipAuth ? null : sessionFor(url);
  if (session) {
    add("Authorization", `Bearer ${session.accessToken}`);
    add("X-Client-Id", session.clientId);
    if (!skipOrgHeader) add("X-Organization-Id", trimmedText(orgId) || session.orgId);
  }
  return headers;
}

/**
 * A file gets its time on a line of half a megabit that breaks now and then. What is short travels within the time that
 * every request has.
 */
const SLOWEST_BYTES_PER_MS = 24;

/**
 * One call on its way: each of its steps is given the same time, and more for what travels in it. It ends when the caller
 * or the time says so.
 */
function startCall(url: string, options: RequestOptions) {
  const { timeoutMs: usualMs = DEFAULT_REQUEST_TIMEOUT_MS, signal } = options;
  const method = (options.method ?? "GET").toUpperCase();
  const timeUp = new AbortController();

  async function inTime<Result>(step: () => Promise<Result>, bytes = 0): Promise<Result> {
    const timeoutMs = usualMs + Math.floor(bytes / SLOWEST_BYTES_PER_MS);
    const timer = setTimeout(() => timeUp.abort(), timeoutMs);
    try {
      return await step();
    } catch (thrown) {
      if (timeUp.signal.aborted && !signal?.aborted) throw timeoutError(url, method, timeoutMs);
      throw toApiClientError(url, method, thrown);
    } finally {
      clearTimeout(timer);
    }
  }

  const headers = buildRequestHeaders(url, options);
  const fetchWithTimeout = () =>
    inTime(async () => {
      const { timeoutMs: _, skipAuth, skipOrgHeader, orgId, ...init } = options;
      const signals = signal ? [signal, timeUp.signal] : [timeUp.signal];
      return fetch(url, { ...init, method, headers, signal: AbortSignal.any(signals) });
    }, options.body?.length);

  /** What to throw for a reply without success. */
  const refusal = (response: Response, text: string): JobApiError => {
    const { message, ...fields } = readRefusal(response, text, `Request failed with ${response.status}`);
    endRefusedSession(headers, fields.code);
    return new JobApiError(response.status, message, { url, method, ...fields });
  };
  return { fetchWithTimeout, inTime, refusal };
}

/** A reply that holds none of the fields is an empty record, so each of them may be missing. */
export async function requestJson<Data extends object = Record<string, unknown>>(
  url: string,
  options: RequestOptions = {},
): Promise<{ data: Partial<Data>; response: Response }> {
  const { fetchWithTimeout, inTime, refusal } = startCall(url, options);
  const response = await fetchWithTimeout();
  const text = await inTime(() => response.text());
  if (!response.ok) throw refusal(response, text);
  return { data: (parseJsonOrNull(text) ?? {}) as Partial<Data>, response };
}

export async function requestJsonData<Data extends object = Record<string, unknown>>(
  url: string,
  options?: RequestOptions,
): Promise<Partial<Data>> {
  return (await requestJson<Data>(url, options)).data;
}

/** What is read of a refused download to learn why. */
const REFUSAL_BYTES = 4096;

export async function requestBinary(
  url: string,
  options: RequestOptions = {},
): Promise<{ arrayBuffer: ArrayBuffer; response: Response }> {
  const { fetchWithTimeout, inTime, refusal } = startCall(url, options);
  const response = await fetchWithTimeout();
  const length = Number(response.headers.get("Content-Length")) || 0;
  const arrayBuffer = await inTime(() => response.arrayBuffer(), length);
  if (response.ok) return { arrayBuffer, response };
  const start = new TextDecoder().decode(arrayBuffer.slice(0, REFUSAL_BYTES));
  throw refusal(response, start);
}

// Refusals

type ErrorBody = Record<string, unknown>;

const errorCodeFromBody = ({ code }: ErrorBody) => trimmedText(code) || undefined;
const errorDetailsFromBody = ({ details }: ErrorBody) =>
  isRecord(details) ? (details as ApiErrorDetails) : undefined;
const requestIdFromBody = ({ requestId }: ErrorBody) => trimmedText(requestId) || undefined;

/** What a reply without success says for itself. */
export function readRefusal(
  response: Response,
  text: string,
  fallback: string,
): { message: string } & Omit<ApiErrorFields, "url" | "method"> {
  const body = asRecord(parseJsonOrNull(text));
  return {
    message: errorMessageFromBody(body, text, fallback),
    code: errorCodeFromBody(body),
    errorDetails: errorDetailsFromBody(body),
    requestId: requestIdFromBody(body),
    retryAfterMs: parseRetryAfterMs(response.headers.get("Retry-After")),
  };
}

export function errorMessageFromBody(body: ErrorBody, text: string, fallback: string): string {
  if (typeof body.error === "string") return body.error;
  // A gateway on the way answers with a page, which is nothing to read in a notice.
  return text.trimStart().startsWith("<") ? fallback : text.trim() || fallback;
}

export function fileNameFromContentDisposition(header: string | null): string | undefined {
  return /filename="?([^";]+)/i.exec(header ?? "")?.[1]?.trim() || undefined;
}
