import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { testProfile } from "../server/ai/resume/testProfile";
import { PASSWORD, signUp, type TestWindow } from "../server/testing";
import { readPdf } from "../src/rendering/testing/readDocuments";
import { type Application, until } from "./application";
import { fill, openView, press, see } from "./user";

/** What the tests of tailoring have in common: Ana, her profile, and the rows of her table. */

export async function addJob(person: TestWindow, jobTitle: string): Promise<void> {
  const jobDescription = "Backend services for payments, in Go and Kafka on PostgreSQL. 5+ years.";
  await person.ask("POST /api/jobs", { job: { jobTitle, companyName: "Lumen", jobDescription } });
}

export async function signInAna({ page, serverAddress }: Application): Promise<TestWindow> {
  const ana = await signUp(serverAddress, "Ana Ruiz");
  await ana.ask("PUT /api/workspace/profiles/ana", { profile: testProfile });
  await openJobs(page);
  return ana;
}

/** From the sign-in form. */
export async function openJobs(page: Page): Promise<void> {
  await fill(page, "Email", "ana.ruiz@example.com");
  await fill(page, "Password", PASSWORD);
  await page.keyboard.press("Enter");
  await page.locator("main button ::-p-text(Ana Ruiz's workspace)").click();
  await press(page, "Jump into workspace");
  await openView(page, "Kestrova");
  await see(page, "Fill empty chips");
}

/** What has a label that begins so, in the row of this job. */
export const inRow = (page: Page, jobTitle: string, label: string) =>
  page.locator(`::-p-xpath(//tbody/tr[contains(., "${jobTitle}")]//*[starts-with(@aria-label, "${label}")])`);

export const seeCredits = (page: Page, remaining: number) =>
  page.waitForSelector(`fieldset[aria-label^="${remaining} of "]`);

/** The text of a PDF in Ana's downloads. */
export async function readDownload({ folder }: Application, fileName: string): Promise<string> {
  const path = join(folder, "Downloads", "Ana Ruiz", fileName);
  await until(path, () => existsSync(path) && readFileSync(path, "latin1").includes("%%EOF"));
  const { texts } = await readPdf(new Blob([readFileSync(path)]));
  return texts.map(({ text }) => text).join(" ");
}
