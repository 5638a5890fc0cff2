/*
 * Tests what the desktop shell does around the page: window and tray, the limits on scripts and
 * navigation, files, zoom, media, screen capture, and the ends and restarts of the process. The
 * tests share one application and run in order, so each leaves a visible window on the start page
 * for the next. Most work inside the page through `window.kestrova` and check the effect from
 * outside, by `desktop` or the file system. The last two replace the page, so values taken from
 * `application.current` before that are out of date.
 */
import { statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import type {} from "#bridge";
import { until } from "./application";
import { shareApplication } from "./shareApplication";
import { see } from "./user";

/** Without a display there is no screen to capture but the browser's own test picture. */
const application = shareApplication({ args: ["--use-fake-device-for-media-stream"] });

/**
 * Asks anew at each call, because the state it returns is a snapshot.
 */
const mainWindow = async () => (await application.current.desktop.windows())[0];

test("the window opens over the whole screen, with its icon in the tray", async () => {
  const { page, desktop } = application.current;
  await see(page, "Welcome back");
  expect(await mainWindow()).toMatchObject({ isVisible: true, isMaximized: true });
  expect(await desktop.tray()).toMatchObject({ toolTip: "Kestrova", menu: ["Show App", "Quit"] });
});

test("the page runs no script but its own, and loads little before the sign-in", async () => {
  const { page, folder } = application.current;
  // Sets the title of the outermost page from whatever frame it runs in, so one look at the title
  // covers every way in that is tried.
  const attack = "top.document.title = 'taken'";
  const download = join(folder, "download.js");
  // A script on disk, for the frame that loads one by its file address.
  writeFileSync(download, attack);
  const refused = await page.evaluate(
    async (attack, download) => {
      // A set, as several of the attempts break the same directive.
      const directives = new Set<string>();
      document.addEventListener("securitypolicyviolation", (event) =>
        directives.add(event.effectiveDirective),
      );
      const holder = document.body.appendChild(document.createElement("div"));
      // An inline script element falls under `script-src-elem`.
      holder.append(Object.assign(document.createElement("script"), { text: attack }));
      // The missing picture fires `onerror`, an inline handler and so a matter of
      // `script-src-attr`. The frame with a web address falls under `frame-src`.
      holder.insertAdjacentHTML(
        "beforeend",
        `<img src="missing.png" onerror="${attack}"><iframe src="https://example.com">`,
      );
      const picture = `<svg xmlns="http://www.w3.org/2000/svg"><script>${attack}</script></svg>`;
      const frame = holder.appendChild(document.createElement("iframe"));
      // A blob has the origin of the page that made it, so a script in this picture could reach
      // `top`.
      frame.src = URL.createObjectURL(new Blob([picture], { type: "image/svg+xml" }));
      // Waits for the load, so that the script has had its chance before the title is read.
      await new Promise((resolve) => frame.addEventListener("load", resolve));
      const written = Object.assign(document.createElement("iframe"), {
        srcdoc: `<script src="${download}"></script>`,
      });
      await new Promise((resolve) => holder.appendChild(written).addEventListener("load", resolve));
      // Violations are reported a little later than they happen. If one of the three never came,
      // this would go on until the test times out.
      while (directives.size < 3) await new Promise(requestAnimationFrame);
      holder.remove();
      return [...directives].sort();
    },
    attack,
    pathToFileURL(download).href,
  );
  expect(refused).toEqual(["frame-src", "script-src-attr", "script-src-elem"]);
  expect(await page.title()).toBe("Kestrova");

  // Scripts have a `src` and preload links an `href`; whichever is there gives the address.
  const scripts = await page.$$eval("script[src], link[rel=modulepreload]", (all) =>
    all.map((one) => (one as HTMLScriptElement).src || (one as HTMLLinkElement).href),
  );
  // `statSync` takes a URL only if it is a `file:` one, so this adds up sizes on disk, in bytes.
  expect(scripts.reduce((sum, address) => sum + statSync(new URL(address)).size, 0)).toBeLessThan(702_000);
});

test("closing the window keeps it in the tray, and every way back shows it", async () => {
  const { page, desktop, startInstance } = application.current;
  const waysBack = {
    tray: () => desktop.clickTray(),
    menu: () => desktop.clickTrayMenu("Show App"),
    "a second start": async () => {
      // The second process has to end by itself with code 0, after handing over to the first.
      const second = startInstance();
      expect(await second.ended).toBe(0);
      expect(second.output).toContain("Kestrova is already running.");
    },
  };
  for (const [name, comeBack] of Object.entries(waysBack)) {
    // Closing resolves to true but hides the window. Each round starts from there, so no way back
    // can profit from the one before.
    expect(await page.evaluate(() => window.kestrova!.windowClose())).toBe(true);
    expect((await mainWindow()).isVisible).toBe(false);
    await comeBack();
    await until(`the window after ${name}`, async () => (await mainWindow()).isVisible);
  }
  // Minimised is a state apart from hidden, and the tray has to undo it as well.
  await page.evaluate(() => window.kestrova!.windowMinimize());
  await desktop.clickTray();
  await until("the minimised window", async () => !(await mainWindow()).isMinimized);
  expect((await mainWindow()).isVisible).toBe(true);
});

test("files keep their bytes and their time on the way through the bridge", async () => {
  // The folder does not exist yet, and the name has letters beyond ASCII.
  const path = join(application.current.folder, "new folder", "résumé.pdf");
  // Months count from 0, so this is noon on 29 February 2024.
  const modifiedTimeMs = Date.UTC(2024, 1, 29, 12);
  const returned = await application.current.page.evaluate(
    async (path, modifiedTimeMs) => {
      // The bytes run from 0 to 255 again and again, so that each value occurs and a shift would
      // show.
      const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index % 256);
      const saved = await window.kestrova!.saveBlob(bytes.buffer, path, { modifiedTimeMs });
      if (!saved.ok) throw new Error(saved.error);
      const read = new Uint8Array(await window.kestrova!.readFile(path));
      // Compared in the page, which saves sending 70,000 bytes out. The size is needed too:
      // `every` is also true for a file cut short.
      return { size: read.length, isSame: read.every((byte, index) => byte === bytes[index]) };
    },
    path,
    modifiedTimeMs,
  );
  expect(returned).toEqual({ size: 70_000, isSame: true });
  expect(statSync(path).mtimeMs).toBe(modifiedTimeMs);
});

