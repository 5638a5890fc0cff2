/** Loads the job list as it is searched, filtered, sorted and paged. */
import { apiErrorStatus, userFacingError } from "../../../lib/backend/errors";
import { fetchJobsPage, type JobsPageQuery, type JobsPageReply } from "../../../lib/backend/requests/jobs";
import { markNewJobsFromPage } from "../../../lib/jobs/attention";
import { createStore, derive, onChange, patchStore, together } from "../../../lib/store";
import { asList } from "../../../lib/values";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { connection, noteConnectionFailure, workspaceTarget } from "../../session/connection";
import { appTimeZone } from "../../settings/timeZone";
import { workspaceStore } from "../../stores";
import { isFilling } from "../../tailoring/state";
import { showToast } from "../../toast";
import { appDataHydrated } from "../../workspace/phase";
import { takeServerJobs } from "../records/jobs";
import { resultsVersion } from "../records/results";
import { otherRows, rows } from "../records/workingCopies";
import { jobAttention } from "./attention";
import { jobList, serverSort } from "./jobList";
import { isPagedHere, jobsLoad, jobsPage } from "./shown";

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

/** Where the window pages by itself, it takes the list in pieces of this size, and no more than so many. */
const PIECE_SIZE = 500;
const MOST_PIECES = 10;

/** All that the list depends on, each as a field of its own, so that only another value loads it again. */
const wanted = derive(
  [appDataHydrated, jobList, serverSort, activeProfileId, appTimeZone, isPagedHere, reloads],
  (isOpen, { page, pageSize, searchQuery, columnFilters }, sort, profileId, timeZone, isWhole, reload) => ({
    isOpen,
    isWhole,
    reload,
    ...(!isWhole && { page, pageSize }),
    searchQuery,
    sortKey: sort.key,
    sortDir: sort.dir,
    profileId,
    timeZone,
    ...columnFilters,
  }),
);

function readQuery(): JobsPageQuery | null {
  const target = workspaceTarget();
  if (!target || !appDataHydrated.get()) return null;
  const { page, pageSize, searchQuery, columnFilters } = jobList.get();
  return {
    serverUrl: target.serverUrl,
    clientId: target.clientId,
    profileId: activeProfileId.get(),
    page,
    pageSize,
    searchQuery,
    columnFilters,
    sort: serverSort.get(),
    timeZone: appTimeZone.get(),
  };
}

/** All that the server finds, whatever the query says of pages. */
export async function fetchWholeList(
  query: Omit<JobsPageQuery, "page" | "pageSize">,
  signal?: AbortSignal,
): Promise<Partial<JobsPageReply>> {
  const fetchPiece = (page: number) => fetchJobsPage({ ...query, page, pageSize: PIECE_SIZE }, { signal });
  const whole = await fetchPiece(1);
  for (let page = 2; page <= Math.min(whole.totalPages ?? 1, MOST_PIECES); page++) {
    const piece = await fetchPiece(page);
    whole.jobs = [...asList(whole.jobs), ...asList(piece.jobs)];
    whole.applications = [...asList(whole.applications), ...asList(piece.applications)];
    whole.profileActivityByJobId = { ...whole.profileActivityByJobId, ...piece.profileActivityByJobId };
  }
  return whole;
}

// Taking over

function takePage(
  reply: Partial<JobsPageReply>,
  { clientId, profileId = "" }: JobsPageQuery,
  version: number,
): void {
  const { total = 0, totalPages = 1, serverTime } = reply;
  const loaded = takeServerJobs(reply, version);
  const ids = new Set(loaded.map(({ id }) => id));
  rows.set(loaded);
  otherRows.set((held) => held.filter(({ id }) => !ids.has(id)));
  patchStore(jobsLoad, { remoteTotal: total, remoteTotalPages: totalPages });
  jobAttention.set((state) =>
    markNewJobsFromPage(state, { clientId, profileId, rows: loaded, serverTime, now: outside.now() }),
  );
}

function failureText(error: unknown): string | null {
  return apiErrorStatus(error) === 404
    ? "The backend does not have the centralized jobs API yet. Restart the backend server and try again."
    : userFacingError(error, "Could not load jobs");
}

/** Whether somebody changed a job while the list was on its way, which then may not know of it. */
let isOutdated = false;

export function noteJobChange(): void {
  isOutdated = true;
}

let request = new AbortController();
/** Told once, until the list loads again. */
let toldFailure: string | null = null;

async function loadJobsPage(): Promise<void> {
  const query = readQuery();
  const { signal } = request;
  if (!query) {
    toldFailure = null;
    return;
  }
  isOutdated = false;
  const version = resultsVersion();
  try {
    const fetchList = isPagedHere.get() ? fetchWholeList(query, signal) : fetchJobsPage(query, { signal });
    const reply = await fetchList;
    if (signal.aborted) return;
    toldFailure = null;
    takePage(reply, query, version);
    patchStore(jobsLoad, { remoteBusy: false });
    if (isOutdated) refreshJobs();
  } catch (error) {
    if (signal.aborted) return;
    const text = noteConnectionFailure(error) ? null : failureText(error);
    patchStore(jobsLoad, { remoteBusy: false, remoteError: text });
    if (!text || text === toldFailure) return;
    toldFailure = text;
    showToast(`Jobs failed to load: ${text}`, "error");
  }
}

// Following

export function followJobsPage(): () => void {
  let isAwaited = false;
  /** One change of the view is often several of the state, which make one request. */
  const load = () => {
    request.abort();
    request = new AbortController();
    patchStore(jobsLoad, { remoteBusy: wanted.get().isOpen, remoteError: null });
    if (isAwaited) return;
    isAwaited = true;
    queueMicrotask(() => {
      isAwaited = false;
      void loadJobsPage();
    });
  };
  const lastPage = derive([jobsPage], ({ totalPages }) => totalPages);
  return together(
    onChange(wanted, load),
    onChange(isFilling, flushDeferredJobsRefresh),
    onChange(lastPage, (last) => jobList.get().page > last && patchStore(jobList, { page: last })),
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && refreshJobs()),
    () => request.abort(),
  );
}
