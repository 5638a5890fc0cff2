/** Moves and sizes the overlay's window, and tells where it has come to rest. */
import type { BrowserWindow, Rectangle, Screen, Size } from "electron";
import { isFiniteNumber } from "#lib/values";
import { followCursor } from "./mouse";
import {
  clampPositionToSpanningDesktop,
  isWithinReflowTolerance,
  limitExplicitSize,
  requestedBounds,
} from "./placement";

const BOUNDS_NOTIFY_MS = 140;

export type Mover = ReturnType<typeof createMover>;

export function createMover(
  window: BrowserWindow,
  screen: Screen,
  deliverBoundsChanged: (bounds: Rectangle) => void,
) {
  let overlayDragActive = false;
  /** Set while the page, not the system, drags the window. */
  let stopDragLoop: (() => void) | null = null;
  let pendingNotify: NodeJS.Timeout | undefined;

  const areaOf = (bounds: Rectangle) => screen.getDisplayMatching(bounds).workArea;
  const onDesktop = (bounds: Rectangle) =>
    clampPositionToSpanningDesktop(
      bounds,
      screen.getAllDisplays().map(({ workArea }) => workArea),
    );

  function cancelPendingBoundsNotify(): void {
    clearTimeout(pendingNotify);
    pendingNotify = undefined;
  }

  function flushDebouncedBoundsNotify(): void {
    cancelPendingBoundsNotify();
    deliverBoundsChanged(window.getBounds());
  }

  function stop(): void {
    stopDragLoop?.();
    stopDragLoop = null;
    overlayDragActive = false;
    cancelPendingBoundsNotify();
  }

  function comeToRest(): void {
    stop();
    flushDebouncedBoundsNotify();
  }

  /** One report for a burst of changes; a drag has its one at the end. */
  function scheduleBoundsNotify(): void {
    if (overlayDragActive) return;
    pendingNotify ??= setTimeout(flushDebouncedBoundsNotify, BOUNDS_NOTIFY_MS);
  }

  function beginDrag(): void {
    stop();
    overlayDragActive = true;
  }

  function place(bounds: Rectangle): void {
    window.setBounds(bounds);
    scheduleBoundsNotify();
  }

  window.on("will-move", () => stopDragLoop || beginDrag());
  // On macOS every move of the page's drag is told as a finished one.
  window.on("moved", () => stopDragLoop || comeToRest());
  window.on("move", scheduleBoundsNotify);
  window.on("resize", scheduleBoundsNotify);

  return {
    place,
    stop,
    comeToRest,
    isDragging: () => overlayDragActive,

    /** The window follows the pointer from where that took hold, until it comes to rest. */
    drag(startX: unknown, startY: unknown): void {
      beginDrag();
      const start = window.getBounds();
      const hold =
        isFiniteNumber(startX) && isFiniteNumber(startY)
          ? { x: startX, y: startY }
          : screen.getCursorScreenPoint();
      // With the size each time: on a scaled display a window that is only moved grows by its rounding.
      stopDragLoop = followCursor(screen, ({ x, y }) =>
        window.setBounds(onDesktop({ ...start, x: start.x + x - hold.x, y: start.y + y - hold.y })),
      );
    },

    /** Returns the size that it was given; null when it was only moved. */
    setBounds(request: Record<string, unknown>): Size | null {
      const current = window.getBounds();
      const wanted = requestedBounds(request, current);
      const namesSize = [request.width, request.w, request.height, request.h].some(isFiniteNumber);
      if (overlayDragActive || !namesSize) {
        place(onDesktop({ ...current, x: wanted.x, y: wanted.y }));
        return null;
      }
      const size = limitExplicitSize(wanted, areaOf(wanted));
      place(onDesktop({ ...wanted, ...size }));
      return size;
    },

    reflow(sizeIn: (area: Rectangle) => Size): void {
      const current = window.getBounds();
      const target = onDesktop({ ...current, ...sizeIn(areaOf(current)) });
      if (!isWithinReflowTolerance(current, target)) place(target);
    },
  };
}
