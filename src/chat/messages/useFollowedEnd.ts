import { type RefObject, useLayoutEffect, useRef } from "react";

/** So near the end counts as being there. */
const NEAR_PX = 48;

type Reach = (selector: string, block: "start" | "center") => void;

/**
 * Keeps a list at its end while it grows, for as long as the person stays there. Whoever scrolls up to read is left
 * alone, until they come back or `subscribeToSent` tells of a message of their own. Answers what leads to one of the
 * list's elements: that, too, leaves the end.
 */
export function useFollowedEnd(
  scroller: RefObject<HTMLElement | null>,
  subscribeToSent: (follow: () => void) => () => void,
  /** Whether the last that is loaded is the last that there is. */
  isEndLoaded: () => boolean = () => true,
): RefObject<Reach> {
  const reach = useRef<Reach>(() => {});
  const isEnd = useRef(isEndLoaded);
  isEnd.current = isEndLoaded;
  useLayoutEffect(() => {
    const list = scroller.current;
    if (!list?.firstElementChild) return;
    let isFollowing = true;
    let lastTop = 0;
    const distanceFrom = (top: number) => list.scrollHeight - top - list.clientHeight;
    const follows = (top: number) => distanceFrom(top) < NEAR_PX && isEnd.current();
    // One more message glides in; a whole channel is simply there.
    const toEnd = () =>
      list.scrollTo({
        top: list.scrollHeight,
        behavior: distanceFrom(list.scrollTop) < list.clientHeight / 2 ? "auto" : "instant",
      });

    const onScroll = () => {
      // A long way up also begins near the end.
      if (follows(list.scrollTop)) isFollowing ||= list.scrollTop > lastTop;
      else if (list.scrollTop < lastTop) isFollowing = false;
      lastTop = list.scrollTop;
    };
    reach.current = (selector, block) => {
      const element = list.querySelector(selector);
      if (!element) return;
      const { top, height } = element.getBoundingClientRect();
      const above = block === "center" ? (list.clientHeight - height) / 2 : 0;
      const target = list.scrollTop + top - list.getBoundingClientRect().top - above;
      // Not by the event of the scrolling, which comes later than the next message may.
      isFollowing = follows(target);
      list.scrollTo({ top: target });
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
  return reach;
}
