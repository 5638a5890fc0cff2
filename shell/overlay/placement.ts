/** Where the overlay stands and how large it is. An area is a display without its task bars. */
import type { Point, Rectangle, Size } from "electron";
import type { AnswerDisplayStyle } from "#bridge";
import { clamp, isFiniteNumber } from "#lib/values";
import { TOOL_RAIL_WIDTH } from "./style";

const CAPTURE_BAND_HEIGHT = 52;
const BOTTOM_GAP = 32;
/** A little wider than the rail, so that the window takes the mouse before a button is reached. */
const HOVER_ZONE_WIDTH = TOOL_RAIL_WIDTH + 8;

export function computeWindowWidth(style: AnswerDisplayStyle, area: Rectangle): number {
  return clamp(Math.round(Number(style.width) || 960), 520, Math.max(520, area.width - 20));
}

export function computeWindowHeight(style: AnswerDisplayStyle, hasCaptures: boolean): number {
  const height = (Number(style.minHeight) || 520) + (hasCaptures ? CAPTURE_BAND_HEIGHT : 0);
  return clamp(Math.round(height), 480, 920);
}

export function defaultPlacement(size: Size, area: Rectangle): Rectangle {
  return {
    x: Math.round(area.x + (area.width - size.width) / 2),
    y: Math.round(area.y + area.height - size.height - BOTTOM_GAP),
    ...size,
  };
}

/** Within the rectangle around the areas, so that the overlay can be dragged from one display to the next. */
function getSpanningDesktopMoveLimits({ width, height }: Size, areas: Rectangle[]) {
  const minX = Math.min(...areas.map((area) => area.x));
  const minY = Math.min(...areas.map((area) => area.y));
  const right = Math.max(...areas.map((area) => area.x + area.width));
  const bottom = Math.max(...areas.map((area) => area.y + area.height));
  return { minX, minY, maxX: Math.max(minX, right - width), maxY: Math.max(minY, bottom - height) };
}

export function clampPositionToSpanningDesktop({ x, y, ...size }: Rectangle, areas: Rectangle[]): Rectangle {
  const { minX, minY, maxX, maxY } = getSpanningDesktopMoveLimits(size, areas);
  return { x: clamp(Math.round(x), minX, maxX), y: clamp(Math.round(y), minY, maxY), ...size };
}

/** The rectangle that a request names; what it leaves out is as it is now. */
export function requestedBounds(request: Record<string, unknown>, current: Rectangle): Rectangle {
  const first = (...values: unknown[]) => Math.round(values.find(isFiniteNumber) ?? 0);
  return {
    x: first(request.x, current.x),
    y: first(request.y, current.y),
    width: Math.max(1, first(request.width, request.w, current.width)),
    height: Math.max(1, first(request.height, request.h, current.height)),
  };
}

export function limitExplicitSize({ width, height }: Size, area: Rectangle): Size {
  return {
    width: clamp(width, 420, Math.max(420, area.width - 12)),
    height: clamp(height, 200, Math.max(200, Math.min(900, area.height - 12))),
  };
}

export function styleOfSize({ width, height }: Size): Pick<AnswerDisplayStyle, "width" | "minHeight"> {
  const minHeight = height - Math.min(140, Math.floor(height * 0.25));
  return { width: clamp(width, 480, 1800), minHeight: clamp(minHeight, 180, 700) };
}

export function isWithinReflowTolerance(a: Rectangle, b: Rectangle): boolean {
  const tolerances = [
    ["x", 2],
    ["y", 2],
    ["width", 4],
    ["height", 6],
  ] as const;
  return tolerances.every(([side, tolerance]) => Math.abs(a[side] - b[side]) <= tolerance);
}

export function isCursorOverToolRail(cursor: Point, { x, y, width, height }: Rectangle): boolean {
  const [across, down] = [cursor.x - x, cursor.y - y];
  return across >= width - HOVER_ZONE_WIDTH && across < width && down >= 0 && down < height;
}
