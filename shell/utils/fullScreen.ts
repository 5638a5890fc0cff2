import type { BrowserWindow, BrowserWindowConstructorOptions } from "electron";

/** Calls are held in full screen, and there macOS lets nothing above them but a panel that asks for it. */
const isMac = process.platform === "darwin";

export const OVER_FULL_SCREEN: BrowserWindowConstructorOptions = isMac ? { type: "panel" } : {};

export function keepOverFullScreen(window: BrowserWindow): void {
  if (!isMac) return;
  // The last one keeps the application in the dock, which it would leave otherwise.
  window.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true, skipTransformProcessType: true });
}
