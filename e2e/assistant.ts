/** Asking the assistant, for tests, pictures and measurements. */
import type { Page } from "puppeteer-core";
import { type Application, until } from "./application";
import type { Sound } from "./sound";
import { fill } from "./user";

/** Waits for words in one part of a page, also where they are written into a text that stands already. */
export async function seeIn(page: Page, part: string, text: string): Promise<void> {
  const holds = (part: string, text: string) => document.querySelector(part)?.textContent?.includes(text);
  await page.waitForFunction(holds, { polling: 50 }, part, text).catch(async (cause) => {
    const shown = await page.$eval(part, (element) => element.textContent);
    throw new Error(`Waited in vain for "${text}" in: ${shown}`, { cause });
  });
}

export const ANSWER = '[aria-label="Suggested answer"]';

/** Types the question into the prompt, as if the interviewer had asked it. */
export async function ask(page: Page, question: string): Promise<void> {
  await page.locator('[aria-label="Interviewer"]').hover();
  await page.waitForFunction(
    () => document.querySelector('[aria-label="Prompt"]')?.checkVisibility({ opacityProperty: true }),
    { polling: 50 },
  );
  await fill(page, "Interviewer question / topic", question);
  await page.locator('[aria-label="Prompt"] [type="submit"]:not([aria-disabled])').click();
  await page.mouse.move(0, 0);
}

/** Greets before it asks: the basic captions get the first words of a call most wrong. */
export async function askAloud(sound: Pick<Sound, "speak">, overlay: Page): Promise<void> {
  await until("the greeting to be heard", async () => {
    await sound.speak("call", "Hello and welcome.");
    return overlay.$eval("#transcript", ({ textContent }) => /hello|welcome/i.test(textContent));
  });
  // Without a break the question would go on as the greeting's sentence.
  await overlay.waitForFunction(() =>
    /\w\.$/.test(document.querySelector("#transcript")?.textContent.trim() ?? ""),
  );
  await sound.speak("call", "What have you done with payments?");
}

/**
 * Follows what the window asks to be answered. What it returns uses the shortcut for new captions until none are left,
 * and tells how often the first question went out. A busy machine may cut a sentence into two questions.
 */
export function followQuestions({ page, desktop }: Application): () => Promise<number> {
  const sent: string[] = [];
  page.on("request", (request) => {
    const isReply = request.method() === "POST" && request.url().endsWith("/generate-reply");
    if (isReply) sent.push(JSON.parse(request.postData() ?? "{}").lastMessage);
  });
  return async () => {
    await until("all captions to be handled", async () => {
      await desktop.pressShortcut("Control+Space");
      return page.evaluate(() => document.body.textContent.includes("There is no new interviewer segment"));
    });
    return sent.filter((message) => message.includes(sent[0])).length;
  };
}
