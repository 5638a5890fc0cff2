import { normalizeJobRow } from "#lib/jobs/rows";
import { normalizeProfile } from "#lib/profiles/record";
import { openBenchData } from "../../frame/benchData";
import { DAY_MS, HOUR_MS } from "./clock";
import { dashboardOf } from "./dashboard";
import { gatherFacts } from "./facts";

const NOW = 1_790_000_000_000;
const PROFILE_IDS = ["p1", "p2", "p3"];
const { store, data, member, orgId } = openBenchData();

/** Ten years: 10,000 jobs, to each of which three profiles applied. */
store.write(() => {
  for (const id of PROFILE_IDS) {
    data.profiles.put({
      orgId,
      id,
      ownerId: member.clientId,
      content: normalizeProfile({ id, name: id }, NOW),
    });
  }
  for (let index = 0; index < 10_000; index++) {
    const id = `job-${index}`;
    const createdAtMs = NOW - 2 * DAY_MS - Math.round(index * 0.364 * DAY_MS);
    const row = normalizeJobRow({
      id,
      createdAtMs,
      jobTitle: `Engineer ${index}`,
      companyName: `Company ${index % 1500}`,
      techStack: ["React", "Kubernetes", "PostgreSQL", "Rust", "Go"].slice(index % 5),
      jobLocations: index % 2 ? ["US"] : ["EU"],
      url: `https://boards.greenhouse.io/company/jobs/${index}`,
    });
    data.jobs.put({ orgId, id, row });
    for (const profileId of PROFILE_IDS) {
      const appliedAt = createdAtMs + (index % 30) * HOUR_MS;
      const result = {
        resumeJson: { name: "Ann" },
        atsScore: 50 + (index % 50),
        applied: true,
        appliedAt,
        generatedAt: appliedAt,
      };
      data.applications.put({ orgId, jobId: id, profileId, result });
    }
  }
});

const stored = [...data.jobs.list(), ...data.applications.list()].map((record) => JSON.stringify(record));

/** Parsing those records, lean as they are: without descriptions and resumes. */
export const baseline = () => stored.map((text) => JSON.parse(text));

export const dashboardOfTenYears = () =>
  dashboardOf(gatherFacts(data, member, { period: "10y" }, { timeZone: "Europe/Stockholm", now: NOW }), NOW);
