import { existsSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { describe, expect, test } from "vitest";
import { joinGroup, PASSWORD, signIn, signUp } from "../server/testing";
import { readPdf } from "../src/rendering/testing/readDocuments";
import { until } from "./application";
import { ANSWER, askAloud, seeIn } from "./assistant";
import { openConversation } from "./chat";
import { endInterview, prepareAgent, startLive } from "./copilot";
import { overlayPage } from "./overlay";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { inRow } from "./tailoring";
import { choose, fill, openView, press, see, slideEnds } from "./user";

/** One person's way through all of Kestrova, on an empty server without a model or a key. */
const sound = shareSound();
const application = shareApplication({ serverArgs: ["--captcha", "off"], variables: sound.variables });
const page = () => application.current.page;

const EMAIL = "noor@example.com";
const JOB = "Payments Engineer";
const POSTING = `${JOB}\nLumen moves money for small shops. You build our payments API in Go and Kafka on PostgreSQL. 5+ years of experience.`;
const WORK = [
  "Built the payments API in Go and PostgreSQL for 900 shops.",
  "Moved the nightly settlement to Kafka, which cut it from six hours to twenty minutes.",
  "Mentored four engineers.",
].join("\n");
const NEWS = "The Lumen interview went well.";

async function enterWorkspace(): Promise<void> {
  await page().locator("main button ::-p-text(Noor Haddad's workspace)").click();
  await press(page(), "Jump into workspace");
}

async function seeSavedCaptions(): Promise<void> {
  await page().locator('table[aria-label="Saved sessions"] tbody tr').click();
  await seeIn(page(), '[role="dialog"]', "payments");
  await press(page(), "Close session review");
}

async function seeCitedAnswer(): Promise<void> {
  await page().waitForSelector('[aria-label="Cited sources"]');
  await see(page(), "six hours to twenty minutes");
}

async function seeFigures(): Promise<void> {
  await openView(page(), "Analytics");
  for (const title of ["Jobs submitted", "Applications sent", "Resumes generated", "Interviews registered"]) {
    await page().waitForSelector(`::-p-xpath(//section[@aria-label="${title}"]//*[text()="1"])`);
  }
}

describe("from signing up to the analytics", () => {
  test("Noor signs up and writes her profile", async () => {
    await press(page(), "Sign up");
    await fill(page(), "Full name", "Noor Haddad");
    await fill(page(), "Email", EMAIL);
    const [chooser] = await Promise.all([page().waitForFileChooser(), press(page(), "Upload photo")]);
    await chooser.accept([resolve("assets/icon.png")]);
    await choose(page(), "Select state", "Texas");
    await fill(page(), "City", "Austin");
    for (const label of ["Password", "Confirm password"]) await fill(page(), label, PASSWORD);
    await press(page(), "Create account");
    await enterWorkspace();

    await page().locator("main button ::-p-text(New profile)").click();
    await fill(page(), "Full name", "Noor Haddad");
    await fill(page(), "Profile label", "Backend");
    await press(page(), "Experience");
    await press(page(), "Add role");
    const role = {
      "Role / title": "Backend Engineer",
      Start: "04/2017",
      End: "Present",
      "Products / scope": WORK,
    };
    for (const [label, text] of Object.entries(role)) await fill(page(), label, text);
    await page().locator('[placeholder^="Employer"]').fill("Tidewater");
    await press(page(), "Save profile");
    await page().waitForSelector("button[aria-disabled]:not([aria-busy]) ::-p-text(Save profile)");
  });

  test("she adds a posting, has her resume tailored, downloads it and applies", async () => {
    await openView(page(), "Kestrova");
    await press(page(), "Add job row");
    await fill(page(), "Job description (edit or paste)", POSTING);
    await fill(page(), "Company name", "Lumen");
    await press(page(), "Save row");
    await inRow(page(), JOB, "Tailor resume").click();
    await inRow(page(), JOB, "Download generated resume").click();
    const file = join(application.current.folder, "Downloads", "Noor Haddad", "Noor-Haddad.pdf");
    await until(file, () => existsSync(file) && readFileSync(file, "latin1").includes("%%EOF"));
    const { texts } = await readPdf(new Blob([readFileSync(file)]));
    expect(texts.map(({ text }) => text).join(" ")).toMatch(/Noor Haddad.*Tidewater.*payments API/s);
    await inRow(page(), JOB, "Application status: Not set").click();
    await inRow(page(), JOB, "Application status: Applied").wait();
  });

  test("she registers the interview, is prepared for it, and gets an answer during the call", async () => {
    await inRow(page(), JOB, "Register interview").click();
    await see(page(), "Job title and resume were copied");
    await slideEnds(page());
    await press(page(), "Register");
    await see(page(), `Interview registered: ${JOB}`);
    await page().locator(`[data-day] [aria-label*="${JOB}"]`).click();
    await press(page(), "Jump to interview");
    await see(page(), "locked from calendar");
    await slideEnds(page());
    await prepareAgent(page());
    await press(page(), "Auto reply");
    await startLive(page());
    await press(page(), "Toggle external answer overlay");
    const overlay = await overlayPage(application.current);
    await askAloud(sound, overlay);
    await seeIn(overlay, "#answer", "the payments API in Go");
    await seeIn(page(), ANSWER, "the payments API in Go");
    await press(page(), "Toggle external answer overlay");
    await endInterview(page());
    await seeSavedCaptions();
  });

  test("she makes a project of it, asks it something, and tells a teammate", async () => {
    await openView(page(), "Projects");
    await page().locator("header button::-p-text(New project)").click();
    await page().locator('::-p-aria([name="Hiring path anchor (optional)"][role="combobox"])').click();
    await page().locator('[role="option"] ::-p-text(Lumen)').click();
    await fill(page(), "Project name", "Lumen");
    await page().locator('[role="dialog"] button::-p-text(Create project)').click();
    await page().waitForSelector('[role="dialog"]', { hidden: true });
    await page().locator("main textarea:enabled").fill("What did Kafka do for the settlement?");
    await page().keyboard.press("Enter");
    await seeCitedAnswer();

    const { serverAddress } = application.current;
    const theo = await signUp(serverAddress, "Theo Almeida");
    await joinGroup(await signIn(serverAddress, EMAIL), theo);
    const feed = await theo.openFeed();
    await openView(page(), "Chat");
    await openConversation(page(), "Theo Almeida");
    await page().waitForSelector('[aria-label="Send message"]:enabled');
    await fill(page(), "Message Theo Almeida", NEWS);
    await page().keyboard.press("Enter");
    expect((await feed.next("chat.message")).patch.message.body).toBe(NEWS);
  });

  test("the analytics count it all", seeFigures);

  test("all is still there after both programs have been started again", async () => {
    await application.current.stopServer();
    await application.current.startServer();
    await application.current.restart();
    await fill(page(), "Email", EMAIL);
    await fill(page(), "Password", PASSWORD);
    await page().keyboard.press("Enter");
    await enterWorkspace();

    await seeFigures();
    await openView(page(), "Kestrova");
    for (const label of ["ATS score", "Application status: Applied"]) await inRow(page(), JOB, label).wait();
    await inRow(page(), JOB, "Open interview calendar").click();
    await page().waitForSelector(`[data-day] [aria-label*="${JOB}"]`);
    await slideEnds(page());
    await openView(page(), "Co-pilot");
    await seeSavedCaptions();
    await openView(page(), "Projects");
    await page().locator('[aria-label="Project list"] ::-p-text(What did Kafka)').click();
    await seeCitedAnswer();
    await openView(page(), "Chat");
    await openConversation(page(), "Theo Almeida");
    await seeIn(page(), '[aria-label="Messages"]', NEWS);
  });
});
