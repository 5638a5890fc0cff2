import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeAll, expect, test } from "vitest";
import type { ApplicationQuestion } from "#lib/records/applications";
import type { PromptPreset } from "#lib/records/prompts";
import { textPdf } from "../server/sample/pdf";
import { PASSWORD, signUp, type TestWindow } from "../server/testing";
import { readDocxXml, readPdf } from "../src/rendering/testing/readDocuments";
import { normalResume } from "../src/rendering/testing/resumes";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { fill, openView, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "off"] });
const page = () => application.current.page;

let maya: TestWindow;

/** Harbour's job has a resume already; Tidewater's has none. */
beforeAll(async () => {
  maya = await signUp(application.current.serverAddress, "Maya Ruiz");
  await maya.ask("PUT /api/workspace/profiles/p1", {
    profile: { id: "p1", name: "Backend", fullName: "Maya Ruiz" },
  });
  for (const id of ["Harbour", "Tidewater"]) {
    const posting = { jobTitle: "Platform Engineer", jobDescription: "We run Kubernetes and Terraform." };
    await maya.ask("POST /api/jobs", {
      job: { id, url: `https://jobs.example/${id}`, companyName: id, ...posting },
    });
  }
  await maya.ask("PUT /api/jobs/applications", {
    jobId: "Harbour",
    profileId: "p1",
    result: { resumeJson: normalResume },
  });
  await fill(page(), "Email", "maya.ruiz@example.com");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await page().locator("main button ::-p-text(Maya Ruiz's workspace)").click();
  await press(page(), "Jump into workspace");
  await openView(page(), "Kestrova");
});

/** Presses what has such a label or tooltip in the company's row. */
async function pressInRow(company: string, label: string): Promise<void> {
  const named = `starts-with(@aria-label, "${label}") or starts-with(@data-tooltip, "${label}")`;
  await page().locator(`::-p-xpath(//tr[contains(., "${company}")]//button[${named}])`).click();
}

async function download(company: string, label: string, fileName: string): Promise<Blob> {
  const path = join(application.current.folder, "Downloads", "Maya Ruiz", fileName);
  rmSync(path, { force: true });
  await pressInRow(company, label);
  await until(fileName, () => existsSync(path) && statSync(path).size > 0);
  await see(page(), `downloaded: ${path}`);
  return new Blob([readFileSync(path)]);
}

const downloadResume = (company: string, format: string) =>
  download(company, "Download generated resume", `Maya-Ruiz.${format}`);
const textOf = async (pdf: Blob) => (await readPdf(pdf)).texts.map(({ text }) => text).join(" ");

test("PDF, DOCX, edit, PDF again: every file has what the resume says now", async () => {
  expect(await textOf(await downloadResume("Harbour", "pdf"))).toContain(normalResume.name);
  await pressInRow("Harbour", "Format: PDF");
  await pressInRow("Harbour", "Review Maya-Ruiz-Harbourp.docx");
  await see(page(), "DOCX preview not supported in-app");
  await press(page(), "Edit resume and cover letter");
  await fill(page(), "Summary", "Keeps lighthouses running.");
  await press(page(), "Save edits");
  await see(page(), "Chip edits saved");
  await press(page(), "Close review");
  // None of those presses has reached the row under the review.
  expect(await page().$("[role=dialog]")).toBeNull();

  expect(await readDocxXml(await downloadResume("Harbour", "docx"))).toContain("Keeps lighthouses running.");
  await pressInRow("Harbour", "Format: DOCX");
  expect(await textOf(await downloadResume("Harbour", "pdf"))).toContain("Keeps lighthouses running.");
});

test("an edit outlasts its row, which newer jobs push off the page", async () => {
  await pressInRow("Harbour", "Review");
  await press(page(), "Edit resume and cover letter");
  await fill(page(), "Headline", "Lighthouse Keeper");
  const newer = Array.from({ length: 10 }, (_, index) => `newer${index}`);
  for (const id of newer)
    await maya.ask("POST /api/jobs", { job: { id, url: `https://jobs.example/${id}` } });
  await page().waitForSelector('[data-job="Harbour"]', { hidden: true });
  await press(page(), "Save edits");
  await see(page(), "Chip edits saved");
  await page().waitForSelector('[aria-label="Resume preview"] canvas');
  const { application: stored } = await maya.ask("GET /api/jobs/applications/Harbour/p1");
  expect(stored.resumeJson.headline).toBe("Lighthouse Keeper");
  await press(page(), "Close review");
  for (const id of newer) await maya.ask(`DELETE /api/jobs/${id}`);
  await see(page(), "1-2 of 2");
});

