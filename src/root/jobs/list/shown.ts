/** What the table shows of the rows that the window holds. */

import { jobNeedsAttention } from "#client/jobs/attention";
import { type JobListFilters, jobListFilter, serverCoversListFilters } from "#lib/jobs/list/filters";
import { bestAtsScoreByRow, isPageScopedSort, sortJobRows } from "#lib/jobs/list/sorting";
import { normalizeProfileColor } from "#lib/profiles/colors";
import type { JobRow } from "#lib/records/jobs";
import { derive, type Readable } from "#lib/store";
import type { JobsPage } from "../../../jobs/jobsInputs";
import { outside } from "../../outside";
import { activeProfile, activeProfileId, profiles } from "../../profiles/profiles";
import { appTimeZone } from "../../settings/timeZone";
import { workspaceStore } from "../../stores";
import { smartFillBusy } from "../../tailoring/tailoringState";
import {
  jdAnalyzingJobIds,
  kestrovaFocusedJobId,
  otherRows,
  resultsByRowAndProfile,
  rows,
} from "../records/workingCopies";
import { jobAttention, jobListPrefs } from "./attention";
import { jobList, serverSort } from "./jobList";

export interface JobsLoad {
  /** All jobs that the server found. */
  remoteTotal: number;
  remoteTotalPages: number;
  /** Whether all of them are held, as `isPagedHere` asks for. */
  isWhole: boolean;
  /** How many of them have come, while the rest is on its way. */
  remoteRead: number | null;
  remoteBusy: boolean;
  remoteError: string | null;
}

export const jobsLoad = workspaceStore<JobsLoad>(() => ({
  remoteTotal: 0,
  remoteTotalPages: 1,
  isWhole: false,
  remoteRead: null,
  remoteBusy: false,
  remoteError: null,
}));

const inForce = derive([jobList], ({ searchQuery, columnFilters, jobFilterExpression }) => ({
  searchQuery,
  columnFilters,
  filterExpression: jobFilterExpression,
}));

export const jobListFilters = derive(
  [inForce, activeProfileId, resultsByRowAndProfile, appTimeZone],
  (filters, profileId, results, timeZone): JobListFilters => ({
    ...filters,
    activeProfileId: profileId,
    resultsByRowAndProfile: results,
    timeZone,
    now: outside.now(),
  }),
);

/** Without a profile no job is new, and all are shown. */
const showsOnlyNew = derive(
  [jobListPrefs, activeProfileId],
  ({ showNewJobsOnly }, profileId) => showNewJobsOnly && profileId !== "",
);

/**
 * Rules, the export format and which jobs are new are known to the window alone. Then it takes all that the server
 * finds, and cuts the pages by itself: else every page would show what is left of the server's.
 */
export const isPagedHere = derive(
  [inForce, showsOnlyNew],
  ({ columnFilters, filterExpression }, onlyNew) =>
    onlyNew || !serverCoversListFilters(columnFilters, filterExpression),
);

/** Each row is tested once: of thousands, most stay as they are while others come and change. */
const ownFilter = derive([jobListFilters], (filters) => {
  const passes = jobListFilter(filters, { centralized: true });
  const known = new WeakMap<JobRow, boolean>();
  return (row: JobRow) => {
    const isPassing = known.get(row) ?? passes(row);
    known.set(row, isPassing);
    return isPassing;
  };
});

export const rowsFound = derive(
  [rows, ownFilter, activeProfileId, resultsByRowAndProfile, showsOnlyNew, jobAttention, smartFillBusy],
  (held, passes, profileId, results, onlyNew, attention, keepsSelected) => {
    const context = { centralizedJobsEnabled: true, resultsByRowAndProfile: results };
    const isFound = (row: JobRow) =>
      passes(row) && (!onlyNew || jobNeedsAttention(attention, row, profileId, context));
    // Whoever fills the selected jobs watches them to the end, whatever their results make of the filters.
    return held.filter((row) => (keepsSelected && row.includeInBatch) || isFound(row));
  },
);

const paging = derive([jobList], ({ page, pageSize, sort, sortScopeByKey }) => ({
  page,
  pageSize,
  pageSort: isPageScopedSort(sort.key, sortScopeByKey) ? sort : null,
}));

/** As the server would have sorted them, down to the page that is shown. */
const rowsInOrder = derive(
  [rowsFound, isPagedHere, serverSort, activeProfileId, resultsByRowAndProfile, paging],
  (found, isWhole, sort, profileId, results, { page, pageSize }) =>
    isWhole
      ? sortJobRows(
          found,
          sort,
          { activeProfileId: profileId, resultsByRowAndProfile: results },
          page * pageSize,
        )
      : found,
);

export const kestrovaFocusedJobRow = derive(
  [kestrovaFocusedJobId, rows, otherRows],
  (id, held, others) => [...held, ...others].find((row) => row.id === id) ?? null,
);

export const pageRows = derive(
  [
    kestrovaFocusedJobId,
    kestrovaFocusedJobRow,
    rowsInOrder,
    isPagedHere,
    paging,
    resultsByRowAndProfile,
    activeProfileId,
  ],
  (focusedId, focused, found, isWhole, { page, pageSize, pageSort }, results, profileId) => {
    if (focusedId) return focused ? [focused] : [];
    const start = isWhole ? (page - 1) * pageSize : 0;
    const shown = found.slice(start, start + pageSize);
    if (!pageSort) return shown;
    return sortJobRows(shown, pageSort, {
      activeProfileId: profileId,
      resultsByRowAndProfile: results,
      rowBestAtsById: bestAtsScoreByRow(results, shown, profileId),
    });
  },
);

const counts = derive(
  [kestrovaFocusedJobId, isPagedHere, rowsFound, jobsLoad, paging],
  (focusedId, isWhole, found, { remoteTotal, remoteTotalPages }, { pageSize }) => {
    if (focusedId) return { totalFiltered: 1, totalPages: 1 };
    if (!isWhole) return { totalFiltered: remoteTotal, totalPages: remoteTotalPages };
    return { totalFiltered: found.length, totalPages: Math.max(1, Math.ceil(found.length / pageSize)) };
  },
);

export const jobsPage: Readable<JobsPage> = derive(
  [pageRows, counts, jobsLoad, jdAnalyzingJobIds],
  (shown, counted, { remoteTotal, remoteRead, remoteBusy, remoteError }, analyzing) => ({
    pageRows: shown,
    ...counted,
    searched: remoteRead === null ? null : `${remoteRead} of ${remoteTotal}`,
    remoteJobsBusy: remoteBusy,
    remoteJobsError: remoteError,
    jdAnalyzingJobIds: analyzing,
  }),
);

const newIds = derive(
  [pageRows, jobAttention, activeProfileId, resultsByRowAndProfile],
  (shown, attention, profileId, results) => {
    const context = { centralizedJobsEnabled: true, resultsByRowAndProfile: results };
    return shown.filter((row) => jobNeedsAttention(attention, row, profileId, context)).map(({ id }) => id);
  },
);
export const newJobs = derive(
  [newIds, jobListPrefs, activeProfile, profiles],
  (ids, { showNewJobsOnly }, profile, known) => ({
    unseenJobIds: new Set(ids),
    unseenBookmarkColor: normalizeProfileColor((profile ?? known[0])?.color),
    showNewJobsOnly,
  }),
);
