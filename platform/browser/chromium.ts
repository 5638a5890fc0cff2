import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import puppeteer, { type Browser, type CDPSession, type Target, type WebWorker } from "puppeteer-core";
import { findChromium, sandboxSwitches } from "./findChromium.mjs";

/** A part of `chrome.windows.Window`. */
export interface NativeWindow {
  id?: number;
  state?: "normal" | "minimized" | "maximized" | "fullscreen";
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  focused?: boolean;
  tabs?: { id?: number }[];
}

export interface NativeDisplay {
  id: string;
  isPrimary: boolean;
  bounds: { left: number; top: number; width: number; height: number };
  workArea: { left: number; top: number; width: number; height: number };
}

/** What the browser tells without being asked, by the names of its own events. */
export interface ChromiumEvents {
  boundsChanged: (window: NativeWindow) => void;
  focusChanged: (windowId: number) => void;
  notificationClicked: (id: string) => void;
  /** A page that no window of ours asked for: a link or a script opened it. */
  pageOpened: (target: Target) => void;
  ended: () => void;
}

export interface LaunchOptions {
  /** Of the application; its notifications are signed with it. */
  name: string;
  profile: string;
  switches: string[];
  /** Lets other programs drive the pages; only tests and developers want that. */
  debugging: boolean;
  events: ChromiumEvents;
}

export type Chromium = Awaited<ReturnType<typeof launchChromium>>;

export const isHeadless =
  process.platform === "linux" && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;

/** On a real display the switch that answers every prompt makes the capture of a screen fail, and without one it alone works. */
const captureSwitches = isHeadless
  ? ["--use-fake-ui-for-media-stream"]
  : ["--auto-select-screen-capture-source", "--system-audio-capture-default_checked"];

const switches = [
  "--no-startup-window",
  "--no-first-run",
  "--no-default-browser-check",
  "--no-service-autorun",
  "--password-store=basic",
  "--use-mock-keychain",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-default-apps",
  "--disable-domain-reliability",
  "--disable-quic",
  "--disable-search-engine-choice-screen",
  "--disable-sync",
  // The last two keep pages that came from no address from reaching the main process.
  "--disable-features=Translate,OptimizationHints,MediaRouter,LocalNetworkAccessChecks,LocalNetworkAccessChecksWebSockets",
  // Pages go on working behind other windows and while hidden.
  "--disable-backgrounding-occluded-windows",
  "--disable-renderer-backgrounding",
  "--autoplay-policy=no-user-gesture-required",
  // The application decides about capture, not a prompt of the browser.
  ...captureSwitches,
  "--remote-debugging-pipe",
  "--enable-unsafe-extension-debugging",
  ...(isHeadless ? ["--headless", "--screen-info={1920x1080}"] : []),
  ...sandboxSwitches,
];

/**
 * An extension of a few lines is the browser's own way to open windows without tabs and address bar, to move, hide and
 * zoom them, to list the displays and to show notifications.
 */
const extensionFiles = (name: string) => ({
  "manifest.json": JSON.stringify({
    manifest_version: 3,
    name,
    version: "1",
    permissions: ["tabs", "system.display", "notifications", "browsingData", "downloads", "downloads.ui"],
    background: { service_worker: "worker.js" },
  }),
  "worker.js": `
    const tell = (name) => (value) => globalThis.report?.(JSON.stringify({ name, value }));
    // Its bubble would paint over the window.
    chrome.downloads.setUiOptions({ enabled: false });
    chrome.windows.onBoundsChanged.addListener(tell("boundsChanged"));
    chrome.windows.onFocusChanged.addListener(tell("focusChanged"));
    chrome.notifications.onClicked.addListener(tell("notificationClicked"));
  `,
});

async function startWorker(browser: Browser, folder: string, name: string): Promise<WebWorker> {
  mkdirSync(folder, { recursive: true });
  for (const [file, text] of Object.entries(extensionFiles(name))) writeFileSync(join(folder, file), text);
  const session = await browser.target().createCDPSession();
  const { id } = await session.send("Extensions.loadUnpacked", { path: folder });
  const target = await browser.waitForTarget(
    (candidate) => candidate.type() === "service_worker" && candidate.url().includes(id),
  );
  const worker = (await target.worker())!;
  // The worker is there a moment before the browser has given it its API.
  while (!(await worker.evaluate(() => "chrome" in globalThis))) {
    await wait(5);
  }
  return worker;
}

/** Calls one function of the browser's extension API. */
type CallExtension = <Result>(path: string, ...args: unknown[]) => Promise<Result>;

