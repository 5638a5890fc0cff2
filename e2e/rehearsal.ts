/** A job interview with everything that happens in one, and a candidate who reads from the overlay. */
import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "puppeteer-core";
import { type Application, until } from "./application";
import { fillPreparation, prepareAgent, startLive } from "./copilot";
import { QUESTIONS, type Topic, type Turn } from "./interview";
import { overlayPage } from "./overlay";
import type { startRecogniser } from "./recogniser";
import type { Sound, Voice } from "./sound";
import { press } from "./user";

export type Mode = "by hand" | "automatically";

const topics = Object.keys(QUESTIONS) as Topic[];

/** When the candidate reaches for the key, and when they have to say something, after a question's last word. */
const PRESS_MS = 600;
const MOUTH_OPENS_MS = 2500;
const BREATH_MS = 500;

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
  /** A busy machine may take longer over a picture than the reply waits for it. */
  isWithoutPicture: boolean;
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
  const toldToPress = () =>
    until("the key to be named", async () => /Press Ctrl\+Space/.test((await readOverlay(overlay)).status));
  const verdicts: Verdict[] = [];
  const reading: { verdict: Verdict; beginning: string; from: number }[] = [];

  /** From here on the next question may take its place. */
  async function stopReading(): Promise<void> {
    for (const { verdict, beginning, from } of reading.splice(0))
      verdict.movedPx = await movementOf(beginning, from, Date.now());
  }

  const beginningOf = (topic: Topic) => QUESTIONS[topic].answer.slice(0, 12);

  async function judge(topic: Topic, endedAt: number): Promise<void> {
    const verdict: Verdict = { topic, stood: "", rightAfterMs: 0, movedPx: 0, isWithoutPicture: false };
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
    verdict.isWithoutPicture = (await overlay.$(".capture")) !== null;
    reading.push({ verdict, beginning: beginningOf(topic), from: Date.now() });
    await wait(endedAt + MOUTH_OPENS_MS - Date.now());
  }

  let speaking = Promise.resolve();
  let asked: Topic | undefined;
  for (const [place, { who, says, asks, isHasty, isRequest, isShown, interrupts }] of turns.entries()) {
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
      if (mode === "automatically" && isRequest) await toldToPress();
      // With the first interview the region of its captures goes, too, and the next one would have to pick another.
      if (isShown && mode === "by hand") await application.desktop.pressShortcut("Control+Shift+S");
      if (mode === "by hand" || isRequest) await pressKey();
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
