/*
 * Sends the requests for jobs, for the applications made to them and for the documents of those
 * applications. Where nothing needs reshaping, a `route` is exported as it is: its arguments fill
 * the ids of the path first, then the body fields in their listed order, and the call's options
 * come last. Elsewhere a function wraps a private route to rework the arguments or to fill in what
 * an answer lacks. Jobs and results are handed on as `unknown`, and no state is kept between
 * calls.
 */
import { bytesToBase64 } from "../../base64";
import { dayFilterQueryParams } from "../../jobs/list/dayFilters";
import type { ColumnFilters } from "../../jobs/list/filterRules";
import { isUnsupportedSortKeyError, type JobSort } from "../../jobs/list/sorting";
import type { JobRowPatch } from "../../jobs/rows";
import type { ApplicationResult } from "../../records/applications";
import type { JobActivityMap, JobRow } from "../../records/jobs";
import { asList } from "../../values";
import { LONG_REQUEST_TIMEOUT_MS } from "../request";
import { type CallOptions, downloadRoute, route } from "./route";

const timeoutMs = LONG_REQUEST_TIMEOUT_MS;

/** Rows and results as the server keeps them: `normalizeJobRow` and `normalizeApplicationResult` read them. */
export interface JobsReply {
  jobs: unknown[];
  applications: unknown[];
  profileActivityByJobId: JobActivityMap;
}

// Lists

export interface JobsPageReply extends JobsReply {
  total: number;
  totalPages: number;
  serverTime: number;
}

/**
 * Not yet the form that travels: `fetchJobsPage` splits `sort` into two parameters and spreads
 * `columnFilters` into the query.
 */
export interface JobsPageQuery {
  serverUrl: string;
  clientId: string;
  profileId?: string;
  page: number;
  pageSize: number;
  searchQuery: string;
  sort: JobSort;
  columnFilters: ColumnFilters;
  timeZone: string;
  /** Leaves the descriptions and resumes out, and lets a page be longer. Older servers send them all the same. */
  details?: "none";
}

const getJobs = route<[], JobsPageReply>("GET /api/jobs", { timeoutMs });

export async function fetchJobsPage(
  query: JobsPageQuery,
  options: CallOptions = {},
): Promise<Partial<JobsPageReply>> {
  const { serverUrl, clientId, profileId, page, pageSize, searchQuery, sort, timeZone, details } = query;
  // The day filter is taken out because its parameters depend on the time zone and the current
  // time; the other filters travel unchanged.
  const { createdAt, ...filters } = query.columnFilters;
  // Both attempts share everything but the sort key, so direction, page and filters stay the same.
  // An empty `profileId` becomes undefined and is left out, while an empty search still travels as
  // `search=`.
  const request = (sortKey: JobSort["key"]) =>
    getJobs(serverUrl, clientId, {
      ...options,
      query: {
        profileId: profileId || undefined,
        page,
        pageSize,
        search: searchQuery,
        sortKey,
        sortDir: sort.dir,
        ...(dayFilterQueryParams(createdAt, timeZone, Date.now()) ?? { createdAt }),
        ...filters,
        details,
      },
    });
  try {
    // Without `await` a rejection would get past the `catch`, and the second attempt would not
    // happen.
    return await request(sort.key);
  } catch (error) {
    // A server that is older than the column still sorts by day.
    if (sort.key === "createdAt" || !isUnsupportedSortKeyError(error)) throw error;
    return request("createdAt");
  }
}

const getJobTags = route<[], { tags: string[] }>("GET /api/jobs/tags");

export async function fetchJobTags(
  serverUrl: string,
  clientId: string,
  options?: CallOptions,
): Promise<string[]> {
  return asList((await getJobTags(serverUrl, clientId, options)).tags) as string[];
}

/**
 * A read sent as POST, so that the ids travel in the body, as in
 * {"clientId":"me","jobIds":["a","b"]}, and don't lengthen the address.
 */
export const fetchJobsByIds = route<[jobIds: string[]], JobsReply>("POST /api/jobs/by-ids", {
  body: ["jobIds"],
});

const postProfileActivity = route<[jobIds: string[]], { activityByJobId: JobActivityMap }>(
  "POST /api/jobs/profile-activity",
  { body: ["jobIds"] },
);

export async function fetchJobsProfileActivity(
  serverUrl: string,
  clientId: string,
  jobIds: string[],
  options?: CallOptions,
): Promise<JobActivityMap> {
  // No ids, no request.
  if (jobIds.length === 0) return {};
  return (await postProfileActivity(serverUrl, clientId, jobIds, options)).activityByJobId ?? {};
}

// One job

interface JobReply {
  job: unknown;
}

