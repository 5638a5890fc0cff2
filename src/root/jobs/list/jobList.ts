/** What the job table searches, filters, sorts and pages by. What is typed counts only once it is committed. */

import { clearHiddenColumnFilters } from "#lib/jobs/list/columns";
import type { JobFilterSnapshot } from "#lib/jobs/list/feeds";
import {
  type ColumnFilterKey,
  type ColumnFilters,
  dayFilterKey,
  EMPTY_COLUMN_FILTERS,
  emptyFilterExpression,
  type FilterExpression,
  isTypedFilter,
} from "#lib/jobs/list/filters";
import {
  DEFAULT_JOB_SORT,
  isPageScopedSort,
  type JobSortKey,
  resolveSort,
  toggleSortScope,
} from "#lib/jobs/list/sorting";
import { derive, onChange, patchStore, together } from "#lib/store";
import type { JobListState } from "../../../jobs/jobsInputs";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { appTimeZone } from "../../settings/timeZone";
import { workspaceStore } from "../../stores";
import { showToast } from "../../toast";
import { kestrovaFocusedJobId } from "../records/workingCopies";
import { jobColumns } from "./columns";

const noFilters = () => ({
  searchInput: "",
  searchQuery: "",
  columnFilterInput: EMPTY_COLUMN_FILTERS,
  columnFilters: EMPTY_COLUMN_FILTERS,
  jobFilterExpression: emptyFilterExpression(),
});

export const jobList = workspaceStore<JobListState>(() => ({
  ...noFilters(),
  liveRunsSubTab: "runs",
  page: 1,
  pageSize: 10,
  sort: DEFAULT_JOB_SORT,
  sortScopeByKey: {},
}));

const goToFirstPage = () => patchStore(jobList, { page: 1 });

// Sorting

/** The order that the server is asked for; the page itself may be sorted otherwise. */
export const serverSort = derive([jobList, activeProfileId], ({ sort, sortScopeByKey }, profileId) =>
  resolveSort(sort, sortScopeByKey, profileId),
);

/** Scores are a profile's. */
function refusesToSort(key: JobSortKey): boolean {
  if (key !== "atsScore" || activeProfileId.get()) return false;
  showToast("Select a profile to sort all jobs by that profile's ATS scores on the server.", "error");
  return true;
}

/** The same key again turns the order round. */
export function toggleSort(key: JobSortKey): void {
  if (refusesToSort(key)) return;
  const { sort } = jobList.get();
  const first = key === "atsScore" ? "desc" : "asc";
  const dir = key !== sort.key ? first : sort.dir === "asc" ? "desc" : "asc";
  patchStore(jobList, { sort: { key, dir } });
}

export function toggleJobSortScope(key: JobSortKey): void {
  if (refusesToSort(key)) return;
  patchStore(jobList, { sortScopeByKey: toggleSortScope(jobList.get().sortScopeByKey, key) });
}

// Searching and filtering

export function commitJobSearch(): void {
  kestrovaFocusedJobId.set(null);
  patchStore(jobList, { searchQuery: jobList.get().searchInput.trim() });
}

export function revertJobSearch(): void {
  patchStore(jobList, { searchInput: jobList.get().searchQuery });
}

/**
 * Filters that take the place of all that were there, the rules included. Whoever looks for jobs no longer wants to see
 * a single one. All change in one step: between two, the list would be loaded anew.
 */
function putFiltersInForce(
  columnFilters: ColumnFilters,
  columnFilterInput = columnFilters,
  jobFilterExpression = emptyFilterExpression(),
): void {
  kestrovaFocusedJobId.set(null);
  patchStore(jobList, { columnFilterInput, columnFilters, jobFilterExpression });
}

export function setColumnFilterInputField(key: ColumnFilterKey, value: string): void {
  const { columnFilterInput } = jobList.get();
  patchStore(jobList, { columnFilterInput: { ...columnFilterInput, [key]: value } });
}

export function revertColumnFilterField(key: ColumnFilterKey): void {
  setColumnFilterInputField(key, jobList.get().columnFilters[key]);
}

