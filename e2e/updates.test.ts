import { createHash } from "node:crypto";
import { cpSync, existsSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { Browser, Page } from "puppeteer-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type {} from "#bridge";
import { startTestService } from "../server/testService";
import { type Application, startApplication, until } from "./application";
import { see } from "./user";

const running = "3.45.1";
const folder = mkdtempSync(join(tmpdir(), "kestrova-update-"));
/** The installed program. It is a script that tells when it runs, and so is every release of it. */
const installed = join(folder, "Kestrova");
const hasStarted = (version: string) => existsSync(`${installed}.${version}`);

/** What the feed offers. */
let release: { version: string; program: Buffer; sha512: string };
/** Sends the program of the release; tests slow it down. */
let sendProgram: (response: ServerResponse) => void;

function offer(version: string): void {
  const program = Buffer.from(`#!/bin/sh\n: > "$APPIMAGE.${version}"\n`.padEnd(200_000, "#"));
  release = { version, program, sha512: createHash("sha512").update(program).digest("base64") };
  sendProgram = (response) => response.end(program);
  writeFileSync(installed, "");
}

const feed = await startTestService((request, response) => {
  const { version, program, sha512 } = release;
  const path = new URL(request.url ?? "", "http://feed").pathname;
  if (path === "/linux/latest-linux.yml") {
    response.end(
      JSON.stringify({ version, files: [{ url: "new.AppImage", sha512, size: program.length }], sha512 }),
    );
  } else if (path === "/linux/new.AppImage") {
    response.setHeader("content-length", program.length);
    sendProgram(response);
  } else {
    response.writeHead(404).end();
  }
});

async function findSplash(browser: Browser): Promise<Page> {
  const isSplash = (page: Page) => page.evaluate(() => Boolean(document.getElementById("status")));
  return until("the splash", async () => {
    for (const page of await browser.pages()) if (await isSplash(page).catch(() => false)) return page;
  });
}

let application: Application;

beforeAll(async () => {
  offer(running);
  const resources = join(folder, "resources");
  cpSync("assets", resources, { recursive: true });
  writeFileSync(
    join(resources, "app-update.yml"),
    `provider: generic\nurl: ${feed.url}\nupdaterCacheDirName: kestrova-updater\n`,
  );
  application = await startApplication({
    variables: { PLATFORM_RESOURCES: resources, APPIMAGE: installed, XDG_CACHE_HOME: join(folder, "cache") },
  });
});

afterAll(async () => {
  await application?.stop();
  feed.stop();
  rmSync(folder, { recursive: true, force: true });
});

async function quit(): Promise<void> {
  await application.desktop.clickTrayMenu("Quit");
  await application.program.ended;
}

test("without a newer release the workspace opens, and a check says so", async () => {
  const heard = await application.page.evaluate(async () => {
    const kestrova = window.kestrova!;
    const offered = new Promise((resolve) =>
      kestrova.onUpdateNotAvailable(({ version }) => resolve(version)),
    );
    return [await kestrova.checkForUpdates(), await offered];
  });
  expect(heard).toEqual([{ success: true, version: running }, running]);
});

test("a newer release is installed on the splash, before the workspace opens", async () => {
  await quit();
  offer("99.0.0");
  const { program } = release;
  let isSeen = false;
  // Piece by piece, and the last one when the progress was seen: the engine tells of it once a second.
  sendProgram = async (response) => {
    const piece = program.length / 100;
    for (let sent = 0; sent < program.length; sent += piece) {
      if (sent >= program.length / 2) await until("a look at the splash", () => isSeen);
      else await wait(50);
      response.write(program.subarray(sent, sent + piece));
    }
    response.end();
  };
  Object.assign(application, await application.open(findSplash));
  await see(application.page, "Downloading update… ");
  isSeen = true;
  await see(application.page, "Installing v99.0.0…");
  await application.program.ended;
  expect(hasStarted("99.0.0")).toBe(true);
});

test.each([
  ["damaged on its way", () => Object.assign(release, { sha512: "x".repeat(86).concat("==") })],
  ["refused by the system", () => rmSync(installed)],
])(
  "an update that is %s leaves the old version at work, and nobody is told of a new one",
  async (_why, spoil) => {
    offer("99.0.1");
    spoil();
    Object.assign(application, await application.open());
    await quit();
    offer(running);
    Object.assign(application, await application.open());
    expect(await application.desktop.notifications()).toEqual([]);
    expect(hasStarted("99.0.1")).toBe(false);
    await quit();
  },
);

/** Leaves the note of a run that ended to install this version. */
function noteInstallation(version: string): string {
  const note = join(application.folder, "data", "kestrova", "pending-update-notification.json");
  writeFileSync(note, JSON.stringify({ version, markedAt: Date.now() }));
  return note;
}

test("after an installer that failed unseen the workspace opens before the next try", async () => {
  offer("99.0.2");
  noteInstallation("99.0.2");
  Object.assign(application, await application.open());
  await quit();
  expect(hasStarted("99.0.2")).toBe(false);
});

test("a finished update is announced once", async () => {
  offer(running);
  const note = noteInstallation(running);
  Object.assign(application, await application.open());
  await see(application.page, `Updated to v${running}.`);
  expect(await application.desktop.notifications()).toEqual([
    { title: "Kestrova updated", body: `You're now on v${running}.` },
  ]);
  expect(existsSync(note)).toBe(false);
  await quit();
});

/** Lets the two minutes that the start waits for an update pass in one second. */
const impatience = `--import data:text/javascript,${encodeURIComponent(`
  const wait = globalThis.setTimeout;
  globalThis.setTimeout = (run, ms, ...args) => wait(run, ms === 120_000 ? 1000 : ms, ...args);
`)}`;

test("an update that takes too long arrives in the workspace, which installs it", async () => {
  offer("99.2.0");
  const { program } = release;
  let sendRest = () => {};
  sendProgram = (response) => {
    response.write(program.subarray(0, 100));
    sendRest = () => response.end(program.subarray(100));
  };
  Object.assign(application, await application.open(undefined, { NODE_OPTIONS: impatience }));
  const { desktop, page } = application;
  await page.evaluate(() => {
    const downloaded = new Promise((resolve) => window.kestrova!.onUpdateDownloaded(resolve));
    Object.assign(window, { downloaded });
  });
  sendRest();
  expect(await page.evaluate("downloaded")).toEqual({ version: "99.2.0" });

  const isVisible = async () => (await desktop.windows())[0].isVisible;
  const install = () => page.evaluate(() => window.kestrova!.installUpdate());
  rmSync(installed);
  await install();
  expect(await isVisible()).toBe(false);
  await until("the workspace to come back after a failure", isVisible);

  writeFileSync(installed, "");
  await install();
  await application.program.ended;
  expect(hasStarted("99.2.0")).toBe(true);
});
