/** What the arrow keys do on the board: the same as a drag by one step. */
import { cloneLayout, moveElement, verticalCompactor } from "react-grid-layout/core";
import { BOARD_COLUMNS, type BoardLayout, type BoardLayoutItem } from "./boardLayout";

const STEPS: Readonly<Record<string, readonly [columns: number, rows: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

const settle = (layout: BoardLayout): BoardLayout => verticalCompactor.compact(layout, BOARD_COLUMNS);

/** Where others stand in the way, it passes them, for nothing stays in a gap. The layout itself where it can't move. */
function moved(layout: BoardLayout, id: string, [columns, rows]: readonly [number, number]): BoardLayout {
  const bottom = Math.max(...layout.map(({ y, h }) => y + h));
  for (let way = 1; way <= bottom; way += 1) {
    const copy = cloneLayout(layout);
    const item = copy.find(({ i }) => i === id);
    if (!item) break;
    const { x, y, w } = item;
    const [toX, toY] = [x + way * columns, y + way * rows];
    if (toX < 0 || toX + w > BOARD_COLUMNS || toY < 0) break;
    const next = settle(moveElement(copy, item, toX, toY, true, false, "vertical", BOARD_COLUMNS));
    const place = next.find(({ i }) => i === id);
    if (place && (place.x - x) * columns + (place.y - y) * rows > 0) return next;
  }
  return layout;
}

function resized(layout: BoardLayout, id: string, [columns, rows]: readonly [number, number]): BoardLayout {
  const resize = (item: BoardLayoutItem) => ({
    ...item,
    w: Math.min(BOARD_COLUMNS - item.x, Math.max(item.minW ?? 1, item.w + columns)),
    h: Math.max(item.minH ?? 1, item.h + rows),
  });
  return settle(layout.map((item) => (item.i === id ? resize(item) : item)));
}

/** Null for a key that does nothing here. */
export function stepWidget(
  layout: BoardLayout,
  id: string,
  { key, shiftKey }: Pick<KeyboardEvent, "key" | "shiftKey">,
): BoardLayout | null {
  const step = Object.hasOwn(STEPS, key) && STEPS[key];
  return step ? (shiftKey ? resized : moved)(layout, id, step) : null;
}
