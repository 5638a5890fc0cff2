import { samplePosting } from "../../../src/lib/ats/samples";
import { normalizeJobRow } from "../../../src/lib/jobs/rows";
import { normalizeProfile } from "../../../src/lib/profiles/record";
import { openBenchData } from "../../frame/benchData";
import { jobsPage } from "./list";

const NOW = 1_790_000_000_000;
const { store, data, member, orgId } = openBenchData();

store.write(() => {
  const content = normalizeProfile({ id: "p1", name: "Backend" }, NOW);
  data.profiles.put({ orgId, id: "p1", ownerId: "ann", content });
  for (let index = 0; index < 10_000; index++) {
    const shuffled = (index * 7919) % 10_000;
    const id = `job-${index}`;
    const row = normalizeJobRow({
      id,
      createdAtMs: NOW - shuffled * 600_000,
      jobTitle: `${shuffled % 3 ? "Senior" : "Staff"} Engineer ${shuffled}`,
      companyName: `Company ${shuffled % 1500}`,
      tags: index % 3 ? ["Remote"] : ["Remote", "Priority"],
      techStack: ["React", "Kubernetes", "PostgreSQL", "Rust", "Go"].slice(index % 5),
      engineeringSegment: "Backend",
      jobLocations: index % 2 ? ["US"] : ["EU"],
      url: `https://boards.greenhouse.io/company/jobs/${index}`,
      jobDescription: `${samplePosting}\n${index}`,
      salaryYearlyMaxUsd: 90_000 + shuffled * 10,
    });
    data.jobs.put({ orgId, id, row });
    if (index % 2) continue;
    const result = { resumeJson: { name: "Ann" }, atsScore: 50 + (index % 50), applied: index % 4 === 0 };
    data.applications.put({ orgId, jobId: id, profileId: "p1", result });
  }
});

const page = (query: Record<string, string>) => () =>
  jobsPage(data, member, { profileId: "p1", pageSize: "20", ...query }, { timeZone: "UTC", now: NOW });

/** What the others are measured against: touching every job once. */
export const baseline = () => [...data.jobs.held(orgId).values()].filter(({ url }) => url.endsWith("7"));

export const newestJobs = page({});
export const jobsByColumns = page({ techStack: "Rust", location: "EU", salaryTier: "15" });
export const jobsByScore = page({ atsTier: "generated", sortKey: "atsScore" });
export const jobsByTitle = page({ sortKey: "jobTitle", sortDir: "asc" });
export const jobsBySearch = page({ search: "label printer in Porto" });
