import { expect, test } from "vitest";
import type { SharePermissionFlag } from "#lib/records/profiles";
import { EMPTY_RESUME } from "#lib/resume/content";
import { type Json, joinGroup, shareProfile, signUp, startTestServer, type TestWindow } from "../../testing";

const POSTING = `Tidewater Pay looks for a backend engineer in Lisbon.
You will build services in Go and PostgreSQL on Kubernetes. You have 5+ years of experience with SQL.
We pay $120k - $150k a year and $2,500 for courses. Offers depend on a background check.`;
const RESUME = {
  name: "Ann Lee",
  headline: "Backend Engineer",
  summary: ["Builds services in Go and PostgreSQL on Kubernetes."],
};

/** Ann owns the group and the profile p1; Bo has these rights to it. */
async function startTeam(...flags: SharePermissionFlag[]) {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  await shareProfile(ann, "p1", bo, ...flags);
  return { ann, bo };
}

const addJob = async (person: TestWindow, job: object, more = {}): Promise<Json> =>
  (await person.ask("POST /api/jobs", { job: { jobDescription: POSTING, ...job }, ...more })).job;
const tailor = (person: TestWindow, jobId: string, result = {}) =>
  person.ask("PUT /api/jobs/applications", {
    jobId,
    profileId: "p1",
    result: { resumeJson: RESUME, ...result },
  });
const list = (person: TestWindow, query: Record<string, string> = {}): Promise<Json> =>
  person.ask(`GET /api/jobs?${new URLSearchParams({ profileId: "p1", pageSize: "20", ...query })}`);
const idsOf = async (person: TestWindow, query?: Record<string, string>) =>
  (await list(person, query)).jobs.map(({ id }: Json) => id);

test("two people see a job arrive, be read, tailored, applied to and removed", async () => {
  const { ann, bo } = await startTeam("canView", "canApply");
  const [annFeed, boFeed] = [await ann.openFeed(), await bo.openFeed()];

  const job = await addJob(ann, {
    id: "j1",
    jobTitle: "Backend Engineer",
    url: "https://jobs.lever.co/tide/1",
  });
  expect(job).toMatchObject({
    ownerClientId: ann.clientId,
    techStack: ["Go", "PostgreSQL", "Kubernetes", "SQL"],
    engineeringSegment: "Backend",
    salaryYearly: { low: 120_000, high: 150_000 },
    jobRequirements: [{ code: "dod_background_check", reason: "Background check" }],
  });
  expect((await boFeed.next("activity")).activity).toMatchObject({
    type: "job_submitted",
    payload: { jobId: "j1" },
    actorUsername: "ann.lee",
  });
  for (const feed of [annFeed, boFeed]) {
    expect((await feed.next("jobs.upsert")).patch).toMatchObject({ isSubmission: true, jdAnalyzing: true });
    const { patch } = await feed.next("jobs.upsert");
    expect(patch).toMatchObject({ jdAnalyzing: false, job: { id: "j1", techStack: job.techStack } });
  }

  const { application } = await tailor(bo, "j1");
  expect(application.atsScore).toBeGreaterThan(0);
  const { activityByJobId } = (await annFeed.next("jobs.profileActivity")).patch;
  expect(activityByJobId.j1.applications).toEqual({
    totalCount: 1,
    visibleProfiles: [{ profileId: "p1", profileName: "Backend" }],
    hiddenCount: 0,
  });

  await annFeed.next("jobs.result");
  await bo.ask("PATCH /api/jobs/applications/j1/p1", { patch: { applied: true } });
  expect((await annFeed.next("jobs.result")).patch).toMatchObject({ jobId: "j1", profileId: "p1" });
  const page = await list(ann, { applied: "applied", salaryTier: "13", platform: "Lever" });
  expect(page).toMatchObject({
    total: 1,
    totalPages: 1,
    jobs: [{ id: "j1", applied: true, bestAtsScore: application.atsScore }],
    applications: [{ jobId: "j1", profileId: "p1", resumeJson: RESUME, appliedAt: expect.any(Number) }],
  });

  expect((await bo.call("DELETE /api/jobs/j1", {})).status).toBe(403);
  await ann.ask("DELETE /api/jobs/j1", {});
  for (const feed of [annFeed, boFeed]) expect((await feed.next("jobs.removed")).patch.jobId).toBe("j1");
  expect(await list(bo)).toMatchObject({ total: 0, totalPages: 1, applications: [] });
  // A window that has not heard of it would hand it in again, with the status of its resume.
  expect((await bo.call("POST /api/jobs", { job: { id: "j1" } })).status).toBe(410);
});

