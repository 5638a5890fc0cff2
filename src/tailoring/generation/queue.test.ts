/*
 * Drives the generation queue through its public entry, with a stubbed `fetch` and fake timers in
 * place of the real poll interval and time limit. A run's promise is turned into plain text, a
 * resume name or an error message, which the tests compare. Outcomes reach a run by a pushed event
 * or through `statuses`, which the stub reads at each poll. The queue keeps its waiters and its
 * timer in module state that the tests share, so each run is aborted when its test finishes.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setSyncConfigOverride } from "#client/backend/syncConfig";
import { publishWorkspaceSync, type WorkspaceSyncPatch } from "#client/backend/workspaceSync";
import type { GenerationRequest } from "#lib/records/tailoring";
import { runQueuedGeneration } from "./queue";

/** A server that takes every start, and says of each run what `statuses` holds. */
let asked: URL[];
/**
 * Keyed by run id. An id without an entry is reported as queued.
 */
let statuses: Record<string, object>;
let started: number;

beforeEach(() => {
  [asked, statuses, started] = [[], {}, 0];
  vi.useFakeTimers();
  setSyncConfigOverride({ serverUrl: "http://server.test", clientId: "ana" });
  vi.stubGlobal("fetch", async (address: string) => {
    const url = new URL(address);
    asked.push(url);
    const ids = url.searchParams.get("ids")?.split(",") ?? [];
    const isStart = url.pathname.endsWith("/async");
    // One body serves each endpoint, and the caller reads the field it needs. The stored resume is
    // for a result that came without one.
    return Response.json({
      generationId: isStart && `g${++started}`,
      generations: ids.map((generationId) => ({ generationId, status: "queued", ...statuses[generationId] })),
      application: { resumeJson: { name: "Stored" } },
    });
  });
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

function run(jobId: string) {
  const stop = new AbortController();
  onTestFinished(() => stop.abort());
  const request = { jobId, profileId: "p", progressKey: `${jobId}::p` } as GenerationRequest;
  const outcome = runQueuedGeneration(request, { onProgress() {}, signal: stop.signal }).then(
    ({ resumeJson }) => resumeJson.name,
    (error) => error.message,
  );
  return { outcome, abort: () => stop.abort() };
}

/**
 * The key is that of `run("a")` whatever id is pushed, so a foreign id tests that the id decides.
 */
const push = (op: string, generationId: string, name?: string) =>
  publishWorkspaceSync({
    op,
    generationId,
    progressKey: "a::p",
    result: { resumeJson: { name } },
  } as WorkspaceSyncPatch);
/**
 * Even 0 ms is of use: it lets pending promises go on.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

test("an outcome counts for its own run alone, also when it comes before the start is answered", async () => {
  const { outcome } = run("a");
  push("generation.cancelled", "earlier");
  push("generation.result", "earlier", "Old");
  push("generation.result", "g1", "New");
  await pass();
  expect(await outcome).toBe("New");
});

test("the poll asks in batches, finds what was never pushed, and ends with the last run", async () => {
  const runs = Array.from({ length: 120 }, (_, index) => run(`job${index}`));
  await pass();
  asked = [];
  statuses = {
    g1: { status: "done", result: { persisted: true } },
    g2: { status: "done" },
    g3: { status: "cancelled" },
  };
  await pass(10_000);
  // The request for the stored application has no `ids` and drops out of this list.
  expect(asked.flatMap(({ searchParams }) => searchParams.get("ids")?.split(",").length ?? [])).toEqual([
    50, 50, 20,
  ]);
  expect([await runs[0].outcome, await runs[2].outcome]).toEqual(["Stored", "cancelled"]);
  for (const { abort } of runs) abort();
  await pass();
  // `g2` was done but brought no result, so it went on waiting until its abort.
  expect([await runs[1].outcome, vi.getTimerCount()]).toEqual(["cancelled", 0]);
});

test("a run that fails or waits too long is started again", async () => {
  statuses = { g1: { status: "failed" } };
  const { outcome } = run("a");
  await pass(1_200_000);
  expect(started).toBe(2);
  // The second run began after the retry's delay, so its own limit falls somewhat later than that
  // of the first.
  await pass(20_000);
  push("generation.result", "g3", "Third");
  expect(await outcome).toBe("Third");
});

test("a model that was too slow for a resume is not asked for the same one again", async () => {
  statuses = { g1: { status: "failed", error: { message: "Too slow.", code: "AI_BUSY_TIMEOUT" } } };
  const { outcome } = run("a");
  await pass(1_200_000);
  expect([await outcome, started]).toEqual(["Too slow.", 1]);
});

test("a cancel that may overtake its start is sent again with the run's id", async () => {
  const { outcome, abort } = run("a");
  abort();
  await pass();
  expect(await outcome).toBe("cancelled");
  expect(asked.map(({ pathname }) => pathname.replace("/api/ai/resume/", ""))).toEqual([
    "generate/async",
    "generations/cancel-by-progress-key",
    "generations/g1/cancel",
  ]);
});
