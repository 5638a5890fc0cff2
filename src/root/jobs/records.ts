/** The working copies of what belongs to jobs. */
import type { ResultsByProgressKey } from "../../lib/records/applications";
import type { JobActivityMap, JobLocalStates, JobRow } from "../../lib/records/jobs";
import { workspaceStore } from "../stores";

/** The shown page of the list, and jobs that were loaded by id. */
export const rows = workspaceStore<JobRow[]>(() => []);

/** In summary form: a result's resume is loaded when it is opened. */
export const resultsByRowAndProfile = workspaceStore<ResultsByProgressKey>(() => ({}));

export const jobLocalStateById = workspaceStore<JobLocalStates>(() => ({}));

export const jobProfileActivityByRowId = workspaceStore<JobActivityMap>(() => ({}));

export const jdAnalyzingJobIds = workspaceStore<Readonly<Record<string, true>>>(() => ({}));

/** A single job that was opened from elsewhere. */
export const jobFocus = workspaceStore<{ jobId: string | null; row: JobRow | null }>(() => ({
  jobId: null,
  row: null,
}));
