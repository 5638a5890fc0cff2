/** The jobs of the open workspace, as its server keeps them. */

import { isConflictError, isJobNotFoundError } from "#client/jobs/refusals";
import type { JobList } from "#lib/api/jobs";
import type { Replace } from "#lib/api/kinds";
import { LONG_REQUEST_TIMEOUT_MS } from "#lib/backend/timeLimits";
import { mapWithConcurrency, piecesOf } from "#lib/concurrency";
import {
  applyJobLocalState,
  type JobRowPatch,
  mergeJobRowPatch,
  normalizeJobRow,
  rowAppliedStates,
} from "#lib/jobs/rows";
import { type Edits, mergeEdits } from "#lib/mergeEdits";
import type { JobRow } from "#lib/records/jobs";
import { asList, asRecord, isSame, ownEntry } from "#lib/values";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { askWorkspace } from "../../session/connection";
import { showToast } from "../../toast";
import { beforeLeaving } from "../../workspace/leaving";
import { createClickQueue, SENT_AT_ONCE } from "./clicks";
import { resultsVersion, takeApplications } from "./results";
import {
  changeRows,
  findRow,
  jobLocalStateById,
  markAnalyzing,
  otherRows,
  resultsByRowAndProfile,
  takeProfileActivity,
  unlessChanged,
} from "./workingCopies";

// Rows as the server sends them

interface JobChange {
  patch: JobRowPatch;
  answer: Promise<unknown>;
  /** The job as the stream has told of it since. */
  told: unknown[];
}

/** Changes on their way to the server, by job: an older answer must not take them back on the screen. */
const changesUnderWay = new Map<string, JobChange[]>();

export function noteToldJob(id: string, job: unknown): void {
  for (const { told } of changesUnderWay.get(id) ?? []) told.push(job);
}

/** Of the jobs' own fields, such as their tags. */
export const rowClicks = createClickQueue<Edits<JobRowPatch>>("rows");

/** What is this client's own comes from here, whatever the server says of it. */
export function readServerJob(job: unknown): JobRow {
  const sent = normalizeJobRow({ ...asRecord(job), includeInBatch: false, exportFormat: "pdf" });
  const held = findRow(sent.id);
  const row = applyJobLocalState(sent, ownEntry(jobLocalStateById.get(), sent.id) ?? held, {
    includeApplied: false,
  });
  // Lists may come without descriptions. One that is known already stays.
  const { detailsLoaded, ...whole } = row;
  const isKnown = detailsLoaded === false && held && hasDetails(held);
  const current = isKnown ? { ...whole, jobDescription: held.jobDescription } : row;
  const changed = (changesUnderWay.get(row.id) ?? [])
    .map(({ patch }) => patch)
    .reduce(mergeJobRowPatch, current);
  return rowClicks
    .waiting(row.id)
    .reduce((shown, click) => mergeEdits<object>(click, shown) as JobRow, changed);
}

export function hasDetails(row: JobRow): boolean {
  return row.detailsLoaded !== false && row.jobDescription.trim() !== "";
}

/** So many are asked for at once. */
const JOBS_AT_ONCE = 500;

/** Whole jobs with all that belongs to them; for one profile, without the resumes of all others. */
export function fetchJobsByIds(ids: readonly string[], profileId?: string): Promise<Partial<JobList>[]> {
  return mapWithConcurrency(piecesOf(ids, JOBS_AT_ONCE), 1, (jobIds) =>
    askWorkspace("POST /api/jobs/by-ids", { body: { jobIds, profileId } }),
  );
}

/** Loads whole jobs with all that belongs to them, and holds them from then on; the list stays as it is. */
export async function loadJobsByIdsFromServer(ids: readonly string[], profileId?: string): Promise<JobRow[]> {
  const wanted = [...new Set(ids.map((id) => id.trim()).filter(Boolean))];
  if (wanted.length === 0) return [];
  const version = resultsVersion();
  const replies = await fetchJobsByIds(wanted, profileId);
  const loaded = replies.flatMap((reply) => takeServerJobs(reply, version));
  const others = loaded.filter(({ id }) => !findRow(id));
  const loadedById = new Map(loaded.map((row) => [row.id, row]));
  changeRows((row) => loadedById.get(row.id) ?? row);
  if (others.length > 0) otherRows.set((held) => [...held, ...others]);
  return loaded;
}

/** The job with its description, asked for only where that is not known. */
export async function loadJobRowDetail(id: string): Promise<JobRow | undefined> {
  const known = findRow(id);
  if (known && hasDetails(known)) return known;
  const [loaded] = await loadJobsByIdsFromServer([id]);
  return loaded ?? known;
}

