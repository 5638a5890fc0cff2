import { cp } from "node:fs/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { startHeldModel, TEST_ANSWER } from "../../ai/resume/heldModel";
import { testProfile } from "../../ai/resume/testProfile";
import { says, startRawEndpoint } from "../../ai/testEndpoint";
import { startTestModel } from "../../ai/testModel";
import type { ServerOptions } from "../../app";
import { joinGroup, openWindow, shareProfile, signUp, startTestServer, type TestWindow } from "../../testing";

const START = "POST /api/ai/resume/generate/async";
const RESULT = "GET /api/jobs/applications/j1/ana";
const request = (tailorCreditKey: string, more = {}) => ({
  jobId: "j1",
  profileId: "ana",
  tailorCreditKey,
  ...more,
});

const creditsOf = async (person: TestWindow) => (await person.ask("GET /api/tailor-credits")).remaining;
const statusesOf = async (person: TestWindow, query: string) =>
  (await person.ask(`GET /api/ai/resume/generations/status-batch?${query}`)).generations;
const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000 });

async function openTailoring(options: Partial<ServerOptions> = {}) {
  const server = await startTestServer(options);
  const ana = await signUp(server.url, "Ana Ruiz");
  await ana.ask("PUT /api/workspace/profiles/ana", { profile: testProfile });
  for (const id of ["j1", "j2"]) {
    const job = { id, jobTitle: "Backend Engineer", jobDescription: "Backend services in Go and Kafka." };
    await ana.ask("POST /api/jobs", { job, analyzeJd: false });
  }
  return { server, ana, feed: await ana.openFeed() };
}

async function withHeldModel() {
  const model = await startHeldModel();
  onTestFinished(model.stop);
  return { model, ...(await openTailoring({ model: model.settings })) };
}

async function withTestModel() {
  const { mock, settings } = await startTestModel();
  onTestFinished(() => mock.stop());
  return { mock, ...(await openTailoring({ model: settings })) };
}

async function addTeammate(url: string, ana: TestWindow) {
  const theo = await signUp(url, "Theo Almeida");
  await joinGroup(ana, theo);
  return theo;
}

test("a resume is paid for once, stored whole, and keeps what was known of the one before", async () => {
  let now = Date.now();
  const { ana, feed } = await openTailoring({ now: () => now });
  const save = (result: object) =>
    ana.ask("PUT /api/jobs/applications", { jobId: "j1", profileId: "ana", result });
  await save({ resumeJson: { name: "Before" }, applied: true, appliedAt: now + 1e9 });
  const appliedAt = now;
  now += 1000;

  const { data } = await ana.ask(START, request("k1", { renderTheme: "x/../../y" }));
  const { result } = (await feed.next("generation.result")).patch;
  expect(result).toMatchObject({
    persisted: true,
    applied: true,
    appliedAt,
    generatedAt: now,
    renderTheme: "default",
    savedJob: { engineeringSegment: "Backend" },
    pipelineEvidence: { companies: ["Tidewater Pay", "Brightloom"] },
    generationPerformance: { providerLabel: "Built-in writer" },
  });
  expect(result.atsScore).toBeGreaterThan(0);
  expect(result.resumeJson.coverLetter.paragraphs).not.toEqual([]);
  expect(JSON.stringify(result)).not.toMatch(/token|cost/i);

  await ana.ask("POST /api/tailor-credits/consume", { idempotencyKey: "k1" });
  expect((await ana.ask(START, request("k1"))).data).toEqual({ ...data, status: "done" });
  expect((await ana.call(START, request("k1", { jobId: "j2" }))).status).toBe(409);
  expect((await ana.call(START, request("k2", { skipFilledChips: true }))).status).toBe(409);
  expect(await creditsOf(ana)).toBe(39);

  now += 1000;
  await save({ ...result, resumeJson: { name: "Edited" }, generatedAt: 5 });
  expect((await ana.ask(RESULT)).application.generatedAt).toBe(result.generatedAt);
});

test("role, share, description, facts and credits are checked before anything is charged", async () => {
  const { server, ana } = await openTailoring();
  const theo = await addTeammate(server.url, ana);
  const refusal = async (person: TestWindow, more = {}) =>
    (await person.call(START, request("k", more))).status;
  expect(await refusal(theo)).toBe(404);
  await shareProfile(ana, "ana", theo, "canView");
  expect(await refusal(theo)).toBe(403);

  await ana.ask("POST /api/jobs", { job: { id: "blank" } });
  await ana.ask("PUT /api/workspace/profiles/empty", { profile: { id: "empty", name: "Empty" } });
  expect(await refusal(ana, { jobId: "blank" })).toBe(422);
  expect(await refusal(ana, { jobId: "gone" })).toBe(404);
  expect(await refusal(ana, { profileId: "empty" })).toBe(422);
  expect(await creditsOf(ana)).toBe(40);
  await ana.ask("POST /api/tailor-credits/consume", { count: 40 });
  expect(await refusal(ana)).toBe(402);
});

