import { samplePosting } from "#lib/ats/samples";
import { normalizeJobRow } from "#lib/jobs/rows";
import { normalizeProfile } from "#lib/profiles/record";
import { openBenchData } from "../../frame/benchData";
import { jobsPage } from "./list";

export const NOW = 1_790_000_000_000;

/** A group with so many jobs, and a resume for every second one. */
export function openBenchJobs(count: number) {
  const bench = openBenchData();
  const { store, data, orgId } = bench;
  const put = (index: number) => {
    const shuffled = (index * 7919) % count;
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
    if (index % 2) return;
    const result = { resumeJson: { name: "Ann" }, atsScore: 50 + (index % 50), applied: index % 4 === 0 };
    data.applications.put({ orgId, jobId: id, profileId: "p1", result });
  };
  store.write(() => {
    const content = normalizeProfile({ id: "p1", name: "Backend" }, NOW);
    data.profiles.put({ orgId, id: "p1", ownerId: "ann", content });
    for (let index = 0; index < count; index++) put(index);
  });
  const page =
    (query: Record<string, string> = {}) =>
    () =>
      jobsPage(
        bench.data,
        bench.member,
        { profileId: "p1", pageSize: "20", ...query },
        { timeZone: "UTC", now: NOW },
      );
  return { bench, page };
}
