import type { RefusalCode } from "../api/refusals";
import type { Lost } from "../mergeEdits";
import { ownEntry } from "../values";
import { API_ERROR_MESSAGE_PATTERNS, API_ERROR_MESSAGES } from "./errorTexts";

type ApiErrorKind = "http" | "network" | "timeout" | "abort" | "parse";

/** What the server says about a refused value. */
export interface ApiErrorDetails {
  field?: string;
  rule?: unknown;
  location?: unknown;
  /** What others have changed meanwhile, where the window wanted to write. */
  lost?: Lost[];
  /** Of that list, for a save that replaces what is in it. */
  digest?: string;
}

export interface ApiErrorFields {
  url: string;
  /** The HTTP method in upper case. */
  method: string;
  code?: string;
  errorDetails?: ApiErrorDetails;
  /** The server's reference of the request, for support. */
  requestId?: string;
  retryAfterMs?: number;
}

/** Every failure of a call to the backend, whatever went wrong. */
export class ApiClientError extends Error {
  readonly kind: ApiErrorKind;
  readonly status?: number;
  readonly url: string;
  readonly method: string;
  readonly code?: string;
  readonly errorDetails?: ApiErrorDetails;
  readonly requestId?: string;
  readonly retryAfterMs?: number;

  constructor(
    message: string,
    fields: ApiErrorFields & { kind: ApiErrorKind; status?: number; cause?: unknown },
  ) {
    super(message, fields.cause === undefined ? undefined : { cause: fields.cause });
    this.name = "ApiClientError";
    this.kind = fields.kind;
    this.status = fields.status;
    this.url = fields.url;
    this.method = fields.method;
    this.code = fields.code;
    this.errorDetails = fields.errorDetails;
    this.requestId = fields.requestId;
    this.retryAfterMs = fields.retryAfterMs;
  }
}

/** A reply of the backend whose status is no success. */
export class JobApiError extends ApiClientError {
  constructor(status: number, message: string, fields: ApiErrorFields) {
    super(message, { ...fields, kind: "http", status });
    this.name = "JobApiError";
  }
}

export const CANCELLED_TEXT = "Request was cancelled.";
const UNREACHABLE_TEXT = "Could not reach the server. Check the backend URL and network connection.";

// What went wrong

export function isApiClientError(value: unknown): value is ApiClientError {
  return value instanceof ApiClientError;
}

/** Whether the server refused with this code. */
export function hasCode(error: unknown, code: RefusalCode): error is ApiClientError {
  return isApiClientError(error) && error.code === code;
}

export function apiErrorStatus(error: unknown): number | undefined {
  return isApiClientError(error) ? error.status : undefined;
}

export function isAbortError(error: unknown): boolean {
  return isApiClientError(error) && error.kind === "abort";
}

/** The wordings of the platforms differ, so any text about an abort counts. */
export function isCancellationMessage(text: string): boolean {
  return !text.trim() || /abort|\bcancell?ed\b/i.test(text);
}

/** A text that only says that a call was cancelled, or nothing at all: not worth a toast. */
export function isCancellationNotice(text: string): boolean {
  return /^(?:(?:request was )?cancell?ed\.?)?$/i.test(text.trim());
}

/**
 * Cancellations are never shown. A refusal of the server may well speak of something that was aborted: what the
 * client itself found out decides, not the wording, also where the failure was put into the user's words since.
 */
export function isCancellationError(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const origin = isApiClientError(error.cause) ? error.cause : error;
  return isApiClientError(origin) ? origin.kind === "abort" : isCancellationMessage(error.message);
}

export function isShareForbiddenCode(code: string | undefined): boolean {
  return /^PROFILES?_SHARE_.*_FORBIDDEN$/.test(code ?? "");
}

export function isForbiddenError(error: unknown): boolean {
  if (!isApiClientError(error)) return false;
  return (
    error.status === 403 || isShareForbiddenCode(error.code) || /^ORG_.*_FORBIDDEN$/.test(error.code ?? "")
  );
}

export function isAiBusyError(error: unknown): error is ApiClientError {
  return (
    isApiClientError(error) &&
    error.status === 503 &&
    /^AI_(?:SERVICE_)?BUSY(?:_TIMEOUT)?$/.test(error.code ?? "")
  );
}

/** How the platforms say that there is no connection. */
const NO_CONNECTION =
  /failed to fetch|networkerror|network request failed|load failed|the network connection was lost/i;

/** Whether the same call may succeed a little later. */
export function isRetryableNetworkError(error: unknown): boolean {
  if (!isApiClientError(error)) return error instanceof Error && NO_CONNECTION.test(error.message);
  const { kind, status = 0 } = error;
  return kind === "timeout" || kind === "network" || (kind === "http" && status >= 500);
}

/** The server says what is wrong with its disk. */
const FULL_DISK = 507;

/** A server that says why it failed, or that an AI failed it, is there. */
export function isLostConnection(error: unknown): boolean {
  if (!isRetryableNetworkError(error)) return false;
  if (!isApiClientError(error) || error.kind === "network") return true;
  const isExplained =
    error.status === FULL_DISK || (Boolean(error.code) && error.code !== "SYSTEM_UNHANDLED");
  return !isExplained && !error.url.includes("/api/ai/");
}

// Making errors

export function timeoutError(url: string, method: string, timeoutMs: number): ApiClientError {
  const seconds = Math.round(timeoutMs / 1000);
  return new ApiClientError(`Request timed out after ${seconds}s.`, { kind: "timeout", url, method });
}

