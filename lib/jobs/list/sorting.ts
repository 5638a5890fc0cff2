import { JobApiError } from "../../backend/errors";
import type { ResultsByProgressKey } from "../../records/applications";
import type { JobRow } from "../../records/jobs";
import { isFiniteNumber, isRecord } from "../../values";
import { canonicalSegment, normalizeJobRequirements, requirementChipLabel } from "../posting/catalogue";
import { resolveJobPlatform } from "../posting/platforms";
import { salaryUpperBoundUsd } from "../posting/salary";
import { parseProgressKey } from "../rows";
import { JOB_COLUMNS, type JobSortKey } from "./columns";
import { appliedReader } from "./fieldTests";
import { type JobListFilters, jobFilter, jobListFilter, type ListFilterOptions } from "./filters";
import {
  atsScoreForSort,
  compareAtsSortValues,
  compareSalaryTierValues,
  isStagedChip,
  profileScore,
  type ScoresByRow,
  type SortDirection,
  salaryTierForRow,
} from "./tiers";

export type { JobSortKey };

const sortedColumns = Object.values(JOB_COLUMNS).filter((column) => "sortKey" in column);
export const JOB_SORT_KEYS: readonly JobSortKey[] = sortedColumns.map(({ sortKey }) => sortKey);
/** The server sorts by these over all jobs. */
export const SERVER_SORT_KEYS = sortedColumns
  .filter((column) => !("sortsPageOnly" in column))
  .map(({ sortKey }): JobSortKey => sortKey);

export interface JobSort {
  key: JobSortKey;
  dir: "asc" | "desc";
}

/** Whether a column sorts all jobs or only the rows of the page. */
export type JobSortScope = "page" | "global";
export type JobSortScopes = Partial<Record<JobSortKey, JobSortScope>>;

export const DEFAULT_JOB_SORT: Readonly<JobSort> = { key: "createdAt", dir: "desc" };

// Sort and scope

export function normalizeSort(value: unknown): JobSort {
  if (!isRecord(value)) return { ...DEFAULT_JOB_SORT };
  return {
    key: JOB_SORT_KEYS.find((key) => key === value.key) ?? DEFAULT_JOB_SORT.key,
    dir: value.dir === "asc" ? "asc" : "desc",
  };
}

export function normalizeSortScopeMap(value: unknown): JobSortScopes {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return Object.fromEntries(
    entries.filter(
      ([key, scope]) =>
        (JOB_SORT_KEYS as readonly string[]).includes(key) && (scope === "page" || scope === "global"),
    ),
  );
}

function isServerSortKey(key: JobSortKey): boolean {
  return (SERVER_SORT_KEYS as readonly string[]).includes(key);
}

export function defaultSortScope(key: JobSortKey): JobSortScope {
  return isServerSortKey(key) ? "global" : "page";
}

export function isPageScopedSort(key: JobSortKey, scopes: JobSortScopes): boolean {
  return (scopes[key] ?? defaultSortScope(key)) === "page";
}

export function toggleSortScope(scopes: JobSortScopes, key: JobSortKey): JobSortScopes {
  return { ...scopes, [key]: isPageScopedSort(key, scopes) ? "global" : "page" };
}

export function isServerSortableKey(key: JobSortKey, jobsOnServer: boolean): boolean {
  return jobsOnServer && isServerSortKey(key);
}

/** The order in which the server pages the jobs while the page itself may be sorted otherwise. */
export function serverSortFor(sort: JobSort, scopes: JobSortScopes): JobSort {
  return isServerSortKey(sort.key) && !isPageScopedSort(sort.key, scopes) ? sort : { ...DEFAULT_JOB_SORT };
}

/** The sort of the job list request: scores are a profile's, so without one there is nothing to sort by. */
export function resolveSort(sort: JobSort, scopes: JobSortScopes, activeProfileId = ""): JobSort {
  const serverSort = serverSortFor(sort, scopes);
  return serverSort.key === "atsScore" && !activeProfileId.trim() ? { ...DEFAULT_JOB_SORT } : serverSort;
}

