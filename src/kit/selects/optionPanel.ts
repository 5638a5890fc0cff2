/** Where an option panel opens, in window coordinates. */
export interface PanelPlace {
  top: number;
  left: number;
  width: number;
  /** What it was placed for: the list may get shorter while somebody searches in it. */
  height: number;
  opensUp: boolean;
}

export type PanelDirection = "auto" | "up" | "down";

type TriggerBox = Pick<DOMRect, "top" | "bottom" | "left" | "width">;

const GAP = 6;
const WINDOW_MARGIN = 8;

/** The usual rule: down where the panel fits or has at least as much room as above. */
function selectOpensUp(above: number, below: number, height: number, direction: PanelDirection): boolean {
  const needed = height + WINDOW_MARGIN;
  if (direction === "down") return false;
  if (direction === "up") return above >= needed;
  return below < needed && below < above;
}

/** `height` is an estimate, so that the place is known before the panel is drawn. */
export function placeOptionPanel(
  trigger: TriggerBox,
  view: { width: number; height: number },
  height: number,
  { minWidth = 0, direction = "auto" }: { minWidth?: number; direction?: PanelDirection } = {},
): PanelPlace {
  const width = Math.max(trigger.width, minWidth);
  const opensUp = selectOpensUp(trigger.top, view.height - trigger.bottom, height, direction);
  return {
    opensUp,
    width,
    height,
    top: opensUp
      ? Math.max(WINDOW_MARGIN, trigger.top - height - GAP)
      : Math.min(view.height - height - WINDOW_MARGIN, trigger.bottom + GAP),
    // A panel wider than its trigger would otherwise leave the window at its right edge.
    left: Math.max(WINDOW_MARGIN, Math.min(trigger.left, view.width - width - WINDOW_MARGIN)),
  };
}
