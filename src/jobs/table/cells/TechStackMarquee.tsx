import { type CSSProperties, memo, useLayoutEffect, useRef, useState } from "react";
import { classNames } from "../../../kit";
import { tagChipStyle } from "../../../lib/jobs/colors";
import { FilterChip, Nothing } from "./chips";

/** Overhanging by less is no reason to move. */
const TOLERANCE_PX = 2;

export interface TechStackMarqueeProps {
  items: readonly string[];
}

/** The technologies in one line. Where there are more than fit, they pass by while the pointer rests on the row. */
export function TechStackMarquee({ items }: TechStackMarqueeProps) {
  const viewport = useRef<HTMLSpanElement>(null);
  const group = useRef<HTMLSpanElement>(null);
  const [isActive, setActive] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other items are as wide as they are
  useLayoutEffect(() => {
    const area = viewport.current;
    const chips = group.current;
    if (!area || !chips) return;
    const sizes = new ResizeObserver(() => setActive(chips.scrollWidth > area.clientWidth + TOLERANCE_PX));
    sizes.observe(area);
    sizes.observe(chips);
    return () => sizes.disconnect();
  }, [items]);

  if (items.length === 0) return <Nothing />;
  const chips = (isCopy: boolean) =>
    items.map((item) => (
      <FilterChip
        key={item}
        field="techStack"
        value={item}
        style={tagChipStyle(item)}
        showTitle={`Show jobs with ${item}`}
        clearTitle={`Clear ${item} tech filter`}
        isCopy={isCopy}
      />
    ));

  return (
    <span
      ref={viewport}
      data-tooltip={items.join(", ")}
      className={classNames(
        "flex min-h-10 min-w-0 flex-1 items-center overflow-hidden",
        isActive && "mask-r-from-[calc(100%-18px)]",
      )}
    >
      <span
        style={{ "--count": items.length } as CSSProperties}
        className={classNames("flex w-max", isActive && "tech-marquee")}
      >
        <span ref={group} className="flex shrink-0 gap-1.5 pr-1.5">
          {chips(false)}
        </span>
        {isActive && (
          <span aria-hidden className="flex shrink-0 gap-1.5 pr-1.5">
            {chips(true)}
          </span>
        )}
      </span>
    </span>
  );
}

export const MemoTechStackMarquee = memo(TechStackMarquee);