test("zoom makes room without sizing the window", async () => {
  const { page } = application.current;
  const zoomTo = (factor: number) =>
    page.evaluate((factor) => window.kestrova!.windowSetZoomFactor(factor), factor);
  const widths = () => page.evaluate(() => [innerWidth, outerWidth]);
  // The outer width is measured once, before any zoom, and has to hold for all factors.
  const [, outer] = await widths();
  // What is asked and what is given: 9 is cut to 1.4, the others are taken as they are.
  for (const [asked, given] of [
    [1, 1],
    [9, 1.4],
    [0.8, 0.8],
  ]) {
    expect(await zoomTo(asked)).toBe(given);
    // The inner width shrinks as the factor grows: an outer width of 1280 at 1.4 leaves about 914,
    // and 914 × 1.4 is 1279.6. The margin of 2 allows for such rounding.
    await until(`zoom ${given}`, async () => Math.abs((await widths())[0] * given - outer) < 2);
  }
});

/** A minute of silence as a WAV file. */
function silence(): Buffer {
  const [rate, seconds] = [44_100, 60];
  // Two bytes for each sample of a single channel: 44,100 × 60 × 2 = 5,292,000.
  const size = rate * seconds * 2;
  const header = Buffer.alloc(44);
  header.write("RIFF");
  // RIFF counts what follows its first 8 bytes, hence the data and 44 - 8 = 36 of the header.
  header.writeUInt32LE(size + 36, 4);
  header.write("WAVEfmt ", 8);
  header.writeUInt32LE(16, 16);
  // Two 16-bit numbers, low byte first: uncompressed samples, one channel.
  header.set([1, 0, 1, 0], 20);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate * 2, 28);
  header.set([2, 0, 16, 0], 32);
  header.write("data", 36);
  header.writeUInt32LE(size, 40);
  // Samples of 16 bits are signed, so zeros are silence.
  return Buffer.concat([header, Buffer.alloc(size)]);
}

