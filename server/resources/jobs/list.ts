import type { JobApi } from "#lib/api/jobs";
import type { Part } from "#lib/api/kinds";
import {
  type JobListFilters,
  jobFilter,
  normalizeColumnFilters,
  splitColumnFilters,
} from "#lib/jobs/list/filters";
import {
  bestAtsScoreByRow,
  DEFAULT_JOB_SORT,
  type JobSort,
  SERVER_SORT_KEYS,
  sortJobRows,
} from "#lib/jobs/list/sorting";
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult, ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import { isFiniteNumber, ownEntry, trimmedText } from "#lib/values";
import type { Data, Member } from "../../data";
import { refuse } from "../../frame/refusals";
import { profilesAllowing } from "../../frame/rights";

const USUAL_PAGE_SIZE = 10;
const LARGEST_PAGE = 500;
/** For a window that looks through all jobs by itself, by what it asks to be told of each. */
const LARGEST_BARE_PAGE: Readonly<Record<string, number>> = { none: 5000, descriptions: 2000 };

type ListQuery = { readonly [Name in keyof Part<JobApi["GET /api/jobs"], "query">]?: string };

export interface JobsView {
  timeZone: string;
  now: number;
}

/** The page of the job list that a window asks for. Its rows say what was applied and scored for the window's profile. */
export async function jobsPage(data: Data, member: Member, query: ListQuery, { timeZone, now }: JobsView) {
  const profileId = trimmedText(query.profileId);
  const results = resultsFor(data, member, profileId);
  const { search: searchQuery = "", posting = "", sortKey = "" } = query;
  // Only the window knows in which format it exports a job.
  const columnFilters = splitColumnFilters(normalizeColumnFilters(query)).ofServer;

  // Thousands of rows are looked up in the results only where the list depends on them.
  const isAboutResults =
    columnFilters.applied || columnFilters.atsTier || ["applied", "atsScore"].includes(sortKey);
  const { orgId } = member;
  const byKey = isAboutResults ? results.byKey() : {};
  const filters: JobListFilters = {
    searchQuery,
    columnFilters,
    timeZone,
    now,
    activeProfileId: profileId,
    resultsByRowAndProfile: byKey,
    rowBestAtsById: profileId ? {} : bestAtsScoreByRow(byKey, []),
  };
  const passes = jobFilter(filters);
  // These two look into the descriptions.
  const isSearched = `${searchQuery}${posting}`.trim() !== "";
  const ids = isSearched && (await data.jobs.search(orgId, ({ row }) => passes(row)));
  const found = rowsCreatedWithin(data.jobs.held(orgId).values(), query).filter(
    ids ? ({ id }) => ids.has(id) : passes,
  );

  const largest = ownEntry(LARGEST_BARE_PAGE, query.details ?? "") ?? LARGEST_PAGE;
  const pageSize = wholeNumber(query.pageSize, USUAL_PAGE_SIZE, largest);
  const wholeRow = (row: JobRow) => data.jobs.find({ orgId, id: row.id })?.row ?? row;
  const start = (wholeNumber(query.page, 1, Number.MAX_SAFE_INTEGER) - 1) * pageSize;
  const shown = sortJobRows(found, readSort(query), filters, start + pageSize).slice(start);
  return {
    jobIds: shown.map(({ id }) => id),
    /** Read as they are asked for: a page may hold a hundred megabytes. */
    *jobs() {
      for (const row of shown) yield results.into(query.details === "none" ? row : wholeRow(row));
    },
    total: found.length,
    totalPages: Math.max(1, Math.ceil(found.length / pageSize)),
  };
}

function wholeNumber(text: string | undefined, usual: number, highest: number): number {
  const number = Math.floor(Number(text));
  return number >= 1 ? Math.min(number, highest) : usual;
}

function readSort({ sortKey, sortDir }: ListQuery): JobSort {
  const key = SERVER_SORT_KEYS.find((known) => known === (sortKey || DEFAULT_JOB_SORT.key));
  // The window reads these words, and asks again with a key that every server knows.
  if (!key) throw refuse(400, "This sortKey is not supported.");
  return { key, dir: sortDir === "asc" ? "asc" : "desc" };
}

/** The window sends a day as the two instants between which it lies, and only what is no day as text. */
function rowsCreatedWithin(rows: Iterable<JobRow>, query: ListQuery): JobRow[] {
  const { createdAtFrom, createdAtTo } = query;
  if (!createdAtFrom) return [...rows];
  const from = Number(createdAtFrom);
  const to = Number(createdAtTo || Number.POSITIVE_INFINITY);
  return [...rows].filter(({ createdAtMs = 0 }) => createdAtMs >= from && createdAtMs < to);
}

/** The results, without their resumes, of the profile that is named, else of all that the member may open. */
function resultsFor(data: Data, member: Member, profileId: string) {
  const results = data.applications.held(member.orgId);
  const allowed = profilesAllowing(data, member, "kestrova", "read").map(({ id }) => id);
  const wanted = new Set(profileId ? allowed.filter((id) => id === profileId) : allowed);
  return {
    into: (row: JobRow) =>
      withResults(
        row,
        [...wanted].flatMap((id) => results.get(makeProgressKey(row.id, id)) ?? []),
      ),
    byKey(): ResultsByProgressKey {
      const byKey: ResultsByProgressKey = {};
      for (const [key, result] of results) {
        if (wanted.has(parseProgressKey(key)?.profileId ?? "")) byKey[key] = result;
      }
      return byKey;
    },
  };
}

/** Applied as soon as one profile has applied, with the best score of all. */
function withResults(row: JobRow, results: readonly ApplicationResult[]): JobRow {
  if (results.length === 0) return row;
  const states = results.map(({ applied }) => applied).filter((applied) => applied !== undefined);
  const scores = results.map(({ atsScore }) => atsScore).filter(isFiniteNumber);
  return {
    ...row,
    applied: states.length > 0 ? states.includes(true) : undefined,
    bestAtsScore: scores.length > 0 ? Math.max(...scores) : undefined,
  };
}
