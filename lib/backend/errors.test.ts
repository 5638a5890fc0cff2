/*
 * Checks how failed backend calls become text for a person and how they are sorted into cancelled,
 * retryable, forbidden and busy. Errors come from two builders, one for replies with a status and
 * one for failures without, or from `toApiClientError` fed with what a platform throws. The table
 * pins down the order in which `apiErrorMessage` consults its sources: fixed texts, the failure's
 * own message, texts by code, then the fallback. The later tests wrap errors once more, to show
 * that the original cause still decides. Nothing is sent over the network.
 */
import { describe, expect, it } from "vitest";
import {
  ApiClientError,
  type ApiErrorFields,
  apiErrorMessage,
  backendRetryMessage,
  failureText,
  isAiBusyError,
  isCancellationError,
  isForbiddenError,
  isRetryableNetworkError,
  JobApiError,
  toApiClientError,
  userFacingError,
  withErrorText,
} from "./errors";

/**
 * Both fields are required of every client error, but no expectation here depends on them.
 */
const at = { url: "http://localhost/api/jobs", method: "GET" };
/**
 * `fields` is spread last, so a case may replace the address or method too. `JobApiError` itself
 * sets the kind to "http".
 */
const refusal = (status: number, message: string, fields: Partial<ApiErrorFields> = {}) =>
  new JobApiError(status, message, { ...at, ...fields });
/**
 * These carry no status, so the kind alone picks the text. With an empty message, "timeout",
 * "abort" and "network" have a standard text, while "parse" ends at the fallback.
 */
const failure = (kind: "network" | "timeout" | "abort" | "parse", message = "") =>
  new ApiClientError(message, { ...at, kind });

describe("what the person reads", () => {
  // Shown as "(email, format, @ body)". Without `field` the whole suffix would be left out, even
  // if the other two were set.
  const details = { field: "email", rule: "format", location: "body" };
  // A known code's text beats the server's message, except that SYSTEM_UNHANDLED keeps a message
  // that says something, such as the full disk. The reference appears only from status 500 on, so
  // "r1" is missing in the first row and present in the second. "constructor" is a name that every
  // plain object inherits: a lookup that ignored ownership would find a function instead of a
  // text. The last rows show that a bare class name, or a thrown object that is no `Error`, tells
  // the person nothing and gives way to the fallback.
  it.each<[shown: string, error: unknown]>([
    [
      "Profile edits are not shared for this profile. [PROFILES_SHARE_EDIT_FORBIDDEN]",
      refusal(403, "no", { code: "PROFILES_SHARE_EDIT_FORBIDDEN", requestId: "r1" }),
    ],
    [
      "The disk is full. [SYSTEM_UNHANDLED] (ref: r1)",
      refusal(500, "The disk is full.", { code: "SYSTEM_UNHANDLED", requestId: "r1" }),
    ],
    [
      "The server encountered a problem. Try again in a moment. [SYSTEM_UNHANDLED] (ref: r1)",
      refusal(500, "Internal Server Error", { code: "SYSTEM_UNHANDLED", requestId: "r1" }),
    ],
    [
      "Not an address. (email, format, @ body) [AUTH_VALIDATION_EMAIL]",
      refusal(400, "Not an address.", { code: "AUTH_VALIDATION_EMAIL", errorDetails: details }),
    ],
    [
      "Fallback [X_VALIDATION_Y]",
      refusal(400, "Something went wrong. Try again.", { code: "X_VALIDATION_Y" }),
    ],
    ["This profile is not available in your workspace.", refusal(404, "Sorry, PROFILE not found")],
    [
      "You do not have permission to do that on this profile.",
      refusal(403, "something went wrong try again"),
    ],
    ["Fallback", refusal(404, "")],
    ["Weird [constructor]", refusal(400, "Weird", { code: "constructor" })],
    ["Confirm your email before signing in.", refusal(403, " ", { code: "AUTH_EMAIL_NOT_VERIFIED" })],
    [
      "Resume generation is unavailable: OPENAI_API_KEY is not set on the sync backend (.env).",
      refusal(503, "no key", { code: "AI_OPENAI_NOT_CONFIGURED" }),
    ],
    ["Request timed out after 30s.", failure("timeout", "Request timed out after 30s.")],
    [
      "Could not reach the server. Check the backend URL and network connection.",
      toApiClientError(at.url, at.method, new TypeError("Failed to fetch")),
    ],
    ["Stream ended.", failure("parse", "Stream ended.")],
    ["Request was cancelled.", new Error("The user aborted a request.")],
    ["This job is no longer available.", new Error("Job not found: 7")],
    ["Fallback", new Error("JobApiError")],
    ["Fallback", { message: "not an error" }],
  ])("%s", (shown, error) => {
    // The fallback is passed explicitly and differs from the default "Request failed", so a row
    // that shows it proves that the caller's text was used.
    expect(apiErrorMessage(error, "Fallback")).toBe(shown);
  });
});

