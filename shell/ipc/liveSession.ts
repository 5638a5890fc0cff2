/** A live interview has captions and a recording in hand: the application waits for them before it quits. */
import type { App, IpcMain, WebContents } from "electron";
import { handle, send } from "../../bridge/main";
import { bridgeMembers } from "../../bridge/members";
import { whenPageGoes } from "../utils/pageLife";

/** A page that hangs must not keep the application for ever; the page itself gives up after 25 s. */
const LONGEST_WAIT_MS = 30_000;

export function registerQuitHold({
  app,
  ipcMain,
}: {
  app: Pick<App, "on" | "quit">;
  ipcMain: Pick<IpcMain, "handle">;
}): void {
  let holder: { page: WebContents; forget(): void } | null = null;
  let waiting: ReturnType<typeof setTimeout> | undefined;

  function release(): void {
    holder?.forget();
    holder = null;
    if (!waiting) return;
    clearTimeout(waiting);
    waiting = undefined;
    app.quit();
  }

  handle(ipcMain, bridgeMembers.holdQuitting, ({ sender: page }, isHeld) => {
    if (isHeld === true) holder ??= { page, forget: whenPageGoes(page, release) };
    else release();
  });
  app.on("before-quit", (event) => {
    if (!holder) return;
    event.preventDefault();
    waiting ??= setTimeout(release, LONGEST_WAIT_MS);
    send(holder.page, bridgeMembers.onQuitWaiting);
  });
}
