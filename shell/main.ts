import { join } from "node:path";
import {
  app,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  Notification,
  nativeImage,
  net,
  powerMonitor,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  Tray,
} from "electron";
import { autoUpdater } from "electron-updater";
import { createAppShell } from "./bootstrap/appShell";
import { followLauncher } from "./bootstrap/launcher";
import { registerQuitHold } from "./ipc/liveSession";
import { registerAiIpcHandlers } from "./ipc/registerAiIpc";
import { registerSystemIpcHandlers } from "./ipc/registerSystemIpc";
import { registerWindowTrayIpcHandlers } from "./ipc/registerWindowTrayIpc";
import { createUpdates } from "./updates/updates";
import { registerWindowCapturePolicy } from "./utils/captureExclusion";
import { loadEnvironmentFile } from "./utils/environmentFile";

// Before anything can open a window: stealth covers each from its first moment.
app.on("browser-window-created", (_event, window) => registerWindowCapturePolicy(window));

loadEnvironmentFile({
  installed: app.isPackaged,
  appDir: app.getAppPath(),
  workingDir: process.cwd(),
  resourcesDir: process.resourcesPath,
});

if (process.platform === "win32") app.setAppUserModelId("com.moldrin.kestrova");
app.setName("Kestrova");
// The workspace is a page on disk. It reads its own files, and it needs the microphone, which only a secure
// origin gets.
app.commandLine.appendSwitch("allow-file-access-from-files");
app.commandLine.appendSwitch("unsafely-treat-insecure-origin-as-secure", "file://");
// The other side of a call is heard by itself on Windows and on an installed macOS application alone.
if (process.platform === "linux") {
  app.commandLine.appendSwitch("enable-features", "PulseaudioLoopbackForScreenShare");
} else if (process.platform === "darwin" && !app.isPackaged) {
  // The newer way needs a text in the Info.plist of whichever program started us, and stays silent without.
  app.commandLine.appendSwitch("disable-features", "MacCatapLoopbackAudioForScreenShare");
}

const appShell = createAppShell({
  app,
  BrowserWindow,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  powerMonitor,
  protocol,
  screen,
  session,
  shell,
  systemPreferences,
  Tray,
  preloadPath: join(import.meta.dirname, "preload.cjs"),
  onWindowOpened: () => answerOverlay.registerStoredShortcuts(),
  quit: () => quitWhenSure(),
  updates: createUpdates({ app, autoUpdater, BrowserWindow, ipcMain, Notification }),
});
appShell.start();

// Every channel exists before the platform is ready, and so before a page can call it.
registerWindowTrayIpcHandlers({ ipcMain, ...appShell });
const answerOverlay = registerAiIpcHandlers({
  app,
  BrowserWindow,
  globalShortcut,
  ipcMain,
  screen,
  session,
  shell,
  scriptFolder: import.meta.dirname,
  getMainWindow: appShell.getMainWindow,
});
registerSystemIpcHandlers({
  app,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  ipcMain,
  nativeImage,
  net,
  Notification,
  safeStorage,
  screen,
  shell,
  systemPreferences,
  scriptFolder: import.meta.dirname,
  suspendForRegionPick: answerOverlay.suspendForRegionPick,
  getAssetPath: appShell.getAssetPath,
  getMainWindow: appShell.getMainWindow,
});

const quitWhenSure = registerQuitHold({ app, ipcMain, getMainWindow: appShell.getMainWindow });
followLauncher(app);
// A quit that waits, or that the person thinks better of, leaves the window as it is.
app.on("before-quit", ({ defaultPrevented }) => void (defaultPrevented || appShell.markQuitting()));
app.on("will-quit", answerOverlay.dispose);
app.on("window-all-closed", () => {
  // On macOS the application stays, and the dock brings the window back.
  if (process.platform !== "darwin") app.quit();
});
