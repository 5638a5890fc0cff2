/*
 * Answers the page's questions about the screens: it lets the user pick a region, lists the
 * displays and takes a picture of a region. Displays are described relative to the rectangle that
 * encloses them all, together with that rectangle's anchor, and a capture adds the anchor back to
 * reach desktop coordinates. Picking and capturing run inside a wrapper that swaps a bare failure
 * for the system's refusal when there is one. A capture also has the overlay hidden first and
 * brought back afterwards, whatever the outcome.
 */
import type { DesktopCapturer, IpcMain, Screen } from "electron";
import type { RegionPickerMode, RegionScreenshot, ScreenDisplayInfo } from "#bridge";
import { handleResult } from "#bridge/main";
import { bridgeMembers } from "#bridge/members";
import { asRecord, clamp, isFiniteNumber, isRecord } from "#lib/values";
import { measureDesktop, placeInUnion, sortDisplays } from "../regionPicker/desktop";
import { createRegionPicker, type RegionPickerDependencies } from "../regionPicker/regionPicker";
import { refusalOfSystem, type ScreenPermissionDependencies } from "../utils/screenPermission";

export interface ScreenRegionsDependencies extends RegionPickerDependencies, ScreenPermissionDependencies {
  ipcMain: Pick<IpcMain, "handle" | "on">;
}

function resolveMode(request: unknown): RegionPickerMode {
  const { mode } = asRecord(request);
  // Anything but the two named modes, a missing one included, counts as a recording.
  return mode === "capture" || mode === "assistant" ? mode : "recording";
}

function listScreenDisplays(screen: Screen): ScreenDisplayInfo[] {
  // The sorted order decides the numbers in the labels, so the first display after sorting is
  // "Display 1" even when another is the primary one.
  const displays = sortDisplays(screen.getAllDisplays());
  const primaryId = screen.getPrimaryDisplay().id;
  const union = measureDesktop(displays);
  const { anchorMinX, anchorMinY } = union;
  return displays.map(({ id, bounds }, index) => {
    const isPrimary = id === primaryId;
    return {
      id: String(id),
      label: `Display ${index + 1}${isPrimary ? " (primary)" : ""}`,
      ...placeInUnion(bounds, union),
      anchorMinX,
      anchorMinY,
      isPrimary,
    };
  });
}

/** A picture of a part of the desktop, as far as it lies on the display that shows its middle. */
async function captureScreenRegionScreenshot(
  { desktopCapturer, screen }: { desktopCapturer: DesktopCapturer; screen: Screen },
  region: Record<string, unknown>,
): Promise<RegionScreenshot> {
  const numberOf = (value: unknown) => (isFiniteNumber(value) ? value : 0);
  // With x 100 and an anchor of -1920 the region starts at -1820 on the desktop. A value that is
  // no finite number counts as 0.
  const left = Math.round(numberOf(region.x) + numberOf(region.anchorMinX));
  const top = Math.round(numberOf(region.y) + numberOf(region.anchorMinY));
  const width = Math.max(16, Math.round(numberOf(region.width)));
  const height = Math.max(16, Math.round(numberOf(region.height)));
  // A region that spans two displays is taken from the one nearest to this point.
  const middle = { x: left + Math.floor(width / 2), y: top + Math.floor(height / 2) };
  const { id, bounds, scaleFactor } = screen.getDisplayNearestPoint(middle);
  const scale = scaleFactor || 1;

  // The picture is requested in device pixels: a display of 1440 by 900 at scale 2 asks for 2880
  // by 1800. The crop below multiplies by the same scale and relies on that.
  const sources = await desktopCapturer.getSources({
    types: ["screen"],
    thumbnailSize: {
      width: Math.max(320, Math.round(bounds.width * scale)),
      height: Math.max(240, Math.round(bounds.height * scale)),
    },
  });
  // Electron gives display_id as text, hence the String. When no source carries this id, the first
  // one with a picture is used.
  const source =
    sources.find(({ display_id }) => display_id === String(id)) ??
    sources.find(({ thumbnail }) => !thumbnail.isEmpty());
  if (!source || source.thumbnail.isEmpty()) throw new Error("Screen capture returned no thumbnail.");

  const { thumbnail } = source;
  const size = thumbnail.getSize();
  // Stopping one pixel short of the edge leaves at least 1 for the width and height below. In a
  // picture 2880 wide, a region starting at 1400 with width 100 and scale 2 gives x 2800, and its
  // 200 pixels are cut to the remaining 80.
  const x = clamp(Math.round((left - bounds.x) * scale), 0, size.width - 1);
  const y = clamp(Math.round((top - bounds.y) * scale), 0, size.height - 1);
  const crop = thumbnail.crop({
    x,
    y,
    width: clamp(Math.round(width * scale), 1, size.width - x),
    height: clamp(Math.round(height * scale), 1, size.height - y),
  });
  const dataUrl = crop.isEmpty() ? "" : crop.toDataURL();
  // An empty crop arrives here as "" and so fails with the same message as a data URL too short to
  // hold a picture.
  if (dataUrl.length < 32) throw new Error("Captured region image was empty.");
  return { dataUrl, mimeType: "image/png" };
}

/** The screen shows a window for a moment after it was told to hide. */
const HIDING_MS = 120;

/** The overlay often lies above the very task that is to be read. */
async function withoutOverlay<Result>(
  { suspendForRegionPick }: ScreenRegionsDependencies,
  work: () => Promise<Result>,
): Promise<Result> {
  const showAgain = suspendForRegionPick?.();
  try {
    // The wait is skipped when nothing was suspended.
    if (showAgain) await new Promise((resolve) => setTimeout(resolve, HIDING_MS));
    return await work();
  } finally {
    // In the finally block, so that a failed capture does not leave the overlay hidden.
    showAgain?.();
  }
}

/** Electron says only that it got nothing; what to do about it is more use. */
async function withAdvice<Result>(
  dependencies: ScreenPermissionDependencies,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (failure) {
    // Asked only after a failure. Without a refusal the first error goes on unchanged.
    const refusal = refusalOfSystem("the screen", dependencies);
    throw refusal ? new Error(refusal) : failure;
  }
}

/** What the Co-pilot asks about the screens: a region of them, a picture of it, and how they stand. */
export function registerScreenRegions(dependencies: ScreenRegionsDependencies): void {
  const { ipcMain, screen } = dependencies;
  const pickScreenRegion = createRegionPicker(dependencies);
  handleResult(ipcMain, bridgeMembers.pickScreenRegion, "Region selection failed.", (request) =>
    withAdvice(dependencies, () => pickScreenRegion(resolveMode(request))),
  );
  handleResult(ipcMain, bridgeMembers.listScreenDisplays, "Could not list displays.", () =>
    listScreenDisplays(screen),
  );
  handleResult(ipcMain, bridgeMembers.captureScreenRegion, "Screen region capture failed.", (region) => {
    // Checked outside withAdvice, so a malformed request is not reported as a refusal by the
    // system.
    if (!isRecord(region)) throw new Error("Capture region is required.");
    return withAdvice(dependencies, () =>
      withoutOverlay(dependencies, () => captureScreenRegionScreenshot(dependencies, region)),
    );
  });
}
