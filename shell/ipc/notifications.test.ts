import { describe, expect, it } from "vitest";
import { startApplication } from "./testApplication";

describe("notifications", () => {
  const noImage = { isEmpty: () => true };
  const nativeImage = { createFromDataURL: () => noImage, createFromPath: () => noImage };

  it("shows a notice, and a click brings the workspace forward with its token", async () => {
    const notices: { options: object; click: () => void }[] = [];
    class Notification {
      static isSupported = () => true;
      constructor(readonly options: object) {}
      on(event: string, listener: () => void) {
        if (event === "click") notices.push({ options: this.options, click: listener });
      }
      show() {}
    }
    const done: string[] = [];
    const note = (step: string) => () => void done.push(step);
    const mainWindow: Record<string, unknown> = {
      isMinimized: () => true,
      restore: note("restore"),
      show: note("show"),
      focus: note("focus"),
    };
    const { bridge, page } = startApplication({ Notification, nativeImage, getMainWindow: () => mainWindow });
    mainWindow.webContents = page;
    bridge.onSystemNotificationClick(({ clickToken }) => void done.push(String(clickToken)));

    await bridge.showSystemNotification({ title: " ", body: " ", silent: true, clickToken: " t1 " });
    await bridge.showSystemNotification();
    expect(notices[0].options).toEqual({ title: "Kestrova", silent: true });
    for (const notice of notices) notice.click();
    expect(done).toEqual(["restore", "show", "focus", "t1", "restore", "show", "focus"]);
  });

  it("says where there are none", async () => {
    const { bridge } = startApplication({ Notification: { isSupported: () => false } });
    expect(await bridge.getNotificationSupport()).toEqual({ supported: false, permission: "denied" });
    await expect(bridge.showSystemNotification()).rejects.toThrow(
      "System notifications are not supported on this platform.",
    );
  });
});
