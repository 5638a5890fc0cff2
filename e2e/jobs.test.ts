import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { ElementHandle } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { joinGroup, PASSWORD, signUp, type TestWindow } from "../server/testing";
import { startTestService } from "../server/testService";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { choose, fill, openView, press, see, slideEnds } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

/** A company's careers site, with one posting, which comes when it is let go, as long as it is there. */
let letGo: (() => void) | undefined;
let isGone = false;
const site = await startTestService((_request, response) => {
  const posting = {
    "@type": "JobPosting",
    title: "Staff Platform Engineer",
    description: `<p>Kubernetes, Go and Terraform for harbours.</p>${"<p>You run what you build.</p>".repeat(20)}`,
  };
  response.setHeader("Content-Type", "text/html");
  if (isGone) response.statusCode = 404;
  letGo = () => response.end(`<script type="application/ld+json">${JSON.stringify(posting)}</script>`);
});
const downloads = mkdtempSync(join(tmpdir(), "kestrova-downloads-"));
afterAll(() => {
  site.stop();
  rmSync(downloads, { recursive: true });
});

let maya: TestWindow;
let theo: TestWindow;

/** Maya sits before the window, in her own group; Theo, whom she let in, works elsewhere. */
beforeAll(async () => {
  const { serverAddress, browser } = application.current;
  const session = await browser.target().createCDPSession();
  await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: downloads });
  maya = await signUp(serverAddress, "Maya Ruiz");
  theo = await signUp(serverAddress, "Theo Almeida");
  await joinGroup(maya, theo);
  await maya.ask("PUT /api/workspace/profiles/p1", { profile: { id: "p1", name: "Backend" } });
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await press(page(), "Jump into workspace");
  await page().locator('nav[aria-label="Main navigation"] ::-p-text(Kestrova)').click();
  await see(page(), "0 results");
  // A view that still slides in does not hear the pointer.
  await slideEnds(page());
});

/** Waits until the table holds the postings with these texts, from top to bottom. */
async function seePostings(...texts: string[]): Promise<void> {
  await until(`the postings ${texts.join(", ")}`, async () => {
    const rows = await page().$$eval('table[aria-label="Jobs"] tbody tr', (list) =>
      list.map((row) => row.textContent ?? ""),
    );
    return rows.length === texts.length && texts.every((text, index) => rows[index].includes(text));
  });
}

const posting = (text: string) => page().locator(`table[aria-label="Jobs"] tbody ::-p-text(${text})`);

async function paste(title: string, company: string, description: string): Promise<void> {
  await press(page(), "Add job row");
  await fill(page(), "Target role label (table & search)", title);
  await fill(page(), "Company name", company);
  await fill(page(), "Job description (edit or paste)", description);
  await press(page(), "Save row");
  await page().waitForSelector('[role="dialog"]', { hidden: true });
}

test("postings come in by their address and by paste", async () => {
  await press(page(), "Add job row");
  await fill(page(), "Job URL (same row; edit to try another link)", `${site.url}/1`);
  await page().keyboard.press("Enter");
  const answer = await until("the site to be asked", () => letGo);
  // Whoever saves before the posting is there still gets it, and not with the next job.
  await press(page(), "Save row");
  answer();
  await seePostings("Staff Platform Engineer");
  await see(page(), "Terraform");
  await press(page(), "Add job row");
  expect(
    await page().$$eval("[role=dialog] :is(input, textarea)", (all) => all.map((one) => one.value).join("")),
  ).toBe("");
  await press(page(), "Cancel");

  await paste("Harbour Pilot", "Quayside", "You know React and the tides.");
  await paste("Ship's Cook", "Quayside", "You know soup.");
  await seePostings("Ship's Cook", "Harbour Pilot", "Staff Platform Engineer");
});

test("a posting is changed and tagged", async () => {
  await posting("Ship's Cook").click();
  await fill(page(), "Target role label (table & search)", "Ship's Baker");
  await press(page(), "Save row");
  await seePostings("Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");

  await posting("Harbour Pilot").click({ button: "right" });
  await fill(page(), "Tag", "Dream job");
  await page().keyboard.press("Enter");
  await posting("Dream job").wait();
  await page().keyboard.press("Escape");

  // A job that has its description is saved, though its posting cannot be read anew.
  isGone = true;
  letGo = undefined;
  await posting("Staff Platform Engineer").click();
  await press(page(), "Fetch from URL");
  const answer = await until("the site to be asked", () => letGo);
  await press(page(), "Save row");
  answer();
  await page().waitForSelector('[role="dialog"]', { hidden: true });
});

