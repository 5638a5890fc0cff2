/*
 * Draws a horizontal scroll bar apart from the area it scrolls. An effect copies the area's
 * position and sizes into state, and the thumb is computed from that state. Presses and drags
 * write only to the area's `scrollLeft`; the scroll event that follows brings the new position
 * back into state, so the area itself stays the one source of the offset.
 */
import { type MouseEvent as PressEvent, type RefObject, useEffect, useRef, useState } from "react";
import { NO_SCROLL, offsetAfterDrag, readScrollMetrics, thumbOf } from "./scrollRail";

export interface JobTableScrollRailProps {
  /** The area that it scrolls sideways. */
  scrollRef: RefObject<HTMLElement | null>;
  /**
   * Makes the effect measure again: the observer watches the area's own box, which keeps its size
   * when only the content grows.
   */
  contentWidth: number;
}

/** The scroll bar under the table, where it is in sight whichever row one reads. */
export function JobTableScrollRail({ scrollRef, contentWidth }: JobTableScrollRailProps) {
  const track = useRef<HTMLDivElement>(null);
  const [metrics, setMetrics] = useState(NO_SCROLL);
  const thumb = thumbOf(metrics, metrics.clientWidth);

  // biome-ignore lint/correctness/useExhaustiveDependencies: wider content is no other size of the area
  useEffect(() => {
    const area = scrollRef.current;
    if (!area) return;
    const read = () => setMetrics(readScrollMetrics(area));
    const sizes = new ResizeObserver(read);
    read();
    sizes.observe(area);
    area.addEventListener("scroll", read, { passive: true });
    return () => {
      sizes.disconnect();
      area.removeEventListener("scroll", read);
    };
  }, [scrollRef, contentWidth]);

  // A range of one pixel or less counts as nothing to scroll. The hooks stand above this return,
  // so their order never changes.
  if (thumb.maxOffset <= 1) return null;

  const scrollTo = (offset: number) => {
    if (scrollRef.current) scrollRef.current.scrollLeft = offset;
  };
  const jump = (press: PressEvent) => {
    const { left, width } = press.currentTarget.getBoundingClientRect();
    // A press 300px into a track of 1200px is a share of 0.25; with a `maxOffset` of 800 the area
    // goes to 200.
    scrollTo(Math.max(0, Math.min(1, (press.clientX - left) / width)) * thumb.maxOffset);
  };
  const startDrag = (press: PressEvent) => {
    press.preventDefault();
    // Otherwise the press would bubble to the track, and `jump` would move the area before the
    // drag begins.
    press.stopPropagation();
    // Each move is reckoned from this one reading and the whole distance since the press, so no
    // error adds up.
    const start = readScrollMetrics(scrollRef.current);
    const trackWidth = track.current?.clientWidth ?? 0;
    const drag = new AbortController();
    const { signal } = drag;
    const follow = (event: MouseEvent) =>
      scrollTo(offsetAfterDrag(start, trackWidth, event.clientX - press.clientX));
    window.addEventListener("mousemove", follow, { signal });
    window.addEventListener("mouseup", () => drag.abort(), { signal });
    // One abort takes off all three listeners. Losing the window's focus ends the drag too, as the
    // release may then go unheard.
    window.addEventListener("blur", () => drag.abort(), { signal });
  };

  return (
    <div
      ref={track}
      role="scrollbar"
      aria-label="Scroll the table sideways"
      aria-orientation="horizontal"
      aria-controls={scrollRef.current?.id}
      aria-valuemin={0}
      aria-valuemax={Math.round(thumb.maxOffset)}
      aria-valuenow={Math.round(metrics.scrollLeft)}
      tabIndex={-1}
      onMouseDown={jump}
      // Beside it, the bar that scrolls the rows ends.
      style={{ width: metrics.clientWidth }}
      className="group relative h-3 shrink-0"
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the part of the scroll bar that is dragged */}
      <div
        onMouseDown={startDrag}
        style={{ width: thumb.width, transform: `translateX(${thumb.left}px)` }}
        className="absolute inset-y-1 rounded-full bg-edge transition-colors hover:bg-faint"
      />
    </div>
  );
}
