/*
 * Checks when the retry helpers call again, when they give up and what the user is told meanwhile.
 * Time is faked, so waits of many seconds pass at once and add up to exact numbers. Most schedules
 * go through momentsOfCalls, which lets every call fail and notes when each began, in milliseconds
 * since the start.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { subscribeToasts, type ToastMessage } from "#client/ui/toastBus";
import { ApiClientError, JobApiError } from "#lib/backend/errors";
import {
  describeAiRetryError,
  type RetryOptions,
  retryWithBackoff,
  sendAcrossBreaks,
  sleepWithAbort,
  withAiBusyRetry,
} from "./retry";

const at = { url: "/", method: "GET" };
const refusal = (status: number, fields: { code?: string; retryAfterMs?: number } = {}) =>
  new JobApiError(status, "No", { ...at, ...fields });

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** The moments of the calls, all of which fail. */
async function momentsOfCalls(error: Error, run: (call: () => Promise<never>) => Promise<unknown>) {
  const start = Date.now();
  const moments: number[] = [];
  const failing = run(async () => {
    moments.push(Date.now() - start);
    throw error;
  });
  // Caught before the timers run, so that a failure during them is not reported as an unhandled
  // rejection.
  const failure = failing.catch((thrown) => thrown);
  await vi.runAllTimersAsync();
  return { moments, failure: await failure };
}

// Waits double from 800: 800, 1600 and 3200 put the calls at 0, 800, 2400 and 5600. The AI gets
// six calls and a higher ceiling, so its fifth wait is the full 12,800. The limit on attempts is
// looked at after a failure, which is why 0 still makes one call.
it.each<[string, Error, RetryOptions | "ai" | "slow", number[]]>([
  ["a broken server", refusal(500), {}, [0, 800, 2400, 5600]],
  ["too many requests", refusal(429), {}, [0]],
  ["a cancellation", new ApiClientError("", { ...at, kind: "abort" }), { shouldRetry: () => true }, [0]],
  ["no attempts", refusal(500), { maxAttempts: 0 }, [0]],
  ["a long hint", refusal(503, { retryAfterMs: 45_000 }), { maxAttempts: 2 }, [0, 12_000]],
  ["a busy AI", refusal(503, { code: "AI_BUSY" }), "ai", [0, 800, 2400, 5600, 12_000, 24_800]],
  ["a model that took too long", refusal(503, { code: "AI_BUSY_TIMEOUT" }), "slow", [0]],
  ["an AI out of reach", new Error("OpenAI said no"), "ai", [0, 800, 2400, 5600, 12_000, 24_800]],
])("repeats after %s", async (_, error, options, expected) => {
  const { moments, failure } = await momentsOfCalls(error, (call) =>
    typeof options === "string"
      ? withAiBusyRetry(call, { isSlow: options === "slow" })
      : retryWithBackoff(call, options),
  );
  expect(moments).toEqual(expected);
  expect(failure).toBe(error);
});

it("ends a wait when the caller cancels", async () => {
  const calling = new AbortController();
  const { moments, failure } = await momentsOfCalls(refusal(500), (call) => {
    // Falls between the third call at 2400 and the fourth due at 5600, so the wait itself has to
    // reject.
    setTimeout(() => calling.abort(), 3000);
    return retryWithBackoff(call, { signal: calling.signal });
  });
  expect(moments).toEqual([0, 800, 2400]);
  expect(failure).toMatchObject({ message: "Request was cancelled." });
});

it("sends a file again after a break, but not when it took longer than a server allows", async () => {
  const cut = new ApiClientError("Failed to fetch", { ...at, kind: "network" });
  const sendFor = (ms: number) =>
    momentsOfCalls(cut, (call) => sendAcrossBreaks(() => sleepWithAbort(ms).then(call), { hasFile: true }));
  // The fifth wait would be 12,800 but is cut to 12,000, hence 24,000 and not the 24,800 of the
  // AI.
  expect((await sendFor(0)).moments).toEqual([0, 800, 2400, 5600, 12_000, 24_000]);
  expect((await sendFor(300_000)).moments).toEqual([300_000]);
});

it("tells the user why an answer of the AI takes longer", async () => {
  const toasts: ToastMessage[] = [];
  const stop = subscribeToasts((toast) => toasts.push(toast));
  const error = refusal(503, { code: "AI_BUSY", retryAfterMs: 5000 });
  const calls = [error, refusal(503, { code: "AI_BUSY" })];
  const answer = withAiBusyRetry(async () => {
    const failure = calls.shift();
    if (failure) throw failure;
    return "answer";
  });
  await vi.runAllTimersAsync();
  expect(await answer).toBe("answer");
  stop();
  // One toast for each wait. Without a hint from the server no seconds are named, though the wait
  // is known to be 1600 ms.
  expect(toasts.map(({ message }) => message)).toEqual([
    "The AI service is busy. Retrying in 5s…",
    "The AI service is busy. Retrying…",
  ]);
});

// The first 502 counts as the AI's trouble because of its text, and the two refusals with 400
// differ only in the word OpenAI.
it.each([
  [new Error("aborted"), "unknown", "", false],
  [new JobApiError(502, "502 Bad gateway", at), "backend-openai", "OpenAI connection was interrupted.", true],
  [new JobApiError(400, "OpenAI refused", at), "backend-openai", "OpenAI error: OpenAI refused", false],
  [new TypeError("Failed to fetch"), "client-backend", "Connection to the backend was lost.", true],
  [new JobApiError(400, "No such notes", at), "unknown", "No such notes", false],
  [refusal(503, { code: "AI_BUSY" }), "backend-openai", "The AI service is busy.", true],
])("describes %s", (error, scope, message, retryable) => {
  expect(describeAiRetryError(error)).toMatchObject({
    scope,
    message: expect.stringContaining(message),
    retryable,
  });
});