test("a press on a chip that stands half behind its column's edge is that chip's", async () => {
  const tag = "Dream job of everybody who has ever been at sea";
  const [{ id }] = (await maya.ask("GET /api/jobs?search=harbour%20pilot")).jobs;
  await theo.ask(`PATCH /api/jobs/${id}`, { patch: { tags: ["Soon", tag] } });
  const chip = await posting(tag).waitHandle();
  const { x, y } = await chip.evaluate((element) => {
    const [{ left, top, height }, line] = [element, element.closest(".job-chips")!].map((one) =>
      one.getBoundingClientRect(),
    );
    return { x: (left + line.right) / 2, y: top + height / 2 };
  });
  await page().mouse.click(x, y);
  await seePostings("Harbour Pilot");
  await press(page(), "All jobs");
  await seePostings("Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
});

test("a link that leads nowhere is marked, and to be mended before its posting is tailored", async () => {
  await posting("Harbour Pilot").click();
  await fill(page(), "Job URL (same row; edit to try another link)", "see my notes");
  await press(page(), "Save row");
  await page().waitForSelector('[data-tooltip="Edit this row to fix the job URL."] ::-p-text(see my notes)');
  expect(await page().$('::-p-aria([name="Fix job link URL"])')).not.toBeNull();
  await posting("Harbour Pilot").click();
  await fill(page(), "Job URL (same row; edit to try another link)", "");
  await press(page(), "Save row");
  await page().waitForSelector('[role="dialog"]', { hidden: true });
});

test("rules in groups find the postings that matter, and a feed brings them back", async () => {
  await press(page(), "Rules");
  await press(page(), "Add rule");
  await choose(page(), "Filter field", "Company");
  await fill(page(), "Company value", "quayside");
  await see(page(), "2 jobs match");
  await press(page(), "Add group");
  await press(page(), "Add rule");
  await fill(page(), "Tech stack value", "React, Terraform");
  await see(page(), "1 job matches");
  await page().keyboard.press("Escape");
  await seePostings("Harbour Pilot");

  await press(page(), "Save as feed");
  await fill(page(), "Feed name", "By the water");
  await page().keyboard.press("Enter");
  await press(page(), "All jobs");
  await seePostings("Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
  await press(page(), "By the water");
  await seePostings("Harbour Pilot");
  await press(page(), "All jobs");
});

test("a colleague's posting appears by itself, and its notice leads to it, away from no unsaved text", async () => {
  const label = "Target role label (table & search)";
  const seeWritten = (text: string) =>
    until(`"${text}" in the form`, () =>
      page()
        .$eval(`::-p-aria([name="${label}"][role="textbox"])`, (field) => (field as HTMLInputElement).value)
        .then(
          (value) => value === text,
          () => false,
        ),
    );
  await press(page(), "Add job row");
  await fill(page(), label, "Net Mender");
  const job = { jobTitle: "Lighthouse Keeper", jobDescription: "Nights.", url: "https://coast.test/1" };
  await theo.ask("POST /api/jobs", { job });
  await seePostings("Lighthouse Keeper", "Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
  await page().waitForSelector('[aria-label="Unseen job"]');
  const { desktop } = application.current;
  await until("the notice", async () => (await desktop.notifications()).length > 0);
  await desktop.clickNotification("New job");
  await see(page(), "View job");
  await press(page(), "Cancel");
  await page().waitForSelector('[aria-label="Unseen job"]', { hidden: true });

  await press(page(), "Add job row");
  await seeWritten("Net Mender");
  await page().keyboard.press("Escape");
  await press(page(), "Discard changes");
  await press(page(), "Add job row");
  await seeWritten("");
  await page().keyboard.press("Escape");
  await page().waitForSelector('[role="dialog"]', { hidden: true });
});

test("the status of several applications is set at once", async () => {
  const { jobs } = await maya.ask("GET /api/jobs?search=quayside");
  for (const { id: jobId } of jobs) {
    const result = { resumeJson: { name: "Maya Ruiz", summary: ["Knows the coast."] } };
    await maya.ask("PUT /api/jobs/applications", { jobId, profileId: "p1", result });
  }
  await fill(page(), "Search jobs… (Enter)", "quayside");
  await page().keyboard.press("Enter");
  await seePostings("Ship's Baker", "Harbour Pilot");
  await press(page(), "Select row 1 for batch actions");
  await press(page(), "Select row 2 for batch actions");
  await choose(page(), "Batch applied status", "Applied");
  await press(page(), "Set applied (2)");
  await until("both to be applied to", async () => {
    const { applications } = await maya.ask("GET /api/jobs?profileId=p1");
    return applications.filter(({ applied }: { applied?: boolean }) => applied).length === 2;
  });
  expect(await page().$$('[aria-label="Application status: Applied"]')).toHaveLength(2);
});

test("a selection leaves as a CSV file, which changes nothing when it comes back", async () => {
  await press(page(), "Clear selection (2)");
  await press(page(), "Clear");
  await seePostings("Lighthouse Keeper", "Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
  for (const row of [1, 2, 4]) await press(page(), `Select row ${row} for batch actions`);
  await press(page(), "Export CSV");
  await see(
    page(),
    "Exported 2 selected row(s). Left out for lack of a link or a description: Ship's Baker.",
  );
  const name = await until("the file", () => readdirSync(downloads).find((file) => file.endsWith(".csv")));
  const path = join(downloads, name);
  expect(readFileSync(path, "utf8")).toContain("https://coast.test/1");

  const chooser = await page().$('input[aria-label="CSV file"]');
  await (chooser as ElementHandle<HTMLInputElement>).uploadFile(path);
  await see(page(), "Imported 0 new, updated 0, skipped 2 duplicate(s) from 2 in file.");
  await seePostings("Lighthouse Keeper", "Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
});

test("a lost connection comes back to what was being typed", async () => {
  await press(page(), "Add job row");
  await fill(page(), "Job description (edit or paste)", "A long text about nets.");
  await application.current.stopServer();
  await press(page(), "Save row");
  await see(page(), "Connection lost... Retrying...");
  await application.current.startServer();
  await page().waitForSelector("::-p-text(Connection lost... Retrying...)", { hidden: true });
  await press(page(), "Save row");
  await seePostings("nets", "Lighthouse Keeper", "Ship's Baker", "Harbour Pilot", "Staff Platform Engineer");
});

test("a page of a hundred draws the rows in sight, down to its last", async () => {
  for (let index = 0; index < 100; index++)
    await maya.ask("POST /api/jobs", { job: { jobTitle: `Deckhand ${index}` } });
  await choose(page(), "Rows per page", "100");
  await see(page(), "1-100 of 105");
  await page().waitForSelector('[aria-label="Select row 11 for batch actions"]');
  expect((await page().$$("tbody tr")).length).toBeLessThan(40);
  await page().$eval("[data-scroll-area]", (area) => area.scrollTo({ top: area.scrollHeight }));
  await press(page(), "Select row 100 for batch actions");
  expect(await page().$('[aria-label="Select row 1 for batch actions"]')).toBeNull();
});

test("the Tab key goes on into rows that were not drawn", async () => {
  const boxOf = (number: number) => `[aria-label="Select row ${number} for batch actions"]`;
  await page().$eval("[data-scroll-area]", (area) => area.scrollTo({ top: 0 }));
  await page().waitForSelector(boxOf(1));
  const drawn = (await page().$$("tbody tr")).length;
  await page().focus(boxOf(drawn - 5));
  while (!(await page().$(`${boxOf(drawn + 2)}:focus`))) {
    await page().keyboard.press("Tab");
    expect(await page().$("tbody :focus")).not.toBeNull();
    expect(await page().$(`${boxOf(100)}:focus`)).toBeNull();
  }
});

test("a double click removes one posting, and not the one that moves up", async () => {
  await page().$eval("[data-scroll-area]", (area) => area.scrollTo({ top: 0 }));
  await page()
    .locator('tr:has([aria-label="Select row 2 for batch actions"]) [aria-label="Remove row"]')
    .click({ count: 2 });
  await see(page(), "1-100 of 104");
});

test("an error while a view is drawn stays in that view, until it is tried again", async () => {
  await openView(page(), "Profiles");
  const mend = await page().evaluateHandle(() => {
    const { observe } = ResizeObserver.prototype;
    ResizeObserver.prototype.observe = function (element, options) {
      if (element.matches("[data-scroll-area]")) throw new Error("Broken on purpose");
      observe.call(this, element, options);
    };
    return () => Object.assign(ResizeObserver.prototype, { observe });
  });
  await openView(page(), "Kestrova");
  await see(page(), "Something went wrong while this was being shown.");
  await mend.evaluate((work) => void work());
  await press(page(), "Retry");
  await see(page(), "Deckhand 99");
});
