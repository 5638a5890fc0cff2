import { dashboardOf } from "../analytics/dashboard";
import { gatherFacts } from "../analytics/facts";
import { NOW, openBenchJobs } from "./benchJobs";

const young = openBenchJobs(1000);
const grown = openBenchJobs(50_000);

/** What a team of 50,000 jobs is measured against: the same page of a team that has 1,000. */
export const baseline = young.page();

export const newestJobs = grown.page();
export const jobsByScore = grown.page({ atsTier: "generated", sortKey: "atsScore" });
export const jobsByTitle = grown.page({ sortKey: "jobTitle", sortDir: "asc" });
export const jobsBySearch = grown.page({ search: "no such words" });
export const dashboard = () => {
  const { data, member } = grown.bench;
  return dashboardOf(gatherFacts(data, member, { period: "all" }, { timeZone: "UTC", now: NOW }), NOW);
};

/** How long the first list takes after a start, and the longest that everybody else waits meanwhile. */
async function startAnew(): Promise<{ firstListMs: number; longestWaitMs: number }> {
  grown.bench.restart();
  const start = performance.now();
  let [longestWaitMs, passedAt] = [0, start];
  const pass = () => {
    longestWaitMs = Math.max(longestWaitMs, performance.now() - passedAt);
    passedAt = performance.now();
  };
  const passing = setInterval(pass);
  await grown.bench.store.load(grown.bench.orgId);
  await grown.page()();
  pass();
  clearInterval(passing);
  return { firstListMs: performance.now() - start, longestWaitMs };
}

export const firstListAfterStart = async () => ({ ownMs: (await startAnew()).firstListMs });
export const longestWaitAfterStart = async () => ({ ownMs: (await startAnew()).longestWaitMs });