test("a model words the resume by the chosen prompt, and the profile has the last word on facts", async () => {
  const { mock, ana, feed } = await withTestModel();
  const experience = [
    { companyName: "Invented Inc", roleTitle: "CTO", bullets: ["Ran it."] },
    { ...TEST_ANSWER.experience[0], roleTitle: "VP", dateRange: "1999" },
  ];
  mock.onMessage(/./, {
    content: JSON.stringify({ ...TEST_ANSWER, experience, name: "Somebody Else", education: [] }),
  });
  const gptPromptPresets = [
    { id: "all", title: "All", text: "CATCH-ALL", isCatchAll: true },
    { id: "backend", title: "Backend", text: "FOR BACKEND", segments: ["Backend"] },
    { id: "starred", title: "Starred", text: "STARRED", segments: ["Mobile"] },
  ];
  await ana.ask("PUT /api/prompts/profiles/ana", { state: { gptPromptPresets } });

  const manual = (manualPresetId: string) => ({ promptSelectionMode: "manual", manualPresetId });
  for (const [choice, prompt] of [
    [{}, "FOR BACKEND"],
    [manual("starred"), "STARRED"],
    [manual("unsaved"), "CATCH-ALL"],
  ] as const) {
    await ana.ask(START, request(prompt, choice));
    await feed.next("generation.result");
    expect(JSON.stringify(mock.getRequests().at(-1)?.body)).toContain(prompt);
  }
  expect((await ana.ask(RESULT)).application).toMatchObject({
    generationPerformance: { models: { draft: "test-model" } },
    resumeJson: {
      name: "Ana Ruiz",
      headline: "Payments Engineer",
      education: [{ institution: "Rice University" }],
      experience: [
        {
          roleTitle: "Backend Engineer",
          dateRange: "Mar 2020 - Present",
          bullets: ["Settled payments with Kafka."],
        },
        {
          companyName: "Brightloom",
          bullets: ["Wrote subscription billing for 900 companies.", "Mentored two colleagues."],
        },
      ],
      skills: [{ items: ["Go", "Kafka"] }, { items: ["Terraform", "C++", "PostgreSQL"] }],
    },
  });
});

test("a failure costs nothing; a busy model is asked again, a wrong key is not", async () => {
  const { mock, ana, feed } = await withTestModel();
  mock.nextRequestError(503);
  await ana.ask(START, request("k"));
  expect((await feed.next("generation.failed")).patch.code).toBe("AI_BUSY");
  mock.nextRequestError(401);
  await ana.ask(START, request("k"));
  const { message } = (await feed.next("generation.failed")).patch;
  expect(await ana.call(START, request("k"))).toMatchObject({ status: 424, body: { error: message } });
  expect([mock.getRequests().length, await creditsOf(ana)]).toEqual([2, 40]);
});

test("while the service asks for patience, resumes wait in the queue, and none is lost", async () => {
  let refused = 0;
  const endpoint = await startRawEndpoint(() =>
    refused++ < 2
      ? { status: 429, body: { error: { message: "Slow down." } }, retryAfter: "1" }
      : says(JSON.stringify(TEST_ANSWER)),
  );
  onTestFinished(endpoint.stop);
  const model = { url: endpoint.url, name: "busy", key: "" };
  const { ana, feed } = await openTailoring({ model });
  await Promise.all([ana.ask(START, request("k1")), ana.ask(START, request("k2", { jobId: "j2" }))]);
  const written = [await feed.next("generation.result"), await feed.next("generation.result")];
  expect(written.map(({ patch }) => patch.result.resumeJson.headline)).toEqual(
    Array(2).fill("Payments Engineer"),
  );
  expect(endpoint.asked).toHaveLength(4);
  expect(await creditsOf(ana)).toBe(38);
});

