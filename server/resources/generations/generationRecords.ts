import type { News } from "#lib/api/news";
import { makeProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult } from "#lib/records/applications";
import type { GenerationStatus } from "#lib/records/tailoring";
import { digest } from "../../frame/identity";
import { change } from "../../frame/live";
import type { Server } from "../../frame/server";
import { refundCredit } from "../credits";
import type { StoredGeneration } from "./generationTables";

type GenerationNews = {
  [Op in keyof News as Op extends `generation.${infer Event}` ? Event : never]: Omit<
    News[Op],
    keyof ReturnType<typeof referenceOf>
  >;
};

export const isUnderWay = ({ status }: { status: GenerationStatus }) =>
  status === "queued" || status === "running";

export function referenceOf({ id, jobId, profileId }: StoredGeneration) {
  return { generationId: id, progressKey: makeProgressKey(jobId, profileId), jobId, profileId };
}

/** Another one for each resume and each edit of it. Scores, answers and statuses don't count. */
export const markOfResume = ({ generatedAt, resumeJson }: Partial<ApplicationResult> = {}): string =>
  digest(JSON.stringify([generatedAt, resumeJson]));

/** To whoever started it alone: a teammate's chip has the same progress key. */
export function tellOfGeneration<Event extends keyof GenerationNews>(
  { live }: Server,
  run: StoredGeneration,
  event: Event,
  fields: GenerationNews[Event],
): void {
  const message = change(`generation.${event}`, { ...referenceOf(run), ...fields } as never);
  live.tell(({ orgId, clientId }) =>
    orgId === run.orgId && clientId === run.clientId ? message : undefined,
  );
}

/** Ends a run without a result, and gives its credit back. Without an error it was cancelled. */
export function abandonGeneration(server: Server, id: string, error?: StoredGeneration["error"]): void {
  const run = server.data.generations.find({ id });
  if (!run || !isUnderWay(run)) return;
  const status = error ? "failed" : "cancelled";
  server.data.generations.put({ ...run, status, error });
  refundCredit(server, run, run.creditDay, run.creditKeys);
  if (error) tellOfGeneration(server, run, "failed", { message: error.message, code: error.code });
  else tellOfGeneration(server, run, "cancelled", {});
}

/** For a job or a profile that is going. */
export function removeGenerations(
  server: Server,
  where: Pick<StoredGeneration, "orgId"> & Partial<Pick<StoredGeneration, "jobId" | "profileId">>,
): void {
  for (const { id } of server.data.generations.list(where)) abandonGeneration(server, id);
  server.data.generations.remove(where);
}
