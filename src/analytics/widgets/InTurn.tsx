import { type ReactNode, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";

/** Charts that come so close to the board's edge are drawn: whoever scrolls finds them there. */
const AHEAD = "240px 0px";

const waiting = new Set<() => void>();

function drawNext(): void {
  requestAnimationFrame(() => {
    const draw = waiting.values().next().value;
    if (!draw) return;
    waiting.delete(draw);
    // Left to itself, React would gather them again.
    flushSync(draw);
    if (waiting.size > 0) drawNext();
  });
}

/** One in each frame: all in one go, the charts of a board would keep the page from answering until the last is done. */
function drawInTurn(draw: () => void): void {
  if (waiting.size === 0) drawNext();
  waiting.add(draw);
}

/** A chart's place. It is drawn once it is in sight, and again when its place has another size. */
export function InTurn({ children }: { children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<{ width: number; height: number }>();
  useEffect(() => {
    const element = place.current;
    if (!element) return;
    let isInSight = false;
    const fit = () => {
      const { clientWidth: width, clientHeight: height } = element;
      setSize((drawn) => (drawn?.width === width && drawn.height === height ? drawn : { width, height }));
    };
    const look = () => isInSight && drawInTurn(fit);
    const sight = new IntersectionObserver(
      ([entry]) => {
        isInSight = !!entry?.isIntersecting;
        look();
      },
      { root: element.closest(".analytics-board"), rootMargin: AHEAD },
    );
    const resize = new ResizeObserver(look);
    sight.observe(element);
    resize.observe(element);
    return () => {
      sight.disconnect();
      resize.disconnect();
    };
  }, []);
  return (
    <div ref={place} className="analytics-entrance absolute inset-0 overflow-clip">
      {size && <div style={size}>{children}</div>}
    </div>
  );
}
