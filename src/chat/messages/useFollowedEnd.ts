import { type RefObject, useLayoutEffect } from "react";

/** So near the end counts as being there. */
const NEAR_PX = 48;

/**
 * Keeps a list at its end while it grows, for as long as the person stays there. Whoever scrolls up to read is left
 * alone, until they come back or `subscribeToSent` tells of a message of their own.
 */
export function useFollowedEnd(
  scroller: RefObject<HTMLElement | null>,
  subscribeToSent: (follow: () => void) => () => void,
): void {
  useLayoutEffect(() => {
    const list = scroller.current;
    if (!list?.firstElementChild) return;
    let isFollowing = true;
    let lastTop = 0;
    const distance = () => list.scrollHeight - list.scrollTop - list.clientHeight;
    // One more message glides in; a whole channel is simply there.
    const toEnd = () =>
      list.scrollTo({
        top: list.scrollHeight,
        behavior: distance() < list.clientHeight / 2 ? "auto" : "instant",
      });

    const onScroll = () => {
      if (distance() < NEAR_PX) isFollowing = true;
      else if (list.scrollTop < lastTop) isFollowing = false;
      lastTop = list.scrollTop;
    };
    list.addEventListener("scroll", onScroll, { passive: true });
    const sizes = new ResizeObserver(() => isFollowing && toEnd());
    sizes.observe(list);
    sizes.observe(list.firstElementChild);
    const stopListening = subscribeToSent(() => {
      isFollowing = true;
      toEnd();
    });
    list.scrollTo({ top: list.scrollHeight, behavior: "instant" });
    lastTop = list.scrollTop;
    return () => {
      list.removeEventListener("scroll", onScroll);
      sizes.disconnect();
      stopListening();
    };
  }, [scroller, subscribeToSent]);
}
