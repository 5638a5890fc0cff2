import { expect, onTestFinished, test } from "vitest";
import { subscribeActivityEvents } from "#client/notifications/activity";
import { createId } from "#lib/ids";
import { joinGroup, shareProfile, signIn } from "../../../server/testing";
import type { InterviewSeed } from "../../calendar/calendarInputs";
import { pageRows } from "../jobs/list/shown";
import { changeRows } from "../jobs/records/workingCopies";
import { navigationHandlers } from "../navigation/handlers";
import { shownView } from "../navigation/navigation";
import { switchTabWithFly } from "../navigation/switchView";
import { feed } from "../notifications/feed";
import { activeProfileId, selectProfiles } from "../profiles/profiles";
import { openQuestion } from "../question";
import { connection } from "../session/connection";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { beforeLeaving } from "../workspace/leaving";
import { copilotInterviews, handleJumpToInterview } from "./copilot";
import { calendarInputs } from "./forCalendar";
import { handleStartInterview, jobInterviews } from "./fromJobs";
import { calendarRequest, findInterview, registeredInterviews, removedInterviews } from "./interviews";
import { interviewsLoad, refreshRegisteredInterviews } from "./loading";

const { interviews } = calendarInputs;
const MONDAY = "2026-03-02T10:00:00.000Z";
const TUESDAY = "2026-03-03T10:00:00.000Z";
const MEETING = { meetingType: "Panel", meetingMode: "on-site", meetingLanguages: [], durationMinutes: 100 };
const said = () => toast.get()?.message;
const refusal = () => Response.json({ error: "Not now." }, { status: 409 });

