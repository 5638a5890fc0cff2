/*
 * Sets a rule for automatic filling, then pictures a batch of fills while it runs and once it is
 * done. The two halves of the batch share a wrapped `fetch` in the page: the running scene
 * installs it, and the done scene sends the "let-go" event that it waits for. Without the first of
 * them there is nothing to finish.
 */
import type { Page } from "puppeteer-core";
import type { Scenes } from "../scenes";
import { choose, fill, openView, press, see } from "../user";

/** The built-in writer is done before anybody could look, so the page's starts are kept back until it is told. */
function holdGenerations(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { fetch } = window;
    const isLetGo = new Promise((resolve) => window.addEventListener("let-go", resolve, { once: true }));
    window.fetch = async (address, init) => {
      // Other requests pass at once. After the event the promise stays resolved, so later starts
      // pass too.
      if (String(address).endsWith("/generate/async")) await isLetGo;
      return fetch(address, init);
    };
  });
}

export const fillingScenes: Scenes = {
  async "filling-auto"(page) {
    await openView(page, "Kestrova");
    await press(page, "Auto on new jobs settings");
    await page.locator('[role="switch"][aria-label^="Auto-fill for"]').click();
    await press(page, "Add rule");
    await fill(page, "Tech stack value", "Go, Kafka");
  },
  async "filling-running"(page) {
    await press(page, "Close auto-fill settings");
    await choose(page, "Rows per page", "20");
    await page.waitForSelector('[aria-label^="Staged"]');
    await fill(page, "Preset ATS threshold", "100");
    await holdGenerations(page);
    const staged =
      '::-p-xpath(//tbody/tr[.//*[starts-with(@aria-label, "Staged")]]//input[@type="checkbox"])';
    // At most five rows are ticked; fewer staged rows are no error here.
    for (const box of (await page.$$(staged)).slice(0, 5)) await box.click();
    await press(page, "Fill empty chips");
    await see(page, "Preparing...");
  },
  async "filling-done"(page) {
    await page.evaluate(() => window.dispatchEvent(new Event("let-go")));
    await see(page, "Smart fill:");
    await page.locator("::-p-text(Clear selection)").click();
    await fill(page, "Preset ATS threshold", "70");
  },
};
