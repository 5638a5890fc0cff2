/** A job interview with everything that happens in one, and a candidate who reads from the overlay. */
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { startTestModel } from "../server/ai/testModel";
import { type Application, until } from "./application";
import { fillPreparation, prepareAgent, startLive } from "./copilot";
import { overlayPage } from "./overlay";
import type { startRecogniser } from "./recogniser";
import type { Sound, Voice } from "./sound";
import { press } from "./user";

export type Mode = "by hand" | "automatically";

interface Question {
  /** Its words in the interviewer's mouth, by which the model knows it. */
  asked: RegExp;
  answer: string;
  /** What comes with it where it is a task. */
  code?: { scope: "new_solution" | "follow_up"; content: string };
}

/** What the candidate has to say, question by question. */
const QUESTIONS = {
  role: {
    asked: /current role/i,
    answer: "I run the platform team at Lumen. There are five of us, and we look after forty services.",
  },
  migration: {
    asked: /plan the move/i,
    answer:
      "I would begin with one service that nobody fears.\n\nThen I measure. At Lumen we wrote down how long a release took before and after, and each surprise on the way. The others followed in small groups, and each had a way back for two weeks.\n\nThe oldest one came last. By then we had tests around it, so that we could change it without fear.",
  },
  language: {
    asked: /why did you choose it/i,
    answer: "I chose Go because the whole team could read it within a week.",
  },
  team: { asked: /how large was the team/i, answer: "We were five engineers and one designer." },
  conflict: {
    asked: /disagreed with your manager/i,
    answer: "He wanted to ship before the load test. I showed him last year's outage, and we tested first.",
  },
  pairs: {
    asked: /add up to a target/i,
    answer: "I go through the numbers once, and remember what each of them still needs.",
    code: {
      scope: "new_solution",
      content:
        "def pair(numbers, target):\n    seen = set()\n    for number in numbers:\n        if target - number in seen:\n            return target - number, number\n        seen.add(number)\n",
    },
  },
  memory: {
    asked: /less memory/i,
    answer: "Then I sort them first, and walk in from both ends.",
    code: {
      scope: "follow_up",
      content:
        "def pair(numbers, target):\n    numbers.sort()\n    low, high = 0, len(numbers) - 1\n    while low < high:\n        total = numbers[low] + numbers[high]\n        if total == target:\n            return numbers[low], numbers[high]\n        low, high = (low + 1, high) if total < target else (low, high - 1)\n",
    },
  },
  testing: {
    asked: /test your code/i,
    answer: "I start with the contract, and then I put it under load until it breaks.",
  },
  mentor: { asked: /help a new colleague/i, answer: "We pair for a week, and they ship on the second day." },
  questions: {
    asked: /questions for us/i,
    answer: "Yes. What would you want to be different in the team a year from now?",
  },
} satisfies Record<string, Question>;
type Topic = keyof typeof QUESTIONS;
const topics = Object.keys(QUESTIONS) as Topic[];

interface Turn {
  /** "1" and "2" are interviewers, "me" is the candidate. */
  who: "1" | "2" | "me";
  says: string;
  /** What has to stand there when the candidate opens their mouth. */
  asks?: Topic;
  /** Pressed too early, in the middle of the sentence, and once more at its end. */
  isHasty?: true;
  /** No question by its words, so the candidate is told that they have to press also where all else is automatic. */
  isRequest?: true;
  /** Begins while the one before is still speaking. */
  interrupts?: true;
}

