import { expect, test } from "vitest";
import type { Address } from "#lib/api/kinds";
import type { Server } from "./frame/server";
import { call, type Json, PASSWORD, signUp, signUpForm, startTestServer, type TestWindow } from "./testing";

/** Of a machine at leisure, in milliseconds. */
const UNIT = 30;

/** How much slower this machine is now, with all that runs beside the test. */
function slowness(): number {
  const values = Array.from({ length: 60_000 }, (_, index) => ({ id: `id${index}`, index }));
  const start = performance.now();
  JSON.parse(JSON.stringify(values));
  return Math.max(1, (performance.now() - start) / UNIT);
}

const PLACE = { jobId: "j1", profileId: "p1" };
const times = (count: number, entry: unknown) => Array(count).fill(entry);
const ids = (count: number) => Array.from({ length: count }, (_, index) => `id${index}`);
const text = (length: number) =>
  "Senior Go engineer, 5 years of React and Kubernetes. ".repeat(length / 53 + 1).slice(0, length);
const resume = (length: number) => ({ name: "Eve", summary: text(length), skills: [{ items: ["Go"] }] });
/** Half a megabyte, 180 levels deep. */
const nested = (word: string) => {
  let record: object = { name: "Eve" };
  for (let level = 0; level < 180; level++) record = { contact: record, text: word + text(2500) };
  return record;
};
const ask = (content: string) => [{ role: "user", content }];
/** Skills with their level, whose names are as long as one may be. */
const marks = (count: number) => ids(count).map((id) => `${"+".repeat(200)}, ${id}`);
const presets = (count: number) => ({ state: { gptPromptPresets: times(count, {}) } });

type Greedy = [Address, body?: Json, withinMs?: number];

/** Each is refused or done within a second, or the time it names, while somebody else's request passes in under 200 ms. */
const GREEDY: Greedy[] = [
  ["PUT /api/prompts", presets(10_000_000)],
  ["PUT /api/prompts", presets(330_000)],
  ["PUT /api/prompts", presets(2000)],
  ["PUT /api/jobs/applications/batch", { applications: times(300, { ...PLACE, resumeJson: resume(50) }) }],
  ["PUT /api/jobs/applications", { ...PLACE, result: { resumeJson: resume(490_000) } }],
  ["PATCH /api/jobs/applications/batch-applied", { jobIds: ids(100_000), patch: { applied: true } }],
  ["PATCH /api/jobs/applications/batch-applied", { jobIds: ids(5000), patch: { applied: true } }],
  ["PUT /api/workspace/profiles/p1", { profile: { name: "Eve", experience: times(630_000, {}) } }],
  ["PUT /api/workspace/profiles/p1", { profile: nested("a"), base: { profile: nested("b") } }],
  ["PUT /api/workspace/profiles/p1", { profile: { name: "Eve", bio: text(1_900_000) } }],
  ["POST /api/jobs/profile-activity", { jobIds: ids(90_000) }],
  ["POST /api/jobs", { job: { jobDescription: text(200_000) } }],
  ["POST /api/ai/chat", { messages: ask(text(1_900_000)), resumeJson: resume(50) }],
  ["POST /api/ai/cover-letter/tailor", { resumeJson: resume(1_600_000), jobDescription: text(200_000) }],
  // Each line goes on with the last, and ends no sentence.
  [
    "POST /api/ai/cover-letter/tailor",
    { resumeJson: { summary: ["Work", ...times(6000, "and moved Dr. A. to")] }, jobDescription: "We move." },
  ],
  ["POST /api/interviews", { profileId: "p1", jobDescription: text(1_900_000) }],
  ["PUT /api/app-state", { state: { jobFilterFolders: times(600_000, {}) } }],
  ["PATCH /api/auth/settings", { copilotAnswerDisplay: { mode: text(1_900_000) } }],
  ["PATCH /api/auth/settings", { copilotAnswerDisplay: Object.fromEntries(ids(100_000).entries()) }],
  ["POST /api/auth/change-password", { currentPassword: PASSWORD, newPassword: text(1_900_000) }],
  ["PUT /api/prompts", { state: { gptPrompt: text(20_000_000) } }],
  [
    "POST /api/ai/cover-letter/tailor",
    { resumeJson: resume(50), jobTitle: `a${"-".repeat(1_900_000)}b`, jobDescription: "We work." },
  ],
  [
    "POST /api/ai/chat",
    { messages: ask("What is your email?"), resumeJson: { summary: ["a@".repeat(900_000)] } },
  ],
];

/** The built-in writer looks for each of these names, until its time is up. */
const LONG_SEARCH: Greedy[] = [
  [
    "POST /api/ai/cover-letter/tailor",
    { resumeJson: { skills: [{ items: marks(300) }] }, jobDescription: "+".repeat(200_000) },
    15_000,
  ],
];

/** Lists of which each has 20 MB to tell. */
const LONG_LISTS: Greedy[] = [
  ["GET /api/profiles/presets"],
  ["GET /api/workspace/profiles"],
  ["GET /api/workspace/interviews"],
  ["GET /api/app-state/settings?includePrompts=1"],
  ["GET /api/projects"],
  ["GET /api/projects/id0/materials"],
  ["GET /api/projects/id0/chat/sessions/s1/messages"],
  ["GET /api/interviews/id0/copilot-sessions/transcript"],
  ["GET /api/chat/sync?since=1"],
  ["GET /api/chat/channels/id0/pins"],
];

