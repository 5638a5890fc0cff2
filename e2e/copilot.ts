import type { Page } from "puppeteer-core";
import { until } from "./application";
import { fill, openView, press, see, slideEnds } from "./user";

/** What a person does in the Co-pilot. */

const RESUME = [
  "Maya Ruiz, platform engineer.",
  "Led the migration of forty services to Kubernetes, which cut the time of a release from two hours to ten minutes.",
  "Built the payments API in Go and PostgreSQL, and tested it with contract tests and load tests.",
  "Mentored five engineers and ran the on-call rotation of the team.",
].join("\n");
const POSTING =
  "Staff Platform Engineer. You will own our Kubernetes platform, write Go, and mentor the team.";

/** Fills the form by hand, as for an interview that is not on the calendar. */
export async function fillPreparation(page: Page): Promise<void> {
  await openView(page, "Co-pilot");
  await press(page, "New Copilot Session");
  await fill(page, "Paste the candidate resume text.", RESUME);
  await page.locator('textarea[aria-label="Job description"]').fill(POSTING);
}

/** From the calendar into the form, for the next of the sample's interviews, which have a meeting link. */
export async function openInterview(page: Page): Promise<void> {
  await openView(page, "Interviews");
  await page.locator('li:has(a) ::-p-aria([name="Jump"][role="button"])').click();
  await see(page, "locked from calendar");
  await slideEnds(page);
}

/** From the filled form into the live workspace. */
export async function prepareAgent(page: Page): Promise<void> {
  await press(page, "Prepare Agent");
  await see(page, "Five common questions");
  await press(page, "Done");
}

export async function startLive(
  page: Page,
  button: "Start live" | "Resume live" = "Start live",
): Promise<void> {
  await press(page, button);
  await press(page, "Start Session");
  await see(page, "Swap speakers");
}

export async function pauseLive(page: Page): Promise<void> {
  await press(page, "Pause");
  await see(page, "Resume live");
}

/** Each bubble of the transcript as one text, which begins with the speaker's name. */
export const captionBubbles = (page: Page) =>
  page.$$eval('[aria-label="Captions"] p', (texts) =>
    texts.map((text) => text.parentElement?.textContent ?? ""),
  );

/** Has it said until the last caption has the words: on a busy machine the sound has gaps, and is misheard. */
export async function seeCaptioned(page: Page, words: RegExp, speak: () => Promise<void>): Promise<void> {
  const lastBubble = async () => (await captionBubbles(page)).at(-1) ?? "";
  await until(`a caption with ${words}`, async () => {
    const before = await lastBubble();
    await speak();
    const after = await until("a finished caption", async () => {
      const now = await lastBubble();
      return now !== before && /[.?]$/.test(now) ? now : null;
    });
    return words.test(after);
  });
}

export async function endInterview(page: Page): Promise<void> {
  await press(page, "End Interview");
  await see(page, "Copilot Saved Recordings");
  await page.waitForFunction(() => !document.body.textContent?.includes("Saving the session…"));
}
