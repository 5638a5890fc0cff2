import { type PointerEvent, useRef, useState } from "react";

/** A press that moves no further than this is a click on what lies under it. */
const CLICK_SLACK_PX = 3;

interface Point {
  x: number;
  y: number;
}

export function usePan() {
  const [shift, setShift] = useState<Point>({ x: 0, y: 0 });
  const press = useRef<{ at: Point; shift: Point; isPanning: boolean } | null>(null);
  const end = () => {
    press.current = null;
  };

  const handlers = {
    onPointerDown({ button, clientX: x, clientY: y }: PointerEvent) {
      if (button === 0) press.current = { at: { x, y }, shift, isPanning: false };
    },
    onPointerMove(event: PointerEvent) {
      // It may have been let go outside, before it was captured.
      if (event.buttons === 0) end();
      const start = press.current;
      if (!start) return;
      const [x, y] = [event.clientX - start.at.x, event.clientY - start.at.y];
      if (!start.isPanning && Math.hypot(x, y) <= CLICK_SLACK_PX) return;
      // From here on the click goes to the map, and no longer to a marker.
      event.currentTarget.setPointerCapture(event.pointerId);
      start.isPanning = true;
      setShift({ x: start.shift.x + x, y: start.shift.y + y });
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
  return { shift, handlers };
}
