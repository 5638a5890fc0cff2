import { useEffectEvent, useLayoutEffect, useRef } from "react";
import { wantsLessMotion } from "#kit";
import type { Direction } from "./model/days";

/** Where each grid comes in from; `side` is 1 from the right and -1 from the left. */
const TURNS = {
  days: (side: number) => ({
    duration: 300,
    from: { opacity: 0.04, filter: "blur(4px)", transform: `translateX(${52 * side}px) scale(0.992)` },
  }),
  month: (side: number) => ({
    duration: 300,
    from: {
      opacity: 0.08,
      filter: "blur(2px)",
      transform: `perspective(1200px) translateX(${34 * side}px) rotateY(${-2.5 * side}deg) scale(0.992)`,
    },
  }),
  miniMonth: (side: number) => ({
    duration: 280,
    from: { opacity: 0, transform: `translate(${24 * side}px, -4px) scale(0.985)` },
  }),
};

/** For a grid that comes in from its side when it is turned to another page. It stays the same element, which is cheaper. */
export function useTurn(kind: keyof typeof TURNS, page: string, direction: Direction | null) {
  const grid = useRef<HTMLDivElement>(null);
  const play = useEffectEvent(() => {
    if (!direction || wantsLessMotion()) return;
    const { duration, from } = TURNS[kind](direction === "forward" ? 1 : -1);
    grid.current?.animate([{ ...from, offset: 0 }], { duration, easing: "cubic-bezier(0.22, 1, 0.36, 1)" });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: played once for each page
  useLayoutEffect(() => play(), [page]);
  return grid;
}
