import { type RefObject, useEffect, useEffectEvent } from "react";

/**
 * Where the keyboard goes on when what was pressed has made room for this. A focus that is still somewhere stays there.
 */
export function useArrivalFocus(
  container: RefObject<HTMLElement | null>,
  find: (container: HTMLElement) => HTMLElement | null,
): void {
  const arrive = useEffectEvent(() => {
    const isLost = document.activeElement === null || document.activeElement === document.body;
    if (isLost && container.current) find(container.current)?.focus({ preventScroll: true });
  });
  useEffect(() => arrive(), []);
}
