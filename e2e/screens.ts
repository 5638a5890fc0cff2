import { mkdirSync, rmSync } from "node:fs";
import { resolve } from "node:path";
import type { Page } from "puppeteer-core";
import { startApplication } from "./application";
import { startSampleGoogle } from "./calendar";
import { drawGalleries } from "./galleries";
import { rooms } from "./scenes";
import { drawOverlay } from "./scenes/overlay";
import { enterSample } from "./user";

/** `npm run screens` writes a picture of each scene to `screens/`, wide and narrow, dark and light; `-- ROOM` those of one room. */
const [word = ""] = process.argv.slice(2);
const chosen = Object.entries(rooms).filter(([room]) => room.includes(word));
const widths = {
  wide: { width: 1500, height: 960 },
  // As little room as the smallest window leaves at the greatest zoom.
  narrow: { width: 680, height: 820 },
};
const modes = ["dark", "light"];

async function setMode(page: Page, mode: string): Promise<void> {
  await page.evaluate((mode) => {
    document.documentElement.dataset.themeMode = mode;
  }, mode);
}

/** What has just come into view is drawn a moment later, and its pictures have to be read. */
const isDrawn = (page: Page) =>
  page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    await nextFrame();
    const shown = [...document.images].filter((image) => image.checkVisibility() && isInWindow(image));
    // A lazy one that its list has scrolled out of sight would never come.
    for (const image of shown) image.loading = "eager";
    await Promise.all(shown.map((image) => image.decode().catch(() => {})));
    await nextFrame();
    await nextFrame();

    function isInWindow(image: HTMLImageElement): boolean {
      const { top, bottom } = image.getBoundingClientRect();
      return bottom > 0 && top < window.innerHeight;
    }
  });

console.log("Walking through the sample workspace, and taking four pictures of each screen …");
const { serverVariables } = await startSampleGoogle();
const application = await startApplication({ sample: true, serverVariables });
try {
  const { page, sampleOwner } = application;
  // A picture in the middle of a change of colours shows neither.
  await page.emulateMediaFeatures([{ name: "prefers-reduced-motion", value: "reduce" }]);
  if (!word) rmSync("screens", { recursive: true, force: true });
  mkdirSync("screens", { recursive: true });
  if (chosen[0]?.[0] !== "entrance") await enterSample(application);
  for (const [name, open] of chosen.flatMap(([, scenes]) => Object.entries(scenes))) {
    console.log(`  ${name}`);
    await page.setViewport(widths.wide);
    const settle = await open(page, sampleOwner, application);
    for (const [width, viewport] of Object.entries(widths)) {
      await page.setViewport(viewport);
      if (settle) await settle();
      for (const mode of modes) {
        await setMode(page, mode);
        await isDrawn(page);
        await page.screenshot({ path: `screens/${name}-${width}-${mode}.png` });
      }
    }
  }
  if ("overlay".includes(word)) await drawOverlay(application, "screens");
} finally {
  await application.stop();
}
if (!word) await drawGalleries("screens");
console.log(`The pictures are in ${resolve("screens")}.`);
