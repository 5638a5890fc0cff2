/*
 * Checks the picking and capturing of screen regions on two displays side by side. `openPick`
 * starts a pick in the main page and finds the picker window of each display; the tests draw or
 * press keys there and then await the outcome. Results count from the left edge of both displays
 * together, while a picker's mouse counts from its own corner. The application is shared, so each
 * test has to end its pick before the next one opens another.
 */
import type { Page } from "puppeteer-core";
import { expect, test } from "vitest";
import type { CaptureRegion, RegionPickerOptions } from "#bridge";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { press } from "./user";

/** Two displays of different heights; the primary one stands on the right and its corner is the desktop's origin. */
const application = shareApplication({ args: ["--screen-info={0,0 1280x800}{-1024,0 1024x768}"] });

/**
 * The box around both displays: 1024 + 1280 is 2304 wide, and the taller one gives 800. Its left
 * edge lies 1024 to the left of the desktop's origin.
 */
const union = { referenceWidth: 2304, referenceHeight: 800, anchorMinX: -1024, anchorMinY: 0 };

/** Opens a pick. Its pickers stand from left to right. */
async function openPick(options?: RegionPickerOptions) {
  // The outcome is a promise that settles when the pick ends, so it is handed on without being
  // awaited. A refusal becomes its message, as a string.
  const { browser, desktop, page } = application.current;
  const outcome = page.evaluate(
    (options) => window.kestrova!.pickScreenRegion(options).catch((error) => error.message),
    options,
  );
  // The main window and two pickers make three.
  await until(
    "both pickers",
    async () => (await desktop.windows()).filter(({ isVisible }) => isVisible).length === 3,
  );
  const pages = await browser.pages();
  // The picker whose offset within the whole is 0 covers the left display. The browser lists its
  // pages in no order to rely on.
  const isLeft = (picker: Page) =>
    picker.evaluate(() => JSON.parse(document.body.dataset.layout!).viewport.ox === 0);
  const pickers: Page[] = [];
  for (const candidate of pages) if (candidate.url().startsWith("data:")) pickers.push(candidate);
  const [first, second] = pickers;
  const [left, right] = (await isLeft(first)) ? [first, second] : [second, first];
  return { outcome, left, right };
}

/** Draws a rectangle from one corner to the other. */
async function drag({ mouse }: Page, [x0, y0]: number[], [x1, y1]: number[]): Promise<void> {
  await mouse.move(x0, y0);
  await mouse.down();
  // A stop halfway gives the picker a move in the middle of the drag, as a hand would.
  await mouse.move((x0 + x1) / 2, (y0 + y1) / 2);
  await mouse.move(x1, y1);
  await mouse.up();
}

const isDockShown = (picker: Page) => picker.evaluate(() => !document.getElementById("dock")?.hidden);

/** The window may be gone before the key comes up again. */
const hit = ({ keyboard }: Page, key: "Enter" | "Escape") => keyboard.down(key);

test("a rectangle drawn across two displays shows on both and is confirmed on either", async () => {
  const { outcome, left, right } = await openPick();
  // The right display starts at 1024, so x runs from 1024 - 300 = 724 to 1024 + 500 = 1524: 800
  // wide. From 200 to 640 it is 440 high.
  await drag(right, [500, 640], [-300, 200]);
  // The other picker learns of the selection a moment later, and its button is there only then.
  await until("the selection on the other display", () => isDockShown(left));
  await press(left, "Use this region");
  expect(await outcome).toEqual({ x: 724, y: 200, width: 800, height: 440, ...union });
});

test("a double-click takes a whole display when captures are wanted", async () => {
  const { outcome, left } = await openPick({ mode: "capture" });
  await left.mouse.click(400, 300, { count: 2 });
  await hit(left, "Enter");
  expect(await outcome).toEqual({ x: 0, y: 0, width: 1024, height: 768, ...union });
});

test("Enter takes the whole display from whoever has no pointer to draw with", async () => {
  const { outcome, right } = await openPick();
  await hit(right, "Enter");
  expect(await outcome).toEqual({ x: 1024, y: 0, width: 1280, height: 800, ...union });
});

test("a sliver is no selection, and one pick at a time is open until it is cancelled", async () => {
  const { outcome, left, right } = await openPick({ mode: "assistant" });
  // 15 wide and 200 high: too narrow, although it is high enough. Enter then confirms nothing and
  // the pick stays open, which the refusal below relies on.
  await drag(left, [100, 100], [115, 300]);
  await hit(left, "Enter");
  expect(await isDockShown(left)).toBe(false);
  const second = application.current.page.evaluate(() =>
    window.kestrova!.pickScreenRegion().catch((error) => error.message),
  );
  expect(await second).toBe("Region picker is already open.");
  // Escape on the display that was not drawn on ends the pick for both.
  await hit(right, "Escape");
  expect(await outcome).toBeNull();
  // Just the main window is left.
  expect(await application.current.desktop.windows()).toHaveLength(1);
});

test("closing one picker closes all", async () => {
  const { outcome, left } = await openPick();
  // Closes the window itself, without a key or a button.
  await left.close();
  expect(await outcome).toBeNull();
  expect(await application.current.desktop.windows()).toHaveLength(1);
});

test("displays are listed from left to right, and a region is pictured on the one that holds its middle", async () => {
  const { page } = application.current;
  const displays = await page.evaluate(() => window.kestrova!.listScreenDisplays());
  expect(displays.map(({ label, x, width, height }) => [label, x, width, height])).toEqual([
    ["Display 1", 0, 1024, 768],
    ["Display 2 (primary)", 1024, 1280, 800],
  ]);
  // Measures the picture by decoding it in the page, since the sizes asked for and given can
  // differ.
  const sizeOf = (region: CaptureRegion) =>
    page.evaluate(async (region) => {
      const { dataUrl } = await window.kestrova!.captureScreenRegion(region);
      const image = Object.assign(new Image(), { src: dataUrl });
      await image.decode();
      return [image.width, image.height];
    }, region);
  expect(await sizeOf(displays[1])).toEqual([1280, 800]);
  // Smaller than the least size, so 16 by 16 comes back.
  expect(await sizeOf({ x: 5, y: 5, width: 10, height: 10 })).toEqual([16, 16]);
  // The middle is at -500 + 2000 / 2 = 500, on the primary display. The region runs from -500 to
  // 1500 and is cut to that display's 0 to 1280.
  expect(await sizeOf({ x: -500, y: 100, width: 2000, height: 50 })).toEqual([1280, 50]);
});
