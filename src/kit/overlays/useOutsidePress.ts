import { useEffect, useEffectEvent, useRef } from "react";

/**
 * Reports a press outside while `active`. Spread the result on the element around the trigger and what it opened: a
 * press in a menu that was opened from within counts as inside, though it is drawn elsewhere in the document.
 */
export function useOutsidePress(active: boolean, onOutsidePress: () => void) {
  const pressedInside = useRef(false);
  const report = useEffectEvent(onOutsidePress);

  useEffect(() => {
    if (!active) return;
    const check = () => {
      if (!pressedInside.current) report();
      pressedInside.current = false;
    };
    pressedInside.current = false;
    window.addEventListener("pointerdown", check);
    return () => window.removeEventListener("pointerdown", check);
  }, [active]);

  return {
    onPointerDownCapture: () => {
      pressedInside.current = true;
    },
  };
}