/** A day that cannot be read gives way to the one in force, and nothing else is committed either. */
export function commitColumnFilters(): void {
  // A blank one would filter nothing, and look as if it did.
  const typed = Object.entries(jobList.get().columnFilterInput).map(([key, text]) => [key, text.trim()]);
  const filters: ColumnFilters = Object.fromEntries(typed);
  const createdAt = dayFilterKey(filters.createdAt, appTimeZone.get(), outside.now());
  if (createdAt === null) revertColumnFilterField("createdAt");
  else putFiltersInForce({ ...filters, createdAt });
}

export function applyColumnFilter(key: ColumnFilterKey, value: string): void {
  const { columnFilterInput, columnFilters } = jobList.get();
  putFiltersInForce({ ...columnFilters, [key]: value }, { ...columnFilterInput, [key]: value });
}

type StackFilters = Partial<Pick<ColumnFilters, "techStack" | "techStackAny">>;

/** One technology or any of several: the two filters exclude each other. */
function resolveStackFilters({ techStack, techStackAny }: StackFilters): StackFilters {
  if (techStackAny?.trim()) return { techStack: "", techStackAny };
  if (techStack?.trim()) return { techStack, techStackAny: "" };
  if (techStackAny !== undefined) return { techStack: "", techStackAny: "" };
  return techStack === undefined ? {} : { techStack: "" };
}

export function applyStackColumnFilters(patch: StackFilters): void {
  const { columnFilterInput, columnFilters } = jobList.get();
  const filters = resolveStackFilters(patch);
  putFiltersInForce({ ...columnFilters, ...filters }, { ...columnFilterInput, ...filters });
}

export function applyFeedFilters({
  columnFilters,
  filterExpression,
}: Pick<JobFilterSnapshot, "columnFilters" | "filterExpression">): void {
  putFiltersInForce(columnFilters, columnFilters, filterExpression);
}

/** Rules say the same as the quick filters and more, but nothing of the tiers. */
export function setFilterExpression(filterExpression: FilterExpression): void {
  const { salaryTier, atsTier } = jobList.get().columnFilters;
  applyFeedFilters({ columnFilters: { ...EMPTY_COLUMN_FILTERS, salaryTier, atsTier }, filterExpression });
}

export function resetJobListFilters(): void {
  patchStore(jobList, noFilters());
}

/** From the table's head, or from a value in it. */
export function changeColumnFilter(key: ColumnFilterKey, value: string): void {
  if (key === "techStack" || key === "techStackAny") {
    applyStackColumnFilters({ [key]: value });
  } else if (isTypedFilter(key)) {
    setColumnFilterInputField(key, value);
  } else {
    applyColumnFilter(key, value);
  }
  goToFirstPage();
}

/** No filter works unseen. What is in sight stays, with the rules. */
function clearHiddenFilters(): void {
  const { columnFilters, columnFilterInput } = jobList.get();
  const cleared = (filters: ColumnFilters) =>
    clearHiddenColumnFilters(filters, jobColumns.get().layout, true) ?? filters;
  patchStore(jobList, {
    columnFilters: cleared(columnFilters),
    columnFilterInput: cleared(columnFilterInput),
  });
}

/** Whoever changes what is listed starts from the top. */
export function followJobList(): () => void {
  const listed = derive([jobList], ({ searchQuery, pageSize, columnFilters }) => ({
    searchQuery,
    pageSize,
    columnFilters,
  }));
  const sorted = derive([jobList], ({ sort, sortScopeByKey }) => ({ sort, sortScopeByKey }));
  const shownFilters = derive([listed, jobColumns], ({ columnFilters }, { layout }) => ({
    columnFilters,
    layout,
  }));
  return together(
    onChange(listed, goToFirstPage),
    onChange(sorted, ({ sort, sortScopeByKey }) => {
      if (!isPageScopedSort(sort.key, sortScopeByKey)) goToFirstPage();
    }),
    onChange(shownFilters, clearHiddenFilters),
  );
}
