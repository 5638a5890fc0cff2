import { type MouseEvent, type PointerEvent, useRef } from "react";

interface DragHandlers {
  /** Whether the pointer has gone far enough; until then the press may still be a click. */
  isDrag(x: number, y: number): boolean;
  /** How far it is from where it was pressed. */
  onDrag(x: number, y: number): void;
  onDrop(x: number, y: number, isCancelled: boolean): void;
}

/** Tells drags from clicks: what was dragged is not clicked when the pointer lets go. */
export function useDrag({ isDrag, onDrag, onDrop }: DragHandlers) {
  /** Where the pointer was pressed, and how far it has gone since. */
  const press = useRef<{ from: PointerEvent; x: number; y: number; isDragged: boolean } | null>(null);
  const swallowsClick = useRef(false);

  // A cancelled press does not say where the pointer is, so what it said last counts.
  const release = (isCancelled: boolean) => {
    const { x = 0, y = 0, isDragged = false } = press.current ?? {};
    press.current = null;
    if (!isDragged) return;
    swallowsClick.current = !isCancelled;
    onDrop(x, y, isCancelled);
  };

  return {
    onPointerDown(from: PointerEvent) {
      swallowsClick.current = false;
      if (from.button !== 0) return;
      press.current = { from, x: 0, y: 0, isDragged: false };
      // Of what was pressed itself, so that a press that stays one still clicks it.
      (from.target as Element).setPointerCapture(from.pointerId);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      if (!press.current) return;
      const { from, isDragged } = press.current;
      const [x, y] = [clientX - from.clientX, clientY - from.clientY];
      press.current = { from, x, y, isDragged: isDragged || isDrag(x, y) };
      if (press.current.isDragged) onDrag(x, y);
    },
    onPointerUp: () => release(false),
    onPointerCancel: () => release(true),
    onLostPointerCapture: () => release(true),
    onClickCapture(event: MouseEvent) {
      if (swallowsClick.current) event.stopPropagation();
      swallowsClick.current = false;
    },
  };
}