test("teammates hear of an imported file in two notices, and see each of its jobs as new", async () => {
  const { ann, bo } = await startTeam();
  const feed = await bo.openFeed();
  for (const id of ["a", "b", "c"]) await addJob(ann, { id, jobTitle: `Cook ${id}` }, { analyzeJd: false });

  const messages = [await feed.next("activity"), await feed.next("activity")];
  expect(messages.map(({ activity }) => activity.message)).toEqual(["New job: Cook a", "2 more new jobs"]);
  // A window marks a job as new when it is told of it, or when it comes without word of being read.
  for (const [id, jdAnalyzing] of [["a", false], ["b"], ["c"]]) {
    const { patch } = await feed.next("jobs.upsert");
    expect([patch.job.id, patch.isSubmission, patch.jdAnalyzing]).toEqual([id, true, jdAnalyzing]);
  }
});

test("the list is filtered, sorted and paged for the profile at hand", async () => {
  const { ann } = await startTeam();
  await ann.ask("PUT /api/workspace/profiles/p2", { profile: { name: "Frontend" } });
  await addJob(ann, { id: "a", jobTitle: "Engineer 10", tags: ["Remote"], createdAtMs: 3000 });
  await addJob(ann, {
    id: "b",
    jobTitle: "Engineer 2",
    jobDescription: "Résumé in Kotlin",
    createdAtMs: 2000,
  });
  await addJob(ann, {
    id: "c",
    jobTitle: "Cook",
    jobLocations: ["EU"],
    jobDescription: "",
    createdAtMs: 1000,
  });
  await tailor(ann, "a", { atsScore: 71 });
  await tailor(ann, "b", { atsScore: 88, applied: false });

  const cases: [query: Record<string, string>, ids: string[]][] = [
    [{}, ["a", "b", "c"]],
    [{ sortKey: "jobTitle", sortDir: "asc" }, ["c", "b", "a"]],
    [{ sortKey: "atsScore", sortDir: "desc" }, ["b", "a", "c"]],
    [{ sortKey: "applied", sortDir: "asc" }, ["b", "a", "c"]],
    [{ pageSize: "2", page: "2" }, ["c"]],
    [{ search: "rÉSUMÉ" }, ["b"]],
    [{ tags: "remote" }, ["a"]],
    [{ location: "EU" }, ["c"]],
    [{ atsTier: "staged" }, ["c"]],
    [{ atsTier: "staged", profileId: "p2" }, ["a", "b", "c"]],
    [{ applied: "not-applied" }, ["b"]],
    [{ createdAtFrom: "1000", createdAtTo: "2001" }, ["b", "c"]],
    [{ createdAt: "no day" }, []],
    [{ exportFormat: "docx" }, ["a", "b", "c"]],
  ];
  for (const [query, ids] of cases) expect(await idsOf(ann, query), JSON.stringify(query)).toEqual(ids);

  // The window knows this answer by its words, and asks again by day.
  const refused = await ann.call("GET /api/jobs?sortKey=mood");
  expect([refused.status, refused.body.error]).toEqual([400, "This sortKey is not supported."]);
  expect((await ann.ask("GET /api/jobs/tags")).tags).toEqual(["Remote"]);
  const known = await ann.ask("POST /api/jobs/by-ids", { jobIds: ["c", "gone", "a"] });
  expect(known.jobs.map(({ id }: Json) => id)).toEqual(["c", "a"]);

  // Forty candidates have forty resumes for a job, and one is at hand.
  const resumeFor = async (profileId?: string) => {
    const { applications } = await ann.ask("POST /api/jobs/by-ids", { jobIds: ["a"], profileId });
    expect(applications).toMatchObject([{ profileId: "p1", atsScore: 71 }]);
    return applications[0].resumeJson;
  };
  expect([await resumeFor(), await resumeFor("p1"), await resumeFor("p2")]).toEqual([
    RESUME,
    RESUME,
    EMPTY_RESUME,
  ]);
});

