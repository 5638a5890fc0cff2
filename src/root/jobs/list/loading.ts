/** Loads the job list as it is searched, filtered, sorted and paged. */

import { markNewJobsFromPage } from "#client/jobs/attention";
import { latest } from "#client/latest";
import { apiErrorStatus, userFacingError } from "#lib/backend/errors";
import { splitColumnFilters, testsField } from "#lib/jobs/list/filters";
import type { JobRow } from "#lib/records/jobs";
import { createStore, derive, onChange, patchStore, sameShallow, together } from "#lib/store";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { connection, noteConnectionFailure, workspaceTarget } from "../../session/connection";
import { clientId } from "../../session/session";
import { appTimeZone } from "../../settings/timeZone";
import { workspaceStore } from "../../stores";
import { isFilling } from "../../tailoring/tailoringState";
import { showToast } from "../../toast";
import { appDataHydrated } from "../../workspace/phase";
import { loadJobsByIdsFromServer, takeServerJobs } from "../records/jobs";
import { resultsVersion } from "../records/results";
import { otherRows, rows } from "../records/workingCopies";
import { jobAttention } from "./attention";
import { jobList, serverSort } from "./jobList";
import { fetchJobsPage, type JobsPageQuery, type JobsPageReply } from "./jobsPage";
import { isPagedHere, jobsLoad, jobsPage, pageRows } from "./shown";
import { noteRemoval, readWholeList } from "./wholeList";

/** Counts how often the list was asked for anew. */
export const reloads = createStore(0);

const isRefreshDeferred = workspaceStore(() => false);

/** Waits while chips are being filled, so that the jobs that are worked on stay on the page. */
export function refreshJobs(): void {
  isRefreshDeferred.set(isFilling.get());
  if (!isFilling.get()) reloads.set((count) => count + 1);
}

function flushDeferredJobsRefresh(): void {
  if (isRefreshDeferred.get()) refreshJobs();
}

const REFRESH_DELAY_MS = 1000;
const isRefreshDue = workspaceStore(() => false);

/** For what others do: they often change many jobs in a row, which make one load. */
export function refreshJobsSoon(): void {
  if (isRefreshDue.get()) return;
  isRefreshDue.set(true);
  outside.after(REFRESH_DELAY_MS, () => {
    isRefreshDue.set(false);
    refreshJobs();
  });
}

// Asking

/** Descriptions are nine tenths of a long list, so they come with it only where a rule reads them. */
const isAboutDescriptions = derive([jobList], ({ jobFilterExpression }) =>
  testsField(jobFilterExpression, "posting"),
);

/** What a page of the server's depends on, and what the whole list does, which is sorted and cut here. */
const wantedOfPage = derive([jobList, serverSort], ({ page, pageSize, columnFilters }, { key, dir }) => ({
  ...columnFilters,
  page,
  pageSize,
  sortKey: key,
  sortDir: dir,
}));
const wantedOfWhole = derive([jobList, isAboutDescriptions], ({ columnFilters }, withDescriptions) => ({
  ...splitColumnFilters(columnFilters).ofServer,
  withDescriptions,
}));

/** All that the list depends on, each as a field of its own, so that only another value loads it again. */
const wanted = derive(
  [appDataHydrated, jobList, activeProfileId, appTimeZone, isPagedHere, reloads, wantedOfPage, wantedOfWhole],
  (isOpen, { searchQuery }, profileId, timeZone, isWhole, reload, ofPage, ofWhole) => ({
    ...(isWhole ? ofWhole : ofPage),
    isOpen,
    isWhole,
    reload,
    searchQuery,
    profileId,
    timeZone,
  }),
);

function readQuery(): JobsPageQuery | null {
  if (!workspaceTarget() || !appDataHydrated.get()) return null;
  const { page, pageSize, searchQuery, columnFilters } = jobList.get();
  return {
    profileId: activeProfileId.get(),
    page,
    pageSize,
    searchQuery,
    columnFilters,
    sort: serverSort.get(),
  };
}

// Taking over

/** What came of the list takes its place in it, and nowhere else. */
function takeListed(
  reply: JobsPageReply,
  { profileId }: JobsPageQuery,
  version: number,
  place: (loaded: JobRow[]) => void,
): void {
  const { total = 0, totalPages = 1, serverTime } = reply;
  const loaded = takeServerJobs(reply, version);
  const ids = new Set(loaded.map(({ id }) => id));
  place(loaded);
  otherRows.set((held) =>
    held.some(({ id }) => ids.has(id)) ? held.filter(({ id }) => !ids.has(id)) : held,
  );
  patchStore(jobsLoad, { remoteTotal: total, remoteTotalPages: totalPages });
  jobAttention.set((state) =>
    markNewJobsFromPage(state, {
      clientId: clientId.get(),
      profileId,
      rows: loaded,
      serverTime,
      now: outside.now(),
    }),
  );
}

