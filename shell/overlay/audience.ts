/** The pages to which the Co-pilot's events go. What is sent to a window that is not there is dropped. */
import type { BrowserWindow, WebContents } from "electron";

type Audience = Pick<WebContents, "send">;

export const pagesOf = (getWindows: () => BrowserWindow[]): Audience => ({
  send(...message) {
    for (const window of getWindows()) {
      if (!window.isDestroyed() && !window.webContents.isDestroyed()) window.webContents.send(...message);
    }
  },
});

export const pageOf = (getWindow: () => BrowserWindow | null | undefined) =>
  pagesOf(() => [getWindow() ?? []].flat());
