import type { DesktopCapturer, DesktopCapturerSource, Display, Size } from "electron";
import { failureText } from "#bridge/main";
import { IS_WAYLAND_SESSION } from "../utils/runtime";
import { sortDisplays } from "./desktop";

export const log = (...message: unknown[]) => console.log("[region-picker]", ...message);

/** Large enough for every display at its full resolution. */
function thumbnailSizeFor(displays: readonly Display[]): Size {
  const largest = (side: "width" | "height", least: number) =>
    Math.max(
      least,
      ...displays.map(({ bounds, scaleFactor }) => Math.round(bounds[side] * (scaleFactor || 1))),
    );
  return { width: largest("width", 1920), height: largest("height", 1080) };
}

/** One picture of every screen. Some systems list screens only together with windows. */
async function captureScreens(
  capturer: DesktopCapturer,
  thumbnailSize: Size,
): Promise<DesktopCapturerSource[]> {
  try {
    return await capturer.getSources({ types: ["screen"], thumbnailSize });
  } catch (failure) {
    try {
      // There it means that the person has just said no to the system's question.
      if (IS_WAYLAND_SESSION) throw failure;
      return await capturer.getSources({ types: ["screen", "window"], thumbnailSize });
    } catch {
      throw new Error(`Screen capture failed: ${failureText(failure, String(failure))}`);
    }
  }
}

function pictureOf({ id, thumbnail }: DesktopCapturerSource): string {
  try {
    if (thumbnail && !thumbnail.isEmpty()) return thumbnail.toDataURL();
  } catch {
    // It counts as missing.
  }
  log("no thumbnail for", id);
  return "";
}

/**
 * The screenshot of each display, by its id. Where the system does not say which display a picture shows, the order
 * of the displays tells, and at worst the picture of another one stands in. A display may stay without any.
 */
export async function takeScreenshots(
  capturer: DesktopCapturer,
  displays: readonly Display[],
  primary: Pick<Display, "id">,
): Promise<Map<number, string>> {
  const sources = await captureScreens(capturer, thumbnailSizeFor(displays));
  const pictures = sources.map(pictureOf);
  log(sources.length, "sources,", pictures.filter(Boolean).length, "thumbnails");
  if (!pictures.some(Boolean)) {
    throw new Error(
      `Screen capture returned no valid thumbnails. Got ${sources.length} sources but none with thumbnails.`,
    );
  }
  const showing = (id: number) => sources.findIndex(({ display_id }) => display_id === String(id));
  const screenshots = new Map<number, string>();
  for (const [position, { id }] of sortDisplays(displays).entries()) {
    const source = [showing(id), position, showing(primary.id), 0].find((index) => pictures[index]);
    log("display", id, source === undefined ? "has no screenshot" : `is shown by ${sources[source]!.id}`);
    if (source !== undefined) screenshots.set(id, pictures[source]!);
  }
  return screenshots;
}
