/*
 * Composes a picture of a display from photographs of the application's visible windows.
 * drawScreen collects each window's picture and bounds, then has the first window's page paint
 * them on a canvas and return a data URL. Pictures are painted in the order of getAllWindows, so
 * later ones cover earlier ones where they overlap.
 */
import type { Rectangle, Size } from "electron";
import { BrowserWindow } from "../windows/browserWindow";
import type { WebContents } from "../windows/webContents";
import { nativeImage } from "./nativeImage";

interface Picture extends Rectangle {
  address: string;
}

const pageOf = (window: BrowserWindow) => window.webContents as unknown as WebContents;

/** Puts the pictures on a canvas of the display's shape; runs in a page. */
const draw = (pictures: Picture[], display: Rectangle, size: Size) => `(async () => {
  const scale = Math.min(${size.width} / ${display.width}, ${size.height} / ${display.height});
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(${display.width} * scale);
  canvas.height = Math.round(${display.height} * scale);
  const paper = canvas.getContext("2d");
  paper.scale(scale, scale);
  paper.fillRect(0, 0, ${display.width}, ${display.height});
  for (const { x, y, width, height, address } of ${JSON.stringify(pictures)}) {
    const image = new Image();
    image.src = address;
    await image.decode();
    paper.drawImage(image, x - ${display.x}, y - ${display.y}, width, height);
  }
  return canvas.toDataURL();
})()`;

/** A display as its windows would look on it. Where there is no real one, there is nothing to photograph. */
export async function drawScreen(display: Rectangle, size: Size) {
  const windows = BrowserWindow.getAllWindows().filter(
    (window) => window.isVisible() && !window.isMinimized(),
  );
  // The canvas needs a page to live in, so without a visible window there is nothing to draw with.
  if (windows.length === 0 || size.width === 0 || size.height === 0) return nativeImage.createEmpty();
  const pictures = await Promise.all(
    windows.map(async (window) => {
      // Taken at full scale; the canvas does the shrinking for all windows together.
      const picture = await pageOf(window).photograph(1);
      return { ...window.getBounds(), address: picture.toDataURL() };
    }),
  );
  // Bounds are shifted by the display's origin: on a display starting at x 1920, a window at 2000
  // is painted at 80 before scaling.
  const drawn = await pageOf(windows[0]).runApart(draw(pictures, display, size));
  return nativeImage.createFromDataURL(drawn as string);
}
