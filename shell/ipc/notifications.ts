import type { BrowserWindow, IpcMain, NativeImage, Notification as SystemNotification } from "electron";
import type { IpcResult, NotificationSupport } from "#bridge";
import { failureText, handle, handleResult, send } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, firstText, trimmedText } from "#lib/values";
import { bringToFront } from "../bootstrap/mainWindow";

export interface NotificationsDependencies extends Pick<typeof import("electron"), "Notification"> {
  getAssetPath: (fileName: string) => string;
  getMainWindow: () => BrowserWindow | null;
  ipcMain: Pick<IpcMain, "handle">;
  nativeImage: Pick<typeof import("electron").nativeImage, "createFromDataURL" | "createFromPath">;
}

/** Desktop notices, and the way back to the workspace when the user clicks one. */
export function registerNotifications(dependencies: NotificationsDependencies): void {
  const { Notification, getAssetPath, getMainWindow, ipcMain, nativeImage } = dependencies;
  /** A notice that nothing holds on to can be collected, and its click with it. */
  const shown = new Set<SystemNotification>();

  function noticeIcon(iconUrl: string): NativeImage | undefined {
    const given = iconUrl.startsWith("data:")
      ? nativeImage.createFromDataURL(iconUrl)
      : nativeImage.createFromPath(iconUrl || getAssetPath("icon.ico"));
    if (!given.isEmpty()) return given;
    return iconUrl ? noticeIcon("") : undefined;
  }

  function openWorkspace(clickToken: string): void {
    const window = getMainWindow();
    if (!window) return;
    bringToFront(window);
    if (clickToken) send(window.webContents, bridgeMembers.onSystemNotificationClick, { clickToken });
  }

  handle(ipcMain, bridgeMembers.getNotificationSupport, (): IpcResult & NotificationSupport => {
    try {
      const supported = Notification.isSupported();
      return { ok: true, supported, permission: supported ? "granted" : "denied" };
    } catch (failure) {
      const error = failureText(failure, "Notification support check failed");
      return { ok: false, supported: false, permission: "denied", error };
    }
  });
  handleResult(
    ipcMain,
    bridgeMembers.showSystemNotification,
    "Failed to show system notification",
    (payload) => {
      if (!Notification.isSupported()) {
        throw new Error("System notifications are not supported on this platform.");
      }
      const { title, body, silent, iconUrl, clickToken } = asRecord(payload);
      const notice = new Notification({
        title: firstText(title, "Kestrova"),
        body: trimmedText(body) || undefined,
        silent: Boolean(silent),
        icon: noticeIcon(trimmedText(iconUrl)),
      });
      shown.add(notice);
      // Windows then keeps it in its list, where it can still be clicked.
      notice.on("close", ({ reason }) => reason !== "timedOut" && shown.delete(notice));
      notice.on("click", () => {
        shown.delete(notice);
        openWorkspace(trimmedText(clickToken));
      });
      notice.show();
    },
  );
}
