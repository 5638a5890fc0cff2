import { beforeAll, expect, test } from "vitest";
import { testProfile } from "../server/ai/resume/testProfile";
import type { Json, TestWindow } from "../server/testing";
import { joinGroup, shareProfile, signUp } from "../server/testing";
import { normalResume } from "../src/rendering/testing/resumes";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { addJob, inRow, openJobs } from "./tailoring";
import { choose, fill, openView, press, see, slideEnds } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;
const TITLES = ["Dyke Warden", "Ferry Master", "Harbour Pilot"];

let ana: TestWindow;

const CANDIDATES = { mara: "Mara Lind", theo: "Theo Almeida", jon: "Jón Hałas" };

/** Ana applies for three people whose profiles have one label. */
beforeAll(async () => {
  ana = await signUp(application.current.serverAddress, "Ana Ruiz");
  for (const [id, fullName] of Object.entries(CANDIDATES)) {
    const profile = { ...testProfile, id, name: "Backend 2025", fullName };
    await ana.ask(`PUT /api/workspace/profiles/${id}`, { profile });
  }
  for (const title of TITLES) await addJob(ana, title);
  await page().emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  await openJobs(page());
  await inRow(page(), TITLES[0], "Staged").wait();
});

/** Also without the marks of a name, as on a keyboard that lacks them. */
async function pick(fullName: string): Promise<void> {
  await press(page(), "Profile");
  await page().locator('input[placeholder="Filter profiles"]').fill(fullName);
  await page().keyboard.press("Enter");
  await page().waitForSelector('input[placeholder="Filter profiles"]', { hidden: true });
}

/** Presses for Mara, and goes on to Theo while the jobs that it is about are still on their way. */
async function pressThenNext(doPress: () => Promise<void>): Promise<void> {
  await pick("Mara Lind");
  const line = await page().createCDPSession();
  await line.send("Fetch.enable", { patterns: [{ urlPattern: "*/api/jobs/by-ids" }] });
  const held = new Promise<{ requestId: string }>((resolve) => line.once("Fetch.requestPaused", resolve));
  await doPress();
  const { requestId } = await held;
  await pick("Theo Almeida");
  await line.send("Fetch.continueRequest", { requestId });
  await line.detach();
}

/** Whose resumes there are for the jobs, and whether they were sent. */
const applications = async () =>
  (await ana.ask("GET /api/jobs")).applications
    .map(({ profileId, applied }: Json) => `${profileId}${applied ? " applied" : ""}`)
    .join();

test("whatever is pressed for one candidate, and then another is chosen, happens to the first", async () => {
  await press(page(), "Select page");
  await pressThenNext(() => press(page(), "Fill empty chips"));
  await see(page(), "Smart fill: 3 generated.");
  expect(await applications()).toBe("mara,mara,mara");

  // Some of the selected jobs are not in sight, so they have to be asked for.
  await page().locator('input[placeholder^="Search jobs"]').fill("Ferry");
  await page().keyboard.press("Enter");
  await see(page(), "2 not on this page");
  await choose(page(), "Batch applied status", "Applied");
  await pressThenNext(() => press(page(), "Set applied (3)"));
  await until(
    "Mara's applications",
    async () => (await applications()) === "mara applied,mara applied,mara applied",
  );

  await inRow(page(), "Ferry Master", "Staged").wait();
  await pick("Mara Lind");
  await inRow(page(), "Ferry Master", "ATS score").wait();
});

const JOB = "Lamp Keeper";

async function startInterviewForm(fullName: string): Promise<void> {
  await openView(page(), "Kestrova");
  await pick(fullName);
  await inRow(page(), JOB, "Register interview").click();
  await see(page(), "Job title and resume were copied");
  await slideEnds(page());
}

const notes = () => page().$eval("[role=dialog] textarea", (field) => field.value);

test("what is registered, marked and edited for one of them stays with them, though a colleague is quicker", async () => {
  const priya = await signUp(application.current.serverAddress, "Priya Raman");
  await joinGroup(ana, priya);
  await ana.ask(`PATCH /api/groups/${ana.orgId}/members/${priya.clientId}`, { role: "profile_manager" });
  await shareProfile(ana, "theo", priya, "canView", "canApply", "canInterview");
  const job = { id: "lamps", jobTitle: JOB, jobDescription: "Lamps, and the sea." };
  await ana.ask("POST /api/jobs", { job });
  for (const profileId of Object.keys(CANDIDATES)) {
    const result = { resumeJson: normalResume };
    await ana.ask("PUT /api/jobs/applications", { jobId: job.id, profileId, result });
  }
  await page().locator('input[placeholder^="Search jobs"]').fill(JOB);
  await page().keyboard.press("Enter");

  await startInterviewForm("Mara Lind");
  await fill(page(), "Notes", "Mara needs a ramp.");
  await page().keyboard.press("Escape");
  await startInterviewForm("Theo Almeida");
  expect(await notes()).toBe("");
  await fill(page(), "Notes", "Theo speaks Dutch.");
  const interview = { rowId: job.id, profileId: "theo", title: JOB, meetingNotes: "Ask for Jan." };
  await priya.ask("POST /api/interviews", { ...interview, scheduleIso: new Date().toISOString() });
  await press(page(), "Register");
  await see(page(), "This profile already has an interview registered for this job.");
  expect(await notes()).toBe("Theo speaks Dutch.");
  await choose(page(), "Select interview profile", "Backend 2025 Mara Lind");
  expect(await notes()).toBe("Mara needs a ramp.");
  await press(page(), "Register");
  await see(page(), `Interview registered: ${JOB}`);

  await openView(page(), "Kestrova");
  await pick("Theo Almeida");
  // The table scrolls there, and the status comes out from under the column that stays.
  await inRow(page(), JOB, "Review").hover();
  await inRow(page(), JOB, "Application status: Not set").click();
  await pick("Jon Halas");
  await inRow(page(), JOB, "Application status: Not set").wait();
  await inRow(page(), JOB, "Review").click();
  await press(page(), "Edit resume and cover letter");
  await fill(page(), "Headline", "Jon of the lamps");
  await press(page(), "Save edits");
  await see(page(), "Chip edits saved");
  await press(page(), "Close review");

  await until("Theo's mark", async () => (await applications()).includes("theo applied"));
  const { interviews } = (await ana.ask("GET /api/workspace/interviews")).state;
  const { headline } = normalResume;
  const told = Object.keys(CANDIDATES).map(async (profileId) => {
    const { application } = await ana.ask(`GET /api/jobs/applications/${job.id}/${profileId}`);
    const { meetingNotes } = interviews.find((one: Json) => one.profileId === profileId) ?? {};
    return [meetingNotes, application.applied, application.resumeJson.headline];
  });
  expect(await Promise.all(told)).toEqual([
    ["Mara needs a ramp.", undefined, headline],
    ["Ask for Jan.", true, headline],
    [undefined, undefined, "Jon of the lamps"],
  ]);
});
