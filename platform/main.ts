/*
 * Serves as the application's "electron" module and starts the browser behind it. Loading it only
 * exports the parts and schedules start, so the importing code finishes its synchronous pass
 * first. start then brings up the link and the browser side by side, stores both as the runtime,
 * connects quitting and the clipboard to them, and announces readiness last. Browser events flow
 * the other way, through the handlers given at launch, to the windows, the notifications and the
 * application.
 */
import { app, browserProfile, browserSwitches, markReady, setEndings } from "./application/app";
import { isHeadless, launchChromium } from "./browser/chromium";
import { startLink } from "./browser/link";
import { openControl } from "./control";
import { setCopyToSystem } from "./desktop/handOver";
import { notificationClicked } from "./desktop/notification";
import { setRuntime } from "./runtime";
import { BrowserWindow } from "./windows/browserWindow";
import type { WebContents } from "./windows/webContents";

export { ipcMain } from "./application/ipcMain";
export { protocol } from "./application/protocol";
export { session } from "./application/session";
export { systemPreferences } from "./application/systemPreferences";
export { autoUpdater, net } from "./application/updating";
export { dialog } from "./desktop/dialog";
export { globalShortcut } from "./desktop/globalShortcut";
export { clipboard, shell } from "./desktop/handOver";
export { Menu } from "./desktop/menu";
export { Notification } from "./desktop/notification";
export { powerMonitor } from "./desktop/powerMonitor";
export { safeStorage } from "./desktop/safeStorage";
export { Tray } from "./desktop/tray";
export { desktopCapturer } from "./pictures/desktopCapturer";
export { nativeImage } from "./pictures/nativeImage";
export { screen } from "./windows/screen";
/** What the main process gets as "electron" where that runtime is missing. */
export { app, BrowserWindow };

/** Set by tests: the file that is to tell them how to reach the control. */
const controlFile = process.env.PLATFORM_CONTROL;

async function closeWindows(): Promise<boolean> {
  // The listeners are in place before any window is asked to close, so no "closed" event is
  // missed.
  const closed = BrowserWindow.getAllWindows().map(
    (window) => new Promise<void>((resolve) => window.once("closed", () => resolve())),
  );
  for (const window of BrowserWindow.getAllWindows()) {
    // The first refusal ends the round: if the second of three windows refuses, the third is not
    // asked and the first is not reopened.
    if (!window.tryClose()) return false;
  }
  await Promise.all(closed);
  return true;
}

async function copyToSystem(text: string): Promise<void> {
  // The first window's page does the copying; with no window open, nothing reaches the system's
  // clipboard.
  const page = BrowserWindow.getAllWindows()[0]?.webContents as unknown as WebContents | undefined;
  // JSON.stringify turns the text into a script literal, so quotes and line breaks survive. The
  // one-time capturing listener replaces the selection with this text and stops the event before
  // the page's later copy listeners see it.
  const copy = `document.addEventListener("copy", (event) => {
    event.clipboardData.setData("text/plain", ${JSON.stringify(text)});
    event.preventDefault();
    event.stopImmediatePropagation();
  }, { once: true, capture: true });
  document.execCommand("copy");`;
  await page?.runApart(copy).catch(() => {});
}

async function start(): Promise<void> {
  const [link, chromium] = await Promise.all([
    startLink(),
    launchChromium({
      name: app.getName(),
      profile: browserProfile(),
      switches: browserSwitches(),
      debugging: Boolean(controlFile),
      events: {
        boundsChanged: (changed) => {
          for (const window of BrowserWindow.getAllWindows()) window.nativeChanged(changed);
        },
        focusChanged: (id) => {
          for (const window of BrowserWindow.getAllWindows()) window.nativeFocused(id);
        },
        notificationClicked,
        // The application was asked already; whatever it wants to show, it opens itself.
        pageOpened: (target) =>
          void target
            .page()
            .then((page) => page?.close())
            .catch(() => {}),
        ended: () => app.exit(),
      },
    }),
  ]);
  // Comes before openControl and markReady, since the control and much of the desktop code fetch
  // the link or the browser through getRuntime.
  setRuntime({ link, chromium });
  setEndings({ closeWindows, closeBrowser: chromium.close });
  setCopyToSystem((text) => void copyToSystem(text));
  if (isHeadless) console.log("There is no display: the windows open out of sight.");
  if (controlFile) openControl(controlFile);
  // Last, so that code waiting for readiness finds the runtime, the endings and the clipboard in
  // place.
  markReady();
}

// The application's first pass comes before: it may still add switches for the browser.
setImmediate(() => {
  start().catch((error) => {
    console.error(error.message);
    // Without a link or a browser nothing can run, so the process ends with a failing status.
    process.exit(1);
  });
});