export function isUnsupportedSortKeyError(error: unknown): boolean {
  return error instanceof JobApiError && /sortKey is not supported/i.test(error.message);
}

/** Each row's best known ATS score: the active profile's, or, without one, the best of all its results. */
export function bestAtsScoreByRow(
  results: ResultsByProgressKey,
  rows: readonly JobRow[],
  activeProfileId = "",
): Record<string, number> {
  const profileId = activeProfileId.trim();
  const scores = new Map<string, number>();
  if (profileId) {
    for (const { id, bestAtsScore } of rows) {
      const score = [profileScore(results, id, profileId), bestAtsScore].find(isFiniteNumber);
      if (score !== undefined) scores.set(id, score);
    }
  } else {
    for (const [key, { atsScore }] of Object.entries(results)) {
      const rowId = parseProgressKey(key)?.rowId;
      if (rowId && isFiniteNumber(atsScore)) scores.set(rowId, Math.max(scores.get(rowId) ?? -1, atsScore));
    }
  }
  return Object.fromEntries(scores);
}

// Sorting rows

type SortValue = string | number | undefined;
type ValueSortKey = Exclude<JobSortKey, "applied" | "atsScore" | "salary">;

function joined(texts: readonly string[] | undefined): string {
  return texts?.join("|") ?? "";
}

/** What the rows of a column are compared by; nothing, or a blank text, where a row has no value. */
const sortValues: Record<ValueSortKey, (row: JobRow) => SortValue> = {
  createdAt: ({ createdAtMs, createdAt }) =>
    isFiniteNumber(createdAtMs) && createdAtMs > 0 ? Math.trunc(createdAtMs) : createdAt,
  jobTitle: (row) => row.jobTitle,
  companyName: (row) => row.companyName,
  tags: (row) => joined(row.tags),
  techStack: (row) => joined(row.techStack),
  engineeringSegment: (row) => canonicalSegment(row.engineeringSegment) ?? row.engineeringSegment,
  jobRequirements: (row) => joined(normalizeJobRequirements(row.jobRequirements).map(requirementChipLabel)),
  jobLocation: (row) => joined(row.jobLocations),
  url: (row) => row.url,
  jobPlatform: resolveJobPlatform,
  ownerClientId: (row) => row.ownerClientId,
  exportFormat: (row) => row.exportFormat,
};

export function jobSortKeyValue(row: JobRow, key: ValueSortKey): SortValue {
  const value = sortValues[key](row);
  return typeof value === "string" ? value.trim() || undefined : value;
}

/** Letter case and accents do not count, and "Engineer 2" comes before "Engineer 10". */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

/** Rows without a value come last in both directions. */
function compareSortValues(a: SortValue, b: SortValue, direction: SortDirection): number {
  if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined);
  const order =
    typeof a === "number" && typeof b === "number" ? a - b : collator.compare(String(a), String(b));
  return order * direction;
}

export interface JobSortContext {
  rowBestAtsById?: ScoresByRow;
  activeProfileId?: string;
  resultsByRowAndProfile?: ResultsByProgressKey;
}

/** Up to here it is cheaper to put each row into its place than to sort thousands that nobody sees. */
const FEW = 1000;

/** The first of them in order; of equal ones, those that came first. */
function firstInOrder<Key>(
  rows: readonly JobRow[],
  most: number,
  keyOf: (row: JobRow) => Key,
  compareKeys: (a: Key, b: Key) => number,
): JobRow[] {
  const first: { row: JobRow; key: Key }[] = [];
  // From the end: the newest stand there, and are asked for most.
  for (let index = rows.length - 1; index >= 0; index--) {
    const row = rows[index]!;
    const key = keyOf(row);
    if (first.length === most && compareKeys(key, first[most - 1]!.key) > 0) continue;
    let [from, to] = [0, first.length];
    while (from < to) {
      const middle = Math.floor((from + to) / 2);
      if (compareKeys(first[middle]!.key, key) < 0) from = middle + 1;
      else to = middle;
    }
    first.splice(from, 0, { row, key });
    if (first.length > most) first.pop();
  }
  return first.map(({ row }) => row);
}

