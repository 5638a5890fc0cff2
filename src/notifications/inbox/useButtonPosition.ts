/*
 * Works out where the floating button is drawn from the place chosen earlier or the default
 * corner, the bounds of the window and the drag under way. During a drag only its distance
 * changes; the drop adds that to the resting place, clamps the sum and stores it. A resize clamps
 * a chosen place anew and stores that too.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { deviceStorage } from "#lib/storage";
import { useViewportTier } from "../../kit/viewport";
import {
  clampFabPosition,
  defaultFabPosition,
  loadFabPosition,
  type Position,
  saveFabPosition,
} from "./buttonPosition";
import { useDrag } from "./useDrag";

const NOT_MOVED: Position = { x: 0, y: 0 };
/** A hand trembles, and means a click all the same. */
const SLACK = 6;

const readWindowSize = () => ({ width: window.innerWidth, height: window.innerHeight });

/** Where the button is, and the handlers with which it is dragged. */
export function useButtonPosition() {
  const { isMobile } = useViewportTier();
  const [size, setSize] = useState(readWindowSize);
  const [chosen, setChosen] = useState(() => loadFabPosition(deviceStorage()));
  const [way, setWay] = useState(NOT_MOVED);
  const bounds = { ...size, isMobile };

  const choose = (position: Position) => {
    setChosen(position);
    saveFabPosition(position, deviceStorage());
  };

  const place = (x: number, y: number) => {
    // Clamped before the distance is added, so that a drag starts from where the button is seen
    // and not from a stored place outside the window.
    const rest = chosen ? clampFabPosition(chosen, bounds) : defaultFabPosition(bounds);
    return clampFabPosition({ x: rest.x + x, y: rest.y + y }, bounds);
  };

  const followWindow = useEffectEvent(() => {
    const newSize = readWindowSize();
    setSize(newSize);
    // The new size is passed by hand, since bounds still holds that of the last render. Without a
    // chosen place nothing is stored, and the button keeps to the default corner.
    if (chosen) choose(clampFabPosition(chosen, { ...newSize, isMobile }));
  });
  useEffect(() => {
    const resize = () => followWindow();
    window.addEventListener("resize", resize);
    return () => window.removeEventListener("resize", resize);
  }, []);

  const dragHandlers = useDrag({
    isDrag: (x, y) => Math.hypot(x, y) >= SLACK,
    onDrag: (x, y) => setWay({ x, y }),
    onDrop(x, y, isCancelled) {
      setWay(NOT_MOVED);
      if (!isCancelled) choose(place(x, y));
    },
  });
  return { position: place(way.x, way.y), dragHandlers };
}
