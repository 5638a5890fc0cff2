import type { Display, Rectangle } from "electron";

/** What a place on the desktop is reckoned from. */
export type DisplayPlace = Pick<Display, "id" | "bounds">;

/** All displays as one rectangle: its top-left corner on the desktop, and its size. */
export interface DesktopUnion {
  anchorMinX: number;
  anchorMinY: number;
  unionW: number;
  unionH: number;
}

/** Left to right, then top to bottom. */
export function sortDisplays<Place extends DisplayPlace>(displays: readonly Place[]): Place[] {
  return displays.toSorted((a, b) => a.bounds.x - b.bounds.x || a.bounds.y - b.bounds.y);
}

export function measureDesktop(displays: readonly DisplayPlace[]): DesktopUnion {
  const left = Math.min(...displays.map(({ bounds }) => bounds.x));
  const top = Math.min(...displays.map(({ bounds }) => bounds.y));
  const right = Math.max(...displays.map(({ bounds }) => bounds.x + bounds.width));
  const bottom = Math.max(...displays.map(({ bounds }) => bounds.y + bounds.height));
  return {
    anchorMinX: Math.round(left),
    anchorMinY: Math.round(top),
    unionW: Math.max(320, Math.round(right - left)),
    unionH: Math.max(240, Math.round(bottom - top)),
  };
}

export function roundRectangle({ x, y, width, height }: Rectangle): Rectangle {
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
}

/** The same rectangle, counted from the corner of the union. */
export function placeInUnion(place: Rectangle, { anchorMinX, anchorMinY }: DesktopUnion): Rectangle {
  return roundRectangle({ ...place, x: place.x - anchorMinX, y: place.y - anchorMinY });
}