/** Whatever was thrown while the call was under way, as the one type of error. */
export function toApiClientError(
  url: string,
  method: string,
  thrown: unknown,
  noMessage = UNREACHABLE_TEXT,
): ApiClientError {
  if (isApiClientError(thrown)) return thrown;
  const { name, message } = thrown instanceof Error ? thrown : { name: "", message: "" };
  const text = message.trim();
  if (name === "AbortError" || (text !== "" && isCancellationMessage(text))) {
    return new ApiClientError(CANCELLED_TEXT, { kind: "abort", url, method, cause: thrown });
  }
  // "Failed to fetch" tells nobody what to do.
  const reason = NO_CONNECTION.test(text) ? UNREACHABLE_TEXT : text || noMessage;
  return new ApiClientError(reason, { kind: "network", url, method, cause: thrown });
}

/** For calls whose failures are shown as they are: the message of what is thrown is the text for the person. */
export async function withErrorText<Result>(fallback: string, call: () => Promise<Result>): Promise<Result> {
  try {
    return await call();
  } catch (error) {
    throw new Error(apiErrorMessage(error, fallback), { cause: error });
  }
}

/** Why something failed on this device, in its own words; `apiErrorMessage` is for what the server refused. */
export function failureText(error: unknown, fallback: string): string {
  return (error instanceof Error && error.message.trim()) || fallback;
}

// What the person reads

const NO_AI_KEY_TEXT =
  "Resume generation is unavailable: OPENAI_API_KEY is not set on the sync backend (.env).";

/** Shown without code and reference, which would tell the person nothing more. */
const FIXED_TEXTS: Readonly<Record<string, string>> = {
  OPENAI_NOT_CONFIGURED: NO_AI_KEY_TEXT,
  AI_OPENAI_NOT_CONFIGURED: NO_AI_KEY_TEXT,
};

/** Here the failure's own message is shown alone, and these when it has none. */
const TEXTS_WITHOUT_MESSAGE: Readonly<Record<string, string>> = {
  AUTH_EMAIL_DELIVERY_FAILED:
    "We could not send the verification email. Your account was not created - check server email settings or try again.",
  AUTH_EMAIL_NOT_VERIFIED: "Confirm your email before signing in.",
  timeout: "The request timed out. Check the backend URL and try again.",
  abort: CANCELLED_TEXT,
  network: UNREACHABLE_TEXT,
};

/** The text to show for any failure. */
export function apiErrorMessage(error: unknown, fallback = "Request failed"): string {
  if (!isApiClientError(error)) {
    const isCancelled = error instanceof Error && error.message.trim() !== "" && isCancellationError(error);
    return isCancelled ? CANCELLED_TEXT : messageForPlainError(error, fallback);
  }
  const fixed = ownEntry(FIXED_TEXTS, error.code ?? "");
  if (fixed) return fixed;
  const standard =
    ownEntry(TEXTS_WITHOUT_MESSAGE, error.code ?? "") ?? ownEntry(TEXTS_WITHOUT_MESSAGE, error.kind);
  return standard ? error.message.trim() || standard : formatApiErrorMessage(error, fallback);
}

/** The same, but null for a cancellation, which is not worth a word. */
export function userFacingError(error: unknown, fallback = "Request failed"): string | null {
  return isCancellationError(error) ? null : apiErrorMessage(error, fallback);
}

const NO_TEXT = "Something went wrong. Try again.";

export function formatApiErrorMessage(error: ApiClientError, fallback = NO_TEXT): string {
  const text = messageForApiError(error, fallback);
  const code = error.code?.trim();
  const marks = [
    code && !text.includes(`[${code}]`) && `[${code}]`,
    error.requestId && (error.status ?? 0) >= 500 && `(ref: ${error.requestId})`,
  ];
  return [text, ...marks].filter(Boolean).join(" ");
}

export function messageForApiError(error: ApiClientError, fallback: string): string {
  const code = error.code?.trim() ?? "";
  const message = error.message.trim();
  const isGeneric = isGenericErrorMessage(message);
  const known = ownEntry(API_ERROR_MESSAGES, code);
  if (known && (isGeneric || code !== "SYSTEM_UNHANDLED")) return known;
  if (code.includes("_VALIDATION_")) return (isGeneric ? fallback : message) + validationDetailSuffix(error);
  if (!isGeneric) return knownMessageText(message) ?? message;
  return error.status === 403 ? "You do not have permission to do that on this profile." : fallback;
}

export function messageForPlainError(error: unknown, fallback = NO_TEXT): string {
  if (isApiClientError(error)) return formatApiErrorMessage(error, fallback);
  const message = error instanceof Error ? error.message.trim() : "";
  if (!message || message.toLowerCase() === "jobapierror") return fallback;
  return knownMessageText(message) ?? message;
}

export function validationDetailSuffix({ errorDetails }: ApiClientError): string {
  const { field, rule, location } = errorDetails ?? {};
  if (!field) return "";
  return ` (${[field, rule, location && `@ ${location}`].filter(Boolean).join(", ")})`;
}

export function isGenericErrorMessage(text: string): boolean {
  return /^(?:jobapierror|internal server error|something went wrong\.? try again\.?)?$/i.test(text.trim());
}

function knownMessageText(message: string): string | undefined {
  const text = message.toLowerCase();
  const pattern = API_ERROR_MESSAGE_PATTERNS.find(([phrase]) => text.includes(phrase));
  return pattern && API_ERROR_MESSAGES[pattern[1]];
}

/** For banners of what keeps trying. */
export function backendRetryMessage(error: unknown): string {
  if ((apiErrorStatus(error) ?? 0) >= 500) {
    return "The backend is unavailable right now. Kestrova will keep retrying automatically.";
  }
  return isApiClientError(error) && error.kind === "timeout"
    ? "The backend is taking too long to respond. Kestrova will keep retrying automatically."
    : "Connection to the backend was lost. Kestrova will keep retrying automatically.";
}