export interface JobWriteOptions {
  /** The server leaves the description unread. */
  skipJdAnalysis?: boolean;
}
/**
 * Gives false or undefined, never true. `JSON.stringify` drops undefined, so the field is in the
 * body only when the analysis is to be skipped.
 */
const analyzeJd = ({ skipJdAnalysis }: JobWriteOptions) => (skipJdAnalysis ? false : undefined);

const postJob = route<[job: Partial<JobRow>, analyzeJd?: false], JobReply>("POST /api/jobs", {
  body: ["job", "analyzeJd"],
  timeoutMs,
});
const patchJob = route<[id: string, patch: JobRowPatch, analyzeJd?: false], JobReply>("PATCH /api/jobs/:id", {
  body: ["patch", "analyzeJd"],
});

export function createJob(
  serverUrl: string,
  clientId: string,
  job: Partial<JobRow>,
  options: JobWriteOptions = {},
) {
  return postJob(serverUrl, clientId, job, analyzeJd(options));
}

export function updateJob(
  serverUrl: string,
  clientId: string,
  id: string,
  patch: JobRowPatch,
  options: JobWriteOptions = {},
) {
  // A new description is analysed before the server answers.
  const time = "jobDescription" in patch ? { timeoutMs } : undefined;
  // `analyzeJd` must keep its place even when undefined, or `time` would be taken for that body
  // field. The presence of the key decides on the longer limit, so a patch of { jobDescription: ""
  // } gets it too.
  return patchJob(serverUrl, clientId, id, patch, analyzeJd(options), time);
}

/**
 * An empty `body` still sends JSON with the client id, as in {"clientId":"me"}. With no `body` at
 * all, the id would go into the query.
 */
export const analyzeJobDescription = route<[id: string]>("POST /api/jobs/:id/analyze-jd", {
  body: [],
  timeoutMs,
});
export const deleteJob = route<[id: string]>("DELETE /api/jobs/:id", { body: [] });

// Applications: the result of one job for one profile

interface ApplicationReply {
  application: unknown;
}
interface ApplicationsReply {
  applications: unknown[];
}
/**
 * Arguments are matched by position, so this order has to agree with the paths and `body` lists
 * below.
 */
type OneApplication = [jobId: string, profileId: string];

export const fetchApplication = route<OneApplication, ApplicationReply>(
  "GET /api/jobs/applications/:jobId/:profileId",
);
export const saveApplication = route<[...OneApplication, result: ApplicationResult], ApplicationReply>(
  "PUT /api/jobs/applications",
  { body: ["jobId", "profileId", "result"], timeoutMs },
);
/** Null clears the status. It arrives even when the window goes meanwhile. */
export const updateApplication = route<
  [...OneApplication, patch: { applied: boolean | null }],
  ApplicationReply
>("PATCH /api/jobs/applications/:jobId/:profileId", { body: ["patch"], keepalive: true });
/**
 * Without a `profileId` the field is dropped from the body, but a null `applied` is kept, as JSON
 * knows null. To pass options without a profile, give undefined in its place.
 */
export const updateApplicationsApplied = route<
  [jobIds: string[], patch: { applied: boolean | null }, profileId?: string],
  ApplicationsReply
>("PATCH /api/jobs/applications/batch-applied", { body: ["jobIds", "patch", "profileId"] });
export const deleteApplication = route<OneApplication>("DELETE /api/jobs/applications/:jobId/:profileId", {
  body: [],
});

// Their documents

export const downloadApplicationDocument = downloadRoute<OneApplication>(
  "GET /api/jobs/applications/:jobId/:profileId/document",
  { timeoutMs },
);

export interface DocumentFile {
  fileName: string;
  mimeType: string;
  data: Uint8Array;
}

/**
 * The document's own fields lie beside the client id in the body; the result stays nested under
 * `result`.
 */
const putDocumentCopy = route<
  [...OneApplication, document: object, result: ApplicationResult],
  ApplicationReply
>("PUT /api/jobs/applications/:jobId/:profileId/document-copy", { body: ["...", "result"], timeoutMs });

/** A preset's document is on the server already, so its id stands for it. */
export function saveApplicationDocumentCopy(
  serverUrl: string,
  clientId: string,
  jobId: string,
  profileId: string,
  { data, ...document }: DocumentFile,
  result: ApplicationResult,
  options?: CallOptions,
) {
  // A blank or missing preset id counts as none, and the bytes are sent instead: "  " trims to "",
  // whereas " p1 " gives "p1".
  const sourcePresetId = result.source === "preset" ? result.presetResumeId?.trim() : "";
  const content = sourcePresetId ? { sourcePresetId } : { base64: bytesToBase64(data) };
  return putDocumentCopy(serverUrl, clientId, jobId, profileId, { ...document, ...content }, result, options);
}
