/** Works through the stored runs, a few at a time and the oldest first. */
import { Refusal } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { abandonGeneration, tellOfGeneration } from "./generationRecords";
import type { StoredGeneration } from "./generationTables";
import { tailor } from "./tailor";

const MOST_AT_ONCE = 4;
/** Whoever is told to come back later than this hears now that there is no resume. */
const LONGEST_WAIT_MS = 10 * 60 * 1000;
const MOST_WAITS = 10;
const FAILED = "RESUME_GENERATION_FAILED";

interface Work {
  clientId: string;
  stopping: AbortController;
  pct: number;
  stage?: string;
}

export function openGenerationQueue(server: Server) {
  const { ai, data, write, print, onStop } = server;
  const working = new Map<string, Work>();
  /** The built-in writer takes one text of a person at a time: a second one would only keep a place from others. */
  const mostOfEach = ai.hasModel ? MOST_AT_ONCE : 1;
  let isStopped = false;
  let nextLook: NodeJS.Immediate | undefined;
  /** Until the AI service takes questions again; none is asked before. */
  let rest: NodeJS.Timeout | undefined;
  let restsUntil = 0;
  /** How often a run was sent back into the queue. */
  const waits = new Map<string, number>();

  /** After the write under way, and after the answer to it. */
  function lookSoon(): void {
    if (isStopped || nextLook || rest) return;
    nextLook = setImmediate(() => {
      nextLook = undefined;
      for (const run of data.generations.each({ status: "queued" }, { orderBy: "createdAt" })) {
        if (working.size >= MOST_AT_ONCE) return;
        const own = [...working.values()].filter(({ clientId }) => clientId === run.clientId);
        if (own.length >= mostOfEach) continue;
        // What cannot even be noted, on a full disk for one, is taken up again with the next start.
        work(run).catch((error) => print(`A generation is stuck.\n${error.stack}`));
      }
    });
  }

  /** The service has named a time: the run goes back into the queue, where its chip says so. */
  function queueAgain(run: StoredGeneration, error: unknown): boolean {
    const { retryAfterMs = 0 } = error instanceof Refusal ? error : {};
    const count = (waits.get(run.id) ?? 0) + 1;
    const present = data.generations.find({ id: run.id });
    if (!retryAfterMs || retryAfterMs > LONGEST_WAIT_MS || count > MOST_WAITS || !present) return false;
    waits.set(run.id, count);
    write(() => {
      data.generations.put({ ...present, status: "queued" });
      tellOfGeneration(server, run, "queued", { stage: "Queued…" });
    });
    if (performance.now() + retryAfterMs > restsUntil) {
      restsUntil = performance.now() + retryAfterMs;
      clearTimeout(rest);
      rest = setTimeout(() => {
        rest = undefined;
        lookSoon();
      }, retryAfterMs);
    }
    return true;
  }

  async function work(run: StoredGeneration): Promise<void> {
    const { id, clientId } = run;
    const state: Work = { clientId, stopping: new AbortController(), pct: 0 };
    const report = (pct: number, stage: string) => {
      if (isStopped || (pct === state.pct && stage === state.stage)) return;
      // Its job may have been removed.
      if (data.generations.find({ id })?.status !== "running") return state.stopping.abort();
      Object.assign(state, { pct, stage });
      tellOfGeneration(server, run, "progress", { pct, stage });
    };
    write(() => {
      data.generations.put({ ...run, status: "running" });
      tellOfGeneration(server, run, "started", { stage: "Reading posting..." });
    });
    working.set(id, state);
    try {
      await tailor(server, run, report, state.stopping.signal);
      waits.delete(id);
    } catch (error) {
      if (state.stopping.signal.aborted || queueAgain(run, error)) return;
      waits.delete(id);
      write(() => abandonGeneration(server, id, describe(error)));
    } finally {
      working.delete(id);
      lookSoon();
    }
  }

  function describe(error: unknown): StoredGeneration["error"] {
    const { retryAfterMs = 0 } = error instanceof Refusal ? error : {};
    if (retryAfterMs > LONGEST_WAIT_MS) {
      const minutes = Math.ceil(retryAfterMs / 60_000);
      const message = `The AI service takes no more questions for ${minutes} minutes: the limit of the server's key is reached.`;
      return { status: 424, message, code: FAILED };
    }
    if (error instanceof Refusal)
      return { status: error.status, message: error.message, code: error.code ?? FAILED };
    print(`A resume could not be tailored.\n${(error as Error).stack}`);
    // The same input would fail the same way, so it is nothing to try again.
    return {
      status: 422,
      message: "The resume could not be tailored. The server's log says why.",
      code: FAILED,
    };
  }

  // What was running when the server stopped is paid for, and begins anew.
  write(() => {
    for (const run of data.generations.list({ status: "running" }))
      data.generations.put({ ...run, status: "queued" });
  });
  lookSoon();
  onStop(() => {
    isStopped = true;
    clearImmediate(nextLook);
    clearTimeout(rest);
    for (const { stopping } of working.values()) stopping.abort();
  });

  return {
    add(run: StoredGeneration): void {
      data.generations.put(run);
      const queuePosition = data.generations.count({ status: "queued" });
      tellOfGeneration(server, run, "queued", { queuePosition, stage: "Queued…" });
      lookSoon();
    },
    cancel(id: string): void {
      waits.delete(id);
      abandonGeneration(server, id);
      working.get(id)?.stopping.abort();
    },
    progressOf(id: string): { pct?: number; stage?: string } {
      const { pct, stage } = working.get(id) ?? {};
      return { pct, stage };
    },
  };
}
