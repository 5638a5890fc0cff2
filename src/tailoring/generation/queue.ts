/**
 * Waits for generations in the server's queue. Their outcome is pushed; a poll finds it where the push was lost, and
 * whichever comes first counts.
 */

import { requireSyncTarget } from "#client/backend/askAi";
import { callServer } from "#client/backend/callServer";
import { cancelGeneration, fetchGenerationStatuses, startGeneration } from "#client/backend/generations";
import { retryWithBackoff, withAiBusyRetry } from "#client/backend/retry";
import { subscribeWorkspaceSync, type WorkspaceSyncPatch } from "#client/backend/workspaceSync";
import { ApiClientError } from "#lib/backend/errors";
import { parseProgressKey, progressKeyOfEvent } from "#lib/jobs/rows";
import type { SyncTarget } from "#lib/records/session";
import type { GenerationRequest, GenerationResult, GenerationStatusItem } from "#lib/records/tailoring";
import { resumeHasContent } from "#lib/resume/content";
import {
  canonicalizeApplicationResult,
  mergeApplicationResult,
  normalizeApplicationResult,
} from "#lib/resume/results";

const GENERATION_POLL_INTERVAL_MS = 10_000;
const GENERATION_STATUS_BATCH_SIZE = 50;
/**
 * Counted from enrolment in the poll and checked only after a pass, so a run ends at the first
 * pass beyond it.
 */
const GENERATION_QUEUE_TIMEOUT_MS = 1_200_000;

/** The reason of an abort that only ends the waiting: the server goes on, and keeps the result. */
export const WALK_AWAY = "walk away";

export interface Watching {
  onProgress(percent: number, stage?: string): void;
  signal: AbortSignal;
}

/**
 * One caller's wait for one run. A retry makes a new waiter, so nothing here carries over from a
 * failed attempt.
 */
interface GenerationWaiter extends Watching {
  config: SyncTarget;
  progressKey: string;
  tailorCreditKey?: string;
  /**
   * Unset until the start is answered. Once it is set, events count by this id and no longer by
   * the chip's key.
   */
  generationId?: string;
  pollEnrolledAt?: number;
  /** The server told how far it is before it answered the start. */
  isBegun?: true;
  /** Outcomes of the chip that came before the start was answered. They may be those of an earlier run. */
  early: GenerationStatusItem[];
  resolve(result: GenerationResult): void;
  reject(error: unknown): void;
}

/**
 * The enrolled waiters: the poll asks for exactly these ids, and runs only while there are some.
 */
const generationWaitersById = new Map<string, GenerationWaiter>();
/**
 * Finds the waiter of a chip whose run has no known id yet. A newer run of the chip replaces the
 * older entry.
 */
const generationWaitersByProgressKey = new Map<string, GenerationWaiter>();

// Starting

/** A failure that may pass starts the generation again, with the same credit key. */
export async function runQueuedGeneration(
  request: GenerationRequest,
  watching: Watching,
): Promise<GenerationResult> {
  // Read once, so that each retry goes to the same target.
  const target = requireSyncTarget();
  return withAiBusyRetry(() => startAsyncGeneration(target, request, watching), { signal: watching.signal });
}

function startAsyncGeneration(target: SyncTarget, request: GenerationRequest, watching: Watching) {
  return waitForGeneration(target, request, watching, async () => {
    const { generationId, status } = await startGeneration(target, request);
    // Whatever the answer says, the run is taken as under way here, and its outcome is left to a
    // push or the poll. Only a run that is really queued gets the label.
    return { generationId, status: "queued", stage: status === "queued" ? "Queued…" : undefined };
  });
}

/** What became of the generations that were started for these chips before this window opened. */
export async function findGenerations(
  progressKeys: readonly string[],
  signal: AbortSignal,
): Promise<GenerationStatusItem[]> {
  const found: GenerationStatusItem[] = [];
  for (const keys of inBatches(progressKeys)) {
    // The target is read anew at each attempt. Attempts have no limit, so only the signal ends the
    // asking while the server cannot be reached.
    const ask = () => fetchGenerationStatuses(requireSyncTarget(), keys, "progressKeys");
    found.push(...(await retryWithBackoff(ask, { maxAttempts: Number.POSITIVE_INFINITY, signal })));
  }
  return found;
}

/**
 * The known item stands in for the answer to a start. It is applied right after enrolment, so a
 * run that is already done settles without waiting for the poll.
 */
export function rejoinGeneration(item: GenerationStatusItem, progressKey: string, watching: Watching) {
  return waitForGeneration(requireSyncTarget(), { progressKey }, watching, async () => item);
}

/**
 * Registers the waiter by chip, calls `begin`, then enrols it by run id. From there the first of a
 * push, a poll, an abort or the time limit settles the promise, and the clean-up follows in
 * `finally`.
 */
