/*
 * Lets a test process drive the application from outside and read back what it did. openControl
 * serves one endpoint on the runtime's link: a request names a member of control and its
 * arguments, and the reply carries the packed result or the packed error. The members mostly read
 * lists and objects that the desktop modules fill as the application runs, or emit the events that
 * a person's click would cause.
 */
import { writeFileSync } from "node:fs";
import type { Point } from "electron";
import { readBody } from "./browser/link";
import { pack } from "./browser/wire";
import { type Answer, askedQuestions, preparedAnswers } from "./desktop/dialog";
import { pressShortcut, registeredShortcuts } from "./desktop/globalShortcut";
import { handedOver } from "./desktop/handOver";
import type { MenuEntry } from "./desktop/menu";
import { shownNotifications } from "./desktop/notification";
import { getShownTray } from "./desktop/tray";
import { getRuntime } from "./runtime";
import { BrowserWindow } from "./windows/browserWindow";
import { movePointer } from "./windows/screen";

const trayItems = (): MenuEntry[] => getShownTray()?.menu?.items ?? [];

/** What a person does and sees outside the pages, for tests that drive the whole application. */
export const control = {
  tray() {
    const tray = getShownTray();
    if (!tray) return null;
    // Entries without a label, such as separators, drop out because an empty array flattens to
    // nothing: "Open", a separator and "Quit" give two names. Submenus are not searched.
    const menu = trayItems().flatMap(({ label }) => label ?? []);
    return { toolTip: tray.toolTip, title: tray.title, image: tray.image.toDataURL(), menu };
  },
  // False means that there is no tray or that nobody listens for its click.
  clickTray: () => Boolean(getShownTray()?.emit("click", {})),
  clickTrayMenu(label: string) {
    const item = trayItems().find((candidate) => candidate.label === label);
    if (!item) throw new Error(`The tray menu has no "${label}"`);
    item.click?.(item as never, undefined, {} as never);
  },
  notifications: () => shownNotifications.map(({ options: { title, body } }) => ({ title, body })),
  clickNotification: (title: string) => {
    // The list runs oldest first, so of several notifications with one title the newest is
    // clicked.
    const notification = shownNotifications.findLast(({ options }) => options.title === title);
    if (!notification) throw new Error(`No notification says "${title}"`);
    notification.emit("click", {});
  },
  /** Answers the next dialog in advance. */
  answerDialog: (answer: Answer) => void preparedAnswers.push(answer),
  dialogs: () => askedQuestions,
  shortcuts: registeredShortcuts,
  pressShortcut,
  movePointer: (to: Point) => movePointer(to),
  /** Addresses, paths, dragged files and copied texts that left the application. */
  handedOver: () => handedOver,
  windows: () =>
    BrowserWindow.getAllWindows().map((window) => ({
      url: window.webContents.getURL(),
      bounds: window.getBounds(),
      isVisible: window.isVisible(),
      isMinimized: window.isMinimized(),
      isMaximized: window.isMaximized(),
      isFocused: window.isFocused(),
      settings: window.kept,
    })),
  /** Where a test attaches its own browser driver. */
  browserAddress: () => `http://127.0.0.1:${getRuntime().chromium.debuggingPort()}`,
};

export type Control = typeof control;

/** Opens the control and writes its address to the file that asked for it. */
export function openControl(file: string): void {
  const address = getRuntime().link.serve("control", async (request, response) => {
    // The body ["clickTrayMenu", "Quit"] becomes control.clickTrayMenu("Quit").
    const [name, ...args] = (await readBody(request)) as [keyof Control, ...never[]];
    try {
      response.end(pack(await (control[name] as (...args: never[]) => unknown)(...args)));
    } catch (error) {
      // A thrown error travels as an ordinary reply, so the caller still gets an answer.
      response.end(pack(error));
    }
  });
  // Written only after the endpoint is registered, because the address comes from serve.
  writeFileSync(file, address);
}
