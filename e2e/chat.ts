import type { Page } from "puppeteer-core";

/** Goes to a channel, or to the direct messages with a teammate. */
export async function openConversation(page: Page, name: string): Promise<void> {
  await page
    .locator(`section:is([aria-label="Channels"], [aria-label="Direct messages"]) ::-p-text(${name})`)
    .click();
  await page.waitForSelector(`h2 ::-p-text(${name})`);
}
