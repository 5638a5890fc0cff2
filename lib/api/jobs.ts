import type { ColumnFilterKey } from "../jobs/list/filterRules";
import type { JobRowPatch } from "../jobs/rows";
import type { Application } from "../records/applications";
import type { JobActivityMap, JobRow } from "../records/jobs";
import type { Based, Nothing } from "./kinds";

/** Jobs with what belongs to them, as far as the member may open it. */
export interface JobList {
  jobs: JobRow[];
  applications: Application[];
  /** Left out of a long list. */
  profileActivityByJobId?: JobActivityMap;
}

/** What narrows a list, each filter by its key, and a day by its two ends. */
type JobListQuery = { [Filter in ColumnFilterKey]?: string } & {
  createdAtFrom?: string;
  createdAtTo?: string;
  search?: string;
  sortKey?: string;
  sortDir?: string;
  /** For whom the jobs are scored and applied to. */
  profileId?: string;
  page?: number;
  pageSize?: number;
  /**
   * For a window that looks through all jobs: leaves the resumes out, and the descriptions unless it reads these, and
   * lets a page be longer.
   */
  details?: "none" | "descriptions";
};

/** The server reads the description unless this says no. */
interface Analyzed {
  analyzeJd?: false;
}

interface PatchedJob {
  patch: JobRowPatch;
}

interface OneJob {
  job: JobRow;
}

export interface JobApi {
  "GET /api/jobs": {
    query: JobListQuery;
    reply: JobList & { total: number; totalPages: number; serverTime: number };
  };
  "GET /api/jobs/tags": { reply: { tags: string[] } };
  "POST /api/jobs/by-ids": {
    /** Of all other profiles than the named one, results come without their resumes. */
    body: { jobIds: readonly string[]; profileId?: string };
    reply: JobList;
  };
  "POST /api/jobs/profile-activity": {
    body: { jobIds: readonly string[] };
    reply: { activityByJobId: JobActivityMap };
  };
  "POST /api/jobs": { body: { job: Partial<JobRow> } & Analyzed; reply: OneJob };
  "PATCH /api/jobs/:id": { body: PatchedJob & Analyzed & Based<PatchedJob>; reply: OneJob };
  "POST /api/jobs/:id/analyze-jd": { body: Nothing };
  "DELETE /api/jobs/:id": { body: Nothing };
}
