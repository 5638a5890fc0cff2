import { expect, test } from "vitest";
import { type Json, joinGroup, shareProfile, signUp, startTestServer } from "../../testing";

const line = (id: string, ts: number, text = `Line ${id}`) => ({
  id,
  speaker: "candidate",
  text,
  ts,
  offsetMs: ts - 1000,
});

async function startSession() {
  const { url } = await startTestServer();
  const ann = await signUp(url, "Ann Lee");
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Ann" } });
  const { interview } = await ann.ask("POST /api/interviews", {
    profileId: "p1",
    scheduleIso: "2026-03-02T10:00:00Z",
  });
  const address = `/api/interviews/${interview.id}` as const;
  const sessions = `${address}/copilot-sessions` as const;
  const started = await ann.ask(`POST ${sessions}`, { sessionId: "s1", startedAt: 1000 });
  const listed = async (window = ann): Promise<Json> =>
    (await window.ask(`GET ${address}`)).interview.sessionArtifacts;
  return { url, ann, interview, address, sessions, started, listed };
}

test("a session keeps each line once, and its interview lists it from the first line on", async () => {
  const { ann, interview, sessions, started, listed } = await startSession();
  expect(started).toEqual({ sessionId: "s1", startedAt: 1000, resumed: false, lineCount: 0 });
  expect(await listed()).toBeUndefined();

  await ann.ask(`POST ${sessions}/s1/lines`, { lines: [line("b", 3000, "Half a")] });
  const again = await ann.ask(`POST ${sessions}/s1/lines`, { lines: [line("b", 3000), line("a", 2000)] });
  expect(again).toEqual({ appended: 1, lineCount: 2 });
  expect(await ann.ask(`GET ${sessions}/s1/transcript`)).toEqual({
    lines: [line("a", 2000), line("b", 3000)],
  });
  const artifact = {
    id: "s1",
    interviewId: interview.id,
    startedAt: 1000,
    // A window that crashes never says when it ended.
    endedAt: 3000,
    lineCount: 2,
    captionsOnServer: true,
  };
  expect(await listed()).toEqual([artifact]);
  expect(await ann.ask(`POST ${sessions}`, { sessionId: "s1", startedAt: 5 })).toMatchObject({
    startedAt: 1000,
    resumed: true,
  });

  await ann.ask(`PATCH ${sessions}/s1`, { recordingPath: "/videos/one.webm" });
  const ended = { ...artifact, recordingPath: "/videos/one.webm", endedAt: 9000 };
  expect(await ann.ask(`POST ${sessions}/s1/end`, { endedAt: 9000 })).toEqual({
    artifact: ended,
    lineCount: 2,
  });

  await ann.ask(`POST ${sessions}`, { sessionId: "s2", startedAt: 10_000 });
  await ann.ask(`POST ${sessions}/s2/lines`, { lines: [line("a", 11_000)] });
  expect(await listed()).toMatchObject([{ id: "s2" }, ended]);
  expect((await ann.ask(`GET ${sessions}/transcript`)).lines).toHaveLength(3);
});

test("a batch with one bad line is refused whole", async () => {
  const { ann, sessions } = await startSession();
  for (const fault of [{ id: "" }, { text: " " }, { speaker: "me" }, { ts: "now" }, { offsetMs: -1 }]) {
    const lines = [line("a", 2000), { ...line("b", 3000), ...fault }];
    expect((await ann.call(`POST ${sessions}/s1/lines`, { lines })).status).toBe(400);
  }
  expect(await ann.ask(`GET ${sessions}/s1/transcript`)).toEqual({ lines: [] });
  expect((await ann.call(`POST ${sessions}/never/lines`, { lines: [] })).status).toBe(404);
});

test("captions are for those who may review them, and nobody writes into another's session", async () => {
  const { url, ann, sessions, listed } = await startSession();
  await ann.ask(`POST ${sessions}/s1/lines`, { lines: [line("a", 2000)] });
  const bob = await signUp(url, "Bob Ray");
  await joinGroup(ann, bob);
  await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bob.clientId}`, { role: "profile_manager" });
  const statuses = async () => [
    (await bob.call(`GET ${sessions}/s1/transcript`)).status,
    (await bob.call(`POST ${sessions}`, { sessionId: "own", startedAt: 1 })).status,
    (await bob.call(`POST ${sessions}/s1/lines`, { lines: [line("a", 2000, "Forged")] })).status,
  ];
  expect(await statuses()).toEqual([404, 404, 404]);
  await shareProfile(ann, "p1", bob, "canView", "canViewInterviews");
  expect(await statuses()).toEqual([403, 403, 403]);
  const feed = await bob.openFeed();
  await ann.ask(`POST ${sessions}/s1/end`, { endedAt: 9000, recordingPath: "/videos/one.webm" });
  const told = [await feed.next("interview.upsert"), await bob.ask("GET /api/workspace/interviews")];
  expect(JSON.stringify(told)).not.toContain("sessionArtifacts");
  expect(await listed(bob)).toBeUndefined();

  await shareProfile(ann, "p1", bob, "canView", "canViewInterviews", "canReviewCaptions");
  expect(await statuses()).toEqual([200, 403, 403]);
  expect(await listed(bob)).toHaveLength(1);
  await shareProfile(ann, "p1", bob, "canView", "canViewInterviews", "canParticipateInterview");
  expect(await statuses()).toEqual([200, 200, 403]);
});

test("a session can be taken off the list, never written into it, and its captions go with the interview", async () => {
  const { ann, address, sessions, listed } = await startSession();
  await ann.ask(`POST ${sessions}/s1/lines`, { lines: [line("a", 2000)] });
  const before = await listed();
  await ann.ask(`PATCH ${address}`, {
    sessionArtifacts: [{ id: "s1", recordingPath: "//host/a.webm" }, { id: "s9" }],
  });
  expect(await listed()).toEqual(before);
  await ann.ask(`PATCH ${address}`, { sessionArtifacts: [] });
  expect(await listed()).toEqual([]);
  expect((await ann.ask(`GET ${sessions}/s1/transcript`)).lines).toHaveLength(1);
  await ann.ask(`DELETE ${address}`);
  expect((await ann.call(`GET ${sessions}/s1/transcript`)).status).toBe(404);
});
