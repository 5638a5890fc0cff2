import { useCallback, useState } from "react";

/** About what fits in a window. */
const ROWS_IN_SIGHT = 30;
const ENTRY_STEP_MS = 35;

/**
 * Rows get their cells when they first come near the part of the table in sight: a page of a hundred is there as quickly
 * as one of thirty. The browser knows which are near, since it leaves the others out of the layout.
 */
export function useRowCells(index: number) {
  const [wasNear, setWasNear] = useState(false);
  const rowRef = useCallback((row: HTMLElement | null) => {
    const follow = (event: Event) => {
      if (!(event as ContentVisibilityAutoStateChangeEvent).skipped) setWasNear(true);
    };
    row?.addEventListener("contentvisibilityautostatechange", follow);
    return () => row?.removeEventListener("contentvisibilityautostatechange", follow);
  }, []);
  // The rows in sight come in one after the other, wherever they move later.
  const [entryDelay] = useState(() => (index < ROWS_IN_SIGHT ? `${index * ENTRY_STEP_MS}ms` : undefined));

  return { rowRef, hasCells: wasNear || index < ROWS_IN_SIGHT, entryDelay };
}
