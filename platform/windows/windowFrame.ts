import { setTimeout as wait } from "node:timers/promises";
import type { BrowserWindowConstructorOptions, Rectangle } from "electron";
import type { CDPSession } from "puppeteer-core";
import type { NativeWindow } from "../browser/chromium";
import { getRuntime } from "../runtime";
import { screen } from "./screen";
import { activeDesktopWindow, type DesktopWindow, findDesktopWindow } from "./x11/desktopWindow";

/** Where a window is, as the application wants it. */
export interface Placement {
  /** Where it stands when it does not fill the screen. */
  bounds: Rectangle;
  shape: "normal" | "maximized" | "fullscreen";
  isVisible: boolean;
  isMinimized: boolean;
  /** Whether it may have the keyboard, and whether the mouse stops at it. */
  isFocusable: boolean;
  takesMouse: boolean;
}

/** For a page that hangs, or would rather stay. */
const LONGEST_GOODBYE_MS = 5000;

interface FrameEvents {
  /** The page in the browser's window is there; a second time when that had to be opened anew. */
  opened: (session: CDPSession, targetId: string) => Promise<void>;
  /** The user closed the browser's window. */
  lost: () => void;
}

export type WindowFrame = ReturnType<typeof createWindowFrame>;

const toNative = ({ x: left, y: top, width, height }: Rectangle): NativeWindow => ({
  left,
  top,
  width,
  height,
});

/** "#rrggbb" as the browser's tools want it. */
function toColor(hex: string) {
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  return { r, g, b };
}

/** The area that a maximised window covers. */
export const workAreaOf = ({ bounds }: Placement) => screen.getDisplayMatching(bounds).workArea;

/**
 * The browser's window around a page. It follows the placement, which the application may change at any time: requests
 * reach the browser one after another.
 */
export function createWindowFrame(
  place: Placement,
  { backgroundColor = "#ffffff", frame, transparent }: BrowserWindowConstructorOptions,
  { opened, lost }: FrameEvents,
) {
  let native: NativeWindow = {};
  let pageGone: Promise<void> | undefined;
  let managed: DesktopWindow | null = null;
  /** The other window that last had the keyboard. */
  let focusedBefore = 0;
  let targetId = "";
  let isClosed = false;
  let waiting = 0;
  let done: Promise<unknown> = Promise.resolve();

  /** Asks the browser for something, after all that was asked before. */
  function ask(request: () => Promise<unknown>): Promise<unknown> {
    waiting += 1;
    done = done
      .then(request)
      // The window may be gone by now.
      .catch(() => {})
      .finally(() => {
        waiting -= 1;
      });
    return done;
  }

  const wantedState = () => (place.isVisible && !place.isMinimized ? place.shape : "minimized");
  const update = (changes: NativeWindow): Promise<NativeWindow> =>
    getRuntime().chromium.call("windows.update", native.id, changes);

  async function noteFocus(): Promise<void> {
    const active = await activeDesktopWindow();
    if (active && active !== managed?.id) focusedBefore = active;
  }

  async function arrange(): Promise<void> {
    const wanted = wantedState();
    await noteFocus();
    const { state } = await update({ state: wanted });
    if (wanted === "normal") await update(toNative(place.bounds));
    // Where nobody manages windows, nobody maximises them either.
    else if (wanted !== "minimized" && state !== wanted) await update(toNative(workAreaOf(place)));
    // The browser shapes and focuses a window anew when it sizes or shows it.
    if (!place.takesMouse || !place.isFocusable) await applyInput();
  }

  async function applyInput(): Promise<void> {
    await managed?.setFocusable(place.isFocusable);
    await managed?.setTakesMouse(place.takesMouse);
    if (!place.isFocusable) await managed?.passFocusTo(focusedBefore);
  }

  async function focus(focused: boolean): Promise<void> {
    await noteFocus();
    if (place.isFocusable || !focused) await update({ focused });
  }

  async function open(): Promise<void> {
    await noteFocus();
    const { window, session, closed, title } = await getRuntime().chromium.openWindow();
    native = window;
    pageGone = closed;
    void closed.then(() => isClosed || lost());
    // Before the page takes the title by which the window is found.
    managed = await findDesktopWindow(title);
    if (frame === false) await managed?.removeFrame();
    await applyInput();
    const color = transparent ? { r: 0, g: 0, b: 0, a: 0 } : toColor(backgroundColor);
    // Until the first page is there, the empty one shows the window's colour, so that nothing flashes.
    const expression = `document.documentElement.style.background = ${JSON.stringify(backgroundColor)}`;
    const [{ targetInfo }] = await Promise.all([
      session.send("Target.getTargetInfo"),
      session.send("Emulation.setDefaultBackgroundColorOverride", { color }),
      session.send("Runtime.evaluate", { expression }),
    ]);
    targetId = targetInfo.targetId;
    await opened(session, targetId);
    if (wantedState() !== "minimized") await arrange();
  }

  return {
    /** Opens the browser's window as the placement is by then. */
    open: () => ask(() => open().catch((error) => console.error("A window did not open:", error))),
    arrange: () => ask(arrange),
    applyInput: () => ask(applyInput),
    focus: (focused: boolean) => ask(() => focus(focused)),
    raise: () => ask(async () => managed?.raise()),
    setManaged: (state: Parameters<DesktopWindow["setState"]>[0], isOn: boolean) =>
      ask(async () => managed?.setState(state, isOn)),
    zoom: (factor: number) =>
      ask(async () => {
        const { call } = getRuntime().chromium;
        const tab = native.tabs?.[0]?.id;
        // The browser shows a bubble whenever a zoom is set, and remembers it by itself.
        const isSet = Math.abs((await call<number>("tabs.getZoom", tab)) - factor) < 0.001;
        if (!isSet) await call("tabs.setZoom", tab, factor);
      }),
    openDevTools: () => ask(() => getRuntime().chromium.openDevTools(targetId)),
    close: () => {
      isClosed = true;
      return ask(async () => {
        await getRuntime().chromium.call("windows.remove", native.id);
        // A busy page stores its last words only now, and the browser would end without them.
        await Promise.race([pageGone, wait(LONGEST_GOODBYE_MS, undefined, { ref: false })]);
      });
    },
    async isInSight(): Promise<boolean> {
      await done;
      const { call } = getRuntime().chromium;
      const window = await call<NativeWindow>("windows.get", native.id).catch(() => null);
      return Boolean(window) && window?.state !== "minimized";
    },
    isNative: (id: number | undefined) => id !== undefined && id === native.id,
    /** What the browser reports meanwhile may be older than what it was asked. */
    isSettled: () => waiting === 0,
  };
}
