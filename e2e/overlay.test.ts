import { existsSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterAll, expect, test } from "vitest";
import type { AnswerDisplayPayload } from "#bridge";
import { startTestModel } from "../server/ai/testModel";
import { startTestService } from "../server/testService";
import { until } from "./application";
import { ask } from "./assistant";
import { fillPreparation, prepareAgent } from "./copilot";
import { overlayPage, overlayWindow, showInOverlay } from "./overlay";
import { shareApplication } from "./shareApplication";
import { enterSample, press, see } from "./user";

const { mock, serverArgs, serverVariables } = await startTestModel();
const application = shareApplication({ sample: true, serverArgs, serverVariables });

/** Somebody on the web who would like to hear of the interview. */
const overheard: unknown[] = [];
const { url: web, stop: stopListening } = await startTestService((request, response) =>
  response.end(String(overheard.push(request.url))),
);

afterAll(async () => {
  stopListening();
  await mock.stop();
});

const json = (answer: object) => ({ content: JSON.stringify(answer) });
const textOf = (page: Page) => page.evaluate(() => document.body.textContent);
const windowNow = () => overlayWindow(application.current);

const TRAP = `<img src="${web}/raw" onerror="window.trapped=1"><script>window.trapped=1</script>`;
const HOSTILE_DIAGRAM = `flowchart LR\n  A@{ img: "${web}/node", label: "Spy" } --> B[Store]\n  click B "javascript:window.trapped=1"`;
/** It would be fetched while the renderer measures, before anything is sanitised. */
const STYLED_DIAGRAM = [
  `%%{init: {"securityLevel": "loose", "themeCSS": "* { background: url(${web}/theme) }"}}%%`,
  "flowchart LR",
  `  A["<img src='${web}/label'>"] --> B[Styled]`,
].join("\n");
const HOSTILE_DOCUMENT = [
  "# Plan",
  `[Read more](${web}/article) ![pixel](${web}/pixel) [Run](javascript:window.trapped=1) [Open](file:///etc/passwd)`,
  TRAP,
  `<form action="${web}/form"><input name="password"></form><iframe src="${web}/frame"></iframe>`,
  `<style>@import "${web}/style";</style><meta http-equiv="refresh" content="0;url=${web}/away">`,
  `\`\`\`mermaid\n${HOSTILE_DIAGRAM}\n\`\`\``,
  `\`\`\`mermaid\n${STYLED_DIAGRAM}\n\`\`\``,
  `\`\`\`mermaid\nflowchart ${TRAP}\n\`\`\``,
].join("\n\n");

mock.onMessage(
  /^(?![\s\S]*just said)/,
  json({ mustKnowItems: [{ question: "Why us?", answer: "The work." }] }),
);
mock.onMessage(
  /said">\nHow would you store/,
  json({
    reply_message: `Certainly. ${TRAP}`,
    question: TRAP,
    reply_keywords: [TRAP],
    alternative_question: "Or how to read it?",
    alternative_reply: "From a replica.",
    coding_session_scope: "new_solution",
    coding_files: [
      { path: "design.md", language: "markdown", content: HOSTILE_DOCUMENT },
      { path: "../trapped.sh", language: "sh", content: "echo trapped" },
    ],
  }),
);

test("a hostile answer is shown in overlay and workspace, and does nothing", async () => {
  const { page, desktop, folder } = application.current;
  await enterSample(application.current);
  await fillPreparation(page);
  await prepareAgent(page);
  await desktop.pressShortcut("Control+Shift+O");
  const overlay = await overlayPage(application.current);
  await ask(page, "How would you store it?");
  await see(overlay, "Alternate");
  expect(await textOf(overlay)).toContain(`Certainly. ${TRAP}`);
  await press(overlay, "Code view");
  await desktop.pressShortcut("Control+Shift+K");

  const places: [Page, string][] = [
    [overlay, "#pane"],
    [page, '[aria-label="Live coding workspace"]'],
  ];
  for (const [window, place] of places) {
    await window.waitForSelector(`${place} svg ::-p-text(Store)`);
    await window.waitForSelector(`${place} svg ::-p-text(Styled)`);
    await window.waitForSelector(`${place} pre ::-p-text(Error at line)`);
    const found = await window.$$eval(
      `${place} :is(img, image, form, input, iframe, script, style, meta, a)`,
      (elements) => elements.map((element) => element.getAttribute("href") ?? element.tagName),
    );
    expect(found).toEqual([`${web}/article`, `${web}/pixel`]);
    const address = window.url();
    const handedBefore = (await desktop.handedOver()).length;
    await press(window, "Read more");
    const link = await until(
      "the link in the browser",
      async () => (await desktop.handedOver())[handedBefore],
    );
    expect(JSON.stringify(link)).toContain(`${web}/article`);
    expect([window.url(), await window.evaluate(() => "trapped" in globalThis)]).toEqual([address, false]);
  }
  expect(overheard).toEqual([]);
  expect([folder, join(folder, "data"), ".", ".."].some((at) => existsSync(join(at, "trapped.sh")))).toBe(
    false,
  );
});