/** Ann has three profiles; two are tailored to the job j1, none to j2. Bo manages profiles too. */
async function startTeam() {
  const root = await openRoot();
  const [ann, bo] = [await root.signUp("Ann Lee"), await root.signUp("Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bo.clientId}`, { role: "profile_manager" });
  for (const id of ["p1", "p2", "p3"])
    await ann.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  for (const id of ["j1", "j2"])
    await ann.ask("POST /api/jobs", {
      job: { id, jobTitle: "Engineer", jobDescription: `Go in Lisbon, ${id}` },
    });
  for (const [profileId, atsScore] of [
    ["p1", 60],
    ["p2", 90],
  ] as const) {
    await ann.ask("PUT /api/jobs/applications", {
      jobId: "j1",
      profileId,
      result: { resumeJson: { name: `Resume of ${profileId}` }, atsScore },
    });
  }
  const add = async (fields: object = {}): Promise<string> =>
    (await ann.ask("POST /api/interviews", { profileId: "p1", scheduleIso: MONDAY, ...fields })).interview.id;
  const enter = async (person = ann) => {
    const { groups } = await person.ask("GET /api/groups/mine");
    root.signIn(person, { groups });
    await root.enter();
    await Promise.all([
      until(interviewsLoad, (load) => load === "done"),
      until(feed, ({ load }) => load === "done"),
    ]);
  };
  return { ...root, ann, bo, add, enter };
}

test("a job's button is the chosen candidate's, whatever others have there, and also when the next is chosen meanwhile", async () => {
  const { add, enter, network } = await startTeam();
  const ofOther = await add({ rowId: "j1", profileId: "p1" });
  await enter();
  switchTabWithFly("jobs");
  await until(pageRows, (rows) => rows.length === 2);
  selectProfiles({ selectedProfileIds: ["p3"] });
  await handleStartInterview("j1", "register");
  expect(said()).toBe("Generate at least one resume for this row before starting an interview.");
  expect(calendarRequest.get()).toEqual({ pendingInterviewSeed: null, interviewHighlightId: null });

  selectProfiles({ selectedProfileIds: ["p2"] });
  changeRows((row) => ({ ...row, detailsLoaded: false }));
  const answer = network.hold("POST /api/jobs/by-ids");
  const starting = handleStartInterview("j1", "register");
  const letGo = await answer;
  selectProfiles({ selectedProfileIds: ["p1"] });
  letGo();
  await starting;
  expect(calendarRequest.get().pendingInterviewSeed?.profileId).toBe("p2");

  await add({ rowId: "j1", profileId: "p2" });
  await interviews.reloadInterviews();
  await handleStartInterview("j1", "open-calendar");
  expect(calendarRequest.get().interviewHighlightId).toBe(ofOther);
});

test("a job's button leads to the resume, then to the interview, and the rounds form one chain", async () => {
  const { enter } = await startTeam();
  await enter();
  switchTabWithFly("jobs");
  await until(pageRows, (rows) => rows.length === 2);
  selectProfiles({ selectedProfileId: "p2", selectedProfileIds: ["p2"] });
  await handleStartInterview("j1", "register");
  const seed = calendarRequest.get().pendingInterviewSeed as InterviewSeed;
  expect(seed).toMatchObject({
    profileId: "p2",
    resumeJson: { name: "Resume of p2" },
    jobDescription: "Go in Lisbon, j1",
  });

  const register = (parentInterviewId?: string) =>
    interviews.registerInterview(seed, MONDAY, MEETING, { id: createId(), parentInterviewId });
  expect(await Promise.all([register(), register()])).toEqual([true, false]);
  const [first] = registeredInterviews.get();
  expect(first).toMatchObject({ title: "Engineer", durationMinutes: 105, meetingLanguages: ["en"] });
  expect(await register()).toBe(false);

  expect(jobInterviews.get()).toEqual({ j1: "open-calendar", j2: "register" });
  await handleStartInterview("j1", "register");
  expect(calendarRequest.get()).toEqual({ pendingInterviewSeed: null, interviewHighlightId: first.id });

  expect(await register(first.id)).toBe(true);
  expect(said()).toBe("Interview registered: Engineer (next round)");
  expect(await register(first.id)).toBe(false);
  expect(said()).toBe("Next round already registered.");
  await register(registeredInterviews.get()[1].id);
  expect(registeredInterviews.get()[2]).toMatchObject({ roundNumber: 3, chainRootId: first.id });
  expect(await interviews.searchDescriptions("LISBON")).toHaveLength(3);
  expect(await interviews.searchDescriptions("Porto")).toEqual([]);
});

test("a drag shows at once, jumps back when it fails, and is not undone by an older list", async () => {
  const { add, enter, network } = await startTeam();
  const id = await add();
  await enter();
  const startOf = () => findInterview(id)?.scheduleIso;

  network.fail(refusal);
  const moved = { base: { scheduleIso: MONDAY }, edited: { scheduleIso: TUESDAY } };
  const failing = interviews.saveInterviewUpdate(id, moved);
  expect(startOf()).toBe(TUESDAY);
  expect([await failing, startOf(), said()]).toEqual([false, MONDAY, "Not now."]);

  network.mend();
  const held = network.hold("GET /api/workspace/interviews");
  const reloading = interviews.reloadInterviews();
  const letGo = await held;
  await interviews.saveInterviewUpdate(id, moved);
  letGo();
  await reloading;
  expect(startOf()).toBe(TUESDAY);
});

test("an answer that somebody else's change has overtaken takes nothing of it back", async () => {
  const { url, add, enter, network } = await startTeam();
  const id = await add({ title: "Engineer", companyName: "Acme" });
  await enter();
  const elsewhere = await signIn(url, "ann.lee@example.com");
  const held = network.hold(`PATCH /api/interviews/${id}`);
  const changes = { base: { title: "Engineer" }, edited: { title: "Cook" } };
  const saving = interviews.saveInterviewUpdate(id, changes);
  const letGo = await held;
  await elsewhere.ask(`PATCH /api/interviews/${id}`, { companyName: "Bolt" });
  await until(registeredInterviews, () => findInterview(id)?.companyName === "Bolt");
  letGo();
  await saving;
  await until(registeredInterviews, () => findInterview(id)?.companyName === "Bolt");
  expect(findInterview(id)).toMatchObject({ title: "Cook", companyName: "Bolt" });
});

test("an interview whose answer was lost is registered once, as the form says by then", async () => {
  const { ann, enter, network } = await startTeam();
  await enter();
  const options = { id: createId() };
  const seed = { token: "", rowId: "j1", profileId: "p1", profileName: "", jobTitle: "Engineer" };
  const register = (meetingNotes: string) =>
    interviews.registerInterview(seed as InterviewSeed, MONDAY, { ...MEETING, meetingNotes }, options);
  network.lose("POST /api/interviews");
  expect(await register("First floor.")).toBe(false);
  await until(connection, ({ isLost }) => !isLost);
  await refreshRegisteredInterviews();
  expect(await register("Second floor.")).toBe(true);
  const { state } = await ann.ask("GET /api/workspace/interviews");
  expect(state.interviews).toMatchObject([{ id: options.id, meetingNotes: "Second floor." }]);
});

test("one that was removed before its form was sent again is back in every window", async () => {
  const { url, enter, network } = await startTeam();
  await enter();
  const elsewhere = await signIn(url, "ann.lee@example.com");
  const ids = () => registeredInterviews.get().map(({ id }) => id);

  const options = { id: createId() };
  const seed = { token: "", rowId: "manual-1", profileId: "p1", profileName: "", jobTitle: "Engineer" };
  const register = () => interviews.registerInterview(seed as InterviewSeed, MONDAY, MEETING, options);
  network.lose("POST /api/interviews");
  expect(await register()).toBe(false);
  await elsewhere.ask(`DELETE /api/interviews/${options.id}`);
  await until(removedInterviews, (removed) => removed.has(options.id));
  expect([await register(), ids()]).toEqual([true, [options.id]]);

  // The other way round: this window removes what the other one then sends again.
  const theirs = { id: createId(), rowId: "manual-2", profileId: "p1", scheduleIso: MONDAY };
  for (const isAgain of [false, true]) {
    await elsewhere.ask("POST /api/interviews", theirs);
    await until(registeredInterviews, () => ids().includes(theirs.id));
    if (!isAgain) expect(await interviews.removeInterview(theirs.id)).toBe(true);
  }
});

test("a save that asks whose words are to stay leaves the question in sight", async () => {
  const { ann, add, enter } = await startTeam();
  const id = await add({ companyName: "Acme" });
  await enter();
  await ann.ask(`PATCH /api/interviews/${id}`, { companyName: "Acme SA" });
  const saving = interviews.saveInterviewUpdate(id, {
    base: { companyName: "Acme" },
    edited: { companyName: "Acme GmbH" },
  });
  const question = await until(openQuestion, (asked) => asked !== null);
  expect(question?.text).toContain("Acme SA");
  expect(interviews.get().saveUnderWay).toBeNull();
  question?.answer(true);
  expect([await saving, findInterview(id)?.companyName]).toEqual([true, "Acme GmbH"]);
});

test("who may only look changes nothing, and sees what the owner does", async () => {
  const { ann, bo, add, enter, network } = await startTeam();
  await shareProfile(ann, "p1", bo, "canView", "canViewInterviews");
  const id = await add();
  await enter(bo);
  for (const patch of [{ scheduleIso: TUESDAY }, { title: "Mine now" }]) {
    expect(await interviews.saveInterviewUpdate(id, { base: {}, edited: patch })).toBe(false);
    expect(said()).toContain("This interview is read-only for you.");
  }
  expect(await interviews.removeInterview(id)).toBe(false);
  expect(network.count(`PATCH /api/interviews/${id}`) + network.count(`DELETE /api/interviews/${id}`)).toBe(
    0,
  );

  await interviews.loadInterviewDetail(id);
  await ann.ask(`PATCH /api/interviews/${id}`, { scheduleIso: TUESDAY });
  await until(registeredInterviews, ([one]) => one.scheduleIso === TUESDAY);
  expect(findInterview(id)?.detailsLoaded).toBeUndefined();
  await shareProfile(ann, "p1", bo);
  await until(registeredInterviews, (all) => all.length === 0);
});

test("one that the server no longer lists is dropped, one that was moved is found, and a failed removal loses none", async () => {
  const { ann, add, enter, network } = await startTeam();
  const [moved, removed] = [await add(), await add()];
  await enter();
  network.fail(refusal);
  expect(await interviews.removeInterview(moved)).toBe(false);
  network.mend();

  // The window is not told of what is sent with its own session.
  await ann.ask(`PATCH /api/interviews/${moved}`, { scheduleIso: "2026-06-01T10:00:00.000Z" });
  await ann.ask(`DELETE /api/interviews/${removed}`);
  interviews.setVisibleRange({ startIso: MONDAY, endIso: TUESDAY });
  await refreshRegisteredInterviews();
  expect(registeredInterviews.get()).toMatchObject([{ id: moved, scheduleIso: "2026-06-01T10:00:00.000Z" }]);
});

test("an interview whose call was saved goes when the person is sure, any other at once", async () => {
  const { ann, add, enter } = await startTeam();
  const [plain, called] = [await add(), await add()];
  const session = `/api/interviews/${called}/copilot-sessions` as const;
  await ann.ask(`POST ${session}`, { sessionId: "call", startedAt: 1 });
  await ann.ask(`POST ${session}/call/end`, { endedAt: 2, recordingPath: "/videos/call.webm" });
  await enter();
  expect(await interviews.removeInterview(plain)).toBe(true);
  for (const isSure of [false, true]) {
    const removing = interviews.removeInterview(called);
    openQuestion.get()?.answer(isSure);
    expect([await removing, findInterview(called) === undefined]).toEqual([isSure, isSure]);
  }
});

test("whoever removes the interview of a running call is asked once, and told that its captions go", async () => {
  const { add, enter } = await startTeam();
  const id = await add();
  await enter();
  await handleJumpToInterview(findInterview(id)!);
  const leaving = { title: "Leave the call?", text: "", confirmLabel: "Leave" };
  onTestFinished(
    beforeLeaving(
      () => null,
      () => leaving,
    ),
  );
  const removing = interviews.removeInterview(id);
  expect(openQuestion.get()?.text).toContain("its captions are deleted");
  openQuestion.get()?.answer(true);
  expect(await removing).toBe(true);
});

test("a notice of an interview that was removed says so, and waits for nothing", async () => {
  const { ann, add, enter } = await startTeam();
  const id = await add();
  await ann.ask(`DELETE /api/interviews/${id}`);
  await enter();
  navigationHandlers.highlightInterview(id);
  await until(
    toast,
    (shown) => shown?.message === "Could not find that interview. It may have been removed.",
  );
  expect(calendarRequest.get().interviewHighlightId).toBeNull();
});

test("each interview is reminded of once, ten minutes before, without a visit to the calendar", async () => {
  const { add, enter, clock } = await startTeam();
  const scheduleIso = new Date(clock.now() + 15 * 60_000).toISOString();
  await add({ scheduleIso, title: "Backend interview", companyName: "Acme" });
  await add({ scheduleIso, calendarKind: "reservation" });
  await add({ scheduleIso: new Date(clock.now() + 5 * 60_000).toISOString(), title: "Registered just now" });
  const told: string[] = [];
  onTestFinished(subscribeActivityEvents(({ message }) => void told.push(message)));
  await enter();
  clock.pass(4.5 * 60_000);
  expect(told).toEqual([]);
  clock.pass(20 * 60_000);
  expect(told).toEqual(["Backend interview at Acme starts in about 10 minutes."]);
});

test("the Co-pilot gets the whole interview with its newest resume, and its profile is selected", async () => {
  const { ann, add, enter } = await startTeam();
  await add({ rowId: "j1", profileId: "p2" });
  await ann.ask("PUT /api/jobs/applications", {
    jobId: "j1",
    profileId: "p2",
    result: { resumeJson: { name: "Tailored anew" } },
  });
  await enter();
  await handleJumpToInterview(registeredInterviews.get()[0]);
  await interviews.reloadInterviews();
  expect(copilotInterviews.get().activeInterview).toMatchObject({
    jobDescription: "Go in Lisbon, j1",
    resumeJson: { name: "Tailored anew" },
  });
  expect(activeProfileId.get()).toBe("p2");
});

test("of two interviews that are chosen in a row the second opens, whichever is loaded first", async () => {
  const { add, enter, network } = await startTeam();
  const slow = await add({ rowId: "j1", profileId: "p2" });
  const quick = await add();
  await enter();
  const answer = network.hold("GET /api/jobs/applications/j1/p2");
  const first = handleJumpToInterview(findInterview(slow)!);
  const letGo = await answer;
  await handleJumpToInterview(findInterview(quick)!);
  letGo();
  await first;
  expect(copilotInterviews.get().activeInterview?.id).toBe(quick);
});

test("an interview that opens late calls nobody back who has turned to another view", async () => {
  const { add, enter, network } = await startTeam();
  const id = await add({ rowId: "j1", profileId: "p2" });
  await enter();
  switchTabWithFly("interviews");
  const answer = network.hold("GET /api/jobs/applications/j1/p2");
  const opening = handleJumpToInterview(findInterview(id)!);
  const letGo = await answer;
  switchTabWithFly("jobs");
  letGo();
  await opening;
  expect(shownView.get()).toBe("jobs");
});

test("whoever is in a call stays in it unless they say so, also in one that is not on the calendar", async () => {
  const { add, enter } = await startTeam();
  await add();
  await enter();
  const question = { title: "Leave the call?", text: "", confirmLabel: "Leave" };
  onTestFinished(
    beforeLeaving(
      () => null,
      () => question,
    ),
  );
  for (const isSure of [false, true]) {
    const jumped = handleJumpToInterview(registeredInterviews.get()[0]);
    openQuestion.get()?.answer(isSure);
    await jumped;
    expect(copilotInterviews.get().activeInterview !== null).toBe(isSure);
  }
});

test("deleting a saved session leaves one that this window has not heard of", async () => {
  const { ann, add, enter } = await startTeam();
  const id = await add();
  const sessions = `/api/interviews/${id}/copilot-sessions` as const;
  const record = async (sessionId: string) => {
    await ann.ask(`POST ${sessions}`, { sessionId, startedAt: 1 });
    await ann.ask(`POST ${sessions}/${sessionId}/end`, { endedAt: 2, recordingPath: "/videos/call.webm" });
  };
  await record("old");
  await enter();
  // The window has Ann's own sign-in, so it is not told.
  await record("new");
  expect(findInterview(id)?.sessionArtifacts).toMatchObject([{ id: "old" }]);
  await copilotInterviews.removeSessionArtifact(id, "old");
  expect(findInterview(id)?.sessionArtifacts).toMatchObject([{ id: "new" }]);
});
