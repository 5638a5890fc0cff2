import type { DesktopCapturerSource, Display, Point } from "electron";

/** What the choice of a screen or window to capture looks at. */
export type CaptureSource = Pick<DesktopCapturerSource, "id" | "display_id">;
export type DisplayPlace = Pick<Display, "id"> & { bounds: Point };

/** The screen or window captured last; both texts are empty while there is none. */
export interface RememberedSource {
  sourceId: string;
  displayId: string;
}

export function isScreenSource({ id }: Pick<CaptureSource, "id">): boolean {
  return /^screen:/i.test(id);
}

/** Top to bottom, then left to right: the order in which people count their displays. */
function sortDisplaysByGeometry<Place extends DisplayPlace>(displays: readonly Place[]): Place[] {
  return displays.toSorted((a, b) => a.bounds.y - b.bounds.y || a.bounds.x - b.bounds.x);
}

function findScreen<Source extends CaptureSource>(sources: readonly Source[], displayId: string) {
  return sources.find((source) => isScreenSource(source) && source.display_id === displayId);
}

/** The screens among the sources in the order of their displays, then those without a display. */
export function sortScreensByGeometry<Source extends CaptureSource>(
  sources: readonly Source[],
  displays: readonly DisplayPlace[],
): Source[] {
  const placed = sortDisplaysByGeometry(displays).flatMap(({ id }) => findScreen(sources, String(id)) ?? []);
  return [...new Set([...placed, ...sources.filter(isScreenSource)])];
}

/** The remembered source, or the screen that its display goes by now. */
export function resolveSavedDesktopVideoSource<Source extends CaptureSource>(
  sources: readonly Source[],
  { sourceId, displayId }: RememberedSource,
): Source | undefined {
  const remembered = sourceId ? sources.find(({ id }) => id === sourceId) : undefined;
  return remembered ?? (displayId ? findScreen(sources, displayId) : undefined);
}

/** The id of the source to offer first: the screen that shows the window, else the one captured last. */
export function suggestedScreenSourceId(
  sources: readonly CaptureSource[],
  displays: readonly DisplayPlace[],
  targetDisplay: Pick<Display, "id">,
  { sourceId, displayId }: RememberedSource,
): string {
  const screens = sortScreensByGeometry(sources, displays);
  if (screens.length === 0) return "";
  const match =
    findScreen(screens, String(targetDisplay.id)) ??
    (displayId ? findScreen(screens, displayId) : undefined) ??
    sources.find(({ id }) => id === sourceId);
  return (match ?? screens[0])!.id;
}

/** The display id of a screen; windows have none of their own. */
export function displayIdOf(source: CaptureSource): string {
  return isScreenSource(source) ? source.display_id : "";
}

/** "Display 2" for the screen of the second display, else "". */
export function displayOrdinalLabel(source: CaptureSource, displays: readonly DisplayPlace[]): string {
  const displayId = displayIdOf(source);
  const place = sortDisplaysByGeometry(displays).findIndex(({ id }) => String(id) === displayId);
  return place < 0 ? "" : `Display ${place + 1}`;
}
