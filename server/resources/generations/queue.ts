/** Works through the stored runs, a few at a time and the oldest first. */
import { Refusal } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { abandonGeneration, tellOfGeneration } from "./records";
import type { StoredGeneration } from "./tables";
import { tailor } from "./tailor";

const MOST_AT_ONCE = 4;
const FAILED = "RESUME_GENERATION_FAILED";

interface Work {
  stopping: AbortController;
  pct: number;
  stage?: string;
}

export function openGenerationQueue(server: Server) {
  const { data, write, print, onStop } = server;
  const working = new Map<string, Work>();
  let isStopped = false;
  let nextLook: NodeJS.Immediate | undefined;

  /** After the write under way, and after the answer to it. */
  function lookSoon(): void {
    if (isStopped || nextLook) return;
    nextLook = setImmediate(() => {
      nextLook = undefined;
      const limit = MOST_AT_ONCE - working.size;
      const waiting =
        limit > 0 ? data.generations.list({ status: "queued" }, { orderBy: "createdAt", limit }) : [];
      // What cannot even be noted, on a full disk for one, is taken up again with the next start.
      for (const run of waiting) work(run).catch((error) => print(`A generation is stuck.\n${error.stack}`));
    });
  }

  async function work(run: StoredGeneration): Promise<void> {
    const { id } = run;
    const state: Work = { stopping: new AbortController(), pct: 0 };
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
    } catch (error) {
      if (!state.stopping.signal.aborted) write(() => abandonGeneration(server, id, describe(error)));
    } finally {
      working.delete(id);
      lookSoon();
    }
  }

  function describe(error: unknown): StoredGeneration["error"] {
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
      abandonGeneration(server, id);
      working.get(id)?.stopping.abort();
    },
    progressOf(id: string): { pct?: number; stage?: string } {
      const { pct, stage } = working.get(id) ?? {};
      return { pct, stage };
    },
  };
}
