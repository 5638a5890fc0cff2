import { readFileSync } from "node:fs";
import type { NativeImage, Rectangle } from "electron";
import { type Bitmap, decodePng, encodePng } from "./png";

/** The widest part of an image that lies in the rectangle. */
function cropBitmap({ width, height, pixels }: Bitmap, area: Rectangle): Bitmap {
  const left = Math.min(Math.max(0, area.x), width);
  const top = Math.min(Math.max(0, area.y), height);
  const cropped = { width: Math.min(area.width, width - left), height: Math.min(area.height, height - top) };
  const copy = new Uint8Array(cropped.width * cropped.height * 4);
  for (let y = 0; y < cropped.height; y++) {
    const start = ((top + y) * width + left) * 4;
    copy.set(pixels.subarray(start, start + cropped.width * 4), y * cropped.width * 4);
  }
  return { ...cropped, pixels: copy };
}

/** An image as Electron gives it. Like Electron outside Windows it reads no icon files: those give an empty image. */
export function createImage(bytes: Uint8Array): NativeImage {
  // Most images are only handed on, so they are decoded when someone looks into them.
  let decoded: Bitmap | null | undefined;
  const bitmap = () => {
    decoded ??= decodePng(bytes);
    return decoded;
  };
  const image = {
    isEmpty: () => !bitmap()?.width,
    getSize: () => ({ width: bitmap()?.width ?? 0, height: bitmap()?.height ?? 0 }),
    toPNG: () => Buffer.from(bytes),
    toDataURL: () => `data:image/png;base64,${Buffer.from(bytes).toString("base64")}`,
    crop: (area) => {
      const source = bitmap();
      return createImage(source ? encodePng(cropBitmap(source, area)) : new Uint8Array());
    },
  } satisfies Partial<NativeImage>;
  return image as unknown as NativeImage;
}

function read(path: string): Uint8Array {
  try {
    return readFileSync(path);
  } catch {
    return new Uint8Array();
  }
}

export const nativeImage = {
  createEmpty: () => createImage(new Uint8Array()),
  createFromDataURL: (url) => createImage(Buffer.from(url.slice(url.indexOf(",") + 1), "base64")),
  createFromPath: (path) => createImage(read(path)),
} satisfies Partial<typeof import("electron").nativeImage>;

/** Where an icon is asked for, its path will do too. */
export const toImage = (icon: NativeImage | string) =>
  typeof icon === "string" ? nativeImage.createFromPath(icon) : icon;
