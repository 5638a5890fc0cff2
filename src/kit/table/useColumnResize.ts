import { type MouseEvent as PressEvent, useEffect, useEffectEvent, useState } from "react";
import { clampColumnWidth } from "../../lib/jobs/list/columns";

interface Drag {
  key: string;
  startX: number;
  startWidth: number;
}

/** Follows the mouse while a column's edge is dragged. `leastWidth` is the narrowest a column gets. */
export function useColumnResize(
  widths: Readonly<Record<string, number>>,
  onWidthChange: (key: string, width: number) => void,
  leastWidth?: number,
) {
  const [drag, setDrag] = useState<Drag | null>(null);
  const report = useEffectEvent((dragged: Drag, pointerX: number) =>
    onWidthChange(dragged.key, clampColumnWidth(dragged.startWidth + pointerX - dragged.startX, leastWidth)),
  );

  useEffect(() => {
    if (!drag) return;
    const { style } = document.body;
    const onMove = (event: MouseEvent) => report(drag, event.clientX);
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
    };
  }, [drag]);

  return {
    activeResizeKey: drag?.key ?? null,
    handleResizeStart(key: string, press: PressEvent) {
      press.preventDefault();
      press.stopPropagation();
      setDrag({ key, startX: press.clientX, startWidth: clampColumnWidth(widths[key], leastWidth) });
    },
  };
}
