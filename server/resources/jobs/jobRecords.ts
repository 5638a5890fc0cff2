import { readNewId } from "#lib/ids";
import { JOB_SHARED_FIELDS, normalizeJobRow } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { dayKeyInZone, zonedDayMinutesToIso } from "#lib/time/zonedDates";
import { asRecord, asText } from "#lib/values";
import type { StoredJob } from "../../data";
import { change } from "../../frame/live";
import { nextTurn } from "../../frame/pieces";
import { limitSize, refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { removeResults } from "../applications/applicationRecords";
import { removeGenerations } from "../generations/generationRecords";

const SALARY_FIELDS = ["suggestedSalaryRange", "salaryYearly"] as const;
const PATCH_FIELDS: readonly string[] = [...JOB_SHARED_FIELDS, ...SALARY_FIELDS];

/** Every change of a job goes to every open window. The longest postings have a tenth of this. */
const LONGEST_DESCRIPTION = 200_000;
const LONGEST_DETAILS = 30_000;

/** What windows keep to themselves stands at its default here. */
function sharedRow(job: Record<string, unknown>): JobRow {
  const { includeInBatch, exportFormat, applied, profileIdsOverride, excludedProfileIds, ...shared } = job;
  const { jobDescription, ...rest } = shared;
  if (asText(jobDescription).length > LONGEST_DESCRIPTION) {
    throw refuse(413, "The job description is too long: it may have 200,000 characters.");
  }
  limitSize(rest, LONGEST_DETAILS, "The job's title, link or tags are too long.");
  const row = normalizeJobRow({ ...shared, bestAtsScore: undefined, detailsLoaded: undefined });
  if (row.createdAt && !isDay(row.createdAt)) throw refuse(400, "Write the job's date as YYYY-MM-DD.");
  return row;
}

/** A job as somebody hands it in. Imported ones were found earlier, but none tomorrow. */
export function readNewJob(given: unknown, ownerClientId: string, timeZone: string, now: number): JobRow {
  const job = asRecord(given);
  const row = sharedRow({ ...job, id: readNewId(job.id), ownerClientId });
  const createdAtMs = Math.min(now, row.createdAtMs ?? timeOfDay(row.createdAt, timeZone, now));
  return { ...row, createdAtMs, createdAt: row.createdAt || dayKeyInZone(createdAtMs, timeZone) };
}

/** Today means now: at noon a job would sort below those that came in before it. */
function timeOfDay(day: string, timeZone: string, now: number): number {
  if (!day || day === dayKeyInZone(now, timeZone)) return now;
  return Date.parse(zonedDayMinutesToIso(day, 12 * 60, timeZone));
}

function isDay(text: string): boolean {
  const time = Date.parse(`${text}T00:00:00Z`);
  return (
    /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(time) && new Date(time).toISOString().startsWith(text)
  );
}

/** The fields of a change that the server keeps. */
export function readJobPatch(given: unknown): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(asRecord(given)).filter(([field]) => PATCH_FIELDS.includes(field)),
  );
}

export function withJobPatch(row: JobRow, patch: Record<string, unknown>): JobRow {
  const { suggestedSalaryRange, salaryYearly, salaryYearlyMinUsd, salaryYearlyMaxUsd, ...rest } = row;
  const hasSalary = SALARY_FIELDS.some((field) => field in patch);
  return sharedRow({ ...(hasSalary ? rest : row), ...patch });
}

export function findJob({ data }: Server, orgId: string, id: string): StoredJob {
  const job = data.jobs.find({ orgId, id });
  if (!job) throw refuse("JOBS_JOB_NOT_FOUND");
  return job;
}

/** To everyone, whoever made the change. */
export function announceJob(
  { live }: Server,
  { orgId, row: job }: StoredJob,
  fields: { isSubmission?: boolean; jdAnalyzing?: boolean } = {},
): void {
  // Windows keep what a change does not mention, so the last tag to go has to be told of.
  const patch = { job: { tags: [], ...job }, ...fields };
  live.tell((reader) => (reader.orgId === orgId ? change("jobs.upsert", patch) : undefined));
}

/** With its results; interviews stay, with what they were prepared from. */
export function removeJob(server: Server, { orgId, id }: StoredJob): void {
  removeGenerations(server, { orgId, jobId: id });
  removeResults(server, { orgId, jobId: id });
  server.data.jobs.remove({ orgId, id });
  server.data.removedThings.put({ orgId, id });
  server.live.tell((reader) => (reader.orgId === orgId ? change("jobs.removed", { jobId: id }) : undefined));
}

const GIVEN_AT_ONCE = 100;

/**
 * A job of somebody who has left could not be changed by anyone, so they are given away before. There may be thousands:
 * others come in between. When this ends there is none left, until somebody else has a turn.
 */
export async function giveJobs(server: Server, orgId: string, from: string, to: string): Promise<void> {
  const { jobs } = server.data;
  const ownedNow = () => [...jobs.held(orgId).values()].filter(({ ownerClientId }) => ownerClientId === from);
  let owned = ownedNow();
  if (owned.length === 0) return;
  for (; owned.length > 0; owned = ownedNow()) {
    for (let at = 0; at < owned.length; at += GIVEN_AT_ONCE) {
      server.write(() => {
        for (const { id } of owned.slice(at, at + GIVEN_AT_ONCE)) {
          const job = jobs.find({ orgId, id });
          if (job) jobs.put({ ...job, row: { ...job.row, ownerClientId: to } });
        }
      }, true);
      await nextTurn();
    }
  }
  // The windows load what they show anew.
  server.live.tell((reader) => (reader.orgId === orgId ? change("jobs.invalidate", {}) : undefined));
}
