/*
 * Gives the application Electron's window interface on top of windows that the browser owns. A
 * window answers from its own fields at once and queues the matching browser calls on one promise
 * chain, which begins with opening the native window. News from the browser comes back the other
 * way: changed bounds, state and focus are taken into the fields and emitted as events, but bounds
 * and state just while no request is pending. Closing runs through a refusable event and ends in
 * `destroy`, which takes the window out of the shared list.
 */
import { EventEmitter } from "node:events";
import { pathToFileURL } from "node:url";
import type {
  BrowserWindowConstructorOptions,
  WebContents as ElectronWebContents,
  BrowserWindow as ElectronWindow,
  LoadFileOptions,
  Rectangle,
} from "electron";
import { app, lastWindowClosed, refusable } from "./app";
import type { NativeWindow } from "./chromium";
import type { PartOf } from "./partOf";
import { getRuntime } from "./runtime";
import { screen } from "./screen";
import { WebContents } from "./webContents";

type State = NonNullable<NativeWindow["state"]>;

const windows: BrowserWindow[] = [];
let lastId = 0;

const toNative = ({ x: left, y: top, width, height }: Rectangle): NativeWindow => ({
  left,
  top,
  width,
  height,
});

const roundAll = (bounds: Rectangle): Rectangle =>
  Object.fromEntries(Object.entries(bounds).map(([key, value]) => [key, Math.round(value)])) as never;

/**
 * A window of the application. What is asked of it holds at once for whoever looks, and reaches the browser in the
 * same order.
 */
export class BrowserWindow extends EventEmitter implements PartOf<ElectronWindow> {
  readonly id = ++lastId;
  readonly webContents: ElectronWebContents;
  /** Settings that a browser's window has not; they are only remembered. */
  readonly kept: Record<string, unknown> = {};

