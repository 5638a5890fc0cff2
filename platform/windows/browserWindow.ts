/*
 * Keeps the state of the application's windows and has the browser's windows follow it. A call
 * first writes its change into the window's place and then asks the frame to act on it, so getters
 * answer at once. News from the browser comes in through nativeChanged and nativeFocused, which
 * emit events only for real differences. A close by request, by destroy or by loss of the
 * browser's window, unless a listener refuses it, leads to one final step that runs once and tells
 * the application when no window is left.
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
import { app, lastWindowClosed, refusable } from "../application/app";
import type { NativeWindow } from "../browser/chromium";
import type { PartOf } from "../partOf";
import { screen } from "./screen";
import { WebContents } from "./webContents";
import { createWindowFrame, type Placement, type WindowFrame, workAreaOf } from "./windowFrame";

const windows: BrowserWindow[] = [];
let lastId = 0;

const roundAll = (bounds: Rectangle): Rectangle =>
  Object.fromEntries(Object.entries(bounds).map(([key, value]) => [key, Math.round(value)])) as never;

/**
 * In a work area of 1920 by 1040 at 0, 0 a window of 800 by 600 lands at 560, 220. One larger than
 * the area starts at the area's top left corner instead of outside it.
 */
function centered({ width, height }: Rectangle): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  const x = workArea.x + Math.max(0, workArea.width - width) / 2;
  const y = workArea.y + Math.max(0, workArea.height - height) / 2;
  return roundAll({ x, y, width, height });
}