/** Jobs that somebody changed while the list was on its way, which then may not know of it. */
const changedMeanwhile = new Set<string>();

export function noteJobChange(id: string): void {
  changedMeanwhile.add(id);
}

export function noteJobRemoval(id: string): void {
  changedMeanwhile.add(id);
  noteRemoval();
}

const isUpToDate = ({ id }: JobRow) => changedMeanwhile.has(id);

/** Lays rows over those that are held. A row that was changed meanwhile is held as it is now, or is gone. */
function mergeIntoList(held: readonly JobRow[], loaded: readonly JobRow[]): JobRow[] {
  const fresh = new Map(loaded.filter((row) => !isUpToDate(row)).map((row) => [row.id, row]));
  const merged = held.map((row) => fresh.get(row.id) ?? row);
  for (const { id } of held) fresh.delete(id);
  return [...merged, ...fresh.values()];
}

/**
 * What has come is shown at once. A list that is there already is only brought up to date, and nobody notices: from then
 * on the changes of others come into it one by one.
 */
async function loadWholeList(query: JobsPageQuery, signal: AbortSignal, version: number): Promise<void> {
  const details = isAboutDescriptions.get() ? "descriptions" : "none";
  let isBegun = jobsLoad.get().isWhole;
  let read = 0;
  const takePiece = (piece: JobsPageReply) => {
    takeListed(piece, query, version, (loaded) => {
      rows.set((held) => mergeIntoList(isBegun ? held : held.filter(isUpToDate), loaded));
      read += loaded.length;
    });
    isBegun = true;
    if (!jobsLoad.get().isWhole) patchStore(jobsLoad, { remoteRead: read });
  };
  const ids = await readWholeList({ ...query, details }, takePiece, signal);
  if (signal.aborted) return;
  rows.set((held) => held.filter((row) => ids.has(row.id) || isUpToDate(row)));
  patchStore(jobsLoad, { isWhole: true, remoteRead: null });
}

async function loadPage(query: JobsPageQuery, signal: AbortSignal, version: number): Promise<void> {
  const reply = await fetchJobsPage(query, signal);
  if (signal.aborted) return;
  takeListed(reply, query, version, rows.set);
  if (changedMeanwhile.size > 0) refreshJobs();
}

function failureText(error: unknown): string | null {
  return apiErrorStatus(error) === 404
    ? "The backend does not have the centralized jobs API yet. Restart the backend server and try again."
    : userFacingError(error, "Could not load jobs");
}

const request = latest();
let newestSignal = request.begin();
/** Told once, until the list loads again. */
let toldFailure: string | null = null;

async function loadJobsPage(): Promise<void> {
  const query = readQuery();
  const signal = newestSignal;
  if (!query) {
    toldFailure = null;
    return;
  }
  changedMeanwhile.clear();
  const version = resultsVersion();
  try {
    await (isPagedHere.get() ? loadWholeList : loadPage)(query, signal, version);
    if (signal.aborted) return;
    toldFailure = null;
    patchStore(jobsLoad, { remoteBusy: false });
  } catch (error) {
    if (signal.aborted) return;
    const text = noteConnectionFailure(error) ? null : failureText(error);
    patchStore(jobsLoad, { remoteBusy: false, remoteError: text, remoteRead: null });
    if (!text || text === toldFailure) return;
    toldFailure = text;
    showToast(`Jobs failed to load: ${text}`, "error");
  }
}

// Following

export function followJobsPage(): () => void {
  let isAwaited = false;
  /** One change of the view is often several of the state, which make one request. */
  const load = (next: ReturnType<typeof wanted.get>, before: typeof next) => {
    newestSignal = request.begin();
    const isSameList = sameShallow({ ...next, reload: 0 }, { ...before, reload: 0 });
    const isWhole = isSameList && jobsLoad.get().isWhole;
    const remoteBusy = next.isOpen && !isWhole;
    const remoteRead = remoteBusy && next.isWhole ? 0 : null;
    patchStore(jobsLoad, { isWhole, remoteRead, remoteBusy, remoteError: null });
    if (isAwaited) return;
    isAwaited = true;
    queueMicrotask(() => {
      isAwaited = false;
      void loadJobsPage();
    });
  };
  const lastPage = derive([jobsPage], ({ totalPages }) => totalPages);
  // Those of a long list come without their details, which are fetched for the page that is shown.
  const bareIds = derive([pageRows, isPagedHere], (shown, isWhole) =>
    isWhole ? shown.filter(({ detailsLoaded }) => detailsLoaded === false).map(({ id }) => id) : [],
  );
  return together(
    onChange(wanted, load),
    onChange(isFilling, flushDeferredJobsRefresh),
    // What does not come is asked for again where it is used.
    onChange(bareIds, (ids) => ids.length > 0 && loadJobsByIdsFromServer(ids).catch(() => {})),
    onChange(lastPage, (last) => jobList.get().page > last && patchStore(jobList, { page: last })),
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && refreshJobs()),
    request.end,
  );
}
