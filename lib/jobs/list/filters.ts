/**
 * Which job rows a list shows. The window and the server run the same tests, the server over every job it has:
 * a filter is read once into a function, which then tests row after row.
 */
import type { JobRow } from "../../records/jobs";
import { requirementChipLabel } from "../posting/catalogue";
import { salaryDisplayLabel } from "../posting/salary";
import {
  APPLIED_FILTERS,
  fieldTests,
  finder,
  type JobFilterContext,
  type RowTest,
  type TestContext,
  testContext,
} from "./fieldTests";
import {
  type ColumnFilterKey,
  type ColumnFilters,
  FILTER_FIELD_KEYS,
  type FilterExpression,
  type FilterField,
  type FilterMatch,
  type FilterRule,
  isFilterExpressionEmpty,
  parseTechList,
  splitColumnFilters,
} from "./filterRules";
import { rowMatchesAtsTier, rowMatchesSalaryTier } from "./tiers";

export * from "./dayFilters";
export * from "./filterRules";

export interface JobListFilters extends JobFilterContext {
  searchQuery: string;
  columnFilters: ColumnFilters;
  /** With at least one active rule it takes the place of the column filters. */
  filterExpression?: FilterExpression | null;
  rowBestAtsById?: Readonly<Record<string, number>>;
}

// Rules in groups

function jobMatchesRule(rule: FilterRule, context: TestContext): RowTest | null {
  const value = rule.value.trim();
  return value ? fieldTests[rule.field](value, rule.match, context) : null;
}

/** Null for an expression without an active rule: it takes no part in the group around it. */
function jobMatchesExpression(expression: FilterExpression, context: TestContext): RowTest | null {
  const rules = expression.rules.flatMap((rule) => {
    const test = jobMatchesRule(rule, context);
    if (!test) return [];
    return rule.negated ? (row: JobRow) => !test(row) : test;
  });
  const tests = [
    ...rules,
    ...expression.groups.flatMap((group) => jobMatchesExpression(group, context) ?? []),
  ];
  if (tests.length === 0) return null;
  return expression.op === "or"
    ? (row) => tests.some((test) => test(row))
    : (row) => tests.every((test) => test(row));
}

// The whole filter

function searchTest(searchQuery: string): RowTest | null {
  const needle = searchQuery.trim();
  if (!needle) return null;
  const isIn = finder(needle);
  return (row) =>
    isIn(row.jobTitle) ||
    isIn(row.companyName) ||
    isIn(row.url) ||
    isIn(row.engineeringSegment) ||
    row.createdAt.includes(needle) ||
    Boolean(row.tags?.some(isIn)) ||
    Boolean(row.techStack?.some(isIn)) ||
    Boolean(row.jobRequirements?.some((requirement) => isIn(requirementChipLabel(requirement)))) ||
    isIn(salaryDisplayLabel(row)) ||
    isIn(row.jobDescription);
}

type TierFilter = Exclude<ColumnFilterKey, FilterField | "techStackAny">;

/** For what no rule can ask. */
const tierTests: Record<TierFilter, (value: string, filters: JobListFilters) => RowTest> = {
  salaryTier: (value) => (row) => rowMatchesSalaryTier(row, value),
  atsTier(value, { activeProfileId, resultsByRowAndProfile = {}, rowBestAtsById = {} }) {
    return ({ id, bestAtsScore }) =>
      rowMatchesAtsTier(id, activeProfileId, resultsByRowAndProfile, rowBestAtsById, bestAtsScore, value);
  },
};

/** What a quick filter asks, in the words of a rule; nothing where it does not count. */
function askedOf(field: FilterField, { techStackAny, ...filters }: ColumnFilters): [string, FilterMatch] {
  const value = filters[field].trim();
  if (field === "techStack" && parseTechList(techStackAny).length > 0) return [techStackAny, "anyOf"];
  if (field === "applied" && !APPLIED_FILTERS.has(value)) return ["", "equals"];
  return [value, "equals"];
}

function columnTests(filters: JobListFilters, context: TestContext): RowTest[] {
  const { columnFilters } = filters;
  const tests = FILTER_FIELD_KEYS.flatMap((field) => {
    const [value, match] = askedOf(field, columnFilters);
    return value ? fieldTests[field](value, match, context) : [];
  });
  for (const [key, test] of Object.entries(tierTests)) {
    const value = columnFilters[key as TierFilter];
    if (value.trim()) tests.push(test(value, filters));
  }
  return tests;
}

/** The filter read once, as a test for any number of rows. */
export function jobFilter(filters: JobListFilters): RowTest {
  const context = testContext(filters);
  const search = searchTest(filters.searchQuery);
  const expression = filters.filterExpression
    ? jobMatchesExpression(filters.filterExpression, context)
    : null;
  const tests = expression ? [expression] : columnTests(filters, context);
  if (search) tests.push(search);
  return (row) => tests.every((test) => test(row));
}

export function jobRowMatchesFilters(row: JobRow, filters: JobListFilters): boolean {
  return jobFilter(filters)(row);
}

/** Rules never travel to the server, and the export format is known on this device alone. */
export function serverCoversListFilters(
  columnFilters: ColumnFilters,
  expression: FilterExpression | null | undefined,
): boolean {
  return (
    isFilterExpressionEmpty(expression) &&
    Object.values(splitColumnFilters(columnFilters).own).every((text) => !text)
  );
}

export interface ListFilterOptions {
  /** The rows come from the server, which has applied the search and the column filters. */
  centralized: boolean;
}

/** What is left to test on this device. Rows of a long list lack the descriptions that the server has searched. */
export function jobListFilter(filters: JobListFilters, { centralized }: ListFilterOptions): RowTest {
  if (!centralized) return jobFilter(filters);
  const { columnFilters, filterExpression } = filters;
  if (serverCoversListFilters(columnFilters, filterExpression)) return () => true;
  return jobFilter({ ...filters, searchQuery: "", columnFilters: splitColumnFilters(columnFilters).own });
}

/** The part of the filters that the server tests. */
export function serverListFilter(filters: JobListFilters): RowTest {
  const columnFilters = splitColumnFilters(filters.columnFilters).ofServer;
  return jobFilter({ ...filters, columnFilters, filterExpression: null });
}

export function jobRowPassesListFilters(
  row: JobRow,
  filters: JobListFilters,
  options: ListFilterOptions,
): boolean {
  return jobListFilter(filters, options)(row);
}

/** Whether a profile's rules for new jobs take the job; the context's active profile is that profile. */
export function jobRowMatchesAutoFillSettings(
  row: JobRow,
  settings: Pick<JobListFilters, "searchQuery" | "columnFilters" | "filterExpression">,
  context: Omit<JobListFilters, "searchQuery" | "columnFilters" | "filterExpression">,
): boolean {
  const { searchQuery, columnFilters, filterExpression } = settings;
  return jobRowMatchesFilters(row, { ...context, searchQuery, columnFilters, filterExpression });
}
