import { type RefObject, useLayoutEffect, useRef } from "react";
import { clamp } from "#lib/values";

/** So near the end counts as being there. */
const NEAR_PX = 48;

/** By these a person takes over from a scrolling that is under way. */
const INPUTS = ["wheel", "pointerdown", "keydown"] as const;

type Reach = (selector: string, block: "start" | "center") => void;

/** Where it is, however far the list is scrolled. By its lower edge: above its text it may gain or lose the writer's name. */
const placeOf = (message: Element, list: HTMLElement) =>
  message.getBoundingClientRect().bottom + list.scrollTop;

/** What stands at the top of the list. Not by what is hit there: while its view slides in, nothing is. */
function findRead(list: HTMLElement): { message: Element; place: number } | undefined {
  const { top } = list.getBoundingClientRect();
  const isInSight = (message: Element) => message.getBoundingClientRect().bottom > top + 8;
  const message = Array.from(list.querySelectorAll("article")).find(isInSight);
  return message && { message, place: placeOf(message, list) };
}

/**
 * Keeps a list at its end while it grows, for as long as the person stays there. Whoever scrolls up to read is left alone,
 * until they come back or `subscribeToSent` tells of a message of their own; what they read stays in its place when the
 * list changes around it. Answers what leads to one of the list's elements: that, too, leaves the end.
 */
export function useFollowedEnd(
  scroller: RefObject<HTMLElement | null>,
  subscribeToSent: (follow: () => void) => () => void,
  /** Whether the last that is loaded is the last that there is. */
  isEndLoaded: () => boolean = () => true,
  /** Hears that the list begins at its end, when the person leaves it and when they are back. A list that goes says nothing. */
  onFollow: (isFollowing: boolean) => void = () => {},
): RefObject<Reach> {
  const reach = useRef<Reach>(() => {});
  const isEnd = useRef(isEndLoaded);
  isEnd.current = isEndLoaded;
  const told = useRef(onFollow);
  told.current = onFollow;
  useLayoutEffect(() => {
    const list = scroller.current;
    if (!list?.firstElementChild) return;
    let isFollowing = true;
    const setFollowing = (now: boolean) => {
      if (now !== isFollowing) told.current(now);
      isFollowing = now;
    };
    let lastTop = 0;
    let read = findRead(list);
    /** Goes on to where the list is led to, until it is there or the person scrolls themselves. */
    let goOn: (() => void) | undefined;
    const distanceFrom = (top: number) => list.scrollHeight - top - list.clientHeight;
    const follows = (top: number) => distanceFrom(top) < NEAR_PX && isEnd.current();
    // One more message glides in; a whole channel is simply there.
    const toEnd = () =>
      list.scrollTo({
        top: list.scrollHeight,
        behavior: distanceFrom(list.scrollTop) < list.clientHeight / 2 ? "auto" : "instant",
      });

    const onScroll = () => {
      // What was drawn since has moved what is read, and only the last look at it tells how far.
      if (!isFollowing) keepPlace();
      // A long way up also begins near the end.
      if (follows(list.scrollTop)) setFollowing(isFollowing || list.scrollTop > lastTop);
      else if (list.scrollTop < lastTop) setFollowing(false);
      lastTop = list.scrollTop;
      read = findRead(list);
    };
    // Also what keeps the place ends a scrolling that is under way.
    const onScrollEnd = () => goOn?.();
    const letGo = () => {
      goOn = undefined;
    };
    function keepPlace(): void {
      if (!list || !read?.message.isConnected) return;
      const place = placeOf(read.message, list);
      const moved = place - read.place;
      if (Math.abs(moved) < 1) return;
      read = { ...read, place };
      list.scrollTo({ top: list.scrollTop + moved, behavior: "instant" });
    }

    reach.current = (selector, block) => {
      goOn = () => {
        const element = list.querySelector(selector);
        if (!element) return letGo();
        const { top, height } = element.getBoundingClientRect();
        const above = block === "center" ? (list.clientHeight - height) / 2 : 0;
        const wanted = list.scrollTop + top - list.getBoundingClientRect().top - above;
        const target = clamp(wanted, 0, list.scrollHeight - list.clientHeight);
        // Not by the event of the scrolling, which comes later than the next message may.
        setFollowing(follows(target));
        list.scrollTo({ top: target });
        if (Math.abs(target - list.scrollTop) < 2) goOn = undefined;
      };
      goOn();
    };
    list.addEventListener("scroll", onScroll, { passive: true });
    list.addEventListener("scrollend", onScrollEnd);
    for (const input of INPUTS) list.addEventListener(input, letGo, { passive: true });
    const sizes = new ResizeObserver(() => {
      if (isFollowing) return toEnd();
      keepPlace();
      goOn?.();
    });
    sizes.observe(list);
    sizes.observe(list.firstElementChild);
    const stopListening = subscribeToSent(() => {
      goOn = undefined;
      setFollowing(true);
      toEnd();
    });
    list.scrollTo({ top: list.scrollHeight, behavior: "instant" });
    lastTop = list.scrollTop;
    told.current(true);
    return () => {
      list.removeEventListener("scroll", onScroll);
      list.removeEventListener("scrollend", onScrollEnd);
      for (const input of INPUTS) list.removeEventListener(input, letGo);
      sizes.disconnect();
      stopListening();
    };
  }, [scroller, subscribeToSent]);
  return reach;
}
