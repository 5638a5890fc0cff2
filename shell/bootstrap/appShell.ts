import type { BrowserWindow, Tray } from "electron";
import { failureText, send } from "../../bridge/main";
import { bridgeMembers } from "../../bridge/members";
import { assetPath, getAppDisplayVersion, shouldUseCustomWindowFrame } from "../utils/runtime";
import { installDisplayMedia } from "./displayMedia";
import { localMediaScheme, serveLocalMedia } from "./localMedia";
import { loadWorkspacePage, openMainWindow } from "./mainWindow";
import { buildNativeAppMenu, buildTrayMenu } from "./menus";
import { buildStartupSplashHtml, invokeSplashUi, openSplash } from "./splash";

type DesktopFacilities = Pick<
  typeof import("electron"),
  | "app"
  | "BrowserWindow"
  | "desktopCapturer"
  | "dialog"
  | "globalShortcut"
  | "ipcMain"
  | "Menu"
  | "protocol"
  | "screen"
  | "session"
  | "shell"
  | "Tray"
>;

export interface AppShellDependencies extends DesktopFacilities {
  /** The bridge script. */
  preloadPath: string;
}

export type AppShell = ReturnType<typeof createAppShell>;

const PROXY_BYPASS = "<local>,localhost,127.0.0.1,127.0.0.0/8,10.0.0.0/8,172.16.0.0/12,192.168.0.0/16";
const TRAY_FRAME_COUNT = 12;

/** Owns the main window, the tray icon and the way from the first moment to both. */
export function createAppShell(dependencies: AppShellDependencies) {
  const { app, BrowserWindow, dialog, globalShortcut, Menu, protocol, session, shell, Tray } = dependencies;
  let mainWindow: BrowserWindow | null = null;
  let appTray: Tray | null = null;
  let trayBlinkInterval: NodeJS.Timeout | null = null;
  let trayAnimationFrameIndex = 0;
  let batchRunning = false;
  /** While false, closing the main window only hides it. */
  let quitting = false;

  const getAssetPath = (fileName: string) =>
    assetPath(fileName, {
      installed: app.isPackaged,
      appDir: app.getAppPath(),
      resourcesDir: process.resourcesPath,
    });
  const getTrayBuildingFramePaths = () =>
    Array.from({ length: TRAY_FRAME_COUNT }, (_, index) => getAssetPath(`tray-building-${index + 1}.ico`));

  function markQuitting(): void {
    quitting = true;
  }

  function openInBrowser(address: string): void {
    shell.openExternal(address).catch((error) => console.warn("[shell] No browser opened", address, error));
  }

  function setApplicationMenu(): void {
    const menu = shouldUseCustomWindowFrame() ? null : Menu.buildFromTemplate(buildNativeAppMenu(app.name));
    Menu.setApplicationMenu(menu);
  }

  function updateTrayMenu(): void {
    const stopBatch = () => {
      if (mainWindow) send(mainWindow.webContents, bridgeMembers.onBatchStop);
      setBatchRunning(false);
    };
    const menu = buildTrayMenu({
      showApp: () => mainWindow?.show(),
      stopBatch: batchRunning ? stopBatch : undefined,
      quit: () => {
        markQuitting();
        app.quit();
      },
    });
    appTray?.setContextMenu(Menu.buildFromTemplate(menu));
  }

  function setBatchRunning(active: boolean): void {
    batchRunning = Boolean(active);
    updateTrayMenu();
  }

  function createTray(): void {
    appTray = new Tray(getAssetPath("icon.ico"));
    appTray.setToolTip("Kestrova");
    appTray.on("click", () => (mainWindow?.isVisible() ? mainWindow.hide() : mainWindow?.show()));
    updateTrayMenu();
  }

  function createWindow(): void {
    quitting = false;
    setApplicationMenu();
    mainWindow = openMainWindow({
      app,
      BrowserWindow,
      iconPath: getAssetPath("icon.ico"),
      preloadPath: dependencies.preloadPath,
      openInBrowser,
      isQuitting: () => quitting,
    });
    installDisplayMedia(dependencies, mainWindow);
    loadWorkspacePage(mainWindow, app).catch((error) =>
      console.error("[shell] The page did not load", error),
    );
    createTray();
  }

  async function leaveToFirstInstance(): Promise<void> {
    await app.whenReady();
    try {
      await dialog.showMessageBox({
        type: "warning",
        title: "Already running",
        message: "Kestrova is already running.",
        detail: "Closing this additional instance.",
        buttons: ["OK"],
      });
    } catch {
      // It closes all the same.
    }
    app.quit();
  }

  /** Tells why there will be no workspace, on the splash while it is open, and quits when the user closes that. */
  async function failToStart(error: unknown, splash?: BrowserWindow): Promise<void> {
    console.error("[shell] Unable to start", error);
    const message = failureText(error, "404 Internal Server Error");
    if (!splash || splash.isDestroyed()) {
      dialog.showErrorBox("Unable to start", message);
      app.quit();
      return;
    }
    splash.webContents.on("console-message", (event) => {
      if (event.message !== "CLOSE_APP") return;
      splash.close();
      app.quit();
    });
    await invokeSplashUi(splash.webContents, "showError", [message]);
  }

  async function openApplication(): Promise<void> {
    await session.defaultSession.setProxy({ mode: "system", proxyBypassRules: PROXY_BYPASS });
    protocol.handle(localMediaScheme.scheme, serveLocalMedia);
    setApplicationMenu();
    const splash = openSplash(
      BrowserWindow,
      buildStartupSplashHtml(getAppDisplayVersion(app), { initialStatus: "Starting" }),
    );
    try {
      await invokeSplashUi(splash.webContents, "setStartupIndeterminate", ["Loading workspace…", "Loading"]);
      if (!splash.isDestroyed()) splash.close();
    } catch (error) {
      await failToStart(error, splash);
      return;
    }
    // Closing the splash, or "Quit" while it is open, ends the application.
    if (!quitting) createWindow();
  }

  function start(): void {
    if (!app.requestSingleInstanceLock()) {
      void leaveToFirstInstance();
      return;
    }
    protocol.registerSchemesAsPrivileged([localMediaScheme]);
    app.on("second-instance", () => {
      if (mainWindow?.isMinimized()) mainWindow.restore();
      mainWindow?.show();
      mainWindow?.focus();
    });
    app.on("will-quit", () => globalShortcut.unregisterAll());
    // Also sent while the application starts: the window then opens when its turn has come.
    app.on("activate", () => mainWindow?.show());
    app.whenReady().then(openApplication).catch(failToStart);
  }

  return {
    start,
    markQuitting,
    getAssetPath,
    getMainWindow: () => mainWindow,
    getAppTray: () => appTray,
    getTrayBuildingFramePaths,
    getTrayBlinkInterval: () => trayBlinkInterval,
    setTrayBlinkInterval: (timer: NodeJS.Timeout | null) => {
      trayBlinkInterval = timer;
    },
    getTrayAnimationFrameIndex: () => trayAnimationFrameIndex,
    setTrayAnimationFrameIndex: (index: number) => {
      trayAnimationFrameIndex = index;
    },
    setBatchRunning,
  };
}
