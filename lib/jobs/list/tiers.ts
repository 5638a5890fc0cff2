/*
 * Sorts job rows into numbered tiers by yearly salary and by ATS score, and supplies the labels,
 * filter choices, filter tests and comparators for both. A filter travels as the text value of a
 * chosen option and is parsed back to a tier number when a row is tested. Salary filters compare
 * the row's whole range with the tier's range, while ATS filters compare a single tier number. The
 * functions keep no state; results and scores are passed in by the caller.
 */
import { isFiniteNumber, ownEntry } from "../../values";
import { type SalarySource, salaryRangeUsd, salaryUpperBoundUsd } from "../posting/salary";
import { makeProgressKey } from "../rows";

export interface TierOption {
  value: string;
  label: string;
}

/** 1 sorts ascending, -1 descending. */
export type SortDirection = 1 | -1;

type MaybeNumber = number | null | undefined;

const ALL_TIERS: TierOption = { value: "", label: "All tiers" };

/**
 * Both ends are included: 0 to 21 gives 22 numbers.
 */
function numbersFromTo(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/** Missing values come last in both directions. */
function compareMissingLast(a: MaybeNumber, b: MaybeNumber, direction: SortDirection): number {
  // The direction is left out on purpose of this branch: a missing value yields 1 against a
  // present one whichever way the sort runs, and two missing values yield 0. The loose comparison
  // covers undefined as well as null.
  if (a == null || b == null) return Number(a == null) - Number(b == null);
  return (a - b) * direction;
}

// Salary tiers: bands of ten thousand dollars a year, by a row's upper bound

export const SALARY_TIER_NONE = 0;
export const SALARY_TIER_UNDER_10K = 1;
export const SALARY_TIER_LAST_BAND = 20;
/**
 * Open-ended tier right after the last band; the labels in salaryTierLabel spell out its border of
 * 200k, so they must change along with these numbers.
 */
export const SALARY_TIER_TOP = SALARY_TIER_LAST_BAND + 1;
const SALARY_BAND_USD = 10_000;

export interface UsdRange {
  minUsd: number;
  maxUsd: number;
}

/**
 * Bands are counted from 1 because 0 means no salary: 9,999 gives 1, 10,000 gives 2 and 125,000
 * gives 13. The clamp keeps larger amounts in tier 21 and holds anything below zero in tier 1.
 */
export function salaryTierForRow(row: SalarySource): number {
  const upper = salaryUpperBoundUsd(row);
  if (upper === null) return SALARY_TIER_NONE;
  return Math.min(SALARY_TIER_TOP, Math.max(SALARY_TIER_UNDER_10K, Math.floor(upper / SALARY_BAND_USD) + 1));
}

export function salaryTierLabel(tier: number): string {
  if (tier === SALARY_TIER_NONE) return "Not mentioned";
  if (tier === SALARY_TIER_UNDER_10K) return "Under $10k";
  if (tier === SALARY_TIER_TOP) return "$200k+";
  // Tier 13 reads "$120k – $130k".
  return `$${(tier - 1) * 10}k – $${tier * 10}k`;
}

export function salaryTierFilterOptions(): TierOption[] {
  const tiers = numbersFromTo(SALARY_TIER_NONE, SALARY_TIER_TOP);
  return [ALL_TIERS, ...tiers.map((tier) => ({ value: String(tier), label: salaryTierLabel(tier) }))];
}

/**
 * Gives the dollars a tier covers, both ends included, or null for "Not mentioned" and for numbers
 * that are no tier. Tier 2 is 10,000 to 20,000 and tier 3 starts at 20,000, so neighbouring bands
 * share their border. Tier 1 stops at 9,999, which keeps a salary of exactly 10,000 out of "Under
 * $10k".
 */
export function salaryTierRangeUsd(tier: number): UsdRange | null {
  // Written as a negated range check so that NaN is rejected too.
  if (!(tier >= SALARY_TIER_UNDER_10K && tier <= SALARY_TIER_TOP)) return null;
  const minUsd = (tier - 1) * SALARY_BAND_USD;
  if (tier === SALARY_TIER_UNDER_10K) return { minUsd, maxUsd: SALARY_BAND_USD - 1 };
  return { minUsd, maxUsd: tier === SALARY_TIER_TOP ? Number.POSITIVE_INFINITY : minUsd + SALARY_BAND_USD };
}

export function rangesOverlap(a: UsdRange, b: UsdRange): boolean {
  // Touching ends count as overlap, which is why a salary on a shared border matches two tiers.
  return a.minUsd <= b.maxUsd && b.minUsd <= a.maxUsd;
}

/** Tests a row's whole range, so one row can match several tiers. */
export function rowMatchesSalaryTier(row: SalarySource, filter: string): boolean {
  const tier = Number.parseInt(filter, 10);
  // Text without a leading number means no filter, so every row passes.
  if (Number.isNaN(tier)) return true;
  const range = salaryRangeUsd(row);
  // Settles both special cases at once: tier 0 takes exactly the rows without a range, and such
  // rows match no other tier. Past this line the range is present.
  if (tier === SALARY_TIER_NONE || !range) return tier === SALARY_TIER_NONE && !range;
  const tierRange = salaryTierRangeUsd(tier);
  // A number outside the tiers does not narrow the list further.
  return !tierRange || rangesOverlap(range, tierRange);
}

export function compareSalaryTierValues(
  tierA: number,
  tierB: number,
  upperA: MaybeNumber,
  upperB: MaybeNumber,
  direction: SortDirection,
): number {
  // The upper bounds only break ties inside one tier; across tiers the tier numbers decide.
  return tierA === tierB ? compareMissingLast(upperA, upperB, direction) : (tierA - tierB) * direction;
}

// ATS tiers: steps of five points from 50 up, by a row's score for the active profile

export const ATS_TIER_STAGED = 999;
export const ATS_TIER_UNDER_50 = 0;
export const ATS_TIER_MAX = 11;

export const ATS_FILTER_STAGED = "staged";
export const ATS_FILTER_GENERATED = "generated";
export const ATS_FILTER_UNDER_50 = "under50";

type ScoredResults = Readonly<Record<string, { atsScore?: number }>>;
export type ScoresByRow = Readonly<Record<string, number>>;

/** Nothing has been made of this job for the profile yet. A stored result without a score is not staged. */
export function isStagedChip(
  rowId: string,
  profileId: string | null | undefined,
  results: ScoredResults,
  rowScore: MaybeNumber,
): boolean {
  // Without a profile there is nothing to be staged for, and a finite score on the row itself
  // shows that work exists.
  if (!profileId || isFiniteNumber(rowScore)) return false;
  return !ownEntry(results, makeProgressKey(rowId, profileId));
}

export function profileScore(results: ScoredResults, rowId: string, profileId: string): number | undefined {
  return ownEntry(results, makeProgressKey(rowId, profileId))?.atsScore;
}

/** The profile's own score of the row, else the best that is known; null without any. */
export function atsScoreForSort(
  rowId: string,
  profileId: string | null | undefined,
  results: ScoredResults,
  bestScores: ScoresByRow,
  rowScore: MaybeNumber,
): number | null {
  const ofProfile = profileId ? profileScore(results, rowId, profileId) : undefined;
  // The order of the list is the order of preference. Entries that are not finite numbers are
  // skipped, and a score of 0 survives because only null and undefined trigger the fallback.
  return [ofProfile, rowScore, ownEntry(bestScores, rowId)].find(isFiniteNumber) ?? null;
}

export function atsTierForRow(
  rowId: string,
  profileId: string | null | undefined,
  results: ScoredResults,
  bestScores: ScoresByRow,
  rowScore?: MaybeNumber,
): number {
  // Must come before the score lookup, since that may fall back to the row's best known score and
  // would give an unstarted row a normal tier.
  if (isStagedChip(rowId, profileId, results, rowScore)) return ATS_TIER_STAGED;
  const score = atsScoreForSort(rowId, profileId, results, bestScores, rowScore);
  // Rows without any usable score share the staged tier number, even where isStagedChip says
  // false.
  if (score === null) return ATS_TIER_STAGED;
  if (score < 50) return ATS_TIER_UNDER_50;
  // A score of 54.9 gives tier 1, 55 gives 2 and 95 gives 10; everything from 100 up stays in 11.
  return Math.min(ATS_TIER_MAX, Math.floor((score - 50) / 5) + 1);
}

export function atsTierLabel(tier: number): string {
  if (tier === ATS_TIER_STAGED) return "Staged";
  if (tier === ATS_TIER_UNDER_50) return "Under 50";
  const low = 50 + (tier - 1) * 5;
  // Tier 7 reads "80–84"; the cap stops the last label at 100.
  return `${low}–${Math.min(100, low + 4)}`;
}

export function atsTierFilterOptions(): TierOption[] {
  return [
    ALL_TIERS,
    { value: ATS_FILTER_STAGED, label: "Staged" },
    { value: ATS_FILTER_GENERATED, label: "Generated" },
    { value: ATS_FILTER_UNDER_50, label: "Under 50" },
    ...numbersFromTo(1, ATS_TIER_MAX).map((tier) => ({ value: String(tier), label: atsTierLabel(tier) })),
  ];
}

/**
 * Turns a filter value into a tier number, or null for no restriction. The tier below 50 is
 * reached by its word only, as "0" fails the range check, and so does the NaN from other text.
 */
export function parseAtsTierFilter(text: string): number | null {
  const filter = text.trim();
  if (filter === ATS_FILTER_STAGED) return ATS_TIER_STAGED;
  if (filter === ATS_FILTER_UNDER_50) return ATS_TIER_UNDER_50;
  const tier = Number.parseInt(filter, 10);
  return tier >= 1 && tier <= ATS_TIER_MAX ? tier : null;
}

export function rowMatchesAtsTier(
  rowId: string,
  profileId: string | null | undefined,
  results: ScoredResults,
  bestScores: ScoresByRow,
  rowScore: MaybeNumber,
  filter: string,
): boolean {
  // Handled before parsing, because "generated" spans many tiers and parseAtsTierFilter would
  // return null for it, letting every row through.
  if (filter.trim() === ATS_FILTER_GENERATED) {
    return Boolean(profileId) && !isStagedChip(rowId, profileId, results, rowScore);
  }
  const tier = parseAtsTierFilter(filter);
  return tier === null || atsTierForRow(rowId, profileId, results, bestScores, rowScore) === tier;
}

/** Staged rows come last in both directions, after those that only lack a score. */
export function compareAtsSortValues(
  stagedA: boolean,
  stagedB: boolean,
  scoreA: MaybeNumber,
  scoreB: MaybeNumber,
  direction: SortDirection,
): number {
  // The staged flag outranks the score, and its difference is not multiplied by the direction, so
  // staged rows stay at the end.
  return stagedA === stagedB
    ? compareMissingLast(scoreA, scoreB, direction)
    : Number(stagedA) - Number(stagedB);
}
