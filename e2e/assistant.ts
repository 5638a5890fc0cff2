/** Asking the assistant, for tests, pictures and measurements. */
import type { Page } from "puppeteer-core";
import { fill } from "./user";

/** Waits for words in one part of a page, also where they are written into a text that stands already. */
export async function seeIn(page: Page, part: string, text: string): Promise<void> {
  const holds = (part: string, text: string) => document.querySelector(part)?.textContent?.includes(text);
  await page.waitForFunction(holds, { polling: 50 }, part, text);
}

/** The basic captions get words wrong: any one of its nouns finds the right line of the resume. */
export const SPOKEN_QUESTION = "How did you build the payments API under load?";

export const ANSWER = '[aria-label="Suggested answer"]';

export const readAnswer = (page: Page) => page.$eval(ANSWER, (answer) => answer.textContent);

/** Types the question into the prompt, as if the interviewer had asked it. */
export async function ask(page: Page, question: string): Promise<void> {
  await page.locator('[aria-label="Interviewer"]').hover();
  await fill(page, "Interviewer question / topic", question);
  await page.locator('[aria-label="Prompt"] [type="submit"]').click();
  await page.mouse.move(0, 0);
}
