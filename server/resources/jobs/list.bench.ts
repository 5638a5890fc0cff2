import { openBenchJobs } from "./benchJobs";

const { bench, page } = openBenchJobs(10_000);
const { data, orgId } = bench;

/** What the others are measured against: touching every job once. */
export const baseline = () => [...data.jobs.held(orgId).values()].filter(({ url }) => url.endsWith("7"));

export const newestJobs = page();
export const jobsByColumns = page({ techStack: "Rust", location: "EU", salaryTier: "15" });
export const jobsByScore = page({ atsTier: "generated", sortKey: "atsScore" });
export const jobsByTitle = page({ sortKey: "jobTitle", sortDir: "asc" });
export const jobsBySearch = page({ search: "label printer in Porto" });