test("refusals that a window answers in its own way", async () => {
  const { ann, bo } = await startTeam("canView");
  await addJob(ann, { id: "j1", tags: ["Remote"] });
  const result = { resumeJson: RESUME };
  const refusals: [TestWindow, Parameters<TestWindow["call"]>, status: number, error: RegExp][] = [
    [ann, ["POST /api/jobs", { job: { id: "j1" } }], 409, /./],
    [ann, ["PATCH /api/jobs/gone", { patch: {} }], 404, /job not found/i],
    [ann, ["PUT /api/jobs/applications", { jobId: "gone", profileId: "p1", result }], 404, /job not found/i],
    [
      ann,
      ["PUT /api/jobs/applications", { jobId: "j1", profileId: "p9", result }],
      404,
      /profile not found/i,
    ],
    [ann, ["GET /api/jobs/applications/j1/p1"], 404, /application not found/i],
    [
      ann,
      ["PATCH /api/jobs/applications/j1/p1", { patch: { applied: true } }],
      404,
      /application not found/i,
    ],
    [ann, ["POST /api/jobs/j1/applause", {}], 404, /route not found/i],
    [bo, ["PUT /api/jobs/applications", { jobId: "j1", profileId: "p1", result }], 403, /not shared/],
    [bo, ["PATCH /api/jobs/j1", { patch: { jobLocations: ["EU"] } }], 403, /belongs to another member/],
    [bo, ["PATCH /api/jobs/j1", { patch: { tags: [], jobTitle: "Mine" } }], 403, /belongs to another member/],
    [bo, ["POST /api/jobs/j1/analyze-jd", {}], 403, /belongs to another member/],
  ];
  for (const [person, call, status, error] of refusals) {
    const reply = await person.call(...call);
    expect([call[0], reply.status]).toEqual([call[0], status]);
    expect(reply.body.error).toMatch(error);
  }

  const { job } = await bo.ask("PATCH /api/jobs/j1", { patch: { tags: ["Remote", "Priority"] } });
  expect(job).toMatchObject({
    tags: ["Remote", "Priority"],
    jobLocations: ["US"],
    ownerClientId: ann.clientId,
  });
});

test("a result keeps its resume and its document through saves that lack them", async () => {
  const { ann } = await startTeam();
  await addJob(ann, { id: "j1" });
  const pdf = (text: string) => Buffer.from(`%PDF-1.4 ${text}`).toString("base64");
  const upload = { fileName: 'Ann "Lee".pdf', mimeType: "text/html", base64: pdf("one") };
  const preset = { id: "s1", kind: "uploaded_pdf", tag: "Go", resumeJson: RESUME, uploadedAt: 5 };
  expect((await ann.call("PUT /api/profiles/p1/presets", { preset, ...upload, base64: "PGI+" })).status).toBe(
    400,
  );
  await ann.ask("PUT /api/profiles/p1/presets", { preset, ...upload });

  const path = "/api/jobs/applications/j1/p1" as const;
  const copy = { sourcePresetId: "s1", result: { source: "preset", contentKind: "preset_pdf_copy" } };
  const { application } = await ann.ask(`PUT ${path}/document-copy`, copy);
  expect(application).toMatchObject({ resumeJson: RESUME, documentMimeType: "application/pdf" });

  // As the window knows it from a list, and without the preset.
  await ann.ask("DELETE /api/profiles/p1/presets/s1", {});
  const summary = { ...application, resumeJson: {}, applied: true };
  const saved = await ann.ask("PUT /api/jobs/applications", {
    jobId: "j1",
    profileId: "p1",
    result: summary,
  });
  expect(saved.application).toMatchObject({ ...application, applied: true });
  const document = await ann.call(`GET ${path}/document`);
  expect([document.body, document.headers.get("Content-Type")]).toEqual(["%PDF-1.4 one", "application/pdf"]);
  expect(document.headers.get("Content-Disposition")).toBe('inline; filename="Ann _Lee_.pdf"');

  // Another result has no document, whatever id it claims.
  const claimed = { resumeJson: RESUME, documentAssetId: "made up" };
  const { application: tailored } = await ann.ask("PUT /api/jobs/applications", {
    jobId: "j1",
    profileId: "p1",
    result: claimed,
  });
  expect(tailored).not.toHaveProperty("documentAssetId");
  expect((await ann.call(`GET ${path}/document`)).status).toBe(404);
});

test("who applied is set for many jobs at once; those without a result are left out", async () => {
  const { ann } = await startTeam();
  for (const id of ["a", "b", "c"]) await addJob(ann, { id });
  await ann.ask("PUT /api/jobs/applications/batch", {
    applications: ["a", "b"].map((jobId) => ({ jobId, profileId: "p1", resumeJson: RESUME })),
  });
  const set = async (applied: boolean | null) => {
    const body = { jobIds: ["a", "b", "c"], profileId: "p1", patch: { applied } };
    return (await ann.ask("PATCH /api/jobs/applications/batch-applied", body)).applications;
  };
  expect(await set(true)).toMatchObject([
    { jobId: "a", applied: true, appliedAt: expect.any(Number) },
    { jobId: "b", applied: true },
  ]);
  const [cleared] = await set(null);
  expect(cleared).toMatchObject({ jobId: "a", profileId: "p1", resumeJson: RESUME });
  expect(cleared).not.toHaveProperty("applied");
  expect(cleared).not.toHaveProperty("appliedAt");
});
