import { afterAll, expect, test } from "vitest";
import { startTestModel } from "../server/ai/testModel";
import { ANSWER, ask, askAloud, followQuestions, seeIn } from "./assistant";
import { endInterview, fillPreparation, prepareAgent, startLive } from "./copilot";
import { overlayPage } from "./overlay";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { enterSample, openView, press, see } from "./user";

const { mock, serverArgs, serverVariables } = await startTestModel();
afterAll(() => mock.stop());
const sound = shareSound();
const application = shareApplication({
  sample: true,
  variables: sound.variables,
  serverArgs,
  serverVariables,
});

const isTask = (name: string, request: unknown) => JSON.stringify(request).includes(`"name":"${name}"`);
const repliesAsked = () => mock.getRequests().filter(({ body }) => isTask("interview_reply", body));

function answer(task: string, said: RegExp, value: object, pace = {}): void {
  const lastSaid = (request: unknown) =>
    JSON.stringify(request).split("what the interviewer just said").at(-1) ?? "";
  const predicate = (request: unknown) => isTask(task, request) && said.test(lastSaid(request));
  mock.on({ predicate }, { content: JSON.stringify(value) }, pace);
}

const SPOKEN = "I start with the contract, and then I put it under load.";
const LOOPS = "def two_sum(numbers, target):\n    return try_all_pairs(numbers, target)";
const MAP = "def two_sum(numbers, target):\n    return look_up_complements(numbers, target)";

answer("interview_preparation", /./, {
  mustKnowItems: [{ question: "Who are you?", answer: "I run platforms." }],
});
answer("interview_notes", /./, { notes: "They want to hear about tests.", interviewerName: "Priya" });
answer("interview_reply", /on the screen.*data:image/, {
  reply_message: "I would try all pairs first.",
  question: "Solve two sum",
  coding_session_scope: "new_solution",
  coding_files: [{ path: "main.py", content: LOOPS }],
});
answer("interview_reply", /faster/, {
  reply_message: "A map makes it linear.",
  coding_session_scope: "follow_up",
  coding_files: [
    { path: "main.py", content: MAP },
    { path: "diagram.mmd", content: "flowchart LR\n  Numbers --> Complements" },
  ],
  commit_message: "Look up complements",
});
answer(
  "interview_reply",
  /slowly/,
  { reply_message: "Slowly now. ".repeat(200) },
  { chunkSize: 8, latency: 50 },
);
answer(
  "interview_reply",
  /./,
  {
    reply_message: SPOKEN,
    question: "How do you test your code?",
    reply_keywords: ["contract tests"],
    alternative_question: "How do you review code?",
    alternative_reply: "I read the tests first.",
  },
  { chunkSize: 6, latency: 30 },
);

test("a spoken question is answered once, in the overlay and the panel, while the jobs are shown", async () => {
  const { page, desktop } = application.current;
  const timesAsked = followQuestions(application.current);
  await enterSample(application.current);
  await fillPreparation(page);
  await prepareAgent(page);
  await press(page, "Auto reply");
  await startLive(page);
  await press(page, "Toggle external answer overlay");
  const overlay = await overlayPage(application.current);
  await openView(page, "Kestrova");

  await askAloud(sound, overlay);
  await seeIn(overlay, "#answer", SPOKEN);
  await seeIn(overlay, "#notes", "They want to hear about tests.");
  await openView(page, "Co-pilot");
  expect(await timesAsked()).toBe(1);
  await seeIn(page, ANSWER, "contract tests");
  await seeIn(page, ANSWER, SPOKEN);
  await seeIn(page, '[aria-label="Interviewer"]', "Priya");

  await desktop.pressShortcut("Control+Shift+A");
  await seeIn(page, ANSWER, "I read the tests first.");
  await seeIn(overlay, "#answer", "I read the tests first.");
  await press(page, "Toggle external answer overlay");
});

test("a capture is answered with code, and a follow-up with a commit and a diagram", async () => {
  const { page, desktop } = application.current;
  await desktop.pressShortcut("Control+Shift+S");
  await seeIn(page, '[aria-label="Screen capture"]', "1/6");
  await ask(page, "Solve the task on the screen");
  await seeIn(page, ANSWER, "I would try all pairs first.");
  await seeIn(page, '[aria-label="Screen capture"]', "0/6");

  const pane = '[aria-label="Live coding workspace"]';
  await press(page, "Open coding and diagrams pane (new content)");
  await seeIn(page, pane, "try_all_pairs");
  await press(page, "Close live coding workspace");

  await ask(page, "Can you make it faster?");
  await press(page, "Open coding and diagrams pane (new content)");
  await seeIn(page, pane, "Look up complements");
  await seeIn(page, '[aria-label="Diff"]', "look_up_complements");
  await page.locator('[aria-label="Explorer"] ::-p-text(diagram.mmd)').click();
  await page.locator(`${pane} svg ::-p-text(Complements)`).wait();
  await press(page, "Close live coding workspace");
});

test("neither an answer on its way nor code reaches the next interview", async () => {
  const { page } = application.current;
  await ask(page, "Say it slowly");
  await seeIn(page, ANSWER, "Slowly now. Slowly");
  await endInterview(page);

  await fillPreparation(page);
  await prepareAgent(page);
  await see(page, "Generate a reply to see suggestion text.");
  await ask(page, "Why us?");
  await seeIn(page, ANSWER, SPOKEN);
  const asked = JSON.stringify(repliesAsked().at(-1)?.body);
  expect(asked).toContain("Why us?");
  expect(asked).not.toMatch(/slowly|two_sum|I start with|"recent captions/i);
});
