import type { Page } from "puppeteer-core";

/** What a person does with a page: they go by what it says, not by how it is built. */

export async function see(page: Page, text: string): Promise<void> {
  await page.locator(`::-p-text(${text})`).wait();
}

/** Presses what has this label: a button, a link, a tab or a menu item. */
export async function press(page: Page, label: string): Promise<void> {
  await page.locator(`::-p-aria([name="${label}"])`).click();
}

export async function fill(page: Page, label: string, text: string): Promise<void> {
  const field = page
    .locator(`::-p-aria([name="${label}"])`)
    .filter((element) => !element.matches(":disabled"));
  await (await field.waitHandle()).focus();
  await page.keyboard.down("Control");
  await page.keyboard.press("KeyA");
  await page.keyboard.up("Control");
  if (text) await page.keyboard.sendCharacter(text);
  else await page.keyboard.press("Backspace");
}

/** Opens the list with this label and takes one of its options. */
export async function choose(page: Page, label: string, option: string): Promise<void> {
  await page.locator(`::-p-aria([name="${label}"][role="combobox"])`).click();
  await page.locator(`::-p-aria([name="${option}"][role="option"])`).click();
}
