import { beforeAll, expect, test } from "vitest";
import { testProfile } from "../server/ai/resume/testProfile";
import type { Json, TestWindow } from "../server/testing";
import { signUp } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { addJob, inRow, openJobs } from "./tailoring";
import { choose, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;
const TITLES = ["Dyke Warden", "Ferry Master", "Harbour Pilot"];

let ana: TestWindow;

/** Ana applies for two people whose profiles have one label. */
beforeAll(async () => {
  ana = await signUp(application.current.serverAddress, "Ana Ruiz");
  for (const [id, fullName] of Object.entries({ mara: "Mara Lind", theo: "Theo Almeida" })) {
    const profile = { ...testProfile, id, name: "Backend 2025", fullName };
    await ana.ask(`PUT /api/workspace/profiles/${id}`, { profile });
  }
  for (const title of TITLES) await addJob(ana, title);
  await openJobs(page());
  await inRow(page(), TITLES[0], "Staged").wait();
});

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