it("says that there is no server also where a failure's own reason is shown", () => {
  // The message matches `NO_CONNECTION`, so it is replaced when the error is made, not when it is
  // shown.
  const lost = toApiClientError(at.url, at.method, new TypeError("Failed to fetch"));
  // `failureText` reads only the error's message and takes the fallback just when that is blank.
  // It therefore depends on the replacement made before.
  expect(failureText(lost, "Could not start Google sign-in.")).toBe(
    "Could not reach the server. Check the backend URL and network connection.",
  );
});

it("says nothing of a cancellation, but shows a refusal that speaks of one", async () => {
  // The first is known by its name "AbortError" and gets the kind "abort". The other two are plain
  // errors, judged by their wording, where an empty message counts as a cancellation.
  const cancelled = [
    toApiClientError(at.url, at.method, new DOMException("signal is aborted without reason", "AbortError")),
    new Error("cancelled"),
    new Error(""),
  ];
  // The arrow function keeps the index that `map` passes from landing in the `fallback` parameter.
  expect(cancelled.map((error) => userFacingError(error))).toEqual([null, null, null]);

  // "aborted" would count as a cancellation in a plain error. Here the kind "http" outweighs the
  // wording.
  const refused = refusal(409, "The import was aborted by the server.");
  // `withErrorText` throws a plain `Error` with the same words, so only its `cause` still tells
  // that the server refused. The `catch` turns the rejection into a value to inspect.
  const retold = await withErrorText("Import failed.", () => Promise.reject(refused)).catch((error) => error);
  for (const error of [refused, retold]) {
    expect(isCancellationError(error)).toBe(false);
    expect(userFacingError(error)).toBe("The import was aborted by the server.");
  }
  // The opposite case: a real cancellation stays silent after it was wrapped, because the cause
  // has the kind "abort".
  const stopped = withErrorText("Import failed.", () =>
    Promise.reject(failure("abort", "Request was cancelled.")),
  );
  expect(userFacingError(await stopped.catch((error) => error))).toBeNull();
});

it("tells apart what may succeed later, what is forbidden and a busy AI", () => {
  // The order matters, as the expected list below is matched by position.
  const errors = [
    refusal(500, ""),
    refusal(429, ""),
    failure("timeout"),
    failure("network"),
    failure("abort"),
    failure("parse"),
    new TypeError("Failed to fetch"),
    new Error("No such thing"),
  ];
  // A 429 is not retryable by this measure, since only statuses from 500 on count. The bare
  // `TypeError` does count, through its wording, though it never became a client error.
  expect(errors.map(isRetryableNetworkError)).toEqual([true, false, true, true, false, false, true, false]);

  // The last code contains FORBIDDEN but does not end with it, so the pattern must not match.
  const codes = ["PROFILE_SHARE_APPLY_FORBIDDEN", "ORG_CALENDAR_MUTATE_FORBIDDEN", "ORG_FORBIDDEN_NAME"];
  // Status 400 leaves the decision to the code alone.
  expect(codes.map((code) => isForbiddenError(refusal(400, "", { code })))).toEqual([true, true, false]);
  // And here the status decides without any code.
  expect(isForbiddenError(refusal(403, ""))).toBe(true);

  // Status and code must both fit: the same AI_BUSY counts with 503 and not with 500.
  const busy = (status: number, code: string) => isAiBusyError(refusal(status, "", { code }));
  expect([busy(503, "AI_SERVICE_BUSY_TIMEOUT"), busy(503, "AI_BUSY"), busy(500, "AI_BUSY")]).toEqual([
    true,
    true,
    false,
  ]);
  // Only the opening is compared, which is enough to tell this banner from those for a timeout and
  // a lost connection.
  expect(backendRetryMessage(refusal(502, ""))).toMatch(/^The backend is unavailable right now/);
});
