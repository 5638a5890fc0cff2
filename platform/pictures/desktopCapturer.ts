/*
 * Lists the screens and windows that can be shared, each with a thumbnail. With a real display,
 * one capture taken by a page serves as the thumbnail of every screen; when headless, drawScreen
 * composes each display from its windows instead. Window thumbnails come from the windows' own
 * pages in both cases.
 */
import type { DesktopCapturer, DesktopCapturerSource, Size } from "electron";
import { isHeadless } from "../browser/chromium";
import { BrowserWindow } from "../windows/browserWindow";
import { screen } from "../windows/screen";
import type { WebContents } from "../windows/webContents";
import { drawScreen } from "./drawnScreen";
import { nativeImage } from "./nativeImage";

/** Takes one picture of the screen, through the only thing here that can see it: a page. */
const photograph = ({ width, height }: Size) => `(async () => {
  const stream = await navigator.mediaDevices.getDisplayMedia({ video: true });
  const video = Object.assign(document.createElement("video"), { muted: true, srcObject: stream });
  await video.play();
  // The browser's own question, which nobody has to answer, dims the window for a moment.
  await new Promise((resolve) => setTimeout(resolve, 400));
  const scale = Math.min(${width} / video.videoWidth, ${height} / video.videoHeight);
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(video.videoWidth * scale);
  canvas.height = Math.round(video.videoHeight * scale);
  canvas.getContext("2d").drawImage(video, 0, 0, canvas.width, canvas.height);
  for (const track of stream.getTracks()) track.stop();
  return canvas.toDataURL();
})()`;

async function captureScreen(size: Size) {
  // Only a page from disk or from this machine may use the browser's capture.
  const page = BrowserWindow.getAllWindows().find((window) =>
    /^(file|http)/.test(window.webContents.getURL()),
  );
  // A zero width or height asks for no picture, so the capture is skipped.
  if (!page || size.width === 0 || size.height === 0) return nativeImage.createEmpty();
  // The picture keeps its proportions: a 1920 by 1080 screen in a 150 by 150 thumbnail is scaled
  // by 0.078 and becomes 150 by 84.
  const picture = await (page.webContents as unknown as WebContents).runApart(photograph(size));
  return nativeImage.createFromDataURL(picture as string);
}

export const desktopCapturer = {
  async getSources({ types, thumbnailSize = { width: 150, height: 150 } }) {
    const sources: Partial<DesktopCapturerSource>[] = [];
    if (types.includes("screen")) {
      const whole = isHeadless ? null : await captureScreen(thumbnailSize);
      for (const [index, { id, bounds }] of screen.getAllDisplays().entries()) {
        // Only null leads to drawing. An empty image from a capture that could not be made is kept
        // as it is.
        const thumbnail = whole ?? (await drawScreen(bounds, thumbnailSize));
        // The first display is "Entire screen", the next "Screen 2".
        const name = index === 0 ? "Entire screen" : `Screen ${index + 1}`;
        sources.push({ id: `screen:${id}:0`, name, display_id: String(id), thumbnail });
      }
    }
    if (types.includes("window")) {
      for (const window of BrowserWindow.getAllWindows()) {
        if (!window.isVisible() || window.isMinimized()) continue;
        const page = window.webContents as unknown as WebContents;
        // Goes by width alone and never enlarges: for a thumbnail width of 150, a window 1200 wide
        // gets 0.125 and one 100 wide stays at 1.
        const thumbnail = await page.photograph(Math.min(1, thumbnailSize.width / window.getBounds().width));
        const name = String(await page.runApart("document.title"));
        sources.push({ id: `window:${window.id}:0`, name, display_id: "", thumbnail });
      }
    }
    return sources as DesktopCapturerSource[];
  },
} satisfies Partial<DesktopCapturer>;
