import { type RefObject, useEffectEvent, useLayoutEffect, useState } from "react";

/** Where something that floats stands beside an element, worked out anew whenever that may have moved. */
export function usePlaceBeside<Place>(
  open: boolean,
  element: RefObject<Element | null>,
  placeBeside: (box: DOMRect, view: { width: number; height: number }) => Place,
): Place | null {
  const [place, setPlace] = useState<Place | null>(null);
  const follow = useEffectEvent(placeBeside);

  useLayoutEffect(() => {
    if (!open) return;
    const update = () => {
      const view = { width: window.innerWidth, height: window.innerHeight };
      if (element.current) setPlace(follow(element.current.getBoundingClientRect(), view));
    };
    update();
    window.addEventListener("resize", update);
    // Whatever scrolls, not only the window.
    window.addEventListener("scroll", update, true);
    return () => {
      window.removeEventListener("resize", update);
      window.removeEventListener("scroll", update, true);
    };
  }, [open, element]);

  return open ? place : null;
}
