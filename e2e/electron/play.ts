/** Runs the main process that was built for Electron through a day of work, as on another system: `play.ts SYSTEM FOLDER`. */
import { writeFileSync } from "node:fs";
import { createRequire, Module } from "node:module";
import { join, resolve } from "node:path";
import type { BrowserWindow } from "electron";
import { bridgeMembers } from "#bridge/members";
import { buildPageBridge } from "#bridge/page";
import { until } from "../application";
import { createRuntime } from "./runtime";

const [system, folder] = process.argv.slice(2);
const isWayland = system === "wayland";
const isGnome = system === "gnome";
const platform = (isWayland || isGnome ? "linux" : system) as NodeJS.Platform;
Object.defineProperties(process, {
  platform: { value: platform },
  versions: { value: { ...process.versions, electron: "1" } },
  resourcesPath: { value: join(folder, "resources") },
});
// The runner of this file calls itself a development server.
process.env.NODE_ENV = "";
process.env.XDG_SESSION_TYPE = isWayland ? "wayland" : "x11";
process.env.XDG_CURRENT_DESKTOP = isGnome ? "GNOME" : "KDE";
if (isGnome) {
  // It says that nobody shows the icons of a tray.
  writeFileSync(join(folder, "gdbus"), "#!/bin/sh\necho '(false,)'\n", { mode: 0o755 });
  process.env.PATH = `${folder}:${process.env.PATH}`;
}

const runtime = createRuntime({ platform, folder, asksForSources: isWayland });
const { electron, refusals } = runtime;

const load = (Module as unknown as { _load: (name: string, ...rest: unknown[]) => unknown })._load;
Object.assign(Module, {
  _load: (name: string, ...rest: unknown[]) => (name === "electron" ? electron : load(name, ...rest)),
});

// Nobody waits here for what happens every half minute.
const { setInterval } = globalThis;
globalThis.setInterval = ((work: () => void, ms: number) =>
  setInterval(work, ms / 100)) as typeof setInterval;

const openWindows = () => electron.BrowserWindow.getAllWindows() as unknown as BrowserWindow[];
const windowAt = (part: string) =>
  openWindows().find(({ webContents }) => webContents.getURL().includes(part));

async function play() {
  createRequire(import.meta.url)(resolve("dist/shell/main.cjs"));
  runtime.beReady();
  const window = await until("the workspace", () => windowAt("index.html"));
  const page = window.webContents;
  const bridge = buildPageBridge(bridgeMembers, {
    invoke: (channel, ...sent) => runtime.invoke(page, channel, ...sent),
    send: (channel, ...sent) => runtime.say(page, channel, ...sent),
    sendSync: () => null,
    on: () => {},
    removeListener: () => {},
  });

  // A live session: the sources are listed, one is chosen, and its capture begins.
  const { sources } = await bridge.displayMediaListSources();
  const isThere = await bridge.displayMediaRememberSource(sources[0].id);
  const captured = (await runtime.capture()) as { video?: { id: string }; audio?: string };
  const session = {
    isThere,
    isTheSame: captured.video?.id === sources[0].id,
    audio: captured.audio,
    listings: runtime.listings(),
  };

  const heard = [await runtime.listen()];
  runtime.keepMicrophone();
  heard.push(await runtime.listen());

  // Out to the web as the system says, also where no page asks.
  const posting = await bridge.fetchJobText("https://jobs.test/nurse");
  const lane = { serverUrl: "http://127.0.0.1:2", clientId: "ann", streamRole: "candidate" } as const;
  const captions = await bridge
    .copilotStartRealtimeCaptionStream({ ...lane, language: "English", languageWhitelist: [] })
    .catch(({ message }) => message);
  const wayOut = { isRead: posting.startsWith("Nurse for nights."), captions };

  await bridge.copilotAnswerDisplaySetEnabled({ enabled: true });
  const overlay = await until("the overlay", () => windowAt("copilot-assist-overlay"));
  await bridge.copilotAnswerDisplayUpdate({ answer: "Said in time" });
  const isUnlocked = (await bridge.copilotAnswerDisplayGetStatus()).draggable;
  await bridge.stealthSetEnabled({ enabled: true });
  const stealth = await bridge.stealthGetStatus();

  const region = {
    x: 0,
    y: 0,
    width: 100,
    height: 100,
    referenceWidth: 1,
    referenceHeight: 1,
    anchorMinX: 0,
    anchorMinY: 0,
  };
  const picked = bridge.pickScreenRegion({ mode: "capture" });
  const picker = await until("the region picker", () => windowAt("data:text/html"));
  const isOutOfTheWay = !overlay.isVisible();
  await until("its second window", () => openWindows().length === 4);
  runtime.say(picker.webContents, "region-select:confirm", region);
  const isPicked = (await picked)?.width === 100;
  await bridge.copilotAnswerDisplaySetEnabled({ enabled: false });

  runtime.keepScreen();
  const answers = await Promise.all([
    bridge.displayMediaListSources().then(({ refusal }) => refusal ?? ""),
    ...[bridge.pickScreenRegion(), bridge.captureScreenRegion(region)].map((asked) =>
      asked.then(String, ({ message }) => message as string),
    ),
  ]);
  const isRefusalExplained = answers.every((answer) => answer.includes("System Settings"));

  page.emit("render-process-gone", {}, { reason: "crashed" });
  let revivals = 0;
  page.on("did-finish-load", () => revivals++);
  await until("the page again", () => revivals);

  const writings = await until("the page's storage on the disk", runtime.storageWritings);
  runtime.endSystem();
  const isWrittenAtEnd = runtime.storageWritings() === writings + 1;

  window.setFullScreen(true);
  window.close();
  let [isHidden, clickShows] = [false, false];
  if (!isGnome) {
    isHidden = !window.isVisible();
    runtime.trays[0].emit("click");
    clickShows = window.isVisible();
    runtime.trays[0].menu?.find(({ label }) => label === "Quit")?.click?.();
  }
  await until("the end", runtime.hasEnded);
  return {
    session,
    heard,
    wayOut,
    isUnlocked,
    stealth,
    isOutOfTheWay,
    isPicked,
    isRefusalExplained,
    isWrittenAtEnd,
    isHidden,
    clickShows,
  };
}

const outcome = await play().catch((error) => ({ error: String(error.stack) }));
writeFileSync(join(folder, "outcome.json"), JSON.stringify({ ...outcome, refusals }));
process.exit();