/** Sorts by keys that are read once for each row; equal rows keep their order. */
function sortedBy<Key>(
  rows: readonly JobRow[],
  most: number,
  keyOf: (row: JobRow) => Key,
  compareKeys: (a: Key, b: Key) => number,
): JobRow[] {
  if (most <= FEW) return firstInOrder(rows, most, keyOf, compareKeys);
  const entries = rows.map((row) => ({ row, key: keyOf(row) }));
  const sorted = entries.sort((a, b) => compareKeys(a.key, b.key)).slice(0, most);
  return sorted.map(({ row }) => row);
}

/** All of them, or the first `most`. */
export function sortJobRows(
  rows: readonly JobRow[],
  { key, dir }: JobSort,
  context: JobSortContext = {},
  most = Number.POSITIVE_INFINITY,
): JobRow[] {
  const { rowBestAtsById = {}, activeProfileId = "", resultsByRowAndProfile: results = {} } = context;
  const direction: SortDirection = dir === "asc" ? 1 : -1;

  switch (key) {
    case "atsScore":
      return sortedBy(
        rows,
        most,
        ({ id, bestAtsScore }) => ({
          isStaged: isStagedChip(id, activeProfileId, results, bestAtsScore),
          score: atsScoreForSort(id, activeProfileId, results, rowBestAtsById, bestAtsScore),
        }),
        (a, b) => compareAtsSortValues(a.isStaged, b.isStaged, a.score, b.score, direction),
      );
    case "applied": {
      const appliedOf = appliedReader(context);
      return sortedBy(
        rows,
        most,
        (row) => {
          const applied = appliedOf(row);
          return applied === undefined ? undefined : Number(applied);
        },
        (a, b) => compareSortValues(a, b, direction),
      );
    }
    case "salary":
      return sortedBy(
        rows,
        most,
        (row) => ({ tier: salaryTierForRow(row), upper: salaryUpperBoundUsd(row) }),
        (a, b) => compareSalaryTierValues(a.tier, b.tier, a.upper, b.upper, direction),
      );
    default:
      return sortedBy(
        rows,
        most,
        (row) => jobSortKeyValue(row, key),
        (a, b) => compareSortValues(a, b, direction),
      );
  }
}

/** The rows that pass the filters, in order. */
export function filterAndSortJobRows(
  rows: readonly JobRow[],
  filters: JobListFilters,
  sort: JobSort,
): JobRow[] {
  return sortJobRows(rows.filter(jobFilter(filters)), sort, filters);
}

/**
 * Puts a new or changed row into the shown page: replaced in place or added, then filtered, sorted and cut to the
 * page size as the page is. Rows to keep stay whatever the filters and the size say.
 */
export function upsertRowIntoPage(
  pageRows: readonly JobRow[],
  row: JobRow,
  pageSize: number,
  filters: JobListFilters,
  sort: JobSort,
  { keepJobIds = [], centralized }: ListFilterOptions & { keepJobIds?: Iterable<string> },
): JobRow[] {
  const keep = new Set(keepJobIds);
  const index = pageRows.findIndex(({ id }) => id === row.id);
  const rows = index < 0 ? [row, ...pageRows] : pageRows.with(index, row);
  const rowBestAtsById = bestAtsScoreByRow(
    filters.resultsByRowAndProfile ?? {},
    rows,
    filters.activeProfileId,
  );
  const context = { ...filters, rowBestAtsById };
  const passes = jobListFilter(context, { centralized });

  const shown = rows.filter((candidate) => keep.has(candidate.id) || passes(candidate));
  return sortJobRows(shown, sort, context).filter(({ id }, position) => position < pageSize || keep.has(id));
}