  readonly #page: WebContents;
  readonly #options: BrowserWindowConstructorOptions;
  /**
   * The bounds of the normal state; they stay as they are while the window is maximised, minimised
   * or full screen, unless `setBounds` is called.
   */
  #bounds: Rectangle;
  #state: State = "normal";
  #isVisible: boolean;
  #isFocused = false;
  #isDestroyed = false;
  #native: NativeWindow = {};
  /** Ends when the browser has done all that was asked so far. */
  #done: Promise<unknown>;
  /**
   * Requests asked and not yet finished; while there are some, reports from the browser may be
   * echoes of them.
   */
  #waiting = 0;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { width = 800, height = 600, x, y, alwaysOnTop, skipTaskbar, webPreferences } = options;
    this.#options = options;
    this.#isVisible = options.show !== false;
    this.#bounds = { x: x ?? 0, y: y ?? 0, width, height };
    // `#centered` reads the size from `#bounds`, which is why that is set first. One missing
    // coordinate is enough to replace both.
    if (x === undefined || y === undefined) this.#bounds = this.#centered();
    Object.assign(this.kept, { alwaysOnTop, skipTaskbar });
    this.#page = new WebContents(
      {
        // The tab's id is read when the request runs, since `#native` is empty until the window is
        // open.
        setZoom: (factor) =>
          this.#ask((chromium) => chromium.call("tabs.setZoom", this.#native.tabs?.[0]?.id, factor)),
        openDevTools: () => void this.#ask((chromium) => chromium.openDevTools(this.#targetId)),
      },
      webPreferences?.preload,
    );
    this.webContents = this.#page as unknown as ElectronWebContents;
    this.#page.once("dom-ready", () => this.emit("ready-to-show"));
    windows.push(this);
    // What is asked of the window in the same breath shapes it from its first moment.
    this.#done = Promise.resolve().then(() => this.#open());
    app.emit("browser-window-created", {}, this);
  }

  /**
   * A copy, so that a caller can destroy windows while going through it.
   */
  static getAllWindows = () => [...windows];
  static getFocusedWindow = () => windows.find((window) => window.isFocused()) ?? null;
  static fromId = (id: number) => windows.find((window) => window.id === id) ?? null;
  static fromWebContents = (page: ElectronWebContents) =>
    windows.find((window) => window.webContents === page) ?? null;

  #targetId = "";

  async #open(): Promise<void> {
    const { backgroundColor = "#ffffff", transparent } = this.#options;
    const { chromium } = getRuntime();
    // Read after the constructor's caller has had its turn: `maximize()` right after `new` already
    // makes this false. Such a window passes a state in place of bounds and is arranged at the
    // end, if visible.
    const isPlaced = this.#isVisible && this.#state === "normal";
    const { window, session, closed } = await chromium.openWindow(
      isPlaced ? toNative(this.#bounds) : { state: this.#isVisible ? this.#state : "minimized" },
      backgroundColor,
    );
    this.#native = window;
    void closed.then(() => this.#lost());
    if (transparent) {
      const color = { r: 0, g: 0, b: 0, a: 0 };
      await session.send("Emulation.setDefaultBackgroundColorOverride", { color });
    }
    const { targetInfo } = await session.send("Target.getTargetInfo");
    this.#targetId = targetInfo.targetId;
    await this.#page.attach(session, targetInfo.targetId);
    if (!isPlaced && this.#isVisible) await this.#arrange();
  }

  /** Asks the browser for something, after all that was asked before. */
  #ask(request: (chromium: ReturnType<typeof getRuntime>["chromium"]) => Promise<unknown>): void {
    // Counted at once, not when the request starts, so that `nativeChanged` holds back from this
    // moment on. A failed request is swallowed and the next one still runs.
    this.#waiting += 1;
    this.#done = this.#done
      .then(() => request(getRuntime().chromium))
      // The window may be gone by now.
      .catch(() => {})
      .finally(() => {
        this.#waiting -= 1;
      });
  }

  #update(changes: NativeWindow): Promise<NativeWindow> {
    return getRuntime().chromium.call("windows.update", this.#native.id, changes);
  }

  /** Brings the browser's window to where this one says it is. */
  async #arrange(): Promise<void> {
    if (!this.#isVisible) {
      await this.#update({ state: "minimized" });
      return;
    }
    // The state goes first, as bounds are for a window that is already back to normal. The fields
    // are read now, so of several quick changes the last one wins.
    const { state } = await this.#update({ state: this.#state });
    if (this.#state === "normal") await this.#update(toNative(this.#bounds));
    // Without a window manager nobody maximises.
    else if (state !== this.#state && this.#state !== "minimized") {
      await this.#update(toNative(screen.getDisplayMatching(this.#bounds).workArea));
    }
  }

  /**
   * The field changes at once, but the event waits until `#arrange` has finished or failed. Asking
   * for the present state does nothing, not even an event.
   */
  #setState(state: State, event: string): void {
    if (this.#state === state) return;
    this.#state = state;
    this.#ask(() => this.#arrange());
    this.#ask(async () => void this.emit(event));
  }

  /** The user moved, sized, maximised or minimised the window. */
  nativeChanged({ state = "normal", left = 0, top = 0, width = 0, height = 0 }: NativeWindow): void {
    // A hidden window is minimised by `#arrange`; taking that report in would lose the state it is
    // to come back with.
    if (this.#waiting > 0 || !this.#isVisible) return;
    const before = this.#state;
    if (state === "normal" && before === "normal") {
      const bounds = { x: left, y: top, width, height };
      const isMoved = left !== this.#bounds.x || top !== this.#bounds.y;
      const isResized = width !== this.#bounds.width || height !== this.#bounds.height;
      this.#bounds = bounds;
      if (isMoved) this.emit("move");
      if (isResized) this.emit("resize");
    }
    if (state === before) return;
    // Where `#arrange` had to imitate maximising, the browser goes on calling the window normal.
    // With a work area of 1920 by 1040, a report of that size leaves it maximised, while 1900 by
    // 1040 counts as unmaximised.
    const fills = this.#fillsWorkArea({ x: left, y: top, width, height });
    if (state === "normal" && before === "maximized" && fills) return;
    this.#state = state;
    if (before === "maximized") this.emit("unmaximize");
    if (state === "maximized") this.emit("maximize");
    if (state === "minimized") this.emit("minimize");
    else if (before === "minimized") this.emit("restore");
  }

  #fillsWorkArea(bounds: Rectangle): boolean {
    const { workArea } = screen.getDisplayMatching(bounds);
    return workArea.width === bounds.width && workArea.height === bounds.height;
  }

  nativeFocused(id: number): void {
    const isFocused = id === this.#native.id;
    if (isFocused === this.#isFocused) return;
    this.#isFocused = isFocused;
    // A hidden window still stands in the task bar; who clicks it there wants it back.
    if (isFocused && !this.#isVisible && this.#waiting === 0) this.show();
    this.emit(isFocused ? "focus" : "blur");
  }

  /** The browser's window went without being asked to: the user closed it. */
  #lost(): void {
    // `close` and `destroy` lead here too, once the browser has removed the window.
    if (this.#isDestroyed || this.#isClosing) return;
    const event = refusable();
    this.emit("close", event);
    if (!event.defaultPrevented) {
      // This asks for the removal of a window that is already gone; `#ask` swallows the failure.
      this.destroy();
      return;
    }
    // A window that stays must be opened anew.
    this.#done = this.#open();
    this.loadURL(this.#page.getURL()).catch(() => {});
  }

  /**
   * True from an accepted `close` on; `isDestroyed` stays false until the queued removal has
   * finished or failed.
   */
  #isClosing = false;

  get nativeId() {
    return this.#native.id;
  }

  close(): void {
    this.tryClose();
  }

  /** False when the application keeps the window. */
  tryClose(): boolean {
    if (this.#isDestroyed || this.#isClosing) return true;
    const event = refusable();
    this.emit("close", event);
    if (event.defaultPrevented) return false;
    this.#isClosing = true;
    // Removal comes first in the queue, so "closed" is emitted after the browser is done with it,
    // even if it failed.
    this.#ask(() => getRuntime().chromium.call("windows.remove", this.#native.id));
    this.#ask(async () => this.destroy());
    return true;
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    if (!this.#isClosing) {
      this.#ask(() => getRuntime().chromium.call("windows.remove", this.#native.id));
    }
    // Set before the listeners run, so a second `destroy` from one of them returns early and does
    // not splice the list again.
    this.#isDestroyed = true;
    windows.splice(windows.indexOf(this), 1);
    this.#page.destroyed();
    this.emit("closed");
    // Comes after "closed", so a window opened by a listener keeps the application from being told
    // that none is left.
    if (windows.length === 0) lastWindowClosed();
  }

  isDestroyed = () => this.#isDestroyed;

  /**
   * `focus` does nothing for a hidden window, so it must come second.
   */
  show(): void {
    this.showInactive();
    this.focus();
  }
  showInactive(): void {
    if (this.#isVisible) return;
    this.#isVisible = true;
    this.#ask(() => this.#arrange());
    this.emit("show");
  }
  hide(): void {
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.#ask(() => this.#arrange());
    this.emit("hide");
  }
  isVisible = () => this.#isVisible;

  focus(): void {
    if (this.#isVisible) this.#ask(() => this.#update({ focused: true }));
  }
  blur(): void {
    this.#ask(() => this.#update({ focused: false }));
  }
  isFocused = () => this.#isFocused;
  moveTop(): void {
    this.focus();
  }

  maximize(): void {
    this.#setState("maximized", "maximize");
  }
  unmaximize(): void {
    if (this.isMaximized()) this.#setState("normal", "unmaximize");
  }
  isMaximized = () => this.#state === "maximized";
  minimize(): void {
    this.#setState("minimized", "minimize");
  }
  restore(): void {
    this.#setState("normal", "restore");
  }
  isMinimized = () => this.#state === "minimized";
  setFullScreen(flag: boolean): void {
    this.#setState(flag ? "fullscreen" : "normal", flag ? "enter-full-screen" : "leave-full-screen");
  }
  isFullScreen = () => this.#state === "fullscreen";

  getBounds(): Rectangle {
    const fills = this.#state === "maximized" || this.#state === "fullscreen";
    return fills ? screen.getDisplayMatching(this.#bounds).workArea : { ...this.#bounds };
  }
  getNormalBounds = () => ({ ...this.#bounds });
  getContentBounds = () => this.getBounds();
  setBounds(bounds: Partial<Rectangle>): void {
    const before = this.#bounds;
    // Fields not given keep their value. With x at 10 and y at 20, `setBounds({ x: 30.6 })` gives
    // 31 and 20 and emits just "move".
    this.#bounds = roundAll({ ...before, ...bounds });
    const { x, y, width, height } = this.#bounds;
    // A hidden or filling window only remembers the bounds; `#arrange` applies them when it
    // returns to normal.
    if (this.#isVisible && this.#state === "normal") this.#ask(() => this.#update(toNative(this.#bounds)));
    if (x !== before.x || y !== before.y) this.emit("move");
    if (width !== before.width || height !== before.height) this.emit("resize");
  }
  getPosition = () => [this.getBounds().x, this.getBounds().y];
  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }
  getSize = () => [this.getBounds().width, this.getBounds().height];
  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }
  #centered(): Rectangle {
    const { workArea } = screen.getPrimaryDisplay();
    const { width, height } = this.#bounds;
    // A window of 800 in a work area of 1920 that starts at 0 lands at 560; one wider than the
    // area starts at its left edge.
    const x = workArea.x + Math.max(0, workArea.width - width) / 2;
    const y = workArea.y + Math.max(0, workArea.height - height) / 2;
    return roundAll({ x, y, width, height });
  }
  center(): void {
    this.setBounds(this.#centered());
  }

  loadURL(url: string): Promise<void> {
    return this.#page.loadURL(url);
  }
  loadFile(path: string, { query, search, hash }: LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path);
    // `search` wins over `query`; with neither, the address gets no query.
    url.search = search ?? new URLSearchParams(query).toString();
    url.hash = hash ?? "";
    return this.loadURL(url.href);
  }
  capturePage(area?: Rectangle) {
    return this.#page.capturePage(area);
  }
  reload(): void {
    this.#page.reload();
  }

  /**
   * Must stand above the fields that call it, since fields are set in order. What the setter is
   * given as its first argument is stored under the name.
   */
  #keep =
    (name: string) =>
    (...values: unknown[]): void => {
      this.kept[name] = values[0];
    };

  setAlwaysOnTop = this.#keep("alwaysOnTop");
  isAlwaysOnTop = () => Boolean(this.kept.alwaysOnTop);
  setContentProtection = this.#keep("contentProtection");
  setSkipTaskbar = this.#keep("skipTaskbar");
  setIgnoreMouseEvents = this.#keep("ignoreMouseEvents");
  setFocusable = this.#keep("focusable");
  isFocusable = () => this.kept.focusable !== false;
  setMovable = this.#keep("movable");
  isMovable = () => this.kept.movable !== false;
  setResizable = this.#keep("resizable");
  setOpacity = this.#keep("opacity");
  setTitle = this.#keep("title");
  setIcon = this.#keep("icon");
  setMenu = this.#keep("menu");
  /**
   * Called without an argument it stores undefined, which forgets the menu.
   */
  removeMenu = this.#keep("menu");
  setMenuBarVisibility = this.#keep("menuBarVisibility");
  setAutoHideMenuBar = this.#keep("autoHideMenuBar");
  setMinimumSize = this.#keep("minimumSize");
  setBackgroundColor = this.#keep("backgroundColor");
  setVisibleOnAllWorkspaces = this.#keep("visibleOnAllWorkspaces");
  setProgressBar = this.#keep("progressBar");
  flashFrame = this.#keep("flashFrame");
}

export const findWindow = (test: (window: BrowserWindow) => boolean) => windows.find(test);
