import { afterAll, beforeAll, expect, test } from "vitest";
import { type Json, signIn, type TestWindow } from "../server/testing";
import { type Application, startApplication, until } from "./application";
import { type Line, openLine } from "./line";
import { shareApplication } from "./shareApplication";
import { enterSample, fill, isWithinReach, openView, press, see } from "./user";

/** Mara sits before a window that hears nothing of what others do. Her other one is at the desk. */
const application = shareApplication({ sample: true });
let deaf: Application;
let line: Line;
let desk: TestWindow;
const page = () => deaf.page;

beforeAll(async () => {
  const { serverAddress, sampleOwner } = application.current;
  line = await openLine(serverAddress);
  deaf = await startApplication({ variables: { KESTROVA_SYNC_BACKEND_URL: line.address } });
  desk = await signIn(serverAddress, sampleOwner.email, sampleOwner.password);
  await enterSample({ ...application.current, page: page() });
  const group = desk.groups.find(({ name }) => name === "Northlight Careers");
  await desk.enter(group?.id ?? "");
});
afterAll(async () => {
  await deaf?.stop();
  line?.close();
});

const findInterview = async (test: (interview: Json) => boolean): Promise<Json> =>
  (await desk.ask("GET /api/workspace/interviews")).state.interviews.find(test);

test("what was changed elsewhere survives a window that has not heard of it", async () => {
  const { profiles } = (await desk.ask("GET /api/workspace/profiles")).state;
  const own = profiles.find(({ profileAccess }: Json) => profileAccess !== "collaborator");
  const { id } = (
    await desk.ask("POST /api/interviews", {
      profileId: own.id,
      title: "Harbour Engineer",
      companyName: "Tide",
      scheduleIso: new Date(Date.now() + 60 * 60_000).toISOString(),
    })
  ).interview;
  await openView(page(), "Interviews");
  await press(page(), "Today");
  await see(page(), "Harbour Engineer");
  line.holdFeed();

  const openForm = async () => {
    await page().locator('[data-day] [aria-label*="Harbour Engineer"]').filter(isWithinReach).click();
    await press(page(), "Edit interview");
  };
  const isClosed = () => page().waitForSelector("[aria-modal]", { hidden: true });

  // Another field each: both stay, and nobody is asked.
  await openForm();
  await desk.ask(`PATCH /api/interviews/${id}`, { meetingLink: "https://meet.example.com/tide" });
  await fill(page(), "Notes", "Bring the ledger story.");
  await press(page(), "Save changes");
  await isClosed();
  expect(await findInterview((interview) => interview.id === id)).toMatchObject({
    meetingLink: "https://meet.example.com/tide",
    meetingNotes: "Bring the ledger story.",
  });

  // The same field: she reads the other words before hers replace them, or don't.
  await openForm();
  await desk.ask(`PATCH /api/interviews/${id}`, { meetingNotes: "They moved to the second floor." });
  await fill(page(), "Notes", "Ask for the lighthouse.");
  await press(page(), "Save changes");
  await see(page(), "They moved to the second floor.");
  await page().keyboard.press("Escape");
  expect(await findInterview((interview) => interview.id === id)).toMatchObject({
    meetingNotes: "They moved to the second floor.",
  });
  await press(page(), "Save changes");
  await press(page(), "Replace");
  await isClosed();
  expect(await findInterview((interview) => interview.id === id)).toMatchObject({
    meetingNotes: "Ask for the lighthouse.",
  });
});

test("a profile keeps what was typed at both windows", async () => {
  const readProfile = async () => {
    const { profiles } = (await desk.ask("GET /api/workspace/profiles")).state;
    return profiles.find(({ profileAccess }: Json) => profileAccess !== "collaborator");
  };
  const seen = await readProfile();
  await openView(page(), "Profiles");
  await page().locator(`main button ::-p-text(${seen.fullName})`).click();
  const change = { ...seen, bio: "Sails at night." };
  await desk.ask(`PUT /api/workspace/profiles/${seen.id}`, { profile: change, base: { profile: seen } });
  await fill(page(), "Phone", "+351 210 000 000");
  await press(page(), "Save profile");
  const saved = await until("the phone number on the server", async () => {
    const profile = await readProfile();
    return profile.contact.phone === "+351 210 000 000" && profile;
  });
  expect(saved.bio).toBe("Sails at night.");
});

test("whoever edits a resume that was sent meanwhile takes nothing back, nor does their draft of yesterday", async () => {
  await openView(page(), "Kestrova");
  const job = await page().waitForSelector('[data-job]:has([aria-label^="Review"])');
  const jobId = await job?.evaluate((row) => row.getAttribute("data-job"));
  const { selectedProfileId: profileId } = (await desk.ask("GET /api/app-state/settings")).state;
  const address = `/api/jobs/applications/${jobId}/${profileId}` as const;
  const readResult = async (): Promise<Json> => (await desk.ask(`GET ${address}`)).application;
  const openForm = async () => {
    await page().locator(`[data-job="${jobId}"] [aria-label^="Review"]`).filter(isWithinReach).click();
    await press(page(), "Edit resume and cover letter");
    await see(page(), "Save edits");
  };
  const changeAtDesk = async (changes: Json) => {
    const seen = await readResult();
    const result = { ...seen, resumeJson: { ...seen.resumeJson, ...changes } };
    await desk.ask("PUT /api/jobs/applications", { jobId, profileId, result, base: { result: seen } });
  };
  await openForm();
  await changeAtDesk({ headline: "Harbour Engineer" });
  await desk.ask(`PATCH ${address}`, { patch: { applied: true } });
  await fill(page(), "Summary", "Keeps lighthouses running.");
  await press(page(), "Save edits");
  await see(page(), "Chip edits saved");
  expect(await readResult()).toMatchObject({
    applied: true,
    resumeJson: { headline: "Harbour Engineer", summary: ["Keeps lighthouses running."] },
  });

  await press(page(), "Edit resume and cover letter");
  await fill(page(), "Headline", "Lamp Keeper");
  await page().keyboard.press("Escape");
  await press(page(), "Keep editing");
  await page().reload();
  await changeAtDesk({ headline: "Harbour Master", summary: ["Sails at night."] });
  await page().locator("main button ::-p-text(Northlight Careers)").click();
  await press(page(), "Jump into workspace");
  await openForm();
  await press(page(), "Save edits");
  await see(page(), "Headline now says: “Harbour Master”");
  await press(page(), "Replace");
  await see(page(), "Chip edits saved");
  expect((await readResult()).resumeJson).toMatchObject({
    headline: "Lamp Keeper",
    summary: ["Sails at night."],
  });
});
