/** Takes over what others do with the jobs while this window is open. */
import { subscribeWorkspaceSync, type WorkspaceSyncPatch } from "#client/backend/workspaceSync";
import { clearJobPendingNew, isJobPendingNew, markJobNew, markJobPendingNew } from "#client/jobs/attention";
import { subscribeActivityEvents } from "#client/notifications/activity";
import { jobRowPassesListFilters, serverListFilter } from "#lib/jobs/list/filters";
import type { JobRow } from "#lib/records/jobs";
import { together } from "#lib/store";
import { asRecord, isFiniteNumber, keysOf, trimmedText } from "#lib/values";
import { outside } from "../outside";
import { clientId } from "../session/session";
import { workspaceStore } from "../stores";
import { appDataHydrated } from "../workspace/phase";
import { takeJobRemoval } from "./actions/removal";
import { countJob, placeInList } from "./list/arrivals";
import { jobAttention } from "./list/attention";
import { jobList } from "./list/jobList";
import { noteJobChange, refreshJobsSoon } from "./list/loading";
import { isPagedHere, jobListFilters } from "./list/shown";
import { noteToldJob, readServerJob } from "./records/jobs";
import { changeRows, findRow, markAnalyzing, rows, takeProfileActivity } from "./records/workingCopies";

type JobChange = Extract<WorkspaceSyncPatch, { op: "jobs.upsert" }>;

/** Whether a field stays when word of a change leaves it out. */
const KEPT_FIELDS = keysOf<keyof JobRow>({
  id: false,
  ownerClientId: false,
  createdAt: false,
  createdAtMs: true,
  jobTitle: true,
  companyName: true,
  companyDomain: true,
  tags: false,
  techStack: true,
  engineeringSegment: false,
  jobRequirements: false,
  jobPlatform: false,
  jobLocations: false,
  url: false,
  jobDescription: false,
  detailsLoaded: false,
  includeInBatch: false,
  applied: true,
  suggestedSalaryRange: true,
  salaryYearly: true,
  salaryYearlyMinUsd: true,
  salaryYearlyMaxUsd: true,
  bestAtsScore: true,
  exportFormat: false,
  profileIdsOverride: false,
  excludedProfileIds: false,
});

function withChange(held: JobRow, job: unknown): JobRow {
  const sent = readServerJob(job);
  const kept = KEPT_FIELDS.filter((field) => sent[field] === undefined && held[field] !== undefined);
  return {
    ...sent,
    ...Object.fromEntries(kept.map((field) => [field, held[field]])),
    createdAt: sent.createdAt || held.createdAt,
    tags: Array.isArray(asRecord(job).tags) ? sent.tags : held.tags,
  };
}

function upsertJobFromSync({ job, isSubmission = false, jdAnalyzing }: Omit<JobChange, "op">): void {
  const { id } = job;
  const isNew = isSubmission || isJobPendingNew(jobAttention.get(), id);
  jobAttention.set((state) => clearJobPendingNew(state, id));
  if (jdAnalyzing !== undefined) markAnalyzing(id, jdAnalyzing);

  const held = findRow(id);
  const isArrival = !held && (isNew || jdAnalyzing === true);
  const arrival = () => ({ row: readServerJob(job), isNew, isMarked: isNew && jdAnalyzing !== false });
  if (isArrival && comesInSwarm(arrival)) return;
  noteJobChange(id);
  noteToldJob(id, job);
  if (held) {
    const changed = withChange(held, job);
    changeRows((row) => (row.id === id ? changed : row));
    if (rows.get().includes(changed)) placeInList(changed);
  } else if (isArrival || isPagedHere.get()) {
    takeNewJobs([arrival()]);
  } else if (jdAnalyzing === false && passesFilters(readServerJob(job))) {
    // What was found in its description lets it through now.
    refreshJobsSoon();
  }
}

/** A job that comes into the list while it is shown. */
interface Arrival {
  row: JobRow;
  isNew: boolean;
  isMarked: boolean;
}

/**
 * Somebody's file brings hundreds of jobs. After the first few they are shown together: with a load of the page, or at
 * once where the window holds the whole list.
 */
const MOST_ONE_BY_ONE = 5;
const SWARM_MS = 1000;
const swarm = workspaceStore(() => ({ size: 0, waiting: [] as Arrival[] }));

function comesInSwarm(arrival: () => Arrival): boolean {
  const current = swarm.get();
  if (current.size === 0) {
    outside.after(SWARM_MS, () => {
      // Else another group is open by now.
      if (swarm.get() !== current) return;
      swarm.set({ size: 0, waiting: [] });
      takeNewJobs(current.waiting);
    });
  }
  current.size += 1;
  if (current.size <= MOST_ONE_BY_ONE) return false;
  if (isPagedHere.get()) current.waiting.push(arrival());
  else refreshJobsSoon();
  return true;
}

/** The server has not seen the job through the filters of this window, so it is tried here. */
const passesFilters = (row: JobRow) =>
  jobRowPassesListFilters(row, jobListFilters.get(), { centralized: false });

function takeNewJobs(arrivals: readonly Arrival[]): void {
  const isListed = serverListFilter(jobListFilters.get());
  const taken = arrivals.filter(({ row }) => isListed(row));
  if (taken.length === 0) return;
  for (const { row, isNew, isMarked } of taken) {
    noteJobChange(row.id);
    if (isNew) countJob(row.id);
    if (isMarked && passesFilters(row))
      jobAttention.set((state) => markJobNew(state, clientId.get(), row.id, outside.now()));
  }
  if (jobList.get().page === 1 || isPagedHere.get()) placeInList(...taken.map(({ row }) => row));
}

/** Word of a job that somebody has just handed in. The job itself follows, once it is read. */
function announceJob(jobId: string, time: number): void {
  if (!jobId) return;
  jobAttention.set((state) => markJobNew(markJobPendingNew(state, jobId, time), clientId.get(), jobId, time));
  markAnalyzing(jobId, true);
}

export function followJobChanges(): () => void {
  return together(
    subscribeWorkspaceSync((patch) => {
      if (patch.op === "jobs.upsert") upsertJobFromSync(patch);
      if (patch.op === "jobs.invalidate") refreshJobsSoon();
      if (patch.op === "jobs.removed") takeJobRemoval(patch.jobId);
      if (patch.op === "jobs.profileActivity") takeProfileActivity(patch.activityByJobId);
    }),
    subscribeActivityEvents(({ type, payload, createdAt }) => {
      if (type !== "job_submitted" || !appDataHydrated.get()) return;
      const { jobId, nowTs, isRead } = asRecord(payload);
      if (isRead) return;
      announceJob(trimmedText(jobId), isFiniteNumber(nowTs) ? nowTs : createdAt);
    }),
  );
}
