export interface Point {
  x: number;
  y: number;
}

/** So near the edge of the grid it scrolls along: the faster, the nearer. */
const EDGE = 40;

interface Following {
  scroller: Element | null;
  /** How much of the scroller's top lies under its fixed head. */
  headHeight: number;
  onMove(point: Point): void;
  /** `isReleased` is false when the drag was called off. */
  onEnd(isReleased: boolean): void;
}

/** Follows a pressed pointer all over the window, until it is released or Escape is pressed. Returns what calls it off. */
export function followPointer({ scroller, headHeight, onMove, onEnd }: Following): () => void {
  const following = new AbortController();
  const { signal } = following;
  let point: Point | null = null;
  let frame = 0;

  const scrollAtEdge = () => {
    if (!scroller || !point) return;
    const { top, bottom } = scroller.getBoundingClientRect();
    const beyond = Math.min(0, point.y - top - headHeight - EDGE / 2) + Math.max(0, point.y - bottom + EDGE);
    if (beyond === 0) return;
    scroller.scrollTop += Math.sign(beyond) * Math.ceil(Math.min(Math.abs(beyond), 2 * EDGE) / 6);
    frame = requestAnimationFrame(scrollAtEdge);
  };
  const move = ({ clientX: x, clientY: y }: PointerEvent) => {
    point = { x, y };
    cancelAnimationFrame(frame);
    scrollAtEdge();
    onMove(point);
  };
  const end = (isReleased: boolean) => {
    if (signal.aborted) return;
    following.abort();
    cancelAnimationFrame(frame);
    onEnd(isReleased);
  };

  window.addEventListener("pointermove", move, { signal });
  window.addEventListener("pointerup", () => end(true), { signal });
  window.addEventListener("pointercancel", () => end(false), { signal });
  window.addEventListener("keydown", ({ key }) => key === "Escape" && end(false), { signal });
  scroller?.addEventListener("scroll", () => point && onMove(point), { signal });
  return () => end(false);
}
