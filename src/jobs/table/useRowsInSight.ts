import { type RefObject, useEffect, useState } from "react";
import { flushSync } from "react-dom";

/** As the theme's `--row`. */
const ROW_HEIGHT = 44;
/** Drawn beyond each edge, so that the Tab key and a turn of the wheel find them there. */
const SPARE_ROWS = 3;

interface RowRange {
  from: number;
  before: number;
}

function rangeAt(scrollTop: number, height: number): RowRange {
  return {
    from: Math.floor(scrollTop / ROW_HEIGHT) - SPARE_ROWS,
    before: Math.floor((scrollTop + height) / ROW_HEIGHT) + SPARE_ROWS,
  };
}

/** The places of the rows that have to be drawn: a page of a hundred costs as much as one of twenty. */
export function useRowsInSight(scrollArea: RefObject<HTMLElement | null>): RowRange {
  const [range, setRange] = useState(() => rangeAt(0, window.innerHeight * 0.75));
  useEffect(() => {
    const area = scrollArea.current;
    if (!area) return;
    const look = () => {
      const next = rangeAt(area.scrollTop, area.clientHeight);
      // Before the next picture, or a fast scroll shows a gap.
      flushSync(() =>
        setRange((held) => (held.from === next.from && held.before === next.before ? held : next)),
      );
    };
    const sizes = new ResizeObserver(look);
    sizes.observe(area);
    area.addEventListener("scroll", look, { passive: true });
    return () => {
      sizes.disconnect();
      area.removeEventListener("scroll", look);
    };
  }, [scrollArea]);
  return range;
}
