import { existsSync, readdirSync } from "node:fs";
import puppeteer, { type Page } from "puppeteer-core";
import { createServer } from "vite";
import { COLOR_THEMES } from "#lib/records/settings";
import { findChromium, sandboxSwitches } from "../platform/browser/findChromium.mjs";

/**
 * Rooms show all their pieces at once on pages that are no part of the application: `src/ROOM/gallery/`. This opens a
 * browser on them.
 */
export async function openGalleries() {
  const server = await createServer({ server: { port: 0 }, logLevel: "error" });
  await server.listen();
  const browser = await puppeteer.launch({
    executablePath: findChromium(),
    args: sandboxSwitches,
    defaultViewport: { width: 1875, height: 1200, deviceScaleFactor: 0.8 },
  });
  const page = await browser.newPage();
  return {
    page,
    show: (room: string, mode = "dark", theme = "cyan") =>
      page.goto(`${server.resolvedUrls!.local[0]}${pathOf(room)}?mode=${mode}&theme=${theme}`, {
        waitUntil: "networkidle0",
      }),
    async close(): Promise<void> {
      await browser.close();
      await server.close();
    },
  };
}

const pathOf = (room: string) => `src/${room}/gallery/index.html`;

/** Each room in both modes, and the kit in every accent too. */
export async function drawGalleries(folder: string): Promise<void> {
  const galleries = await openGalleries();
  const draw = (page: Page, name: string) =>
    page.screenshot({ path: `${folder}/gallery-${name}.png`, fullPage: true });
  try {
    for (const room of readdirSync("src").filter((name) => existsSync(pathOf(name)))) {
      for (const theme of room === "kit" ? COLOR_THEMES : ["cyan"]) {
        for (const mode of ["dark", "light"]) {
          await galleries.show(room, mode, theme);
          await draw(galleries.page, `${room}-${theme}-${mode}`);
        }
      }
    }
  } finally {
    await galleries.close();
  }
}