test("the job chat answers from the resume, and has its answers again when it is next opened", async () => {
  await pressInRow("Harbour", "Chat about this job");
  await press(page(), "What salary range are you targeting?");
  await see(page(), "The resume does not say what pay");
  await fill(page(), "Your question", "Tell me about yourself");
  await page().keyboard.press("Enter");
  await see(page(), "Keeps lighthouses running.");
  await until("both answers on the server", async () => {
    const { application } = await maya.ask("GET /api/jobs/applications/Harbour/p1");
    return application.applicationQuestions?.length === 2;
  });
  await press(page(), "Close chat");
  await pressInRow("Harbour", "Chat about this job");
  await see(page(), "The resume does not say what pay");
  await press(page(), "Close chat");
});

test("an answer that comes after the chat was closed is kept beside those given since", async () => {
  const savedQuestions = async (): Promise<ApplicationQuestion[]> =>
    (await maya.ask("GET /api/jobs/applications/Harbour/p1")).application.applicationQuestions;
  const network = await page().createCDPSession();
  const held = new Promise<string>((resolve) =>
    network.on("Fetch.requestPaused", ({ requestId, request }) => {
      if (request.postData?.includes("Why should we hire you?")) resolve(requestId);
      else void network.send("Fetch.continueRequest", { requestId });
    }),
  );
  await network.send("Fetch.enable", { patterns: [{ urlPattern: "*/api/ai/chat*" }] });
  await pressInRow("Harbour", "Chat about this job");
  await press(page(), "Why should we hire you?");
  const requestId = await held;
  await page().keyboard.press("Escape");
  await page().waitForSelector("[role=dialog]", { hidden: true });
  await pressInRow("Harbour", "Chat about this job");
  await press(page(), "Why are you interested in this role?");
  await until("the quick answer", async () => (await savedQuestions()).length === 3);
  await network.send("Fetch.continueRequest", { requestId });
  await until("the late answer beside it", async () => (await savedQuestions()).length === 4);
  await network.detach();
  await press(page(), "Close chat");
});

test("a ring that was seen stands at its score when its row is drawn again", async () => {
  const RING = '[aria-label^="ATS score"]';
  await page().waitForSelector(RING);
  await press(page(), "Prompt");
  await page().waitForSelector(RING, { hidden: true });
  const drawn = await page().evaluateHandle((selector) => {
    const first = new Promise<string[]>((resolve) => {
      const watch = new MutationObserver(() => {
        const ring = document.querySelector(selector);
        if (!ring) return;
        watch.disconnect();
        resolve([ring.ariaLabel ?? "", ring.textContent]);
      });
      watch.observe(document.body, { childList: true, subtree: true });
    });
    return { first };
  }, RING);
  await press(page(), "Runs");
  const [label, figure] = await drawn.evaluate(({ first }) => first);
  expect(figure).not.toBe("0");
  expect(label).toContain(`ATS score ${figure} `);
});

test("an uploaded preset is scored by all its lines, and goes out as it is with a letter for the job", async () => {
  const lines = [
    "Experience",
    ...Array.from({ length: 14 }, (_, line) => `Line ${line}`),
    "Moved forty services to Kubernetes and Terraform.",
  ];
  const pdf = textPdf(
    "platform.pdf",
    lines.map((text) => ({ text })),
  );
  const path = join(application.current.folder, pdf.name);
  writeFileSync(path, pdf.bytes);
  await openView(page(), "Profiles");
  await page().locator("main [data-profile]").click();
  await press(page(), "Presets");
  await see(page(), "No preset PDFs uploaded yet.");
  const damaged = join(application.current.folder, "damaged.pdf");
  writeFileSync(damaged, "%PDF-1.4 nothing");
  await (await page().locator("input[type=file]").waitHandle()).uploadFile(damaged);
  await press(page(), "Upload preset");
  await see(page(), "This PDF is damaged.");
  await (await page().locator("input[type=file]").waitHandle()).uploadFile(path);
  await fill(page(), "Tag", "Platform");
  await press(page(), "Upload preset");
  await see(page(), "1 preset in library");

  await openView(page(), "Kestrova");
  await pressInRow("Tidewater", "Staged");
  await page().waitForSelector('[aria-label="PDF preview"] canvas');
  // A colleague fills the chip while she chooses.
  await maya.ask("PUT /api/jobs/applications", {
    jobId: "Tidewater",
    profileId: "p1",
    result: { resumeJson: { headline: "Written by hand" } },
  });
  await press(page(), "Select platform.pdf");
  await see(page(), "Resume now says: “Written by hand”");
  await press(page(), "Replace");
  await see(page(), "Selected preset (Platform) with a job-tailored cover letter.");
  const { application: stored } = await maya.ask("GET /api/jobs/applications/Tidewater/p1");
  expect(stored.atsScoreBreakdown.missingKeywords).toEqual([]);

  const sent = await downloadResume("Tidewater", "pdf");
  expect(Buffer.from(await sent.arrayBuffer()).equals(pdf.bytes)).toBe(true);
  const letter = await textOf(
    await download("Tidewater", "Download cover letter", "Maya-Ruiz-cover-letter.pdf"),
  );
  expect(letter.replace(/\s+/g, " ")).toMatch(/Dear Tidewater.*Moved forty services.*Sincerely, Maya Ruiz/);
  expect(letter).not.toMatch(/Candidate Name|Target Role/);
});

