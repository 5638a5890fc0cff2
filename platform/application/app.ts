import { EventEmitter } from "node:events";
import { existsSync, mkdirSync, readFileSync, rmSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import type { App } from "electron";
import { claimInstance, type OtherStart } from "./singleInstance";

/** The folder of the package whose main file runs. */
function findAppFolder(): string {
  let folder = dirname(resolve(process.argv[1] ?? "."));
  while (!existsSync(join(folder, "package.json")) && dirname(folder) !== folder) folder = dirname(folder);
  return folder;
}

const appFolder = findAppFolder();
const manifest = JSON.parse(readFileSync(join(appFolder, "package.json"), "utf8"));
let name: string = manifest.productName ?? manifest.name;

/** The resources of an installed application; a test that names them gets the application as an installed one. */
const installedResources = process.env.PLATFORM_RESOURCES;
// Packages that are made for Electron look for their files there.
Object.assign(process, {
  resourcesPath: installedResources ?? join(dirname(process.execPath), "resources"),
});

const home = homedir();
const isMac = process.platform === "darwin";
const appData = {
  win32: process.env.APPDATA ?? join(home, "AppData", "Roaming"),
  darwin: join(home, "Library", "Application Support"),
}[process.platform as string];

const paths: Record<string, string> = {
  home,
  appData: appData ?? process.env.XDG_CONFIG_HOME ?? join(home, ".config"),
  temp: tmpdir(),
  exe: process.execPath,
  desktop: join(home, "Desktop"),
  documents: join(home, "Documents"),
  downloads: join(home, "Downloads"),
  music: join(home, "Music"),
  pictures: join(home, "Pictures"),
  videos: join(home, isMac ? "Movies" : "Videos"),
};

/** Switches of the command line and those that the application adds, as the browser will get them. */
const switches = new Map(
  process.argv
    .filter((argument) => argument.startsWith("--"))
    .map((argument) => {
      const [, key, value = ""] = argument.match(/^--([^=]+)=?(.*)$/s) ?? ["", "", ""];
      return [key, value] as const;
    }),
);

export const browserSwitches = () =>
  [...switches]
    .filter(([key]) => key !== "user-data-dir")
    .map(([key, value]) => (value ? `--${key}=${value}` : `--${key}`));

const events = new EventEmitter();
let isQuitting = false;
let isExiting = false;
const ready = new Promise<void>((resolve) => events.once("ready", () => resolve()));

/** How the application ends; the part that knows the windows and the browser gives it. */
let endings = {
  /** Closes every window; false when one of them stays. */
  closeWindows: async () => true,
  closeBrowser: async () => {},
};

export function setEndings(given: typeof endings): void {
  endings = given;
}

/** An event that a listener can refuse. */
export function refusable<Details extends object>(details = {} as Details) {
  const event = {
    ...details,
    defaultPrevented: false,
    preventDefault: () => {
      event.defaultPrevented = true;
    },
  };
  return event;
}

function isRefused(name: string): boolean {
  const event = refusable();
  events.emit(name, event);
  return event.defaultPrevented;
}

async function exit(code = 0): Promise<void> {
  // The browser's end asks for ours once more, while it still writes what the pages stored.
  if (isExiting) return;
  isExiting = true;
  events.emit("quit", {}, code);
  await endings.closeBrowser().catch(() => {});
  process.exit(code);
}

async function quit(): Promise<void> {
  if (isQuitting) return;
  isQuitting = true;
  if (!isRefused("before-quit") && (await endings.closeWindows()) && !isRefused("will-quit")) await exit();
  isQuitting = false;
}

export function markReady(): void {
  events.emit("ready", {}, {});
}

/** The last window has gone: the application ends unless it says otherwise. */
export function lastWindowClosed(): void {
  if (!isQuitting && !events.emit("window-all-closed")) void quit();
}

let hasLock: boolean | null = null;

/** The browser's own folder. An instance that must not disturb the first one works in a folder that goes with it. */
export function browserProfile(): string {
  if (hasLock !== false) return join(app.getPath("userData"), "Chromium");
  const folder = join(tmpdir(), `${name}-${process.pid}`);
  process.once("exit", () => {
    try {
      rmSync(folder, { recursive: true, force: true });
    } catch {
      // The browser is still letting go of it; the system clears its temporary files.
    }
  });
  return folder;
}

const own = {
  isPackaged: Boolean(installedResources),
  get name() {
    return name;
  },
  commandLine: {
    appendSwitch: (key: string, value = "") => void switches.set(key, value),
  } as App["commandLine"],
  getName: () => name,
  setName: (given: string) => {
    name = given;
  },
  getVersion: () => manifest.version,
  getAppPath: () => appFolder,
  getPath(key) {
    if (key === "userData" && !paths.userData) {
      paths.userData = resolve(switches.get("user-data-dir") || join(paths.appData, name));
      mkdirSync(paths.userData, { recursive: true, mode: 0o700 });
    }
    if (!paths[key]) throw new Error(`Failed to get '${key}' path`);
    return paths[key];
  },
  setAppUserModelId: () => {},
  whenReady: () => ready,
  requestSingleInstanceLock() {
    hasLock ??= claimInstance(app.getPath("userData"), ({ args, folder }: OtherStart) =>
      events.emit("second-instance", {}, args, folder, null),
    );
    return hasLock;
  },
  quit: () => void quit(),
  exit: (code?: number) => void exit(code),
} satisfies Partial<App>;

// Not copied but defined: `name` is read anew each time.
export const app = Object.defineProperties(events, Object.getOwnPropertyDescriptors(own)) as unknown as App;

for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => void quit());
