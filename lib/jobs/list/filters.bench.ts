import type { JobRow } from "../../records/jobs";
import {
  type ColumnFilters,
  EMPTY_COLUMN_FILTERS,
  type JobListFilters,
  jobFilter,
  newFilterRule,
} from "./filters";
import { filterAndSortJobRows, type JobSortKey, sortJobRows } from "./sorting";

const sentence =
  "We look for an engineer who builds reliable services with TypeScript and PostgreSQL in a small team. ";
const technologies = ["React", "Kubernetes", "PostgreSQL", "Rust", "Go"];

function jobRow(index: number): JobRow {
  const shuffled = (index * 7919) % 10_000;
  return {
    id: `job-${index}`,
    createdAt: "2026-06-01",
    createdAtMs: 1_780_000_000_000 + shuffled * 60_000,
    jobTitle: `Senior Engineer ${shuffled}`,
    companyName: `Company ${shuffled % 1500}`,
    tags: index % 3 ? ["Remote"] : ["Remote", "Priority"],
    techStack: technologies.slice(index % 5),
    engineeringSegment: "Backend",
    jobLocations: index % 2 ? ["US"] : ["EU"],
    url: `https://boards.greenhouse.io/company/jobs/${index}`,
    jobDescription: sentence.repeat(20 + (index % 20)),
    includeInBatch: false,
    exportFormat: "pdf",
    salaryYearly: { low: 90_000, high: 90_000 + shuffled * 10 },
  };
}

const rows = Array.from({ length: 10_000 }, (_, index) => jobRow(index));
const json = JSON.stringify(rows);

const filters = (changes: Partial<JobListFilters>, columns: Partial<ColumnFilters> = {}): JobListFilters => ({
  timeZone: "America/New_York",
  now: 1_780_000_000_000,
  searchQuery: "",
  ...changes,
  columnFilters: { ...EMPTY_COLUMN_FILTERS, ...columns },
});

const rules = {
  op: "and" as const,
  rules: [newFilterRule({ field: "techStack", value: "k8s, rust" })],
  groups: [
    {
      op: "or" as const,
      rules: [
        newFilterRule({ field: "location", value: "EU" }),
        newFilterRule({ field: "posting", value: "kafka", negated: true }),
      ],
      groups: [],
    },
  ],
};

/** What the others are measured against: reading the same rows once. */
export const baseline = () => JSON.parse(json);

export const searchJobs = () => rows.filter(jobFilter(filters({ searchQuery: "no such word" })));
export const filterJobsByRules = () => rows.filter(jobFilter(filters({ filterExpression: rules })));
export const filterJobsByColumns = () =>
  rows.filter(jobFilter(filters({}, { createdAt: "2026-06-01", platform: "Greenhouse", salaryTier: "12" })));

const sortBy = (key: JobSortKey) => () => sortJobRows(rows, { key, dir: "asc" });
export const sortJobsByDate = sortBy("createdAt");
export const sortJobsByTitle = sortBy("jobTitle");
export const sortJobsBySalary = sortBy("salary");

export const filterAndSortJobs = () =>
  filterAndSortJobRows(rows, filters({ searchQuery: "postgresql" }), { key: "jobTitle", dir: "desc" });