async function connectExtension(
  browser: Browser,
  { name, profile, events }: LaunchOptions,
): Promise<CallExtension> {
  const worker = await startWorker(browser, join(profile, "Desktop windows"), name);
  worker.client.on("Runtime.bindingCalled", ({ payload }) => {
    const { name, value } = JSON.parse(payload) as { name: keyof ChromiumEvents; value: never };
    events[name](value);
  });
  await worker.client.send("Runtime.addBinding", { name: "report" });
  return (path, ...args) =>
    worker.evaluate(
      (path, args) => {
        const names = path.split(".");
        const method = names.pop()!;
        // biome-ignore lint/suspicious/noExplicitAny: the extension API has no types here.
        const owner = names.reduce<any>((object, name) => object[name], (globalThis as any).chrome);
        return owner[method](...args);
      },
      path,
      args,
    );
}

/** Tells the windows that the application opens from all other pages. */
function createWindowOpener(browser: Browser, call: CallExtension, pageOpened: ChromiumEvents["pageOpened"]) {
  /** Windows that are being opened, by the mark in their first address. */
  const expected = new Map<string, (target: Target) => void>();
  const closings = new Map<Target, () => void>();
  let opened = 0;
  browser.on("targetdestroyed", (target) => {
    closings.get(target)?.();
    closings.delete(target);
  });
  browser.on("targetcreated", (target) => {
    if (target.type() !== "page") return;
    const mark = target.url().split("#window-")[1];
    const receive = expected.get(mark) ?? pageOpened;
    receive(target);
  });

  /** Opens it minimised: what shapes it comes before anybody sees it. */
  return async function openWindow() {
    const mark = String(++opened);
    const arrived = new Promise<Target>((resolve) => expected.set(mark, resolve));
    // An empty page hands its process on to the next one, which any other would make wait for a new process.
    const url = `about:blank#window-${mark}`;
    const window = await call<NativeWindow>("windows.create", { type: "popup", url, state: "minimized" });
    const target = await arrived;
    expected.delete(mark);
    const closed = new Promise<void>((resolve) => closings.set(target, resolve));
    // The desktop knows the window by its address until the page has a title.
    return { window, target, title: url, closed, session: await target.createCDPSession() };
  };
}

/** Starts the browser without a window. All windows of the application are this one process. */
export async function launchChromium(options: LaunchOptions) {
  const { profile, switches: more, debugging, events } = options;
  const executablePath = findChromium();
  if (!executablePath) throw new Error("No Chromium is installed (CHROMIUM_PATH can name one).");
  const browser = await puppeteer.launch({
    executablePath,
    pipe: true,
    ignoreDefaultArgs: true,
    args: [
      ...switches,
      ...more,
      `--user-data-dir=${profile}`,
      ...(debugging ? ["--remote-debugging-port=0"] : []),
    ],
    waitForInitialPage: false,
    defaultViewport: null,
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  });
  browser.once("disconnected", events.ended);
  const call = await connectExtension(browser, options);
  const openWindow = createWindowOpener(browser, call, events.pageOpened);
  // Nobody goes back to it, and pages that the application writes itself are kept there whole.
  call("browsingData.removeHistory", {}).catch(() => {});

  /** The browser's own tools for a page, in a window of their own; only a browser that can be driven serves them. */
  async function openDevTools(targetId: string): Promise<void> {
    const port = debuggingPort();
    if (!port) return;
    const tools = `127.0.0.1:${port}/devtools`;
    const { target, window } = await openWindow();
    await call("windows.update", window.id, { state: "normal" });
    const page = await target.page();
    await page?.goto(`http://${tools}/inspector.html?ws=${tools}/page/${targetId}`);
  }

  function debuggingPort(): string | undefined {
    return debugging ? readFileSync(join(profile, "DevToolsActivePort"), "utf8").split("\n")[0] : undefined;
  }

  /**
   * What pages stored is written by a process of its own, for which the browser does not wait when it ends. That process
   * works in order: once it has forgotten a site that nobody visited, all is written.
   */
  async function finishWriting(): Promise<void> {
    await call("browsingData.remove", { origins: ["https://nowhere.invalid"] }, { localStorage: true });
  }

  return {
    call,
    openWindow,
    openDevTools,
    debuggingPort,
    displays: await call<NativeDisplay[]>("system.display.getInfo"),
    /** For settings that hold in all pages. */
    session: (await browser.target().createCDPSession()) as CDPSession,
    async close(): Promise<void> {
      await finishWriting().catch(() => {});
      await browser.close();
    },
  };
}
