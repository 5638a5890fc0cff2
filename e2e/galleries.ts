import { existsSync, readdirSync } from "node:fs";
import puppeteer from "puppeteer-core";
import { createServer } from "vite";
import { findChromium } from "../platform/findChromium.mjs";
import { COLOR_THEMES } from "../src/lib/records/settings";

/**
 * Rooms show all their pieces at once on pages that are no part of the application, `src/ROOM/gallery/`. Draws each of
 * them in both modes, and the kit in every accent too.
 */
export async function drawGalleries(folder: string): Promise<void> {
  const server = await createServer({ server: { port: 0 }, logLevel: "error" });
  await server.listen();
  const browser = await puppeteer.launch({
    executablePath: findChromium(),
    args: process.getuid?.() === 0 ? ["--no-sandbox"] : [],
  });
  const page = await browser.newPage();
  await page.setViewport({ width: 1875, height: 1200, deviceScaleFactor: 0.8 });
  try {
    for (const room of readdirSync("src")) {
      const path = `src/${room}/gallery/index.html`;
      if (!existsSync(path)) continue;
      for (const theme of room === "kit" ? COLOR_THEMES : ["cyan"]) {
        for (const mode of ["dark", "light"]) {
          const address = `${server.resolvedUrls!.local[0]}${path}?mode=${mode}&theme=${theme}`;
          await page.goto(address, { waitUntil: "networkidle0" });
          await page.screenshot({ path: `${folder}/gallery-${room}-${theme}-${mode}.png`, fullPage: true });
        }
      }
    }
  } finally {
    await browser.close();
    await server.close();
  }
}
