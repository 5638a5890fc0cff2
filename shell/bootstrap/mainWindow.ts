import { join } from "node:path";
import type { BrowserWindow, BrowserWindowConstructorOptions, Screen } from "electron";
import { send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import {
  DEFAULT_PAGE_ADDRESS,
  isDevelopmentMode,
  isTruthyEnvFlag,
  PAGE_ADDRESS_VARIABLE,
  shouldUseCustomWindowFrame,
} from "../utils/runtime";
import { isWebAddress, ruleForNavigation } from "./navigation";
import { leaveToTray } from "./trayPlace";

export interface MainWindowDependencies
  extends Pick<typeof import("electron"), "app" | "BrowserWindow" | "screen" | "systemPreferences"> {
  iconPath: string;
  /** The bridge script. */
  preloadPath: string;
  openInBrowser: (address: string) => void;
  isQuitting: () => boolean;
  /** What the tray's "Quit" does. */
  quit: () => void;
}

export const DEFAULT_ZOOM_FACTOR = 0.8;

const grantedPermissions = new Set<string>([
  "media",
  "microphone",
  "camera",
  "audioCapture",
  "videoCapture",
  // Asked first; then the user chooses the screen.
  "display-capture",
]);

/** The view wants that much room. A window that must be larger than its display can't be maximised everywhere. */
function leastSize(screen: Pick<Screen, "getAllDisplays">) {
  const areas = screen.getAllDisplays().map(({ workArea }) => workArea);
  return {
    minWidth: Math.min(1180, ...areas.map(({ width }) => width)),
    minHeight: Math.min(820, ...areas.map(({ height }) => height)),
  };
}

function windowOptions({
  iconPath,
  preloadPath,
  screen,
}: MainWindowDependencies): BrowserWindowConstructorOptions {
  const customFrame = shouldUseCustomWindowFrame();
  return {
    width: 1500,
    height: 960,
    ...leastSize(screen),
    backgroundColor: "#000000",
    frame: !customFrame,
    titleBarStyle: customFrame ? "default" : "hiddenInset",
    titleBarOverlay: false,
    // Within the strip that the workspace leaves free, also at its smallest zoom.
    ...(!customFrame && { trafficLightPosition: { x: 12, y: 5 } }),
    autoHideMenuBar: true,
    icon: iconPath,
    webPreferences: {
      preload: preloadPath,
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: false,
      webSecurity: true,
      allowRunningInsecureContent: false,
      // The viewer for PDF documents is one; without it a resume in a frame is downloaded instead.
      plugins: true,
    },
  };
}

/** On macOS menus have no place in a window, and windows no way to hide them. */
function hideMenu(window: BrowserWindow): void {
  if (!shouldUseCustomWindowFrame()) return;
  window.setMenuBarVisibility(false);
  window.removeMenu();
}

function emitMainWindowMaximizedState(window: BrowserWindow): void {
  if (window.isDestroyed()) return;
  send(window.webContents, bridgeMembers.onWindowMaximizedChanged, { isMaximized: window.isMaximized() });
}

export function bringToFront(window: BrowserWindow): void {
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

/** On macOS a window that is hidden in full screen leaves its black screen behind. */
function hideWindow(window: BrowserWindow): void {
  if (process.platform !== "darwin" || !window.isFullScreen()) {
    window.hide();
    return;
  }
  window.once("leave-full-screen", () => window.hide());
  window.setFullScreen(false);
}

const REVIVAL_PAUSE_MS = 10_000;

/** A page whose process died leaves an empty window. One that dies at each start is not loaded without end. */
function reviveDeadPage(window: BrowserWindow, app: MainWindowDependencies["app"]): void {
  let lastDeath = Number.NEGATIVE_INFINITY;
  window.webContents.on("render-process-gone", (_event, { reason }) => {
    if (reason === "clean-exit") return;
    console.error("[shell] The page's process has gone:", reason);
    const pause = Date.now() - lastDeath < REVIVAL_PAUSE_MS ? REVIVAL_PAUSE_MS : 0;
    lastDeath = Date.now();
    setTimeout(() => {
      if (!window.isDestroyed()) showWorkspace(window, app);
    }, pause);
  });
}

/** The page gets microphone, camera and screen, and nothing else that a web page may ask for. */
function limitPermissions(
  { webContents: { session } }: BrowserWindow,
  { systemPreferences }: Pick<MainWindowDependencies, "systemPreferences">,
): void {
  session.setPermissionRequestHandler((_page, permission, answer, details) => {
    const isMicrophone =
      permission === "media" && "mediaTypes" in details && details.mediaTypes?.includes("audio");
    // There the person is asked by the system, too, and until they answer the microphone is silent.
    if (isMicrophone && process.platform === "darwin")
      systemPreferences.askForMediaAccess("microphone").then(answer, () => answer(false));
    else answer(grantedPermissions.has(permission));
  });
  session.setPermissionCheckHandler((_page, permission) => grantedPermissions.has(permission));
}

/** The window shows the workspace and nothing else: web addresses open in the user's browser. */
function keepToWorkspace(window: BrowserWindow, openInBrowser: (address: string) => void): void {
  const { webContents } = window;
  webContents.setWindowOpenHandler(({ url }) => {
    if (isWebAddress(url)) openInBrowser(url);
    return { action: "deny" };
  });
  webContents.on("will-navigate", (event) => {
    const rule = ruleForNavigation(webContents.getURL(), event.url);
    if (rule !== "proceed") event.preventDefault();
    if (rule === "browser") openInBrowser(event.url);
  });
}

function addDeveloperKeys({ webContents }: BrowserWindow, isDevelopment: boolean): void {
  webContents.on("before-input-event", (event, { type, key, control, shift }) => {
    if (key === "F12") {
      event.preventDefault();
      if (type === "keyDown") webContents.toggleDevTools();
    } else if (control && shift && key.toLowerCase() === "i" && !isDevelopment) {
      event.preventDefault();
    }
  });
}

/** The built page, or the development server's. */
async function loadWorkspacePage(window: BrowserWindow, app: MainWindowDependencies["app"]): Promise<void> {
  if (!isDevelopmentMode(app)) {
    await window.loadFile(join(app.getAppPath(), "dist", "page", "index.html"));
    return;
  }
  if (isTruthyEnvFlag(process.env.KESTROVA_DEVTOOLS)) window.webContents.openDevTools({ mode: "detach" });
  await window.loadURL(process.env[PAGE_ADDRESS_VARIABLE] || DEFAULT_PAGE_ADDRESS);
}

export function showWorkspace(window: BrowserWindow, app: MainWindowDependencies["app"]): void {
  loadWorkspacePage(window, app).catch((error) => {
    // Whoever quits at once has not been let down.
    if (!window.isDestroyed()) console.error("[shell] The page did not load", error);
  });
}

/** Opens the main window with the rules its page lives under; the page is loaded afterwards. */
export function openMainWindow(dependencies: MainWindowDependencies): BrowserWindow {
  const { app, BrowserWindow, openInBrowser, isQuitting, quit } = dependencies;
  const window = new BrowserWindow(windowOptions(dependencies));
  hideMenu(window);

  const emitMaximizedState = () => emitMainWindowMaximizedState(window);
  // Electron's own "ready-to-show" comes only for windows that are still out of sight.
  window.webContents.once("dom-ready", () => {
    hideMenu(window);
    window.webContents.setZoomFactor(DEFAULT_ZOOM_FACTOR);
    window.show();
    emitMaximizedState();
  });
  window.on("maximize", emitMaximizedState);
  window.on("unmaximize", emitMaximizedState);
  window.maximize();

  window.on("close", (event) => {
    if (isQuitting()) return;
    event.preventDefault();
    void leaveToTray(() => hideWindow(window), quit);
  });
  reviveDeadPage(window, app);
  limitPermissions(window, dependencies);
  keepToWorkspace(window, openInBrowser);
  addDeveloperKeys(window, isDevelopmentMode(app));
  return window;
}
