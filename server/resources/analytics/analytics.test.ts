import { expect, test } from "vitest";
import { fillWithSample } from "../../sample/sample";
import {
  type Json,
  joinGroup,
  shareProfile,
  signIn,
  signUp,
  startTestServer,
  type TestWindow,
} from "../../testing";
import { FIGURES, SERIES } from "./metrics";

const dashboard = (person: TestWindow, query = "period=all") =>
  person.ask(`GET /api/analytics/dashboard?${query}`);
const details = (person: TestWindow, query: Record<string, string>) =>
  person.ask(`GET /api/analytics/details?${new URLSearchParams({ period: "all", ...query })}`);

test.each([{ period: "all" }, { period: "1mo", location: "EU,ASIA" }])(
  "in the sample, every number of %j equals its rows",
  async (scope) => {
    let welcome = "";
    // No midnight comes between a number and its rows.
    const now = Date.now();
    const { url } = await startTestServer({
      now: () => now,
      async fill(server) {
        welcome = await fillWithSample(server);
      },
    });
    const [, email, password] = /as (\S+) with the password (\S+)$/.exec(welcome) ?? [];
    const owner = await signIn(url, email, password);
    const filters = scope as Record<string, string>;
    const board = await dashboard(owner, String(new URLSearchParams(filters)));
    const figureOf = (metric: string) => metric.split(".").reduce((part, name) => part[name], board);

    for (const [metric, { value }] of Object.entries(FIGURES)) {
      const { total } = await details(owner, { ...filters, metric });
      expect(total, metric).toBeGreaterThan(0);
      if (!value) expect(figureOf(metric), metric).toBe(total);
    }
    for (const [metric, { counts }] of Object.entries(SERIES)) {
      expect(figureOf(metric).length, metric).toBeGreaterThan(0);
      for (const entry of figureOf(metric)) {
        const segment = String(Object.values(entry)[0]);
        for (const series of Object.keys(counts)) {
          const { rows } = await details(owner, { ...filters, metric, segment, series, pageSize: "500" });
          expect(rows.length, `${metric} ${segment} ${series}`).toBe(entry[series]);
        }
      }
    }

    const page = async (page: number, pageSize: number) =>
      (
        await details(owner, {
          ...filters,
          metric: "profile.jobsApplied",
          page: `${page}`,
          pageSize: `${pageSize}`,
        })
      ).rows;
    expect([...(await page(1, 3)), ...(await page(2, 3))]).toEqual(await page(1, 6));
  },
);

/** In Chicago, Ann's zone, it is Sunday the 8th, an hour after the clocks went forward; then time moves as it is told. */
async function startTeam() {
  const clock = { now: Date.parse("2026-03-08T09:00:00Z") };
  const { url } = await startTestServer({ now: () => clock.now });
  const [ann, bob] = [await signUp(url, "Ann Lee"), await signUp(url, "Bob Ray")];
  await joinGroup(ann, bob);
  for (const id of ["p1", "p2", "p3"])
    await ann.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: `Profile ${id}` } });
  const addJob = (id: string) =>
    ann.ask("POST /api/jobs", { job: { id, url: `https://a.test/${id}`, jobLocations: ["US", "EU"] } });
  const apply = (jobId: string, profileId: string, atsScore = 80) => {
    const result = { resumeJson: { name: "Ann" }, atsScore, applied: true, appliedAt: clock.now };
    return ann.ask("PUT /api/jobs/applications", { jobId, profileId, result });
  };
  return { clock, ann, bob, addJob, apply };
}

test("days and hours are the person's, and a rate above one is no fraction", async () => {
  const { clock, ann, addJob, apply } = await startTeam();
  expect(await dashboard(ann)).toMatchObject({
    period: { fromMs: null },
    profile: { jobsSubmitted: 0, applyConversionRate: null, avgAtsScore: null },
  });
  for (const id of ["j1", "j2"]) await addJob(id);
  clock.now = Date.parse("2026-03-09T04:30:00Z");
  await apply("j1", "p1", 90);
  await apply("j1", "p2", 49);
  await apply("j2", "p1");
  const interview = { rowId: "j1", profileId: "p1", title: "Call", scheduleIso: "2026-03-12T15:00:00Z" };
  const { interview: first } = await ann.ask("POST /api/interviews", interview);
  await ann.ask("POST /api/interviews", { ...interview, parentInterviewId: first.id, roundNumber: 2 });
  await ann.ask("POST /api/interviews", { ...interview, rowId: "", calendarKind: "reservation" });

  expect(await dashboard(ann, "period=1d")).toMatchObject({
    profile: { applyConversionRate: 150, interviewsInitial: 1, interviewRequests: 2, avgAtsScore: 90 },
    series: {
      jobsAppliedDaily: [{ date: "2026-03-08", count: 3 }],
      applicationsByWeekday: [{ label: "Sun", count: 3 }],
      applyTimingByHour: [
        { hour: 4, jobSubmissions: 2 },
        { hour: 23, applications: 3, interviews: 2 },
      ],
      interviewTimingFunnel: [{ hour: 20, applications: 3, interviews: 1 }],
      interviewFunnel: [
        { round: 1, scheduled: 1, passed: 1 },
        { round: 2, scheduled: 1, passed: 0 },
      ],
      jobsByLocation: [
        { location: "EU", count: 2 },
        { location: "US", count: 2 },
      ],
      atsDistribution: [{ bucket: "0-49" }, { bucket: "80-89" }, { bucket: "90-100", scheduledInterview: 1 }],
    },
  });
  clock.now = Date.parse("2026-03-09T05:00:00Z");
  expect((await dashboard(ann, "period=1d")).profile.jobsApplied).toBe(0);
});

test("a profile that is not shared for analytics counts for the group, without its name or score", async () => {
  const { ann, bob, addJob, apply } = await startTeam();
  await addJob("j1");
  for (const id of ["p1", "p2", "p3"]) await apply("j1", id);
  await shareProfile(ann, "p1", bob, "canView", "canViewAnalytics");
  await shareProfile(ann, "p2", bob, "canView");

  const board = await dashboard(bob);
  expect(board).toMatchObject({ profile: { jobsApplied: 1 }, global: { applicationsTotal: 3 } });
  const { rows } = await details(bob, { metric: "global.applicationsTotal" });
  expect(rows.map(({ atsScore }: Json) => atsScore)).toEqual([80, undefined, undefined]);
  expect(JSON.stringify([board, rows, await bob.ask("GET /api/analytics/filters")])).not.toMatch(
    /"p[23]"|Profile p[23]/,
  );
  expect((await bob.call("GET /api/analytics/dashboard?profileId=p2")).status).toBe(403);
});

test.each([
  "period=2w",
  "period=custom&from=2026-02-30&to=2026-03-01",
  "period=custom&from=2026-03-02&to=2026-03-01",
  "location=MARS",
])("%s is refused", async (query) => {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  expect((await ann.call(`GET /api/analytics/dashboard?${query}`)).status).toBe(400);
});