/** A window of the application. What is asked of it holds at once for whoever looks; the browser's window follows. */
export class BrowserWindow extends EventEmitter implements PartOf<ElectronWindow> {
  readonly id = ++lastId;
  readonly webContents: ElectronWebContents;
  /** Settings that can't be asked for again, by their names; some have no effect here. */
  readonly kept: Record<string, unknown> = {};
  readonly #page: WebContents;
  readonly #frame: WindowFrame;
  readonly #place: Placement;
  #isFocused = false;
  #isClosing = false;
  #isDestroyed = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { width = 800, height = 600, x, y, alwaysOnTop, skipTaskbar, webPreferences } = options;
    const bounds = { x: x ?? 0, y: y ?? 0, width, height };
    // The frame is handed this very object, and arrange() takes no arguments, so later changes are
    // written into it rather than into a new one.
    this.#place = {
      bounds: x === undefined || y === undefined ? centered(bounds) : bounds,
      shape: "normal",
      isVisible: options.show !== false,
      isMinimized: false,
      isFocusable: options.focusable !== false,
      takesMouse: true,
    };
    this.#frame = createWindowFrame(this.#place, options, {
      // The page does not exist yet when the frame is created. This works because the callback
      // looks it up only when called, so open() must come after both are set.
      opened: (session, targetId) => this.#page.attach(session, targetId),
      lost: () => this.#lost(),
    });
    this.#page = new WebContents(
      {
        setZoom: (factor) => void this.#frame.zoom(factor),
        openDevTools: () => void this.#frame.openDevTools(),
        shown: () => void this.#shownByUser(),
      },
      webPreferences?.preload,
    );
    this.webContents = this.#page as unknown as ElectronWebContents;
    // Only a window that is still hidden gets this event, the usual cue to show it.
    this.#page.once("dom-ready", () => this.isVisible() || this.emit("ready-to-show"));
    windows.push(this);
    // What is asked of the window in the same breath shapes it from its first moment.
    void this.#frame.open();
    if (alwaysOnTop) this.setAlwaysOnTop(true);
    if (skipTaskbar) this.setSkipTaskbar(true);
    app.emit("browser-window-created", {}, this);
  }

  /**
   * A copy, so that closing windows while going through the list skips none.
   */
  static getAllWindows = () => [...windows];

  loadURL(url: string): Promise<void> {
    return this.#page.loadURL(url);
  }
  loadFile(path: string, { query, search, hash }: LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path);
    // A given search string wins over query; otherwise { tab: "2" } becomes "?tab=2".
    url.search = search ?? new URLSearchParams(query).toString();
    url.hash = hash ?? "";
    return this.loadURL(url.href);
  }

  close(): void {
    this.tryClose();
  }
  /** False when the application keeps the window. */
  tryClose(): boolean {
    // A second request during the closing emits no further "close" event. Loss of the browser's
    // window in that time also ends here, as #lost asks through this method.
    if (this.#isDestroyed || this.#isClosing) return true;
    const event = refusable();
    this.emit("close", event);
    if (event.defaultPrevented) return false;
    this.#isClosing = true;
    // "closed" waits until the frame has finished closing, whereas destroy() tells of it at once.
    void this.#frame.close().then(() => this.#ended());
    return true;
  }
  destroy(): void {
    // No "close" event is emitted, so listeners can't refuse. If a close is already under way, its
    // later call of #ended finds the window destroyed and does nothing.
    if (!this.#isClosing) void this.#frame.close();
    this.#ended();
  }
  isDestroyed = () => this.#isDestroyed;

  #ended(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    // The window leaves the list before "closed" is emitted, so listeners see only the others. If
    // one of them opens a new window, the list is not empty and the application is not told that
    // the last one closed.
    windows.splice(windows.indexOf(this), 1);
    this.#page.destroyed();
    this.emit("closed");
    if (windows.length === 0) lastWindowClosed();
  }

  #lost(): void {
    if (this.tryClose()) return;
    // The application keeps the window, so it must be opened anew.
    void this.#frame.open();
    this.loadURL(this.#page.getURL()).catch(() => {});
  }

  show(): void {
    // This has to come first, because focus() does nothing while the window counts as hidden.
    this.showInactive();
    this.focus();
  }
  showInactive(): void {
    if (this.#place.isMinimized) this.restore();
    this.#setVisible(true);
  }
  hide(): void {
    this.#setVisible(false);
  }
  isVisible = () => this.#place.isVisible;

  #setVisible(isVisible: boolean): void {
    if (this.#place.isVisible === isVisible) return;
    this.#place.isVisible = isVisible;
    void this.#frame.arrange();
    this.emit(isVisible ? "show" : "hide");
  }

  /** A hidden window still stands in the task bar, and who clicks it there wants it back. */
  async #shownByUser(): Promise<void> {
    // The page's word may be older than a request to hide it.
    if (!this.#place.isVisible && (await this.#frame.isInSight()) && !this.#place.isVisible) this.show();
  }

  focus(): void {
    if (this.#place.isVisible) void this.#frame.focus(true);
  }
  blur(): void {
    void this.#frame.focus(false);
  }
  isFocused = () => this.#isFocused;

  nativeFocused(id: number): void {
    // The id of another window means that this one has lost the focus.
    const isFocused = this.#frame.isNative(id);
    if (isFocused === this.#isFocused) return;
    this.#isFocused = isFocused;
    this.emit(isFocused ? "focus" : "blur");
  }

  maximize(): void {
    this.#setPlace({ shape: "maximized", isMinimized: false }, "maximize");
  }
  unmaximize(): void {
    // A fullscreen window is left as it is.
    if (this.isMaximized()) this.#setPlace({ shape: "normal" }, "unmaximize");
  }
  isMaximized = () => this.#place.shape === "maximized";
  minimize(): void {
    // The shape stays untouched, so a maximized window comes back maximized on restore().
    this.#setPlace({ isMinimized: true }, "minimize");
  }
  restore(): void {
    this.#setPlace({ isMinimized: false }, "restore");
  }
  isMinimized = () => this.#place.isMinimized;

  /** Tells of a change once the browser's window shows it. */
  #setPlace(changes: Partial<Placement>, event: string): void {
    const isSame = Object.entries(changes).every(
      ([key, value]) => this.#place[key as keyof Placement] === value,
    );
    if (isSame) return;
    // Written before the frame acts, so isMaximized() and isMinimized() already give the new
    // answer while the event is still to come.
    Object.assign(this.#place, changes);
    void this.#frame.arrange().then(() => this.emit(event));
  }

  /** The user moved, sized, maximised or minimised the browser's window. */
  nativeChanged({
    id,
    state = "normal",
    left: x = 0,
    top: y = 0,
    width = 0,
    height = 0,
  }: NativeWindow): void {
    // Reports about other windows, from a frame that is not settled or for a hidden window must
    // not overwrite what the application asked for.
    if (!this.#frame.isNative(id) || !this.#frame.isSettled() || !this.#place.isVisible) return;
    const place = this.#place;
    // A copy is needed, since place itself is changed below and the events depend on the
    // difference.
    const before = { ...place };
    const area = workAreaOf({ ...place, bounds: { x, y, width, height } });
    const fillsScreen = width === area.width && height === area.height;
    place.isMinimized = state === "minimized";
    if (state === "maximized" || state === "fullscreen") place.shape = state;
    // Without a window manager a window that fills the screen still counts as normal.
    else if (state === "normal" && !(fillsScreen && place.shape !== "normal")) {
      place.shape = "normal";
      // The shape is set first because getBounds() gives the work area for any other shape, and
      // listeners of "move" and "resize" may ask for it. The browser's window is already there, so
      // nothing is arranged.
      this.#setBounds({ x, y, width, height });
    }
    // Changes made through #setPlace already stand in place, so a report that merely confirms them
    // emits nothing and each is told once.
    if (place.isMinimized !== before.isMinimized) this.emit(place.isMinimized ? "minimize" : "restore");
    if (place.shape === before.shape) return;
    if (before.shape === "maximized") this.emit("unmaximize");
    if (place.shape === "maximized") this.emit("maximize");
  }

  getBounds = (): Rectangle =>
    this.#place.shape === "normal" ? { ...this.#place.bounds } : workAreaOf(this.#place);
  setBounds(bounds: Partial<Rectangle>): void {
    this.#setBounds(bounds);
    // For a hidden, maximized or fullscreen window the bounds are only stored, and count once it
    // is shown or normal again.
    if (this.#place.isVisible && this.#place.shape === "normal") void this.#frame.arrange();
  }
  #setBounds(bounds: Partial<Rectangle>): void {
    const before = this.#place.bounds;
    const { x, y, width, height } = roundAll({ ...before, ...bounds });
    // A new object replaces the old one, so before keeps its values for the comparisons below.
    this.#place.bounds = { x, y, width, height };
    if (x !== before.x || y !== before.y) this.emit("move");
    if (width !== before.width || height !== before.height) this.emit("resize");
  }
  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }
  getSize = () => [this.getBounds().width, this.getBounds().height];
  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }
  center(): void {
    // Uses the stored normal bounds, even while the window is maximized, and the primary display.
    this.setBounds(centered(this.#place.bounds));
  }

  setAlwaysOnTop(flag: boolean): void {
    this.kept.alwaysOnTop = flag;
    void this.#frame.setManaged("ABOVE", flag);
  }
  setSkipTaskbar(skip: boolean): void {
    this.kept.skipTaskbar = skip;
    void this.#frame.setManaged("SKIP_TASKBAR", skip);
  }

  moveTop(): void {
    void this.#frame.raise();
  }
  setIgnoreMouseEvents(ignore: boolean): void {
    this.kept.ignoreMouseEvents = ignore;
    this.#place.takesMouse = !ignore;
    void this.#frame.applyInput();
  }
  setFocusable(focusable: boolean): void {
    this.kept.focusable = focusable;
    this.#place.isFocusable = focusable;
    void this.#frame.applyInput();
  }

  /**
   * Must stand above the fields that call it, as fields are set up in order. Only the first
   * argument is kept, under the given name, so removeMenu() without arguments stores undefined.
   */
  #keep =
    (name: string) =>
    (...values: unknown[]): void => {
      this.kept[name] = values[0];
    };

  setContentProtection = this.#keep("contentProtection");
  setMovable = this.#keep("movable");
  setResizable = this.#keep("resizable");
  setOpacity = this.#keep("opacity");
  removeMenu = this.#keep("menu");
  setMenuBarVisibility = this.#keep("menuBarVisibility");
  setVisibleOnAllWorkspaces = this.#keep("visibleOnAllWorkspaces");
}