test("what is chosen in the overlay holds there, and reaches the workspace", async () => {
  const { page } = application.current;
  const overlay = await overlayPage(application.current);
  await press(overlay, "Alternate");
  await press(overlay, "trapped.sh");
  await see(page, "echo trapped");
  await press(page, "Close live coding workspace");
  await press(overlay, "Automatic reply");
  await page.waitForSelector('[aria-label="Auto reply"][aria-pressed="true"]');
  expect(await textOf(overlay)).toMatch(/From a replica\.[\s\S]*echo trapped/);
});

test("a burst of words ends with the last; the variant chosen meanwhile is named as what it is", async () => {
  const { page } = application.current;
  const overlay = await overlayPage(application.current);
  const alternate = { question: "Or else?", answer: "Another way." };
  const streaming = { answerStreaming: true, answerStreamKey: 99, previousAnswer: "Before.", alternate };
  await page.evaluate((streaming) => {
    for (let count = 1; count <= 30; count += 1)
      void window.kestrova!.copilotAnswerDisplayUpdate({ ...streaming, answer: `Word ${count}.` });
  }, streaming);
  await expect.poll(() => textOf(overlay), { timeout: 30_000 }).toMatch(/Before\.[\s\S]*New draftWord 30\./);
  await press(overlay, "Alternate");
  expect(await textOf(overlay)).toContain("Or else?Alternate draftAnother way.");
  await showInOverlay(application.current, { answerStreaming: false });
});

test("the answer stands still while its question, the notes and the captions become longer and shorter", async () => {
  const overlay = await overlayPage(application.current);
  const note = (text: string) => ({ contextSections: [{ label: "Notes", text, color: "" }] });
  const bubble = { id: "1", ts: 0, speaker: "interviewer" as const, pending: true };
  const changes: Partial<AnswerDisplayPayload>[] = [
    {
      answer: "It held.",
      answerStreaming: true,
      answerStreamKey: 100,
      previousAnswer: "Before. ".repeat(60),
    },
    { answerStreaming: false, previousAnswer: "", question: "What did you do, and why? ".repeat(12) },
    { transcriptBubbles: [{ ...bubble, text: "We had that too. ".repeat(30) }] },
    note("They care. ".repeat(60)),
    note("They care."),
    { transcriptBubbles: [{ ...bubble, text: "We" }] },
  ];
  const places: number[] = [];
  let shown: Partial<AnswerDisplayPayload> = { question: "What did you do?" };
  for (const change of changes) {
    shown = { ...shown, ...change };
    await showInOverlay(application.current, shown);
    places.push(
      await overlay.evaluate(async () => {
        await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
        return document.querySelector(".draft")!.getBoundingClientRect().top;
      }),
    );
  }
  expect(Math.max(...places) - Math.min(...places)).toBeLessThan(1);

  for (const tool of ["Increase font size", "Increase font size", "Code view"]) {
    await press(overlay, tool);
    const isInSight = () =>
      overlay.$eval(".draft", (draft) => {
        const { top, bottom } = draft.getBoundingClientRect();
        return top > 0 && bottom < innerHeight;
      });
    await until(`the answer after "${tool}"`, isInSight);
  }
});

