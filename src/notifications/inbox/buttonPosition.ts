/** Where the inbox button floats: in the corner, or where the person dragged it. */
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, isFiniteNumber } from "#lib/values";

const NOTIFICATION_FAB_POSITION_KEY = "kestrova.notifications-fab.pos.v1";

const FAB_SIZE = 48;
const MARGIN = 24;

/** The height of the navigation at the foot of a narrow window. */
const fabBottomInset = (isMobile: boolean) => (isMobile ? 76 : 0);

export interface Position {
  x: number;
  y: number;
}

export interface Bounds {
  width: number;
  height: number;
  isMobile: boolean;
}

export function clampFabPosition({ x, y }: Position, { width, height, isMobile }: Bounds): Position {
  const bottom = height - fabBottomInset(isMobile);
  const within = (place: number, length: number) =>
    Math.max(MARGIN, Math.min(place, length - FAB_SIZE - MARGIN));
  return { x: within(x, width), y: within(y, bottom) };
}

/** The corner at the bottom right. */
export function defaultFabPosition(bounds: Bounds): Position {
  return clampFabPosition({ x: Number.POSITIVE_INFINITY, y: Number.POSITIVE_INFINITY }, bounds);
}

/** Lasts until the page reloads, also where it cannot be stored. */
let chosen: Position | null = null;

/** Null while the person has not moved it. */
export function loadFabPosition(storage: KeyValueStorage | null): Position | null {
  const { x, y } = asRecord(readStoredJson(NOTIFICATION_FAB_POSITION_KEY, storage));
  chosen ??= isFiniteNumber(x) && isFiniteNumber(y) ? { x, y } : null;
  return chosen;
}

export function saveFabPosition(position: Position, storage: KeyValueStorage | null): void {
  chosen = position;
  writeStoredJson(NOTIFICATION_FAB_POSITION_KEY, position, storage);
}
