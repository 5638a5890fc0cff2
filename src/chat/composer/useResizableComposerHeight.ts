/*
 * Keeps a height in state, starts from the stored one, and lets a pointer drag change it. One
 * AbortController stands for one drag: aborting it takes off the window and document listeners and
 * runs the clean-up.
 */
import { type PointerEvent as ReactPointerEvent, useEffect, useRef, useState } from "react";
import { clearBodyDragStyles, releasePointerCaptures } from "#client/ui/pointerState";
import { clampComposerHeight, loadComposerHeight, saveComposerHeight } from "../device/composerHeight";

/** The height of a message box, dragged by a handle above it and kept on the device. */
export function useResizableComposerHeight(storageKey: string) {
  const [height, setHeight] = useState(() => loadComposerHeight(storageKey));
  const drag = useRef<AbortController>(null);
  // A box that goes away in the middle of a drag must not leave listeners on the window.
  useEffect(() => () => drag.current?.abort(), []);

  function startResize(start: ReactPointerEvent<HTMLElement>): void {
    if (start.button !== 0) return;
    start.preventDefault();
    const { pointerId, clientY, currentTarget: handle } = start;
    try {
      handle.setPointerCapture(pointerId);
    } catch {
      // The window hears the pointer all the same.
    }
    drag.current?.abort();
    const dragging = new AbortController();
    drag.current = dragging;
    const { signal } = dragging;
    // `height` stays what it was when the drag began, so the newest value is kept here for the
    // release to store.
    let reached = height;

    const move = (event: PointerEvent) => {
      if (event.pointerId !== pointerId) return;
      // Dragging up makes the box taller: from 132, a pointer that goes from 500 to 460 gives 132
      // + 500 - 460 = 172.
      reached = clampComposerHeight(Math.round(height + clientY - event.clientY));
      setHeight(reached);
    };
    const release = (event: PointerEvent) => {
      if (event.pointerId !== pointerId) return;
      // The storage is written once, on release, and not on each move.
      dragging.abort();
      saveComposerHeight(storageKey, reached);
    };
    window.addEventListener("pointermove", move, { signal });
    window.addEventListener("pointerup", release, { signal });
    window.addEventListener("pointercancel", release, { signal });
    window.addEventListener("blur", () => dragging.abort(), { signal });
    document.addEventListener("visibilitychange", () => dragging.abort(), { signal });
    signal.addEventListener("abort", () => {
      releasePointerCaptures(handle);
      clearBodyDragStyles();
    });
  }

  return { height, startResize };
}
