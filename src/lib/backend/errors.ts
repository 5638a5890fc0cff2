export type ApiErrorKind = "http" | "network" | "timeout" | "abort" | "parse";

/** What the server says about a refused value. */
export interface ApiErrorDetails {
  field?: string;
  rule?: unknown;
  location?: unknown;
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
