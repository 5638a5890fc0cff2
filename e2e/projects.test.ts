import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestModel } from "../server/ai/testModel";
import { textPdf } from "../server/sample/pdf";
import { type Json, joinGroup, shareProfile, signUp, type TestWindow } from "../server/testing";
import { shareApplication } from "./shareApplication";
import { signInAna } from "./tailoring";
import { choose, fill, openView, press, see } from "./user";

const { mock, serverArgs, serverVariables } = await startTestModel();
const folder = mkdtempSync(join(tmpdir(), "kestrova-projects-"));
afterAll(() => {
  rmSync(folder, { recursive: true, force: true });
  return mock.stop();
});
const application = shareApplication({ serverArgs: ["--captcha", "off", ...serverArgs], serverVariables });
const page = () => application.current.page;

/** The model takes until this settles, and knows of the allowance only what a source tells it. */
let thinking = Promise.resolve();
mock.onMessage(/./, async ({ messages }: Json) => {
  await thinking;
  const [, source, sum] = /name="source (\d+)[^<]*allowance is ([\d,]+)/.exec(messages.at(-1).content) ?? [];
  return {
    content: JSON.stringify({ answer: sum ? `They pay ${sum}.` : "No source says.", sources: [source] }),
  };
});

const PROJECT = "Tidewater - Ana Ruiz";
const inList = (text: string) => page().locator(`[aria-label="Project list"] ::-p-text(${text})`);
const texts = (selector: string) => page().$$eval(selector, (all) => all.map((one) => one.textContent));

async function chooseFile(name: string, bytes: Buffer | string): Promise<void> {
  writeFileSync(join(folder, name), bytes);
  await (await page().waitForSelector('input[type="file"]'))?.uploadFile(join(folder, name));
}

let ana: TestWindow;
beforeAll(async () => {
  ana = await signInAna(application.current);
  const form = {
    profileId: "ana",
    profileName: "Ana",
    companyName: "Tidewater",
    scheduleIso: "2026-03-02T10:00:00Z",
  };
  const sessions =
    `/api/interviews/${(await ana.ask("POST /api/interviews", form)).interview.id}/copilot-sessions` as const;
  await ana.ask(`POST ${sessions}`, { sessionId: "s1", startedAt: Date.UTC(2026, 2, 2, 16) });
  const lines = ["How is on-call shared?", "One week in six."].map((text, ts) => ({
    id: text,
    speaker: "candidate",
    text,
    ts,
    offsetMs: 0,
  }));
  await ana.ask(`POST ${sessions}/s1/lines`, { lines });
  await ana.ask("POST /api/projects", { name: "Another path", profileId: "ana" });
  await openView(page(), "Projects");
});

test("a project from a saved interview has its captions, and takes a PDF", async () => {
  await inList("New project").click();
  await fill(page(), "Project name", " ");
  await page().keyboard.press("Enter");
  await page().waitForSelector('[role="dialog"] ::-p-text(Enter a project name first.)');
  await choose(page(), "Hiring path anchor (optional)", "Tidewater - 2026/03/02 · 2 lines Ana Ruiz");
  await page().locator('[role="dialog"] button::-p-text(Create project)').click();
  await page().waitForSelector(`h2 ::-p-text(${PROJECT})`);

  await press(page(), "Sources");
  await page().waitForSelector('[aria-label="Interview captions (1)"] ::-p-text(One week in six.)');
  await press(page(), "Journal by day");
  await chooseFile("offer.pdf", textPdf("", [{ text: "The relocation allowance is 4,200 euros." }]).bytes);
  await page().waitForSelector('article[aria-label="offer.pdf"] ::-p-text(4,200 euros)');
  await page().waitForSelector('[aria-label="Today, has entries"]');
});

test("an answer from the PDF cites it, and waits in its own project while another view or project is open", async () => {
  let letGo = () => {};
  thinking = new Promise((resolve) => {
    letGo = resolve;
  });
  await page().locator('[role="tab"]::-p-text(Chats)').click();
  await fill(page(), `New chat in ${PROJECT}`, "How high is the relocation allowance?");
  await page().keyboard.press("Enter");
  await see(page(), "Thinking");
  await openView(page(), "Profiles");
  await openView(page(), "Projects");
  await see(page(), "Thinking");
  expect(await texts('[aria-label="Question"]')).toEqual(["How high is the relocation allowance?"]);

  await inList("Another path").click();
  await see(page(), "No chats yet in this project.");
  letGo();
  await see(page(), "They pay 4,200.");
  expect([await texts("header h2"), await texts("article")]).toEqual([["Another path"], []]);

  await inList("They pay 4,200.").click();
  await page().waitForSelector('[aria-label="Answer"] ::-p-text(They pay 4,200.)');
  expect(await texts('[aria-label="Cited sources"] li')).toEqual(["offer.pdf"]);
});

test("after the first answer of a chat, the next question can be typed at once", async () => {
  await press(page(), `Back to ${PROJECT}`);
  await fill(page(), `New chat in ${PROJECT}`, "And the allowance?");
  await page().keyboard.press("Enter");
  await page().waitForSelector('[aria-label="Answer"]');
  await page().waitForSelector('textarea[aria-label="Message this project…"]:focus');
});

