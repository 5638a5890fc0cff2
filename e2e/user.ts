import type { Page } from "puppeteer-core";
import { type Application, until } from "./application";

/** What a person does with a page: they go by what it says, not by how it is built. */

export async function see(page: Page, text: string): Promise<void> {
  // Asked again and again: the browser driver's own waiting overlooks a text that changes in its place.
  await until(`the text "${text}"`, () => page.$(`::-p-text(${text})`).catch(() => null));
}

/** Presses what has this label: a button, a link, a tab or a menu item. */
export async function press(page: Page, label: string): Promise<void> {
  await page.locator(`::-p-aria([name="${label}"])`).filter(isWithinReach).click();
}

/** A person waits while a button is off, a view slides in, or a passing notice lies over what they want or is just coming. */
export function isWithinReach(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  const notices = '[aria-label="Activity notifications"], body > [role="status"]';
  const hit = document.elementFromPoint(left + width / 2, top + height / 2);
  return (
    !element.matches('[aria-disabled="true"]') &&
    !document.documentElement.matches(":active-view-transition") &&
    (hit?.closest(notices) ?? null) === element.closest(notices)
  );
}

/** Nothing can be pressed while a view slides in. */
export async function slideEnds(page: Page): Promise<void> {
  await page.waitForFunction(() => !document.documentElement.matches(":active-view-transition"));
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

const NAVIGATION = 'nav[aria-label="Main navigation"]';

/** Goes to the view that has this name in the navigation. */
export async function openView(page: Page, label: string): Promise<void> {
  await slideEnds(page);
  await page.locator(`${NAVIGATION} ::-p-text(${label})`).click();
  await slideEnds(page);
}

/** From the sign-in form into the sample workspace; as its owner unless another's address is given. */
export async function enterSample(
  { page, sampleOwner }: Pick<Application, "page" | "sampleOwner">,
  email = sampleOwner.email,
): Promise<void> {
  await fill(page, "Email", email);
  await fill(page, "Password", sampleOwner.password);
  await page.keyboard.press("Enter");
  await page.locator("main button ::-p-text(Northlight Careers)").click();
  await press(page, "Jump into workspace");
  await page.waitForSelector(NAVIGATION);
  await page.waitForSelector(".workspace-view");
}
