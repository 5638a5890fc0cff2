/** How the thumb of the scroll bar under the table stands for the part of the table in sight. */
export interface ScrollMetrics {
  scrollLeft: number;
  clientWidth: number;
  scrollWidth: number;
}

export const NO_SCROLL: ScrollMetrics = { scrollLeft: 0, clientWidth: 0, scrollWidth: 0 };

const MIN_THUMB_WIDTH = 28;

export function readScrollMetrics(element: Element | null): ScrollMetrics {
  if (!element) return NO_SCROLL;
  const { scrollLeft, clientWidth, scrollWidth } = element;
  return { scrollLeft, clientWidth, scrollWidth };
}

export function thumbOf({ scrollLeft, clientWidth, scrollWidth }: ScrollMetrics, trackWidth: number) {
  const track = trackWidth || 1;
  const maxOffset = Math.max(0, scrollWidth - clientWidth);
  const width = Math.max(MIN_THUMB_WIDTH, (clientWidth / (scrollWidth || 1)) * track);
  /** How far the thumb can go. */
  const travel = Math.max(1, track - width);
  return { maxOffset, width, travel, left: maxOffset > 0 ? (scrollLeft / maxOffset) * travel : 0 };
}

export function offsetAfterDrag(start: ScrollMetrics, trackWidth: number, movement: number): number {
  const { maxOffset, travel } = thumbOf(start, trackWidth);
  return Math.max(0, Math.min(maxOffset, start.scrollLeft + (movement / travel) * maxOffset));
}
