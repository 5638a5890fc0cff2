import type { Page } from "puppeteer-core";
import type { Point } from "./calendar";

/** The widget with this title. */
export const widget = (title: string) => `.analytics-board section[aria-label="${title}"]`;

/** Until the numbers have come and counted up, and no bar or line grows any more. */
export async function boardAtRest(page: Page): Promise<void> {
  await page.waitForSelector(".analytics-widget");
  await page.waitForSelector('.analytics-board :is([aria-label="Loading"], [aria-busy="true"])', {
    hidden: true,
  });
  await page.$eval(".analytics-board", async (board) => {
    for (let last = "", calm = 0; calm < 12; ) {
      await new Promise(requestAnimationFrame);
      calm = board.innerHTML === last ? calm + 1 : 0;
      last = board.innerHTML;
    }
  });
}

/** Scrolls to it. A chart is drawn only when it comes into sight. */
export async function middleOf(page: Page, selector: string): Promise<Point> {
  const [section] = /^\S+ section\[[^\]]*\]/.exec(selector) ?? [selector];
  await page.$eval(section, (element) => element.scrollIntoView({ block: "nearest" }));
  await page.waitForSelector(selector);
  await boardAtRest(page);
  return page.$eval(selector, (element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  });
}

export async function clickOn(page: Page, selector: string): Promise<void> {
  const { x, y } = await middleOf(page, selector);
  await page.mouse.click(x, y);
}

export const gripOf = (title: string) => `${widget(title)} + [data-tooltip="Drag to move"]`;
