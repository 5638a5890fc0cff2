import { type MouseEvent, type PointerEvent, useRef } from "react";

export interface DragHandlers {
  /** Whether the pointer has gone far enough; until then the press may still be a click. */
  isDrag(x: number, y: number): boolean;
  /** How far it is from where it was pressed. */
  onDrag(x: number, y: number): void;
  onDrop(x: number, y: number, isCancelled: boolean): void;
}

/** Tells drags from clicks: what was dragged is not clicked when the pointer lets go. */
export function useDrag({ isDrag, onDrag, onDrop }: DragHandlers) {
  const press = useRef<{ x: number; y: number; isDragged: boolean } | null>(null);
  const swallowsClick = useRef(false);

  const release = ({ clientX, clientY }: PointerEvent, isCancelled: boolean) => {
    const start = press.current;
    press.current = null;
    if (!start?.isDragged) return;
    swallowsClick.current = !isCancelled;
    onDrop(clientX - start.x, clientY - start.y, isCancelled);
  };

  return {
    onPointerDown({ button, clientX, clientY, target, pointerId }: PointerEvent) {
      swallowsClick.current = false;
      if (button !== 0) return;
      press.current = { x: clientX, y: clientY, isDragged: false };
      // Of what was pressed itself, so that a press that stays one still clicks it.
      (target as Element).setPointerCapture(pointerId);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const start = press.current;
      if (!start) return;
      const [x, y] = [clientX - start.x, clientY - start.y];
      start.isDragged ||= isDrag(x, y);
      if (start.isDragged) onDrag(x, y);
    },
    onPointerUp: (event: PointerEvent) => release(event, false),
    onPointerCancel: (event: PointerEvent) => release(event, true),
    onLostPointerCapture: (event: PointerEvent) => release(event, true),
    onClickCapture(event: MouseEvent) {
      if (swallowsClick.current) event.stopPropagation();
      swallowsClick.current = false;
    },
  };
}
