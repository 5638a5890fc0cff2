import { useCallback, useState } from "react";

/** About what fits in a window. */
const ROWS_IN_SIGHT = 30;
/** How far outside the part in sight rows are made ready. */
const NEARNESS = "500px 0px";
const ENTRY_STEP_MS = 35;

/**
 * Rows get their cells when they first come near the part of the table in sight: a page of a hundred is there as quickly
 * as one of thirty.
 */
export function useRowCells(index: number) {
  const [wasNear, setWasNear] = useState(index < ROWS_IN_SIGHT);
  const hasCells = wasNear || index < ROWS_IN_SIGHT;
  const rowRef = useCallback(
    (row: HTMLElement | null) => {
      if (!row || hasCells) return;
      const nearness = new IntersectionObserver(
        (entries) => entries.some(({ isIntersecting }) => isIntersecting) && setWasNear(true),
        { root: row.closest("[data-scroll-area]"), rootMargin: NEARNESS },
      );
      nearness.observe(row);
      return () => nearness.disconnect();
    },
    [hasCells],
  );
  // The rows in sight come in one after the other, wherever they move later.
  const [entryDelay] = useState(() => (index < ROWS_IN_SIGHT ? `${index * ENTRY_STEP_MS}ms` : undefined));

  return { rowRef, hasCells, entryDelay };
}
