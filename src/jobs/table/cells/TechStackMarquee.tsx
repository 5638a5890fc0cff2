import { type CSSProperties, memo, type PointerEvent, useState } from "react";
import { classNames } from "#kit";
import { leadToFocus, Nothing, TechChip } from "./chips";

/** Overhanging by less is no reason to move. */
const TOLERANCE_PX = 2;

export interface TechStackMarqueeProps {
  items: readonly string[];
}

/**
 * The technologies in one line. Where there are more than fit, they pass by in a loop while the pointer rests on them: a
 * page of lines that never stand still could not be read. Only then is there a second copy to close the loop.
 */
export function TechStackMarquee({ items }: TechStackMarqueeProps) {
  const [isMoving, setMoving] = useState(false);
  if (items.length === 0) return <Nothing />;

  const start = ({ currentTarget: line }: PointerEvent<HTMLElement>) =>
    setMoving(line.scrollWidth > line.clientWidth + TOLERANCE_PX);
  const chips = (isCopy: boolean) => (
    <span
      aria-hidden={isCopy || undefined}
      style={isMoving ? ({ "--count": items.length } as CSSProperties) : undefined}
      className={classNames("flex shrink-0 gap-1.5 pr-1.5", isMoving && "tech-marquee")}
    >
      {items.map((item) => (
        <TechChip key={item} name={item} isCopy={isCopy} />
      ))}
    </span>
  );

  return (
    <span
      data-tooltip={items.join(", ")}
      onPointerEnter={start}
      onPointerLeave={() => setMoving(false)}
      {...leadToFocus}
      className="job-chips job-chips--line"
    >
      {chips(false)}
      {isMoving && chips(true)}
    </span>
  );
}

export const MemoTechStackMarquee = memo(TechStackMarquee);
