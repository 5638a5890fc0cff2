import type { CaptureImage } from "./capturesState";

const CAPTURE_IMAGE_MAX_BYTES = 2_400_000;
const LONGEST_SIDE = 1280;
const JPEG_QUALITY = 0.82;

export function parseImageDataUrl(dataUrl: string): { mimeType: string; base64: string } | null {
  const match = /^data:([^;]+);base64,(.+)$/i.exec(dataUrl.trim());
  return match && { mimeType: match[1]!, base64: match[2]! };
}

export function downscaledSize(width: number, height: number): { width: number; height: number } {
  const factor = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const scaled = (side: number) => Math.max(1, Math.round(side * factor));
  return { width: scaled(width), height: scaled(height) };
}

/** A picture that is small enough, or that can't be drawn, stays as it is. */
async function downscaleImageDataUrl(dataUrl: string, maxBytes: number): Promise<string> {
  const parsed = parseImageDataUrl(dataUrl);
  if (!parsed || Math.ceil((parsed.base64.length * 3) / 4) <= maxBytes) return dataUrl;
  try {
    // An image element's `decode` waits for a frame, and behind the call the window may get none.
    const bytes = Uint8Array.from(atob(parsed.base64), (character) => character.charCodeAt(0));
    const image = await createImageBitmap(new Blob([bytes]));
    const canvas = Object.assign(document.createElement("canvas"), downscaledSize(image.width, image.height));
    const drawing = canvas.getContext("2d");
    if (!drawing) return dataUrl;
    drawing.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/jpeg", JPEG_QUALITY);
  } catch {
    return dataUrl;
  }
}

export async function prepareCaptureImage(original: string, name: string): Promise<CaptureImage> {
  const dataUrl = await downscaleImageDataUrl(original, CAPTURE_IMAGE_MAX_BYTES);
  const parsed = parseImageDataUrl(dataUrl);
  if (!parsed) throw new Error("Could not parse pasted image.");
  return { ...parsed, dataUrl, name };
}
