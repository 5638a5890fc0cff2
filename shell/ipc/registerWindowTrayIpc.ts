/*
 * Lets the page steer the main window and the tray icon over IPC. Window and tray are looked up at
 * the moment of each request, so a missing window gives a fallback answer and a missing or
 * destroyed tray is passed over. The build animation keeps its timer and frame index in the app
 * shell, reached through getters and setters, and a start or stop first clears the timer stored
 * there. A running build is tied to the page that announced it: when that page goes, the tray
 * returns to rest and the batch flag falls.
 */
import type { BrowserWindow, IpcMain, Tray } from "electron";
import { handle } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asText } from "#lib/values";
import type { AppShell } from "../bootstrap/appShell";
import { DEFAULT_ZOOM_FACTOR } from "../bootstrap/mainWindow";
import { whenPageGoes } from "../utils/pageLife";

type TrayDependencies = Pick<
  AppShell,
  | "getAppTray"
  | "getTrayBlinkInterval"
  | "setTrayBlinkInterval"
  | "getTrayAnimationFrameIndex"
  | "setTrayAnimationFrameIndex"
  | "getTrayBuildingFramePaths"
  | "getAssetPath"
>;

export interface WindowTrayDependencies
  extends TrayDependencies,
    Pick<AppShell, "getMainWindow" | "setBatchRunning"> {
  ipcMain: Pick<IpcMain, "handle">;
}

const TRAY_FRAME_MS = 220;

/** What the page asked for, a number or a text that reads as one, within what stays legible. */
function readZoomFactor(value: unknown): number {
  const factor = Number(value);
  // "1.2" gives 1.2, 5 is held to 1.4 and 0.1 is raised to 0.7. Text that is no number becomes NaN
  // and takes the default, but null and "" convert to 0 and so end at 0.7.
  return Number.isFinite(factor) ? Math.min(1.4, Math.max(0.7, factor)) : DEFAULT_ZOOM_FACTOR;
}

/** "50%" beside the tray icon; nothing before there is progress. */
function trayProgressTitle(percent: unknown): string {
  const value = Number(percent);
  return value > 0 ? `${Math.round(value)}%` : "";
}

/** Shows in the tray that resumes are being built, or that it is over. */
function setTrayBuilding(tray: Tray, building: boolean, dependencies: TrayDependencies): void {
  const frames = dependencies.getTrayBuildingFramePaths();
  const showFrame = (index: number) => {
    dependencies.setTrayAnimationFrameIndex(index);
    tray.setImage(frames[index]!);
  };

  // A second start without this would leave two timers pushing the same frame index. clearInterval
  // accepts undefined, which stands for no timer here.
  clearInterval(dependencies.getTrayBlinkInterval() ?? undefined);
  dependencies.setTrayBlinkInterval(null);
  tray.setToolTip(building ? "Kestrova: Building..." : "Kestrova");
  tray.setTitle(building ? "Building" : "");
  if (!building) {
    tray.setImage(dependencies.getAssetPath("tray.ico"));
    return;
  }
  // Shown at once, as the timer brings its first change only after a full interval.
  showFrame(0);
  const timer = setInterval(() => {
    if (!tray.isDestroyed()) {
      // The remainder wraps the index: with three frames it runs 0, 1, 2, 0.
      showFrame((dependencies.getTrayAnimationFrameIndex() + 1) % frames.length);
      return;
    }
    clearInterval(timer);
    // A newer build may have stored its own timer by now; that entry must stay, or nobody could
    // stop it.
    if (dependencies.getTrayBlinkInterval() === timer) dependencies.setTrayBlinkInterval(null);
  }, TRAY_FRAME_MS);
  dependencies.setTrayBlinkInterval(timer);
}

/** The channels by which the page drives its window and the tray icon. */
export function registerWindowTrayIpcHandlers(dependencies: WindowTrayDependencies): void {
  const { ipcMain, getAppTray, getMainWindow, setBatchRunning } = dependencies;

  /** Works on the main window; `missing` is the answer while there is none. */
  function withWindow<Answer>(missing: Answer, work: (window: BrowserWindow) => Answer): Answer {
    const window = getMainWindow();
    return window ? work(window) : missing;
  }
  // Answers true once the action has run and false when there was no window to act on.
  const command = (act: (window: BrowserWindow) => void) =>
    withWindow(false, (window) => {
      act(window);
      return true;
    });
  const withTray = (act: (tray: Tray) => void) => {
    const tray = getAppTray();
    // Electron throws when a destroyed tray is used, so the check comes before any action.
    if (tray && !tray.isDestroyed()) act(tray);
  };

  handle(ipcMain, bridgeMembers.windowMinimize, () => command((window) => window.minimize()));
  handle(ipcMain, bridgeMembers.windowToggleMaximize, () =>
    command((window) => (window.isMaximized() ? window.unmaximize() : window.maximize())),
  );
  handle(ipcMain, bridgeMembers.windowClose, () => command((window) => window.close()));
  handle(ipcMain, bridgeMembers.windowIsMaximized, () => withWindow(false, (window) => window.isMaximized()));
  handle(ipcMain, bridgeMembers.windowGetZoomFactor, () =>
    withWindow(DEFAULT_ZOOM_FACTOR, (window) => window.webContents.getZoomFactor()),
  );
  handle(ipcMain, bridgeMembers.windowSetZoomFactor, (_event, value) =>
    withWindow(DEFAULT_ZOOM_FACTOR, (window) => {
      const factor = readZoomFactor(value);
      window.webContents.setZoomFactor(factor);
      // The page gets the factor that was applied, not the one it asked for: a request for 3
      // answers 1.4.
      return factor;
    }),
  );
  handle(ipcMain, bridgeMembers.setWindowBackgroundThrottling, (_event, allowed) =>
    command((window) => window.webContents.setBackgroundThrottling(Boolean(allowed))),
  );

  const showBuilding = (building: boolean) =>
    withTray((tray) => setTrayBuilding(tray, building, dependencies));
  // Also run when the page goes in the middle of a build. The batch flag is dropped with the
  // animation because a page that is gone can no longer send its own "not running".
  const rest = () => {
    showBuilding(false);
    setBatchRunning(false);
  };
  let forgetPage: (() => void) | undefined;
  handle(ipcMain, bridgeMembers.setTrayBuilding, ({ sender }, building) => {
    showBuilding(Boolean(building));
    // Ends the watch of the previous call, so repeated starts do not pile up watches and a
    // finished build is not put to rest a second time.
    forgetPage?.();
    // Else nobody would be left to say that the work is over.
    forgetPage = building ? whenPageGoes(sender, rest) : undefined;
  });
  handle(ipcMain, bridgeMembers.setTrayProgress, (_event, percent) =>
    withTray((tray) => tray.setTitle(trayProgressTitle(percent))),
  );
  handle(ipcMain, bridgeMembers.setTrayTooltip, (_event, text) =>
    withTray((tray) => tray.setToolTip(asText(text))),
  );
  handle(ipcMain, bridgeMembers.setTrayBatchRunning, (_event, running) => setBatchRunning(Boolean(running)));
}
