/** Asking the assistant, for tests, pictures and measurements. */
import type { Page } from "puppeteer-core";
import { until } from "./application";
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

export const readAnswer = (page: Page) => page.$eval(ANSWER, (answer) => answer.textContent);

/** Types the question into the prompt, as if the interviewer had asked it. */
export async function ask(page: Page, question: string): Promise<void> {
  await page.locator('[aria-label="Interviewer"]').hover();
  await fill(page, "Interviewer question / topic", question);
  await page.locator('[aria-label="Prompt"] [type="submit"]').click();
  await page.mouse.move(0, 0);
}

/** Greets before it asks: the basic captions get the first words of a call most wrong. */
export async function askAloud(sound: Pick<Sound, "speak">, overlay: Page): Promise<void> {
  await sound.speak("call", "Hello and welcome to the interview.");
  await until("the greeting to be over", () =>
    overlay.$eval("#transcript", ({ textContent }) => /(?:welcome|interview)[^.]*\./i.test(textContent)),
  );
  await sound.speak("call", "What have you done with payments?");
}