function waitForGeneration(
  config: SyncTarget,
  { progressKey, tailorCreditKey }: Pick<GenerationWaiter, "progressKey" | "tailorCreditKey">,
  watching: Watching,
  begin: () => Promise<GenerationStatusItem>,
): Promise<GenerationResult> {
  const { signal } = watching;
  // A listener added to a signal that has already aborted would not be called, and the run would
  // start all the same.
  if (signal.aborted) return Promise.reject(new Error("cancelled"));
  // Must come before `begin`, since an outcome can be pushed before the start is answered.
  ensureGenerationEventsSubscribed();

  const { promise, ...settlers } = deferred<GenerationResult>();
  const waiter: GenerationWaiter = {
    ...watching,
    ...settlers,
    config,
    progressKey,
    tailorCreditKey,
    early: [],
  };
  generationWaitersByProgressKey.set(progressKey, waiter);

  // Called at the abort and again once the start is answered. The second call has the run's id,
  // which the first may have lacked.
  const cancelWaiterGeneration = () => signal.reason !== WALK_AWAY && cancelGeneration(config, waiter);
  const abortListener = () => {
    cancelWaiterGeneration();
    waiter.reject(new Error("cancelled"));
  };
  signal.addEventListener("abort", abortListener, { once: true });

  // The start is never broken off: the cancel may overtake it, and then only its answer tells what to stop.
  begin().then((item) => {
    // Set before anything is applied: from now on an event with another id is ignored, not kept as
    // early.
    waiter.generationId = item.generationId;
    if (signal.aborted) return cancelWaiterGeneration();
    // The statuses below are looked up by id, so they would be lost if the waiter were not
    // enrolled first.
    enrolGenerationPolling(waiter, item.generationId);
    // "Queued" is old news then.
    for (const status of waiter.isBegun ? waiter.early : [item, ...waiter.early])
      applyGenerationStatus(status);
  }, waiter.reject);

  return promise.finally(() => {
    signal.removeEventListener("abort", abortListener);
    releaseGenerationWaiter(waiter);
  });
}

function deferred<Value>() {
  let resolve!: (value: Value) => void;
  let reject!: (error: unknown) => void;
  const promise = new Promise<Value>((...settlers) => {
    // The executor runs at once, so both are assigned before `deferred` returns.
    [resolve, reject] = settlers;
  });
  return { promise, resolve, reject };
}

function releaseGenerationWaiter(waiter: GenerationWaiter): void {
  const { generationId = "", progressKey } = waiter;
  // Clean-up runs a little after the promise settles, and by then a new run of the same chip may
  // hold the entry. Only the waiter's own entries are removed.
  if (generationWaitersById.get(generationId) === waiter) generationWaitersById.delete(generationId);
  if (generationWaitersByProgressKey.get(progressKey) === waiter)
    generationWaitersByProgressKey.delete(progressKey);
  if (generationWaitersById.size === 0) stopGenerationPolling();
}

// What the server says

let generationEventsSubscribed = false;

/**
 * One subscription serves all waiters, however many runs are started.
 */
function ensureGenerationEventsSubscribed(): void {
  if (generationEventsSubscribed) return;
  generationEventsSubscribed = true;
  subscribeWorkspaceSync(applyGenerationEvent);
}

function applyGenerationEvent(event: WorkspaceSyncPatch): void {
  const status = statusOfEvent(event);
  if (status) applyGenerationStatus(status);
}

function statusOfEvent(event: WorkspaceSyncPatch): GenerationStatusItem | undefined {
  switch (event.op) {
    case "generation.queued":
      return { ...event, status: "queued" };
    case "generation.started":
    case "generation.progress":
      return { ...event, status: "running" };
    case "generation.result":
      return { ...event, status: "done" };
    case "generation.failed":
      // The event carries `message` and `code` itself, so it doubles as the error.
      return { ...event, status: "failed", error: event };
    case "generation.cancelled":
      return { ...event, status: "cancelled" };
  }
}

/**
 * Pushes, polls and the answer to a start all end here. An item is matched by run id first; the
 * chip's key counts only for a run whose id is not known yet.
 */
function applyGenerationStatus(item: GenerationStatusItem): void {
  const { status, error } = item;
  const isUnderWay = status === "queued" || status === "running";
  const waiter = generationWaitersById.get(item.generationId);
  if (!waiter) {
    const starting = generationWaitersByProgressKey.get(progressKeyOfEvent(item) ?? "");
    // A waiter that knows its id was not found under this one, so the item is about another run of
    // the chip.
    if (!starting || starting.generationId) return;
    // Progress is shown at once, while an outcome is held back until the id tells whose it is.
    if (isUnderWay) {
      starting.isBegun = true;
      starting.onProgress(item.pct ?? 0, item.stage);
    } else starting.early.push(item);
  } else if (isUnderWay) {
    waiter.onProgress(item.pct ?? 0, item.stage);
  } else if (status === "done" && item.result) {
    // A "done" without a result does not get here, and the waiter goes on waiting.
    completeGeneration(waiter, item.result);
  } else if (status === "failed") {
    const code = error?.code || "RESUME_GENERATION_FAILED";
    // All but a model that was too slow may do better in another run.
    fail(waiter, code === "AI_BUSY_TIMEOUT" ? 424 : 500, error?.message || "Generation failed.", code);
  } else if (status === "cancelled") {
    waiter.reject(new Error("cancelled"));
  }
}

