/** Asks the server for a page of the job list. */
import { dayFilterQueryParams } from "#lib/jobs/list/dayFilters";
import type { ColumnFilters } from "#lib/jobs/list/filterRules";
import { isUnsupportedSortKeyError, type JobSort } from "#lib/jobs/list/sorting";
import { outside } from "../../outside";
import { askWorkspace } from "../../session/connection";
import { appTimeZone } from "../../settings/timeZone";

export interface JobsPageQuery {
  profileId: string;
  page: number;
  pageSize: number;
  searchQuery: string;
  sort: JobSort;
  columnFilters: ColumnFilters;
  /** For long lists: without resumes, and with or without descriptions. */
  details?: "none" | "descriptions";
}

export type JobsPageReply = Awaited<ReturnType<typeof fetchJobsPage>>;

export async function fetchJobsPage(
  { profileId, page, pageSize, searchQuery, sort, columnFilters, details }: JobsPageQuery,
  signal?: AbortSignal,
) {
  const { createdAt, ...filters } = columnFilters;
  const day = dayFilterQueryParams(createdAt, appTimeZone.get(), outside.now()) ?? { createdAt };
  const request = (sortKey: JobSort["key"]) =>
    askWorkspace("GET /api/jobs", {
      signal,
      query: {
        profileId: profileId || undefined,
        page,
        pageSize,
        search: searchQuery,
        sortKey,
        sortDir: sort.dir,
        ...day,
        ...filters,
        details,
      },
    });
  try {
    return await request(sort.key);
  } catch (error) {
    // A server that cannot sort by the column still sorts by day.
    if (sort.key === "createdAt" || !isUnsupportedSortKeyError(error)) throw error;
    return request("createdAt");
  }
}