test("a recording on disk plays from any place", async () => {
  // The space and the `#` have to be escaped in the address; a bare `#` would cut the path off
  // there.
  const path = join(application.current.folder, "call #1.wav");
  writeFileSync(path, silence());
  const played = await application.current.page.evaluate(async (path) => {
    const audio = new Audio(window.kestrova!.getLocalMediaUrl(path));
    // Media events come later than the call that causes them, so listening right after that call
    // is early enough. An error rejects instead of leaving the test to wait.
    const hear = (name: string) =>
      new Promise((resolve, reject) => {
        audio.addEventListener(name, resolve, { once: true });
        audio.addEventListener("error", () => reject(new Error(audio.error?.message)), { once: true });
      });
    await hear("loadedmetadata");
    // Near the end of the minute, so playing from here takes more than reading the file from its
    // start.
    audio.currentTime = 55;
    await hear("seeked");
    await audio.play();
    await hear("timeupdate");
    return { duration: audio.duration, isNearEnd: audio.currentTime >= 55 };
  }, path);
  expect(played).toEqual({ duration: 60, isNearEnd: true });
});

test("a screen is captured once the user chose it, and from then on without a question", async () => {
  const captured = await application.current.page.evaluate(async () => {
    const kestrova = window.kestrova!;
    const { sources, suggestedSourceId } = await kestrova.displayMediaListSources();
    // Counts how often the application asks. The handler answers by choosing the suggested source,
    // as a user would.
    let questions = 0;
    kestrova.onDisplayMediaRequest(() => {
      questions += 1;
      void kestrova.displayMediaSelectSource(suggestedSourceId);
    });
    for (let capture = 0; capture < 2; capture += 1) {
      const stream = await navigator.mediaDevices.getDisplayMedia({ video: true });
      // Ends the first capture, so the second is a new request and not a share of a running one.
      for (const track of stream.getTracks()) track.stop();
    }
    return { label: sources.find(({ id }) => id === suggestedSourceId)?.displayOrdinalLabel, questions };
  });
  expect(captured).toEqual({ label: "Display 1", questions: 1 });
});

test("web addresses leave for the browser, and the workspace stays", async () => {
  const { page, desktop } = application.current;
  const address = page.url();
  // A document made by the page itself, which must neither replace the workspace nor be handed to
  // the browser.
  await page.evaluate(() => location.assign(URL.createObjectURL(new Blob(["Hi"], { type: "text/html" }))));
  // Two frames give that navigation time to happen, if it were going to.
  await page.evaluate(
    () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))),
  );
  // `void` keeps the returned window from being sent back as a result.
  await page.evaluate(() => void window.open("https://example.org/posting"));
  await page.evaluate(() => void location.assign("https://example.org/company"));
  await until("both addresses", async () => (await desktop.handedOver()).length >= 2);
  // Compares the whole list, so a third address, such as that of the blob, would fail it too.
  expect((await desktop.handedOver()).map(({ value }) => value)).toEqual([
    "https://example.org/posting",
    "https://example.org/company",
  ]);
  expect(page.url()).toBe(address);
  expect(await desktop.windows()).toHaveLength(1);
  // Nor does Alt+Left or a mouse's back button find anything behind it.
  expect(await page.evaluate(() => history.length)).toBe(1);
});

test("quitting from the tray ends the application, and the next start finds what was saved", async () => {
  // `program` is the process that is about to end; after the restart, `application.current` is
  // read again for the new page.
  const { page, program, restart } = application.current;
  await page.evaluate(async () => {
    // Written at the last moment, so it is kept only if the page may finish before the process
    // goes.
    addEventListener("pagehide", () => localStorage.setItem("kept", "by the page"));
    await window.kestrova!.saveBootstrapSyncConfig({ clientId: "c-1" });
    // It may be busy at that moment.
    setTimeout(() => {
      for (const end = Date.now() + 700; Date.now() < end; );
    });
  });
  await restart();
  // The output is the message shown if the code is not 0.
  expect(await program.ended, program.output).toBe(0);
  const found = await application.current.page.evaluate(() => {
    return [localStorage.getItem("kept"), window.kestrova!.bootstrapSyncConfig.clientId];
  });
  expect(found).toEqual(["by the page", "c-1"]);
});

test("a page whose process dies comes back by itself", async () => {
  // No reload is asked for here: the start page has to appear again without help.
  await application.current.crash();
  await see(application.current.page, "Welcome back");
});
