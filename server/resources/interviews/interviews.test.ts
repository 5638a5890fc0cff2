import { expect, test } from "vitest";
import { type Json, joinGroup, shareProfile, signUp, startTestServer, type TestWindow } from "../../testing";

const RESUME = { name: "Ann Lee", headline: "Backend Engineer" };
const MONDAY = "2026-03-02T10:00:00.000Z";

/** Ann owns the profile p1, which is tailored to the job j1; Bo manages profiles too. */
async function startTeam() {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bo.clientId}`, { role: "profile_manager" });
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  const job = { id: "j1", jobDescription: "Go in Lisbon", companyDomain: "tide.test" };
  await ann.ask("POST /api/jobs", { job });
  await ann.ask("PUT /api/jobs/applications", {
    jobId: "j1",
    profileId: "p1",
    result: { resumeJson: RESUME },
  });
  return { ann, bo };
}

const register = (person: TestWindow, fields = {}) =>
  person.call("POST /api/interviews", { rowId: "j1", profileId: "p1", scheduleIso: MONDAY, ...fields });
const listed = async (person: TestWindow, query = "") =>
  (await person.ask(`GET /api/workspace/interviews?${query}`)).state.interviews;

test("an interview brings its resume along, moves through its rounds and is seen by those who share it", async () => {
  const { ann, bo } = await startTeam();
  const [annFeed, boFeed] = [await ann.openFeed(), await bo.openFeed()];
  expect((await register(bo)).body.code).toBe("PROFILES_NOT_FOUND");
  await shareProfile(ann, "p1", bo, "canView", "canViewInterviews");
  expect((await register(bo)).body.code).toBe("PROFILES_SHARE_INTERVIEW_FORBIDDEN");

  const { interview } = (await register(ann, { title: "Engineer", durationMinutes: 100 })).body;
  expect(interview).toMatchObject({
    registeredByClientId: ann.clientId,
    roundNumber: 1,
    durationMinutes: 105,
    meetingLanguages: ["en"],
    companyDomain: "tide.test",
    resumeJson: RESUME,
    jobDescription: "Go in Lisbon",
  });
  const change = (await boFeed.next("interview.upsert")).patch.interview;
  expect(change).toMatchObject({ id: interview.id, detailsLoaded: false, jobDescription: "" });
  const { notifications } = await boFeed.next("batch");
  expect(notifications[0].type).toBe("profile_share_granted");
  expect((await boFeed.next("batch")).notifications).toMatchObject([
    { type: "interview_registered", payload: { interviewId: interview.id } },
  ]);
  const { activityByJobId } = (await annFeed.next("jobs.profileActivity")).patch;
  expect(activityByJobId.j1).toMatchObject({
    interviews: { totalCount: 1 },
    actorRegisteredProfileIds: ["p1"],
  });

  expect((await register(ann)).body.error).toContain("already has an interview registered for this job");
  const next = (await register(ann, { parentInterviewId: interview.id })).body.interview;
  expect(next).toMatchObject({ roundNumber: 2, chainRootId: interview.id, resumeJson: RESUME });

  const path = `/api/interviews/${interview.id}` as const;
  expect((await bo.ask(`GET ${path}`)).interview.resumeJson).toEqual(RESUME);
  expect((await bo.call(`PATCH ${path}`, { scheduleIso: MONDAY })).status).toBe(403);
  expect((await bo.call(`DELETE ${path}`)).status).toBe(403);
  await ann.ask(`DELETE ${path}`);
  expect((await boFeed.next("interview.removed")).patch).toMatchObject({ interviewId: interview.id });
  expect(await listed(bo)).toMatchObject([{ id: next.id }]);
  expect(annFeed.received.filter(({ data }) => data.patch?.op.startsWith("interview."))).toEqual([]);

  await ann.ask("DELETE /api/workspace/profiles/p1");
  expect((await annFeed.next("interview.removed")).patch).toMatchObject({ interviewId: next.id });
});

test("a form that is sent once more takes the place of its first attempt, but not of what was worked on since", async () => {
  const { ann, bo } = await startTeam();
  await ann.ask("PUT /api/workspace/profiles/p2", { profile: { name: "Frontend" } });
  await shareProfile(ann, "p1", bo, "canView", "canInterview");
  const send = (fields = {}, person = ann) => register(person, { id: "i1", ...fields });
  await send({ title: "First" });
  expect((await send({ title: "Second" })).status).toBe(200);
  expect((await send({ scheduleIso: "soon" })).status).toBe(400);
  const others = [await send({}, bo), await send({ profileId: "p2", rowId: "" })];
  expect(others.map(({ status }) => status)).toEqual([409, 409]);
  expect(await listed(ann)).toMatchObject([{ id: "i1", profileId: "p1", title: "Second" }]);

  await bo.ask("PATCH /api/interviews/i1", { meetingNotes: "Ring twice." });
  expect((await send({ title: "Third" })).status).toBe(409);
  expect(await listed(ann)).toMatchObject([{ title: "Second", meetingNotes: "Ring twice." }]);
});

test("a form empties a text, and what it leaves out stays", async () => {
  const { ann } = await startTeam();
  const details = { title: "Engineer", companyName: "Tide", meetingLink: "https://meet.test/1" };
  const { id } = (await register(ann, details)).body.interview;
  const patch = async (changes: object): Promise<Json> =>
    (await ann.ask(`PATCH /api/interviews/${id}`, changes)).interview;

  expect(await patch({ durationMinutes: 10 })).toMatchObject({ ...details, durationMinutes: 60 });
  const form = {
    title: "Staff Engineer",
    meetingType: "Panel",
    meetingLanguages: ["de", "de"],
    companyName: "Tide",
  };
  expect(await patch(form)).toMatchObject({ meetingLink: details.meetingLink });
  const changed = await patch({ ...form, meetingLink: "", durationMinutes: 52 });
  expect(changed).toMatchObject({
    ...form,
    meetingLanguages: ["de"],
    durationMinutes: 45,
    scheduleIso: MONDAY,
  });
  expect(changed).not.toHaveProperty("meetingLink");
});

test("what the calendar could not draw is refused, and changes nothing", async () => {
  const { ann } = await startTeam();
  const { id } = (await register(ann, { durationMinutes: 24 * 60 })).body.interview;
  const before = await listed(ann);
  for (const fields of [
    { scheduleIso: "soon" },
    { scheduleIso: "+275760-09-13T00:00:00.000Z" },
    { scheduleIso: "0000-01-01T00:00:00.000Z" },
    { durationMinutes: 24 * 60 + 15 },
    { durationMinutes: Number.MAX_VALUE },
    { meetingType: "reservation" },
  ]) {
    const replies = [
      await ann.call(`PATCH /api/interviews/${id}`, { title: "Changed", ...fields }),
      await register(ann, { rowId: "", ...fields }),
    ];
    expect(
      replies.map(({ status }) => status),
      JSON.stringify(fields),
    ).toEqual([400, 400]);
  }
  expect(await listed(ann)).toEqual(before);
});

test("the calendar loads what lies in its range, the Co-pilot what has sessions", async () => {
  const { ann } = await startTeam();
  const { id } = (await register(ann)).body.interview;
  const hold = { calendarKind: "reservation", title: " ", scheduleIso: "2026-03-05T10:00:00Z" };
  expect((await register(ann, hold)).body.interview).toMatchObject({
    title: "Reserved",
    rowId: "",
    meetingType: "Reservation",
  });

  const inRange = (from: string, to: string) => listed(ann, `rangeStartIso=${from}&rangeEndIso=${to}`);
  expect(await inRange("2026-03-02T10:30:00Z", "2026-03-03T00:00:00Z")).toMatchObject([{ id }]);
  expect(await inRange("2026-03-02T11:00:00Z", "2026-03-05T10:00:00Z")).toEqual([]);
  expect(await listed(ann, "onlyWithSessions=1")).toEqual([]);
  await ann.ask(`POST /api/interviews/${id}/copilot-sessions`, { sessionId: "s1", startedAt: 1 });
  await ann.ask(`PATCH /api/interviews/${id}/copilot-sessions/s1`, { recordingPath: "/videos/s1.webm" });
  expect(await listed(ann, "onlyWithSessions=1")).toMatchObject([{ id, sessionArtifacts: [{ id: "s1" }] }]);
});
