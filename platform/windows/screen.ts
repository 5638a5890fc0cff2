/*
 * Answers Electron's screen questions from the browser's display list, converted anew at each
 * call. Both display lookups share one search and differ only in how they rate a display. The
 * pointer is the only state kept here: pages and X11 queries write it through movePointer, and
 * reading it never waits.
 */
import type { Display, Point, Rectangle, Screen } from "electron";
import type { NativeDisplay } from "../browser/chromium";
import { getRuntime } from "../runtime";
import { queryPointer } from "./x11/pointer";

/** The pointer's last known place. Without X11 it is known only over the application's windows. */
let pointer: Point = { x: 0, y: 0 };

export function movePointer(to: Point): void {
  pointer = to;
}

const toRectangle = ({ left: x, top: y, width, height }: NativeDisplay["bounds"]): Rectangle => ({
  x,
  y,
  width,
  height,
});

function toDisplay({ id, bounds, workArea }: NativeDisplay): Display {
  const area = toRectangle(workArea);
  const known: Partial<Display> = {
    id: Number(id),
    label: "",
    bounds: toRectangle(bounds),
    workArea: area,
    size: { width: bounds.width, height: bounds.height },
    workAreaSize: { width: area.width, height: area.height },
    scaleFactor: 1,
    rotation: 0,
  };
  return known as Display;
}

/** How far a point lies outside a rectangle. */
function distance({ x, y }: Point, area: Rectangle): number {
  // With start 0 and size 100, 130 lies 30 outside and 50 gives 0.
  const outside = (value: number, start: number, size: number) =>
    Math.max(start - value, 0, value - (start + size));
  return Math.hypot(outside(x, area.x, area.width), outside(y, area.y, area.height));
}

function sharedArea(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  // Each side is clamped by itself, since two negative overlaps would multiply to a positive area.
  return Math.max(0, width) * Math.max(0, height);
}

function bestDisplay(rate: (display: Display) => number): Display {
  // Ties keep the earlier display, so an area that touches none gets the first; an empty list
  // throws.
  return screen.getAllDisplays().reduce((best, display) => (rate(display) > rate(best) ? display : best));
}

export const screen = {
  getAllDisplays: () => getRuntime().chromium.displays.map(toDisplay),
  getPrimaryDisplay() {
    const { displays } = getRuntime().chromium;
    return toDisplay(displays.find(({ isPrimary }) => isPrimary) ?? displays[0]);
  },
  // Negated because the highest rating wins: the nearest display comes closest to 0.
  getDisplayNearestPoint: (point) => bestDisplay(({ bounds }) => -distance(point, bounds)),
  getDisplayMatching: (area) => bestDisplay(({ bounds }) => sharedArea(area, bounds)),
  getCursorScreenPoint() {
    // The answer is there for whoever asks next; those who care ask with every frame.
    const right = Math.max(...getRuntime().chromium.displays.map(({ bounds }) => bounds.left + bounds.width));
    // Displays spanning 0 to 1920 and 1920 to 3200 give 3200 here. An empty answer keeps the old
    // place.
    void queryPointer(right).then((place) => place && movePointer(place));
    return pointer;
  },
} satisfies Partial<Screen>;
