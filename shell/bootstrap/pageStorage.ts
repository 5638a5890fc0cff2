import type { BrowserWindow, PowerMonitor } from "electron";

const PAUSE_MS = 30_000;

/**
 * Chromium writes what a page stores when it sees fit: after long typing, many minutes later. A process that is ended, as
 * Windows does when it shuts down, would take all of that with it.
 */
export function keepStorageWritten(
  window: BrowserWindow,
  powerMonitor: Pick<PowerMonitor, "on" | "off">,
): void {
  const { session } = window.webContents;
  const write = () => session.flushStorageData();
  const timer = setInterval(write, PAUSE_MS);
  // The end of the system: Windows tells each window of it, other systems the application.
  window.on("query-session-end", write);
  powerMonitor.on("shutdown", write);
  window.once("closed", () => {
    clearInterval(timer);
    powerMonitor.off("shutdown", write);
  });
}