export const INTERVIEW: readonly Turn[] = [
  { who: "1", says: "Hello, and thanks for coming. Did you find us well?" },
  { who: "me", says: "Yes, thank you. It was easy." },
  { who: "1", says: "Good. Could you tell us about your current role?", asks: "role" },
  { who: "me", says: "I run the platform team at Lumen. There are five of us." },
  {
    who: "1",
    says: "I see. So we have many old services here. Some of them nobody understands any more. How would you plan the move to a new platform?",
    asks: "migration",
  },
  { who: "1", says: "Take your time." },
  { who: "me", says: "Sure, good question. I would begin with one service that nobody fears." },
  { who: "2", says: "Which language do you like most? And why did you choose it?", asks: "language" },
  {
    who: "me",
    says: "I chose Go because the whole team could read it within a week, and that was worth a lot to us.",
  },
  { who: "1", says: "Sorry, how large was the team?", asks: "team", interrupts: true },
  { who: "me", says: "We were five engineers and one designer." },
  {
    who: "2",
    says: "Tell me about a time, maybe in your last job, when you disagreed with your manager. What happened?",
    asks: "conflict",
    isHasty: true,
  },
  { who: "me", says: "He wanted to ship before the load test." },
  {
    who: "1",
    says: "Fine. Could you write a function that finds two numbers which add up to a target?",
    asks: "pairs",
  },
  { who: "me", says: "I go through the numbers once, and remember what each of them still needs." },
  { who: "1", says: "Nice. And could you do it with less memory?", asks: "memory" },
  { who: "me", says: "Then I sort them first." },
  { who: "2", says: "We do that here as well, you know. How do you test your code?", asks: "testing" },
  { who: "me", says: "I start with the contract, and then I put it under load until it breaks." },
  { who: "1", says: "Good. Tell me how you help a new colleague.", asks: "mentor", isRequest: true },
  { who: "me", says: "We pair for a week." },
  { who: "1", says: "Right. Do you have any questions for us?", asks: "questions" },
  { who: "me", says: "Yes. What would you want to be different in a year?" },
  { who: "1", says: "A good one. Thank you for your time. Goodbye." },
];

/** When the candidate reaches for the key, and when they have to say something, after a question's last word. */
const PRESS_MS = 600;
const MOUTH_OPENS_MS = 2500;
const BREATH_MS = 500;

const isTask = (name: string, request: unknown) => JSON.stringify(request).includes(`"name":"${name}"`);

/** Answers the last question that it is asked, at the pace of a good model. */
export async function startInterviewModel() {
  const { mock, ...model } = await startTestModel();
  const pace = { streamingProfile: { ttft: 800, tps: 50 }, chunkSize: 5 };
  const answer = (name: string, valuesFor: (asked: string) => object) =>
    mock.on(
      { predicate: (request) => isTask(name, request) },
      (request) => {
        const asked = JSON.stringify(request).split("what the interviewer just said").at(-1) ?? "";
        return { content: JSON.stringify(valuesFor(asked)) };
      },
      pace,
    );
  answer("interview_preparation", () => ({
    mustKnowItems: [{ question: "Who are you?", answer: "I run platforms." }],
  }));
  answer("interview_notes", () => ({
    notes: "They care about how the team works.",
    expectedQuestion: "How do you decide what comes first?",
    shouldFollowUp: true,
  }));
  answer("interview_reply", (asked) => {
    const found = Object.values<Question>(QUESTIONS)
      .map((question) => ({ question, at: asked.search(question.asked) }))
      .sort((a, b) => a.at - b.at)
      .at(-1);
    const { answer, code }: Partial<Question> = found !== undefined && found.at >= 0 ? found.question : {};
    return {
      reply_message: answer ?? "Let me think about that for a moment.",
      coding_session_scope: code?.scope ?? "none",
      coding_files: code ? [{ path: "pair.py", language: "python", content: code.content }] : [],
      commit_message: code ? "Find the pair" : "",
      // As the model understood it, which may take a line more.
      question: "Which of all these things would you do first, and why? ".repeat(3),
      question_type: 1,
      reply_keywords: ["calm", "short"],
      explanation_message: "They want to hear how you work.",
      task_on_screen: "",
      alternative_question: "Could you say more about how you work with others?",
      alternative_reply: "I write things down, and I ask early. ".repeat(6),
    };
  });
  return { ...model, stop: () => mock.stop() };
}

/** What stands in the overlay, as a person would read it. */
const readOverlay = (overlay: Page) =>
  overlay.evaluate(() => {
    const textOf = (selector: string) => document.querySelector(selector)?.textContent?.trim() ?? "";
    return {
      question: textOf(".question"),
      answer: textOf(".draft"),
      previous: textOf(".previous"),
      status: textOf("#status"),
    };
  });

/** Notes where the answer's first line is, so that it can be told afterwards whether it held still. */
async function watchFirstLine(overlay: Page) {
  const places = await overlay.evaluateHandle(() => {
    const seen: { at: number; top: number; text: string }[] = [];
    setInterval(() => {
      const line = document.querySelector(".draft > *");
      if (line)
        seen.push({ at: Date.now(), top: line.getBoundingClientRect().top, text: line.textContent ?? "" });
    }, 50);
    return seen;
  });
  /** How far it moved at most while it was read, in pixels. */
  return (beginning: string, from: number, until: number) =>
    places.evaluate(
      (seen, beginning, from, until) => {
        const read = seen.filter(({ at, text }) => at >= from && at < until && text.startsWith(beginning));
        const tops = read.map(({ top }) => top);
        return tops.length > 0 ? Math.round(Math.max(...tops) - Math.min(...tops)) : 0;
      },
      beginning,
      from,
      until,
    );
}