test("when an answer is done the one before it goes, and neither the answer nor the captions move", async () => {
  const overlay = await overlayPage(application.current);
  const transcriptBubbles = ["Hello.", "And then?"].map((text, place) => ({
    id: text,
    text,
    ts: 0,
    speaker: "interviewer" as const,
    pending: place === 1,
  }));
  const places: number[][] = [];
  for (const change of [{ answerStreaming: true, previousAnswer: "Before." }, { answerStreaming: false }]) {
    await showInOverlay(application.current, {
      transcriptBubbles,
      answer: "It held.",
      answerStreamKey: 101,
      previousAnswer: "",
      ...change,
    });
    await overlay.waitForFunction(
      (isShown) => document.querySelector("#previous")!.checkVisibility() === isShown,
      {},
      change.answerStreaming,
    );
    places.push(
      await overlay.$$eval(".bubble, .draft", (blocks) =>
        blocks.map((block) => Math.round(block.getBoundingClientRect().top)),
      ),
    );
  }
  expect(places[1]).toEqual(places[0]);
});

test("unlocked and dragged, it is in its place after a restart, and locked again", async () => {
  const { desktop, page } = application.current;
  const overlay = await overlayPage(application.current);
  await desktop.movePointer({ x: 0, y: 0 });
  await until("clicks to pass through", async () => (await windowNow())?.settings.ignoreMouseEvents);
  await desktop.pressShortcut("Control+Shift+D");
  await overlay.waitForSelector(".overlay-unlocked");
  const { bounds, settings } = (await windowNow())!;
  expect(settings).toMatchObject({ ignoreMouseEvents: false, focusable: true, alwaysOnTop: true });

  await overlay.locator("::-p-text(Drag mode)").hover();
  const hold = await overlay.evaluateHandle(() => ({
    at: new Promise<number[]>((tell) =>
      addEventListener("mousedown", (event) => tell([event.screenX, event.screenY])),
    ),
  }));
  await overlay.mouse.down();
  const [x, y] = await hold.evaluate(({ at }) => at);
  const dropped = { ...bounds, x: bounds.x - 200, y: bounds.y - 300 };
  await until("the overlay to follow", async () => {
    await desktop.movePointer({ x: x - 200, y: y - 300 });
    return (await windowNow())?.bounds.y === dropped.y;
  });
  const saved = page.waitForResponse(
    (response) => response.request().postData()?.includes(`"y":${dropped.y}`) === true,
  );
  await overlay.mouse.up();
  await saved;

  await application.current.restart();
  await enterSample(application.current);
  await see(await overlayPage(application.current), "Start the session");
  await expect
    .poll(windowNow, { timeout: 30_000 })
    .toMatchObject({ bounds: dropped, settings: { ignoreMouseEvents: true } });
});

test("its own button puts it on the region that is picked, and it keeps out of the way meanwhile", async () => {
  const { browser } = application.current;
  await press(await overlayPage(application.current), "Choose the overlay's region");
  const target = await until("the picker", () =>
    browser.targets().find((one) => one.url().startsWith("data:")),
  );
  const picker = (await target.page())!;
  await until("the overlay to hide", async () => (await windowNow())?.isVisible === false);
  await until("the picker to show", async () =>
    (await application.current.desktop.windows()).some(
      ({ url, isVisible }) => url.startsWith("data:") && isVisible,
    ),
  );
  await picker.mouse.move(100, 120);
  await picker.mouse.down();
  await picker.mouse.move(700, 420, { steps: 2 });
  await picker.mouse.up();
  // The window may be gone before the key comes up again.
  await picker.keyboard.down("Enter");
  await expect
    .poll(windowNow, { timeout: 30_000 })
    .toMatchObject({ isVisible: true, bounds: { x: 100, y: 120, width: 600, height: 300 } });
});

test("signing out closes and empties it; it is back, empty, for whom it was on", async () => {
  const { page } = application.current;
  await page.evaluate(() =>
    window.kestrova!.copilotAnswerDisplayUpdate({ answer: "A confidential answer." }),
  );
  await press(page, "Open profile for Mara Lindqvist");
  await press(page, "Sign out");
  await see(page, "Welcome back");
  await until("the overlay to close", async () => !(await windowNow()));
  expect(await application.current.desktop.shortcuts()).not.toContain("control+shift+d");
  await enterSample(application.current);
  const overlay = await overlayPage(application.current);
  await overlay.waitForSelector(".chip");
  expect(await textOf(overlay)).not.toContain("confidential");
  await overlay
    .locator('::-p-aria([name="Close overlay"])')
    .click()
    .catch(() => {
      // The window may be gone before the click is confirmed.
    });
  await until("the overlay to close", async () => !(await windowNow()));
});
