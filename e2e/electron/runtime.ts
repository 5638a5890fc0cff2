/**
 * Electron as its type file and documentation describe it, without a window on any screen: it refuses what it does not
 * have, what comes before it is ready, and what is asked of an object that was destroyed. Each refusal is noted, since the
 * application may catch it.
 */
import { EventEmitter } from "node:events";
import { mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { Rectangle } from "electron";
import { findDeclared } from "./declared";

type PermissionRequest = (
  page: object,
  permission: string,
  answer: (isGranted: boolean) => void,
  details: object,
) => void;

export interface Surroundings {
  platform: NodeJS.Platform;
  /** For the application's own files. */
  folder: string;
  /** Each list of sources asks the person, and names their choice anew, as Wayland's dialog does. */
  asksForSources: boolean;
}

type Played = Record<string | symbol, unknown>;

/** Node's own, and what an `await` looks for. */
const isOfNode = (name: string) => name in EventEmitter.prototype || name.startsWith("_") || name === "then";

export function createRuntime({ platform, folder, asksForSources }: Surroundings) {
  const refusals: string[] = [];
  let isReady = false;
  let listings = 0;
  let isScreenKept = false;
  let isMicrophoneKept = false;

  function refuse(text: string): never {
    refusals.push(text);
    throw new TypeError(text);
  }

  /** Lets through what the type file has, and of that only what is played here. */
  function strict<Thing extends object>(className: string, thing: Thing, { early = false } = {}): Thing {
    return new Proxy(thing as Played, {
      get(target, name) {
        if (typeof name === "symbol" || isOfNode(name)) return target[name];
        const systems = findDeclared("members", className, name);
        if (systems === undefined) refuse(`${className} has no "${name}"`);
        // A window has all its methods everywhere, some without effect.
        if (className !== "BrowserWindow" && systems && !systems.includes(platform)) return undefined;
        if (!early && !isReady) refuse(`${className}.${name} before the application is ready`);
        if (target.isGone && name !== "isDestroyed")
          refuse(`${className}.${name}: Object has been destroyed`);
        if (!(name in target)) refuse(`${className}.${name} is not played`);
        return target[name];
      },
    }) as Thing;
  }

  /** Refuses whoever waits for what is never sent. */
  function knowEvents<Emitter extends EventEmitter>(className: string, emitter: Emitter): Emitter {
    emitter.on("newListener", (name: string) => {
      // Node waits for failures by itself, beside whatever it is told to wait for.
      if (name === "error" || findDeclared("events", className, name) !== undefined) return;
      refuse(`${className} never sends "${name}"`);
    });
    return emitter;
  }

  const event = () => {
    const sent = {
      defaultPrevented: false,
      preventDefault: () => void Object.assign(sent, { defaultPrevented: true }),
    };
    return sent;
  };
  const nothing = () => {};
  const image = { isEmpty: () => false, toDataURL: () => `data:image/png;base64,${"A".repeat(64)}` };

  const display = (id: number, x: number) => {
    const bounds = { x, y: 0, width: 1920, height: 1080 };
    return { id, bounds, workArea: bounds, scaleFactor: 1 };
  };
  const displays = [display(1, 0), display(2, 1920)];
  const nearest = ({ x }: { x: number }) => displays[x < 1920 ? 0 : 1];

  let answerCapture: (request: object, answer: (streams: unknown) => void) => void = nothing;
  let answerPermission: PermissionRequest = nothing;
  let storageWritings = 0;
  const session = strict("Session", {
    flushStorageData: () => void storageWritings++,
    setProxy: async () => {},
    // Nobody answers there.
    resolveProxy: async () => "PROXY 127.0.0.1:1",
    setPermissionRequestHandler: (handler: PermissionRequest) => {
      answerPermission = handler;
    },
    setPermissionCheckHandler: nothing,
    setDisplayMediaRequestHandler: (handler: typeof answerCapture) => {
      answerCapture = handler;
    },
  });

  function openPage(preload: string) {
    let url = "";
    const page = Object.assign(knowEvents("WebContents", new EventEmitter()), {
      isGone: false,
      heard: [] as [channel: string, ...payload: unknown[]][],
      session,
      isDestroyed: () => page.isGone,
      send: (...message: [string, ...unknown[]]) => void page.heard.push(structuredClone(message)),
      getURL: () => url,
      executeJavaScript: async () => {},
      getZoomFactor: () => 0.8,
      startDrag: nothing,
      ...Object.fromEntries(
        ["setZoomFactor", "setWindowOpenHandler", "setBackgroundThrottling", "toggleDevTools"].map((name) => [
          name,
          nothing,
        ]),
      ),
    });
    async function load(address: string): Promise<void> {
      if (preload) readFileSync(preload);
      url = address;
      await null;
      for (const name of ["did-navigate", "dom-ready", "did-finish-load"]) page.emit(name, event());
    }
    return { page, load };
  }

  const windows: BrowserWindow[] = [];

  class BrowserWindow extends EventEmitter {
    static getAllWindows = () => [...windows];
    isGone = false;

    constructor(options: Rectangle & { show?: boolean; webPreferences?: { preload?: string } }) {
      super();
      if (!isReady) refuse("BrowserWindow before the application is ready");
      for (const option of Object.keys(options)) {
        if (findDeclared("members", "BrowserWindowConstructorOptions", option) === undefined)
          refuse(`BrowserWindow has no option "${option}"`);
      }
      const { page, load } = openPage(options.webPreferences?.preload ?? "");
      const state = { bounds: { ...options }, isVisible: options.show !== false, isFullScreen: false };
      const setVisible = (isVisible: boolean) => () => void Object.assign(state, { isVisible });
      const idle =
        "setMenuBarVisibility removeMenu maximize unmaximize minimize restore focus center moveTop setMovable setFocusable setIgnoreMouseEvents setAlwaysOnTop setContentProtection setSkipTaskbar setVisibleOnAllWorkspaces";
      const window = Object.assign(knowEvents("BrowserWindow", this), {
        ...Object.fromEntries(idle.split(" ").map((name) => [name, nothing])),
        webContents: strict("WebContents", page),
        loadURL: load,
        loadFile: (path: string) => load(pathToFileURL(path).href),
        getBounds: () => state.bounds,
        setBounds: (bounds: Rectangle) => Object.assign(state, { bounds }),
        isVisible: () => state.isVisible,
        isMinimized: () => false,
        isMaximized: () => true,
        isFullScreen: () => state.isFullScreen,
        setFullScreen: (isFullScreen: boolean) => {
          state.isFullScreen = isFullScreen;
          window.emit(isFullScreen ? "enter-full-screen" : "leave-full-screen");
        },
        show: setVisible(true),
        showInactive: setVisible(true),
        hide: setVisible(false),
        isDestroyed: () => this.isGone,
        close: () => {
          const closing = event();
          window.emit("close", closing);
          // The page is asked first, so the window goes a moment later.
          if (!closing.defaultPrevented) setImmediate(window.destroy);
        },
        destroy: () => {
          if (this.isGone) return;
          windows.splice(windows.indexOf(seen), 1);
          page.isGone = true;
          this.isGone = true;
          page.emit("destroyed");
          window.emit("closed");
          if (windows.length === 0) app.emit("window-all-closed");
        },
      });
      const seen: BrowserWindow = strict("BrowserWindow", window);
      windows.push(seen);
      app.emit("browser-window-created", event(), seen);
      // biome-ignore lint/correctness/noConstructorReturn: the application must get the strict one.
      return seen;
    }
  }

  let hasEnded = false;
  const app = Object.assign(knowEvents("App", new EventEmitter()), {
    isPackaged: false,
    name: "Kestrova",
    commandLine: strict(
      "CommandLine",
      { appendSwitch: () => isReady && refuse("A switch that comes too late") },
      { early: true },
    ),
    setName: nothing,
    setAppUserModelId: nothing,
    getVersion: () => "1.0.0",
    getAppPath: () => process.cwd(),
    getPath(name: string) {
      mkdirSync(join(folder, name), { recursive: true });
      return join(folder, name);
    },
    whenReady: () => ready,
    requestSingleInstanceLock: () => true,
    quit() {
      const quitting = event();
      app.emit("before-quit", quitting);
      if (quitting.defaultPrevented) return;
      const open = BrowserWindow.getAllWindows() as unknown as Electron.BrowserWindow[];
      for (const window of open) window.close();
      app.once("window-all-closed", end);
      if (open.length === 0) end();
    },
  });
  function end(): void {
    if (hasEnded) return;
    app.emit("will-quit", event());
    app.emit("quit", event(), 0);
    hasEnded = true;
  }
  let beginReady = nothing;
  const ready = new Promise<void>((resolve) => {
    beginReady = resolve;
  });

  const handlers = new Map<string, (event: object, ...sent: unknown[]) => unknown>();
  const ipcMain = Object.assign(new EventEmitter(), { handle: handlers.set.bind(handlers) });
  const trays: (EventEmitter & { menu?: { label?: string; click?: () => void }[] })[] = [];
  const shortcuts = new Map<string, () => void>();
  const powerMonitor = knowEvents("PowerMonitor", new EventEmitter());

  class Tray {
    constructor(path: string) {
      readFileSync(path);
      const idle = ["setToolTip", "setTitle", "setImage"].map((name) => [name, nothing]);
      const tray = Object.assign(knowEvents("Tray", new EventEmitter()), Object.fromEntries(idle), {
        isDestroyed: () => false,
        setContextMenu: (menu: object[]) => Object.assign(tray, { menu }),
      });
      trays.push(tray);
      // biome-ignore lint/correctness/noConstructorReturn: the application must get the strict one.
      return strict("Tray", tray);
    }
  }

  const electron = {
    app: strict("App", app, { early: true }),
    BrowserWindow,
    ipcMain: strict("IpcMain", ipcMain, { early: true }),
    Menu: { buildFromTemplate: (items: object[]) => items, setApplicationMenu: nothing },
    Tray,
    Notification: Object.assign(
      class extends EventEmitter {
        show = nothing;
      },
      { isSupported: () => true },
    ),
    autoUpdater: new EventEmitter(),
    clipboard: strict("Clipboard", { writeText: nothing }),
    desktopCapturer: strict("DesktopCapturer", {
      async getSources() {
        listings += 1;
        // A text and no error, as Electron has it.
        if (isScreenKept) throw "Failed to get sources.";
        // Its one source counts as a window, whatever was chosen.
        if (asksForSources)
          return [
            { id: `window:${listings}:0`, name: "Call", display_id: "", thumbnail: image, appIcon: null },
          ];
        return displays.map(({ id }) => ({
          id: `screen:${id}:0`,
          name: "Screen",
          display_id: String(id),
          thumbnail: image,
          appIcon: null,
        }));
      },
    }),
    dialog: strict(
      "Dialog",
      { showErrorBox: (title: string, text: string) => refuse(`${title}: ${text}`) },
      { early: true },
    ),
    globalShortcut: strict("GlobalShortcut", {
      register: (keys: string, run: () => void) => Boolean(shortcuts.set(keys, run)),
      unregister: (keys: string) => shortcuts.delete(keys),
      unregisterAll: () => shortcuts.clear(),
    }),
    nativeImage: { createFromPath: () => image, createFromDataURL: () => image },
    net: strict("Net", {
      fetch: async () => new Response(`<main>${"Nurse for nights. ".repeat(40)}</main>`),
    }),
    powerMonitor: strict("PowerMonitor", powerMonitor),
    protocol: strict(
      "Protocol",
      {
        registerSchemesAsPrivileged: () => isReady && refuse("Privileges of a scheme that come too late"),
        handle: () => isReady || refuse("protocol.handle before the application is ready"),
      },
      { early: true },
    ),
    safeStorage: strict("SafeStorage", { isAsyncEncryptionAvailable: async () => false }),
    screen: strict("Screen", {
      getAllDisplays: () => displays,
      getPrimaryDisplay: () => displays[0],
      getDisplayNearestPoint: nearest,
      getDisplayMatching: nearest,
      getCursorScreenPoint: () => ({ x: 0, y: 0 }),
    }),
    session: {
      get defaultSession() {
        return session;
      },
    },
    shell: strict("Shell", { openExternal: async () => {}, openPath: async () => "" }),
    systemPreferences: strict("SystemPreferences", {
      getMediaAccessStatus: () => (isScreenKept ? "denied" : "granted"),
      askForMediaAccess: async () => !isMicrophoneKept,
    }),
  };

  return {
    electron,
    refusals,
    shortcuts,
    trays,
    listings: () => listings,
    /** How often the application had written what its pages store. */
    storageWritings: () => storageWritings,
    /** The computer shuts down. */
    endSystem() {
      if (platform !== "win32") powerMonitor.emit("shutdown", event());
      else for (const window of windows) (window as EventEmitter).emit("query-session-end", event());
    },
    hasEnded: () => hasEnded,
    /** Nobody has allowed the application to see the screen, or they take it back. */
    keepScreen: () => {
      isScreenKept = true;
    },
    beReady() {
      isReady = true;
      app.emit("ready", event(), {});
      beginReady();
    },
    /** What a page asks of the main process. */
    invoke: async (sender: object, channel: string, ...sent: unknown[]) =>
      structuredClone(await handlers.get(channel)?.({ sender }, ...sent)),
    say: (sender: object, channel: string, ...sent: unknown[]) =>
      void ipcMain.emit(channel, { sender }, ...sent),
    /** Asked by the system whether the application may use the microphone, the person says no. */
    keepMicrophone: () => {
      isMicrophoneKept = true;
    },
    /** A page listens to the microphone. */
    listen: () =>
      new Promise<boolean>((resolve) => answerPermission({}, "media", resolve, { mediaTypes: ["audio"] })),
    /** A page captures the screen. */
    capture: () => new Promise<unknown>((resolve) => answerCapture({}, resolve)),
  };
}