/**
 * May ask the server for the resume, and a failure of that request rejects the waiter. If a push
 * and a poll both get here, the promise keeps whichever settles first.
 */
function completeGeneration(waiter: GenerationWaiter, result: Record<string, unknown>): void {
  hydrateGenerationResult(result, waiter).then(waiter.resolve, waiter.reject);
}

/**
 * Gives a failure told by push, poll or time limit the form of a failed start request, so that the
 * retry around it can judge it by status and code.
 */
function fail(waiter: GenerationWaiter, status: number, message: string, code: string): void {
  const url = `${waiter.config.serverUrl}/api/ai/resume/generate/async`;
  waiter.reject(new ApiClientError(message, { kind: "http", status, url, method: "POST", code }));
}

/** A result that the server has stored may come without its resume. */
async function hydrateGenerationResult(
  sent: Record<string, unknown>,
  { config, progressKey }: GenerationWaiter,
): Promise<GenerationResult> {
  const result: GenerationResult = { ...sent, ...normalizeApplicationResult(sent) };
  const chip = parseProgressKey(progressKey);
  // Only a stored result without content is worth a request, and only a key that parses says which
  // application to ask for.
  if (resumeHasContent(result) || !result.persisted || !chip) return result;
  const { application } = await callServer(config, "GET /api/jobs/applications/:jobId/:profileId", {
    jobId: chip.rowId,
    profileId: chip.profileId,
  });
  return canonicalizeApplicationResult(
    mergeApplicationResult(null, result, normalizeApplicationResult(application)),
  );
}

// The poll

let generationPollTimer: ReturnType<typeof setInterval> | undefined;
/**
 * Keeps a pass that outlasts the interval from being overtaken by the next.
 */
let generationPollInFlight = false;

function enrolGenerationPolling(waiter: GenerationWaiter, generationId: string): void {
  // Must precede the start of the poll, whose first pass returns at once when nobody is enrolled.
  generationWaitersById.set(generationId, waiter);
  waiter.pollEnrolledAt = Date.now();
  startGenerationPolling();
}

function startGenerationPolling(): void {
  if (generationPollTimer) return;
  generationPollTimer = setInterval(pollGenerationStatuses, GENERATION_POLL_INTERVAL_MS);
  // The first pass does not wait for the interval. Runs enrolled while the timer is on join a
  // later pass.
  void pollGenerationStatuses();
}

function stopGenerationPolling(): void {
  clearInterval(generationPollTimer);
  generationPollTimer = undefined;
  // Otherwise a pass still under way would make the first pass of the next start return at once.
  generationPollInFlight = false;
}

async function pollGenerationStatuses(): Promise<void> {
  const [first] = generationWaitersById.values();
  if (generationPollInFlight || !first) return;
  generationPollInFlight = true;
  try {
    // The ids are copied first, because waiters may leave the map while an answer is awaited.
    for (const ids of inBatches([...generationWaitersById.keys()])) {
      for (const item of await fetchGenerationStatuses(first.config, ids)) applyGenerationStatus(item);
    }
  } catch {
    // The next pass asks again.
  }
  generationPollInFlight = false;
  // Also reached when the request failed, so a server that answers with errors cannot hold a run
  // beyond its limit.
  expireGenerationWaiters();
}

function expireGenerationWaiters(): void {
  for (const waiter of generationWaitersById.values()) {
    // With passes every 10,000 ms and instant answers, a run enrolled at 0 is kept at 1,200,000
    // and fails at 1,210,000. Progress does not extend the time.
    if (Date.now() - (waiter.pollEnrolledAt ?? 0) <= GENERATION_QUEUE_TIMEOUT_MS) continue;
    fail(
      waiter,
      504,
      "Resume generation timed out while waiting in the queue.",
      "RESUME_GENERATION_QUEUE_TIMEOUT",
    );
  }
}

function inBatches(values: readonly string[]): string[][] {
  // 120 ids give ceil(120 / 50) = 3 slices of 50, 50 and 20. No ids give no slice, and so no
  // request.
  return Array.from({ length: Math.ceil(values.length / GENERATION_STATUS_BATCH_SIZE) }, (_, index) =>
    values.slice(index * GENERATION_STATUS_BATCH_SIZE, (index + 1) * GENERATION_STATUS_BATCH_SIZE),
  );
}
