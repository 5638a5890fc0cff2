import { type MouseEvent as PressEvent, useEffect, useEffectEvent, useState } from "react";
import { clampColumnWidth } from "#lib/jobs/list/columns";

/** Follows the mouse while a column's edge is dragged. `Start` is what the table wants remembered of the press. */
export function useColumnDrag<Start>(
  onDrag: (key: string, start: Start, distance: number) => void,
  onEnd?: (start: Start) => void,
) {
  const [drag, setDrag] = useState<{ key: string; startX: number; start: Start } | null>(null);
  const report = useEffectEvent(onDrag);
  const reportEnd = useEffectEvent((start: Start) => onEnd?.(start));

  useEffect(() => {
    if (!drag) return;
    const { style } = document.body;
    const onMove = (event: MouseEvent) => report(drag.key, drag.start, event.clientX - drag.startX);
    const end = () => setDrag(null);
    style.cursor = "col-resize";
    style.userSelect = "none";
    window.addEventListener("mousemove", onMove);
    window.addEventListener("mouseup", end);
    window.addEventListener("blur", end);
    return () => {
      style.removeProperty("cursor");
      style.removeProperty("user-select");
      window.removeEventListener("mousemove", onMove);
      window.removeEventListener("mouseup", end);
      window.removeEventListener("blur", end);
      reportEnd(drag.start);
    };
  }, [drag]);

  return {
    draggedKey: drag?.key ?? null,
    startDrag(key: string, start: Start, press: PressEvent) {
      press.preventDefault();
      press.stopPropagation();
      setDrag({ key, startX: press.clientX, start });
    },
  };
}

/** For columns whose widths are pixels. `leastWidth` is the narrowest a column gets. */
export function useColumnResize(
  widths: Readonly<Record<string, number>>,
  onWidthChange: (key: string, width: number) => void,
  leastWidth?: number,
) {
  const { draggedKey, startDrag } = useColumnDrag<number>((key, startWidth, distance) =>
    onWidthChange(key, clampColumnWidth(startWidth + distance, leastWidth)),
  );
  return {
    activeResizeKey: draggedKey,
    handleResizeStart: (key: string, press: PressEvent) =>
      startDrag(key, clampColumnWidth(widths[key]!, leastWidth), press),
  };
}
