import type { AgendaAnchor } from "../state/agenda";

const GAP = 10;
const MARGIN = 12;

interface Size {
  width: number;
  height: number;
}

/** At the anchor's lower right corner; where there is no room, at its left, above it, or at the window's foot. */
export function placeAgendaPopover(anchor: Omit<AgendaAnchor, "id">, panel: Size, window: Size) {
  const lastLeft = window.width - panel.width - MARGIN;
  const lastTop = window.height - panel.height - MARGIN;
  const right = anchor.x + anchor.width + GAP;
  const left = right <= lastLeft ? right : anchor.x - panel.width - GAP;
  const below = anchor.y + anchor.height + GAP;
  const above = anchor.y - panel.height - GAP;
  return {
    left: Math.max(MARGIN, Math.min(left, lastLeft)),
    top: [below, above].find((top) => top >= MARGIN && top <= lastTop) ?? Math.max(MARGIN, lastTop),
  };
}
