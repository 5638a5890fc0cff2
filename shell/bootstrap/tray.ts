/*
 * Holds one tray icon and the state around it in a closure that the returned functions share. A
 * change of the batch flag rebuilds the whole menu, so the entry for stopping follows the flag.
 * The flag may be set before openTray: without an icon the new menu goes nowhere, and openTray
 * builds one from the flag as it then stands.
 */
import type { BrowserWindow, Tray } from "electron";
import { send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { buildTrayMenu } from "./menus";

export interface TrayDependencies extends Pick<typeof import("electron"), "Menu" | "Tray"> {
  getAssetPath: (fileName: string) => string;
  getMainWindow: () => BrowserWindow | null;
  quit: () => void;
}

const FRAME_COUNT = 12;

/** Keeps the tray icon, which brings a hidden window back, and what it shows while resumes are built. */
export function createTrayKeeper({ Menu, Tray, getAssetPath, getMainWindow, quit }: TrayDependencies) {
  let appTray: Tray | null = null;
  let blinkInterval: NodeJS.Timeout | null = null;
  let animationFrameIndex = 0;
  let batchRunning = false;

  // The files count from 1, so index 0 gives tray-building-1.ico and index 11 gives
  // tray-building-12.ico.
  const getTrayBuildingFramePaths = () =>
    Array.from({ length: FRAME_COUNT }, (_, index) => getAssetPath(`tray-building-${index + 1}.ico`));

  function stopBatch(): void {
    const page = getMainWindow()?.webContents;
    // Without a window nobody can be told, yet the flag is still cleared and the menu loses its
    // entry.
    if (page) send(page, bridgeMembers.onBatchStop);
    setBatchRunning(false);
  }

  function updateTrayMenu(): void {
    const showApp = () => getMainWindow()?.show();
    const items = buildTrayMenu({ showApp, stopBatch: batchRunning ? stopBatch : undefined, quit });
    appTray?.setContextMenu(Menu.buildFromTemplate(items));
  }

  function setBatchRunning(active: boolean): void {
    batchRunning = active;
    updateTrayMenu();
  }

  function toggleWindow(): void {
    const window = getMainWindow();
    // Systems count a minimised window as visible; whoever looks for it does not.
    if (window?.isVisible() && !window.isMinimized()) window.hide();
    else window?.show();
  }

  function openTray(): void {
    // The variable also keeps the icon alive: Electron removes the icon of a Tray that is garbage
    // collected.
    appTray = new Tray(getAssetPath("tray.ico"));
    appTray.setToolTip("Kestrova");
    // On macOS a click opens the menu.
    if (process.platform !== "darwin") appTray.on("click", toggleWindow);
    updateTrayMenu();
  }

  return {
    openTray,
    getAppTray: () => appTray,
    getTrayBuildingFramePaths,
    getTrayBlinkInterval: () => blinkInterval,
    // Only stores the timer. Setting another one, or null, does not clear the one before.
    setTrayBlinkInterval: (timer: NodeJS.Timeout | null) => {
      blinkInterval = timer;
    },
    getTrayAnimationFrameIndex: () => animationFrameIndex,
    setTrayAnimationFrameIndex: (index: number) => {
      animationFrameIndex = index;
    },
    setBatchRunning,
  };
}