/** Takes over what came with the jobs, asked for at this `resultsVersion`, and answers their rows. */
export function takeServerJobs(
  { jobs, applications, profileActivityByJobId }: Partial<JobList>,
  version: number,
): JobRow[] {
  const sent = asList(jobs).map(readServerJob);
  const ids = sent.map(({ id }) => id);
  takeApplications(ids, applications, version);
  if (profileActivityByJobId) {
    takeProfileActivity(Object.fromEntries(ids.map((id) => [id, profileActivityByJobId[id] ?? null])));
  }
  const appliedTo = rowAppliedStates(activeProfileId.get(), resultsByRowAndProfile.get());
  return sent.map((row) => {
    const applied = appliedTo(row.id);
    return unlessChanged(applied === row.applied ? row : { ...row, applied }, findRow(row.id));
  });
}

// One job

interface WriteOptions {
  /** The server leaves the description unread. */
  skipJdAnalysis?: boolean;
}
const analyzeJd = ({ skipJdAnalysis }: WriteOptions): false | undefined =>
  skipJdAnalysis ? false : undefined;

/** The server may give the job another id. The list is left to the caller. */
export async function createJobOnServer(row: JobRow, options: WriteOptions = {}): Promise<JobRow> {
  const body = { job: row, analyzeJd: analyzeJd(options) };
  const { job } = await askWorkspace("POST /api/jobs", { body });
  return applyJobLocalState(normalizeJobRow(job ?? row), row);
}

/** Tries once more after a server that lacks the job has been given it. */
export async function withJobOnServer<Result>(id: string, send: () => Promise<Result>): Promise<Result> {
  try {
    return await send();
  } catch (error) {
    const row = findRow(id);
    if (!row || !isJobNotFoundError(error)) throw error;
    await createJobOnServer(row).catch((refusal) => {
      if (!isConflictError(refusal)) throw refusal;
    });
    return send();
  }
}

export async function updateJobOnServer(
  id: string,
  patch: JobRowPatch,
  options: WriteOptions & { before?: JobRowPatch; replace?: Replace } = {},
): Promise<JobRow> {
  const { before, replace } = options;
  // A new description is analysed before the server answers.
  const timeoutMs = "jobDescription" in patch ? LONG_REQUEST_TIMEOUT_MS : undefined;
  const base = before && { patch: before };
  const body = { patch, base, replace, analyzeJd: analyzeJd(options) };
  const answer = askWorkspace("PATCH /api/jobs/:id", { id, body, timeoutMs });
  const told: unknown[] = [];
  changesUnderWay.set(id, [...(changesUnderWay.get(id) ?? []), { patch, answer, told }]);
  const forget = () => {
    const others = (changesUnderWay.get(id) ?? []).filter((other) => other.answer !== answer);
    if (others.length > 0) changesUnderWay.set(id, others);
    else changesUnderWay.delete(id);
  };
  const { job } = await answer.finally(forget);
  // The stream tells of this change too, and may be ahead of the answer: then a colleague's came after it.
  const isTold = told.some((one) => isSame(normalizeJobRow(one), normalizeJobRow(job)));
  if (job) takeSavedJob(id, isTold ? told.at(-1) : job);
  return normalizeJobRow({ ...patch, id, ...job });
}

/** Once these are through, the server knows the job as this window does. Only a click may still wait for its turn. */
export async function jobChangesSent(id: string): Promise<void> {
  await Promise.all((changesUnderWay.get(id) ?? []).map(({ answer }) => answer));
}

/** The server's record knows the job alone, and nothing of anybody's results. */
export function takeSavedJob(id: string, job: unknown): void {
  changeRows((row) =>
    row.id === id ? { ...readServerJob(job), applied: row.applied, bestAtsScore: row.bestAtsScore } : row,
  );
}

/** Nobody wonders about a shorter wait. */
const SHORT_WAIT_MS = 1000;

/**
 * Saves many jobs, and answers what came of each. Whoever leaves the group meanwhile waits for it: else the rest would go
 * into the next one.
 */
export function saveEach<Item>(
  items: readonly Item[],
  save: (item: Item) => Promise<unknown>,
): Promise<PromiseSettledResult<unknown>[]> {
  let left = items.length;
  const saving = mapWithConcurrency(items, SENT_AT_ONCE, async (item) => {
    const [outcome] = await Promise.allSettled([save(item)]);
    left -= 1;
    return outcome;
  });
  const finish = () => {
    const tell = () => showToast(`One moment, please. Still being saved: ${left} of ${items.length} jobs.`);
    return saving.finally(outside.after(SHORT_WAIT_MS, tell));
  };
  return saving.finally(beforeLeaving(finish));
}

export async function deleteJobOnServer(id: string): Promise<void> {
  await askWorkspace("DELETE /api/jobs/:id", { id, body: {} });
}

/** The server reads the description. What it finds comes with the live changes. */
export async function analyzeJobJdOnServer(id: string): Promise<void> {
  markAnalyzing(id, true);
  try {
    await askWorkspace("POST /api/jobs/:id/analyze-jd", { id, body: {} });
  } finally {
    markAnalyzing(id, false);
  }
}