test("a chip has one run, which only its starter sees and stops, and which goes with its job", async () => {
  const { server, model, ana, feed } = await withHeldModel();
  const theo = await addTeammate(server.url, ana);
  await shareProfile(ana, "ana", theo, "canView", "canApply");
  const { generationId } = (await ana.ask(START, request("k1"))).data;
  await soon(() => expect(model.waiting()).toBe(1));

  expect((await ana.ask(START, request("other window"))).data.generationId).toBe(generationId);
  expect((await theo.call(START, request("k"))).status).toBe(409);
  await theo.ask(`POST /api/ai/resume/generations/${generationId}/cancel`, {});
  expect(await statusesOf(theo, `ids=${generationId}&progressKeys=j1::ana`)).toEqual([]);
  expect(await statusesOf(ana, `ids=${generationId}`)).toMatchObject([{ status: "running", pct: 10 }]);
  expect(await creditsOf(ana)).toBe(39);

  await ana.ask("POST /api/ai/resume/generations/cancel-by-progress-key", { progressKey: "j1::ana" });
  await feed.next("generation.cancelled");
  await soon(() => expect(model.waiting()).toBe(0));
  expect(await creditsOf(ana)).toBe(40);

  const overtaking = { progressKey: "j1::ana", tailorCreditKey: "late" };
  await ana.ask("POST /api/ai/resume/generations/cancel-by-progress-key", overtaking);
  expect((await ana.call(START, request("late"))).status).toBe(409);

  await ana.ask(START, request("k2"));
  await ana.ask("DELETE /api/jobs/j1", {});
  await feed.next("generation.cancelled");
  expect([await statusesOf(ana, "progressKeys=j1::ana"), await creditsOf(ana)]).toEqual([[], 40]);
});

test("what a colleague did with a resume while it was tailored stays, and the run costs nothing", async () => {
  const { model, ana, feed } = await withHeldModel();
  const save = (resumeJson: object) =>
    ana.ask("PUT /api/jobs/applications", { jobId: "j1", profileId: "ana", result: { resumeJson } });
  for (const [key, change] of [
    ["filled", () => save({ headline: "Cook" })],
    ["edited", () => save({ headline: "Head cook" })],
  ] as const) {
    await ana.ask(START, request(key));
    await soon(() => expect(model.waiting()).toBe(1));
    await change();
    const { application } = await ana.ask(RESULT);
    model.finish();
    const { message } = (await feed.next("generation.failed")).patch;
    expect(await ana.call(START, request(key))).toMatchObject({ status: 409, body: { error: message } });
    expect([(await ana.ask(RESULT)).application, await creditsOf(ana)]).toEqual([application, 40]);
  }

  await ana.ask(START, request("status"));
  await soon(() => expect(model.waiting()).toBe(1));
  await ana.ask("PATCH /api/jobs/applications/j1/ana", { patch: { applied: true } });
  model.finish();
  await feed.next("generation.result");
  const { application } = await ana.ask(RESULT);
  expect(application).toMatchObject({ applied: true, resumeJson: { name: "Ana Ruiz" } });
});

test("without a model, nobody waits for what keeps the writer busy with somebody else's resumes", async () => {
  const { server, ana } = await openTailoring();
  const [role] = testProfile.experience;
  const experience = [{ ...role, products: "cook\ncook sing\n".repeat(26_000) }];
  await ana.ask("PUT /api/workspace/profiles/busy", { profile: { ...testProfile, experience } });
  const start = async (person: TestWindow, profileId: string, jobId: string) => {
    const job = { id: jobId, jobTitle: "Cook", jobDescription: "We cook and sing." };
    await person.ask("POST /api/jobs", { job, analyzeJd: false });
    const { generationId } = (await person.ask(START, request(jobId, { profileId, jobId }))).data;
    return async () => (await statusesOf(person, `ids=${generationId}`))[0].status;
  };
  const waiting = [];
  for (const id of ["a1", "a2", "a3", "a4", "a5"]) waiting.push(await start(ana, "busy", id));
  const ben = await signUp(server.url, "Ben Okoro");
  await ben.ask("PUT /api/workspace/profiles/ben", { profile: testProfile });
  const statusOfBens = await start(ben, "ben", "b1");
  await soon(async () => expect(await statusOfBens()).toBe("done"));
  expect(await waiting.at(-1)?.()).toBe("queued");
});

test("a run that the server's restart broke off is finished afterwards, for the same credit", async () => {
  const { server, model, ana } = await withHeldModel();
  const { generationId } = (await ana.ask(START, request("k"))).data;
  await soon(() => expect(model.waiting()).toBe(1));
  await server.stop();

  // The data stay locked for as long as the process that had them open lives.
  const folder = `${server.folder}-again`;
  await cp(server.folder, folder, { recursive: true });
  const again = openWindow((await startTestServer({ folder })).url, ana);
  await soon(async () =>
    expect(await statusesOf(again, `ids=${generationId}`)).toMatchObject([{ status: "done" }]),
  );
  expect((await again.ask(RESULT)).application.resumeJson.name).toBe("Ana Ruiz");
  expect(await creditsOf(again)).toBe(39);
});
