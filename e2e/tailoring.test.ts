import { beforeAll, expect, test } from "vitest";
import { type Json, joinGroup, signUp, type TestWindow } from "../server/testing";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { addJob, inRow, openJobs, readDownload, seeCredits, signInAna } from "./tailoring";
import { fill, openView, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

let ana: TestWindow;
beforeAll(async () => {
  ana = await signInAna(application.current);
});

const scoreOf = (jobTitle: string) =>
  inRow(page(), jobTitle, "ATS score")
    .map((ring) => ring.ariaLabel)
    .wait();

test("without a model, a resume and its letter reach the downloads, and the chip is there after a restart", async () => {
  await addJob(ana, "Payments Engineer");
  await inRow(page(), "Payments Engineer", "Tailor resume").click();
  await inRow(page(), "Payments Engineer", "Download generated resume").click();
  expect(await readDownload(application.current, "Ana-Ruiz.pdf")).toMatch(
    /Ana Ruiz.*Target role: Payments Engineer.*Tidewater Pay.*Rice University/is,
  );
  await inRow(page(), "Payments Engineer", "Download cover letter").click();
  expect(await readDownload(application.current, "Ana-Ruiz-cover-letter.pdf")).toContain(
    "Dear Lumen hiring team",
  );
  await seeCredits(page(), 39);
  const score = await scoreOf("Payments Engineer");

  await application.current.restart();
  await openJobs(page());
  expect(await scoreOf("Payments Engineer")).toBe(score);
  await inRow(page(), "Payments Engineer", "Already built").wait();
});

test("the desktop tells of a tailored resume, and its notice leads from another view to the job", async () => {
  const { desktop } = application.current;
  await addJob(ana, "Treasury Engineer");
  await inRow(page(), "Treasury Engineer", "Tailor resume").click();
  await until("the notice", async () =>
    (await desktop.notifications()).some(({ body }) => body?.includes("Treasury Engineer")),
  );
  await openView(page(), "Profiles");
  await see(page(), "Your resume profiles");
  await desktop.clickNotification("Resume generated");
  await see(page(), "Edit job");
  await press(page(), "Cancel");
  await scoreOf("Treasury Engineer");
});

test("a teammate's new jobs are filled by themselves, where the profile's rules take them", async () => {
  const theo = await signUp(application.current.serverAddress, "Theo Almeida");
  await joinGroup(ana, theo);
  await press(page(), "Auto on new jobs settings");
  await press(page(), "Auto-fill for Backend (Ana Ruiz)");
  await page().locator('input[placeholder^="Optional text filter"]').fill("ledger");
  await press(page(), "Close auto-fill settings");

  for (const title of ["Ledger Engineer", "Office Cook", "Ledger Lead"]) await addJob(theo, title);
  for (const title of ["Ledger Engineer", "Ledger Lead"]) await scoreOf(title);
  await seeCredits(page(), 36);
  await inRow(page(), "Office Cook", "Staged").wait();

  await press(page(), "Auto on new jobs, 1 profiles enabled");
  await press(page(), "Auto-fill for Backend (Ana Ruiz)");
  await page().keyboard.press("Escape");
});

test("one credit fills one of three empty chips, and the others are told why they stay empty", async () => {
  const titles = ["Billing One", "Billing Two", "Billing Three"];
  for (const title of titles) await addJob(ana, title);
  const { remaining } = await ana.ask("GET /api/tailor-credits");
  await ana.ask("POST /api/tailor-credits/consume", { count: remaining - 1 });
  await seeCredits(page(), 1);
  await fill(page(), "Preset ATS threshold", "250");
  for (const title of titles) await inRow(page(), title, "Select row").click();

  await press(page(), "Fill empty chips");
  await see(page(), "Smart fill: 1 generated. Daily tailor credits are used up");
  await seeCredits(page(), 0);
  expect(
    (await ana.ask("GET /api/jobs?search=Billing")).applications.map(({ source }: Json) => source),
  ).toEqual(["generated"]);
  expect(await page().$eval('input[aria-label="Preset ATS threshold"]', ({ value }) => value)).toBe("100");
});