function fillRecords({ data, write }: Server, { orgId }: TestWindow): void {
  write(() => {
    for (const jobId of ids(2000)) {
      const result = { resumeJson: { name: "Eve", summary: [text(5000)] } };
      data.applications.put({ orgId, jobId, profileId: "p1", result });
    }
  });
}

function fillLists({ data, write }: Server, { orgId, clientId }: TestWindow): void {
  const long = text(490_000);
  const put = (table: keyof typeof data, record: Json) =>
    (data[table] as { put(record: Json): void }).put(record);
  for (const id of ids(40)) {
    write(() => {
      put("profiles", { orgId, id, ownerId: clientId, content: { id, name: id, bio: long } });
      put("presets", { orgId, profileId: "id0", id, updatedAt: 1, resumeJson: { summary: [long] } });
      const interview = { id, profileId: "id0", scheduleIso: "2027-01-05", durationMinutes: 30 };
      put("interviews", { orgId, id, interview: { ...interview, meetingNotes: long } });
      put("promptShelves", {
        orgId,
        holderId: id,
        prompts: [{ id, text: long, isCatchAll: true, profileId: id }],
      });
      put("projects", { orgId, id, ownerClientId: clientId, collaboratorIds: [], instructions: long });
      put("projectMaterials", { projectId: "id0", id, content: long });
      put("projectChats", { projectId: "id0", id: "s1" });
      put("projectMessages", { projectId: "id0", sessionId: "s1", id, content: long });
      put("copilotLines", {
        orgId,
        interviewId: "id0",
        sessionId: "s1",
        id,
        line: { id, ts: 1, text: long },
      });
      put("chatChannels", { orgId, id, kind: "global", memberIds: [] });
      put("chatMessages", { id, channelId: id, threadParentId: "", reactions: [], body: long, changedAt: 2 });
      put("chatPins", { channelId: "id0", messageId: id });
    });
  }
}

/** A server with two people, and what a request of one costs while the other works. */
async function openStage(fill = fillRecords) {
  let server = {} as Server;
  const { url } = await startTestServer({
    async fill(opened) {
      server = opened;
    },
  });
  const [eve, ann] = [await signUp(url, "Eve Stone"), await signUp(url, "Ann Lee")];
  await eve.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Eve" } });
  await eve.ask("POST /api/jobs", { job: { id: "j1", jobDescription: text(200_000) } });
  fill(server, eve);
  // The built-in writer begins with its first text.
  await eve.ask("POST /api/ai/cover-letter/tailor", { resumeJson: resume(50), jobDescription: "We work." });
  // They are told of what changes, too.
  for (let window = 0; window < 5; window++) await eve.openFeed();

  return async function measure([address, body, withinMs = 1000]: Greedy) {
    const [method, path] = address.split(" ");
    const request = {
      method,
      headers: { ...eve.headers(), "Content-Type": "application/json" },
      // As bytes: to make them of a text would be this process's work, too.
      body: body && Buffer.from(JSON.stringify(body)),
    };
    const factor = slowness();
    const start = performance.now();
    let isOver = false;
    // A body that is broken off may end the connection before its answer is read.
    const answer = fetch(url + path, request)
      .then((reply) => reply.arrayBuffer().then(() => reply.status))
      .catch(() => 413)
      .finally(() => {
        isOver = true;
      });
    let longestWait = 0;
    while (!isOver) {
      const asked = performance.now();
      await ann.ask("GET /api/groups/mine");
      longestWait = Math.max(longestWait, performance.now() - asked);
    }
    const status = await answer;
    const cost = { took: (performance.now() - start) / factor, longestWait: longestWait / factor };
    // A list takes as long as its reader.
    const isTooDear = status >= 500 || (body && cost.took > withinMs) || cost.longestWait > 200;
    return isTooDear && { address, status, ...cost };
  };
}

test.each([
  ["no request costs more than what it is worth, and nobody else waits for it", GREEDY, fillRecords],
  ["nobody waits for what keeps the built-in writer busy", LONG_SEARCH, fillRecords],
  ["nobody waits for somebody else's long list", LONG_LISTS, fillLists],
])("%s", async (_title, requests, fill) => {
  const measure = await openStage(fill);
  const tooDear = [];
  for (const request of requests) {
    let excess = await measure(request);
    // A machine may catch its breath at any moment: what costs too much does so each time it is new.
    for (let again = 0; excess && again < 3; again++) excess = await (await openStage(fill))(request);
    if (excess) tooDear.push(excess);
  }
  expect(tooDear).toEqual([]);
});

test("a burst of sign-ins lets others in between", async () => {
  const { url } = await startTestServer();
  const ann = signUpForm("Ann Lee");
  await signUp(url, ann.fullName);
  let answered = 0;
  const burst = ids(20).map(async (id) => {
    const stranger = { email: `${id}@example.com`, password: PASSWORD };
    await call(url, "POST /api/auth/login", stranger, { "X-Forwarded-For": "10.0.0.9" });
    answered += 1;
  });
  await Promise.race(burst);
  expect((await call(url, "POST /api/auth/login", ann, { "X-Forwarded-For": "10.0.0.1" })).status).toBe(200);
  expect(answered).toBeLessThan(10);
  await Promise.all(burst);
});