test("a failed send gives text and file back; a web page that is called a PDF stays a PDF", async () => {
  await chooseFile("page.pdf", "<script>parent.document.title = 'Taken'</script>");
  await page().waitForSelector('[aria-label="Remove page.pdf"]:enabled');
  await fill(page(), "Message this project…", "And this?");
  await page().$eval("textarea", (field) =>
    field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", isComposing: true, bubbles: true })),
  );
  expect(await texts("textarea")).toEqual(["And this?"]);

  mock.nextRequestError(401);
  await page().keyboard.press("Enter");
  await see(page(), "The AI service refused the server's key.");
  expect([await texts("textarea"), (await texts('[aria-label="Question"]')).length]).toEqual([
    ["And this?"],
    1,
  ]);

  await press(page(), "Send message");
  await press(page(), "Open page.pdf");
  await see(page(), "This PDF can't be shown here.");
  await press(page(), "Close");
});

test("a file that is dropped on the composer is attached", async () => {
  const path = join(folder, "dropped.txt");
  writeFileSync(path, "Lunch is at noon.");
  await page().waitForSelector('[role="dialog"]', { hidden: true });
  const point = await (await page().waitForSelector("textarea:enabled"))?.clickablePoint();
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  await page().mouse.dragEnter(point!, data);
  await page().mouse.dragOver(point!, data);
  await page().mouse.drop(point!, data);
  await page().locator('[aria-label="Remove dropped.txt"]:enabled').click();
});

test("a chat is renamed, and the project gets another icon", async () => {
  await page().locator('[aria-label="Project list"] [aria-label="Rename chat"]').click();
  await fill(page(), "Chat title", " Moving costs ");
  await page().keyboard.press("Enter");
  await inList("Moving costs").wait();
  await press(page(), "Change project icon");
  await press(page(), "Trophy");
  await page().waitForSelector('[aria-label="Project list"] .lucide-trophy');
});

let ben: TestWindow;

test("it is shared with a teammate, then no longer", async () => {
  ben = await signUp(application.current.serverAddress, "Ben Ito");
  await joinGroup(ana, ben);
  await ana.ask(`PATCH /api/groups/${ana.orgId}/members/${ben.clientId}`, { role: "profile_manager" });
  const bens = async () => (await ben.ask("GET /api/projects")).data.projects;

  await press(page(), "Share");
  await page().locator('[aria-label="Add teammates"] [aria-label="Ben Ito"] button').click();
  const remove = page().locator('[aria-label="People with access"] [aria-label="Ben Ito"] button');
  await remove.wait();
  expect(await bens()).toMatchObject([{ name: PROJECT, isShared: true }]);
  await remove.click();
  await see(page(), "Only you can access this project right now.");
  await page().waitForSelector('[aria-label="Add teammates"] [aria-label="Ben Ito"]');
  expect(await bens()).toEqual([]);
  await page().keyboard.press("Escape");
  await page().waitForSelector('[role="dialog"]', { hidden: true });
});

test("a teammate's words outlive a new title, their questions appear at once, and a project that is no longer shared goes with a word", async () => {
  await shareProfile(ana, "ana", ben, "canView");
  const { project } = (await ben.ask("POST /api/projects", { name: "Harbour", profileId: "ana" })).data;
  const at = `/api/projects/${project.id}` as const;
  const note = { type: "note", title: "Call", content: "They pay well." };
  const { material } = (await ben.ask(`POST ${at}/materials`, note)).data;
  await ben.ask(`POST ${at}/shares`, { collaboratorClientId: ana.clientId });

  await inList("Harbour").click();
  await page().locator('[role="tab"]::-p-text(Sources)').click();
  await press(page(), "Edit material");
  await page().waitForSelector('[role="dialog"] textarea');
  const longer = "They pay well.\nThe team is kind.";
  await ben.ask(`PATCH ${at}/materials/${material.id}`, { content: longer });
  await fill(page(), "Title", "First call");
  await press(page(), "Save changes");
  await page().waitForSelector('article[aria-label="First call"] ::-p-text(The team is kind.)');
  expect((await ben.ask(`GET ${at}/materials`)).data.materials).toMatchObject([
    { title: "First call", content: longer },
  ]);

  const { session } = (await ben.ask(`POST ${at}/chat/sessions`, {})).data;
  const ask = (message: string) => ben.ask(`POST ${at}/chat`, { sessionId: session.id, message });
  await ask("Do they pay well?");
  await inList("Do they pay well?").click();
  await ask("And the team?");
  await see(page(), "And the team?");

  // The one line that tells it is the oldest of a million characters.
  for (const first of ["The relocation allowance is 7,300 euros.", "Later.", "Last week."]) {
    const talk = Array.from({ length: 8000 }, (_, day) => `On day ${day} the error allowance was low.`);
    const content = [first, ...talk].join("\n");
    await ben.ask(`POST ${at}/materials`, { type: "transcript", title: "Call", content });
  }
  await page().waitForSelector('textarea[aria-label="Message this project…"]:enabled');
  await fill(page(), "Message this project…", "How high is the relocation allowance?");
  await page().keyboard.press("Enter");
  await see(page(), "They pay 7,300.");

  const stopSharing = () => ben.ask(`DELETE ${at}/shares/${ana.clientId}`);
  await fill(page(), "Message this project…", "And how");
  await stopSharing();
  await see(page(), "What you typed can't be saved; copy what you still need.");
  expect(await page().$eval("textarea", ({ value }) => value)).toBe("And how");
  expect(await texts('[aria-label="Projects"] > li')).toHaveLength(2);

  await fill(page(), "New chat in Harbour", "");
  await ben.ask(`POST ${at}/shares`, { collaboratorClientId: ana.clientId });
  await inList("Harbour").wait();
  await stopSharing();
  await see(page(), "“Harbour” was deleted, or is no longer shared with you.");
  await page().waitForSelector('[aria-label="Projects"] [aria-current]');
});
