/** A live interview has captions and a recording in hand: the application waits for them before it quits. */
import type { App, BrowserWindow, IpcMain, WebContents } from "electron";
import { handle, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { bringToFront } from "../bootstrap/mainWindow";
import { whenPageGoes } from "../utils/pageLife";

/** A page that hangs must not keep the application for ever; the page itself gives up after 25 s. */
const LONGEST_WAIT_MS = 30_000;

export interface QuitHoldDependencies {
  app: Pick<App, "on" | "quit">;
  ipcMain: Pick<IpcMain, "handle">;
  getMainWindow: () => BrowserWindow | null;
}

/** Returns what the tray's "Quit" does. */
export function registerQuitHold({ app, ipcMain, getMainWindow }: QuitHoldDependencies): () => void {
  let holder: { page: WebContents; forget(): void } | null = null;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isAsked = false;

  function release(): void {
    holder?.forget();
    holder = null;
    isAsked = false;
    if (!waiting) return;
    clearTimeout(waiting);
    waiting = undefined;
    app.quit();
  }

  /** Lets the page ask, once: it may hang, and who chooses to quit again is sure. */
  function askPage(): boolean {
    if (!holder || isAsked) return false;
    isAsked = true;
    const window = getMainWindow();
    if (window) bringToFront(window);
    send(holder.page, bridgeMembers.onQuitChosen);
    return true;
  }

  handle(ipcMain, bridgeMembers.holdQuitting, ({ sender: page }, isHeld) => {
    if (isHeld === true) holder ??= { page, forget: whenPageGoes(page, release) };
    else release();
  });
  handle(ipcMain, bridgeMembers.answerQuit, (_event, isSure) => {
    if (isSure === true) app.quit();
    else isAsked = false;
  });
  app.on("before-quit", (event) => {
    if (!holder) return;
    event.preventDefault();
    // On macOS this is the dock's and the menu's "Quit", too. Elsewhere only a system that ends sends it, and won't wait.
    if (process.platform === "darwin" && askPage()) return;
    waiting ??= setTimeout(release, LONGEST_WAIT_MS);
    send(holder.page, bridgeMembers.onQuitWaiting);
  });
  return () => {
    if (!askPage()) app.quit();
  };
}
