import type { BrowserWindow } from "electron";
import { failureText, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { emptyResumesDir } from "../ipc/files/files";
import type { Updates } from "../updates/updates";
import {
  assetPath,
  getAppDisplayVersion,
  isDevelopmentMode,
  shouldUseCustomWindowFrame,
} from "../utils/runtime";
import { installDisplayMedia } from "./displayMedia";
import { localMediaScheme, serveLocalMedia } from "./localMedia";
import { bringToFront, openMainWindow, showWorkspace } from "./mainWindow";
import { buildNativeAppMenu } from "./menus";
import { keepStorageWritten } from "./pageStorage";
import { buildStartupSplashHtml, invokeSplashUi, openSplash } from "./splash";
import { createTrayKeeper } from "./tray";

type DesktopFacilities = Pick<
  typeof import("electron"),
  | "app"
  | "BrowserWindow"
  | "desktopCapturer"
  | "dialog"
  | "globalShortcut"
  | "ipcMain"
  | "Menu"
  | "powerMonitor"
  | "protocol"
  | "screen"
  | "session"
  | "shell"
  | "systemPreferences"
  | "Tray"
>;

export interface AppShellDependencies extends DesktopFacilities {
  /** The bridge script. */
  preloadPath: string;
  updates: Updates;
  onWindowOpened: () => void;
  /** For the tray. */
  quit: () => void;
}

export type AppShell = ReturnType<typeof createAppShell>;

const PROXY_BYPASS = "<local>,localhost,127.0.0.1,127.0.0.0/8,10.0.0.0/8,172.16.0.0/12,192.168.0.0/16";

async function leaveToFirstInstance({ app, dialog }: DesktopFacilities): Promise<void> {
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
async function failToStart(
  { app, dialog }: DesktopFacilities,
  error: unknown,
  splash?: BrowserWindow,
): Promise<void> {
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

/** Owns the main window, the tray icon and the way from the first moment to both. */
export function createAppShell(dependencies: AppShellDependencies) {
  const { app, BrowserWindow, globalShortcut, Menu, protocol, session, shell, Tray, updates } = dependencies;
  let mainWindow: BrowserWindow | null = null;
  /** While false, closing the main window only hides it. */
  let quitting = false;
  const setQuitting = (isQuitting: boolean) => {
    quitting = isQuitting;
  };

  const getMainWindow = () => (mainWindow?.isDestroyed() ? null : mainWindow);
  const getAssetPath = (fileName: string) =>
    assetPath(fileName, {
      installed: app.isPackaged,
      appDir: app.getAppPath(),
      resourcesDir: process.resourcesPath,
    });

  const { openTray, ...trayOperations } = createTrayKeeper({
    Menu,
    Tray,
    getAssetPath,
    getMainWindow,
    quit: dependencies.quit,
  });

  function openInBrowser(address: string): void {
    shell.openExternal(address).catch((error) => console.warn("[shell] No browser opened", address, error));
  }

  function setApplicationMenu(): void {
    const items = shouldUseCustomWindowFrame() ? null : buildNativeAppMenu(app.name);
    Menu.setApplicationMenu(items && Menu.buildFromTemplate(items));
  }

  function createWindow(appliedUpdate: string): void {
    quitting = false;
    mainWindow = openMainWindow({
      ...dependencies,
      iconPath: getAssetPath("icon.ico"),
      openInBrowser,
      isQuitting: () => quitting,
    });
    installDisplayMedia(dependencies, mainWindow);
    keepStorageWritten(mainWindow, dependencies.powerMonitor);
    const page = mainWindow.webContents;
    page.once("did-finish-load", () => {
      if (appliedUpdate) send(page, bridgeMembers.onAppUpdateApplied, { version: appliedUpdate });
    });
    showWorkspace(mainWindow, app);
    openTray();
    dependencies.onWindowOpened();
  }

  async function openApplication(): Promise<void> {
    const appliedUpdate = updates.showPendingUpdateNotificationIfAny();
    await session.defaultSession.setProxy({ mode: "system", proxyBypassRules: PROXY_BYPASS });
    protocol.handle(localMediaScheme.scheme, serveLocalMedia);
    setApplicationMenu();
    const splash = openSplash(
      BrowserWindow,
      buildStartupSplashHtml(getAppDisplayVersion(app), { initialStatus: "Starting" }),
    );
    // Not to be had any more from a splash that the user closed.
    const splashPage = splash.webContents;
    try {
      if (!isDevelopmentMode(app)) {
        const gate = await updates.runStartupUpdateGate(splashPage, setQuitting);
        // Usually the application quits here.
        if (gate.status === "installing") await gate.failed;
      }
      await invokeSplashUi(splashPage, "setStartupIndeterminate", ["Loading workspace…", "Loading"]);
      if (!splash.isDestroyed()) splash.close();
    } catch (error) {
      await failToStart(dependencies, error, splash);
      return;
    }
    // A "Quit" while the splash was open stands.
    if (quitting) return;
    createWindow(appliedUpdate);
    updates.initAutoUpdateServices(getMainWindow, setQuitting);
  }

  function start(): void {
    if (!app.requestSingleInstanceLock()) {
      void leaveToFirstInstance(dependencies);
      return;
    }
    protocol.registerSchemesAsPrivileged([localMediaScheme]);
    app.on("second-instance", () => {
      const window = getMainWindow();
      if (window) bringToFront(window);
    });
    // At the start after a crash.
    emptyResumesDir(app);
    app.on("will-quit", () => {
      globalShortcut.unregisterAll();
      emptyResumesDir(app);
    });
    // Also sent while the application starts: the window then opens when its turn has come.
    app.on("activate", () => getMainWindow()?.show());
    app
      .whenReady()
      .then(openApplication)
      .catch((error) => failToStart(dependencies, error));
  }

  return {
    start,
    markQuitting: () => setQuitting(true),
    getAssetPath,
    getMainWindow,
    ...trayOperations,
  };
}