test("a chip is dragged out, copied from, scored anew and kept as a preset; a download that fails says so", async () => {
  const { desktop, folder } = application.current;
  const handedOver = async (kind: string) =>
    until(kind, async () => (await desktop.handedOver()).findLast((thing) => thing.kind === kind)?.value);
  await pressInRow("Tidewater", "Copy cover letter");
  expect(await handedOver("clipboard")).toContain("Dear Tidewater hiring team,");

  const face = await page().locator('[aria-label^="Review Maya-Ruiz-asset"]').waitHandle();
  await face.hover();
  const { x, y } = await face.clickablePoint();
  await page().mouse.down();
  await page().mouse.move(x - 60, y + 20, { steps: 5 });
  await page().mouse.up();
  expect(await handedOver("drag")).toMatch(/Maya-Ruiz\.pdf$/);

  await pressInRow("Harbour", "ATS score");
  await see(page(), "ATS score updated");
  await pressInRow("Harbour", "Review");
  await page().waitForSelector('[aria-label="Resume preview"] canvas');
  await press(page(), "Save resume to preset library");
  await press(page(), "Save preset");
  await see(page(), "Saved to Backend preset library.");
  await press(page(), "Close review");

  const downloads = join(folder, "Downloads", "Maya Ruiz");
  rmSync(downloads, { recursive: true });
  writeFileSync(downloads, "A file where the folder should be");
  await pressInRow("Harbour", "Download generated resume");
  await see(page(), "Download failed: ");
});

const storedSettings = async () => (await maya.ask("GET /api/app-state/settings?includePrompts=1")).state;

test("a prompt is written, starred and saved, and a lock holds from the moment it is set", async () => {
  await press(page(), "Prompt");
  await see(page(), "Prompts need an AI model");
  await press(page(), "Add prompt");
  await fill(page(), "Prompt name", "Platform");
  await fill(page(), "Instructions", "Lead with uptime.");
  await press(page(), "DevOps");
  await press(page(), "Use for single job runs");
  await press(page(), "Save");
  const saved = await until("the prompt", async () =>
    (await storedSettings()).gptPromptPresets.find(({ title }: PromptPreset) => title === "Platform"),
  );
  expect(saved).toMatchObject({ text: "Lead with uptime.", segments: ["DevOps"] });
  expect((await storedSettings()).gptPromptActivePresetIdByProfileId).toEqual({ p1: saved.id });

  await press(page(), "Lock prompts");
  await fill(page(), "Password", "tide");
  await fill(page(), "Confirm", "tide");
  await press(page(), "Set lock");
  await see(page(), "Unlock prompts to edit.");
  expect((await storedSettings()).gptPromptLock).not.toBeNull();
  await press(page(), "Unlock prompts");
  await fill(page(), "Password", "ebb!");
  await press(page(), "Unlock");
  await see(page(), "Incorrect password.");
  await fill(page(), "Password", "tide");
  await press(page(), "Unlock");
  await see(page(), "Add prompt");
});

test("the style's preview follows what is chosen, and so does the file of a resume tailored before", async () => {
  const previewText = () =>
    page().evaluate(() => document.querySelector('[aria-label="Resume style preview"]')?.textContent ?? "");
  await press(page(), "Style");
  await until("a preview", async () => (await previewText()).includes("lighthouses"));
  await press(page(), "Visible sections");
  await press(page(), "Summary");
  // The page stays until the next one is drawn.
  await until("a preview without the summary", async () => {
    const text = await previewText();
    return text.includes("SKILLS") && !text.includes("lighthouses");
  });
  await press(page(), "Export presets");
  await page().locator("main button ::-p-text(Beacon)").click();
  await page().locator('[aria-label="Resume style preview"] a[href*="linkedin"]').click();
  await until("the browser", async () =>
    (await application.current.desktop.handedOver()).some(({ value }) => /linkedin.com/.test(value)),
  );
  await press(page(), "Runs");
  // A file lies there since a download had to fail.
  rmSync(join(application.current.folder, "Downloads"), { recursive: true, force: true });
  expect(await textOf(await downloadResume("Harbour", "pdf"))).not.toContain("lighthouses");
});

test("what somebody types in a resume stays in sight when its profile is deleted", async () => {
  await press(page(), "Runs");
  await pressInRow("Harbour", "Review");
  await press(page(), "Edit resume and cover letter");
  await fill(page(), "Headline", "Keeper of Harbours");
  await maya.ask("DELETE /api/workspace/profiles/p1");
  await see(page(), "What you typed can't be saved any more");
  expect(
    await page().$eval('::-p-aria([name="Headline"])', (field) => (field as HTMLInputElement).value),
  ).toBe("Keeper of Harbours");
});