export interface Verdict {
  topic: Topic;
  /** When the candidate had to speak: "right", "coming", or the text that stood there unmarked though it was wrong. */
  stood: string;
  /** After the interviewer's last word. Most of it is the model's. */
  rightAfterMs: number;
  /** How far the first line moved while it was read. */
  movedPx: number;
}

export interface Stage {
  application: Application;
  sound: Pick<Sound, "rehearse">;
  recogniser: Awaited<ReturnType<typeof startRecogniser>>;
}

/** Takes a place in front of the overlay, in a running call. */
export async function openCall({ application }: Stage, mode: Mode): Promise<Page> {
  const { page } = application;
  await fillPreparation(page);
  await prepareAgent(page);
  const isAutomatic = await page.$('[aria-label="Auto reply"][aria-pressed="true"]');
  if ((mode === "automatically") !== Boolean(isAutomatic)) await press(page, "Auto reply");
  await startLive(page);
  await press(page, "Toggle external answer overlay");
  return overlayPage(application);
}

/** Holds the interview, and says for each question what stood there when the candidate had to speak. */
export async function holdInterview(
  { application, sound, recogniser }: Stage,
  overlay: Page,
  mode: Mode,
  turns: readonly Turn[],
): Promise<Verdict[]> {
  const ready = await Promise.all(turns.map(({ says }) => sound.rehearse(says)));
  const movementOf = await watchFirstLine(overlay);
  const pressKey = () => application.desktop.pressShortcut("Control+Space");
  async function pressWhenTold(): Promise<void> {
    await until("the key to be named", async () =>
      /Press Ctrl\+Space/.test((await readOverlay(overlay)).status),
    );
    await pressKey();
  }
  const verdicts: Verdict[] = [];
  const reading: { verdict: Verdict; beginning: string; from: number }[] = [];

  /** From here on the next question may take its place. */
  async function stopReading(): Promise<void> {
    for (const { verdict, beginning, from } of reading.splice(0))
      verdict.movedPx = await movementOf(beginning, from, Date.now());
  }

  const beginningOf = (topic: Topic) => QUESTIONS[topic].answer.slice(0, 12);

  async function judge(topic: Topic, endedAt: number): Promise<void> {
    const verdict: Verdict = { topic, stood: "", rightAfterMs: 0, movedPx: 0 };
    verdicts.push(verdict);
    await until(`the answer about "${topic}"`, async () => {
      const { answer } = await readOverlay(overlay);
      const isRight = answer.startsWith(beginningOf(topic));
      const hasToSpeak = Date.now() > endedAt + MOUTH_OPENS_MS;
      if (!verdict.stood && (isRight || hasToSpeak)) {
        const isWrong = topics.some((other) => answer.startsWith(beginningOf(other)));
        verdict.stood = isRight ? "right" : isWrong ? answer : "coming";
      }
      return isRight;
    });
    verdict.rightAfterMs = Math.round(Date.now() - endedAt);
    reading.push({ verdict, beginning: beginningOf(topic), from: Date.now() });
    await wait(endedAt + MOUTH_OPENS_MS - Date.now());
  }

  let speaking = Promise.resolve();
  let asked: Topic | undefined;
  for (const [place, { who, says, asks, isHasty, isRequest, interrupts }] of turns.entries()) {
    const { seconds, say } = ready[place];
    const voice: Voice = who === "me" ? "microphone" : "call";
    if (!interrupts) await speaking;
    if (asks) await stopReading();
    recogniser.expect(voice, says, seconds, who);
    const endsAt = Date.now() + 1000 * seconds;
    speaking = say(voice);
    if (turns[place + 1]?.interrupts) {
      await wait(500 * seconds);
      continue;
    }
    if (isHasty && mode === "by hand") {
      await wait(400 * seconds);
      await pressKey();
    }
    await wait(endsAt - Date.now());
    const next = turns[place + 1];
    if (asks) {
      asked = asks;
      await wait(PRESS_MS);
      if (mode === "by hand") await pressKey();
      else if (isRequest) await pressWhenTold();
    }
    // A remark may follow while the candidate still thinks.
    const isTheirTurn = next?.who === "me" || !next;
    if (asked && isTheirTurn) {
      await judge(asked, endsAt);
      asked = undefined;
    } else if (!asks) await wait(BREATH_MS);
  }
  await speaking;
  await stopReading();
  return verdicts;
}
