/*
 * Draws the two selectors for a navigation model: the list of X-axis segments and the tabs of
 * Y-axis series. Neither keeps the selection itself; it comes in as props, and a click reports a
 * key through onSelect. The two depend on each other for their numbers: the list shows each
 * segment's count for the chosen series, and the tabs show each series' count for the chosen
 * segment.
 */
import { useLayoutEffect, useRef } from "react";
import { Clipped, classNames } from "#kit";
import type { DetailNavigationModel } from "./navigation";
import type { DetailTone } from "./tones";

type Segment = DetailNavigationModel["xNav"][number];

interface NavigationProps {
  model: DetailNavigationModel;
  /**
   * Must be the very object found in the model's xNav, because the list marks it by identity. An
   * equal copy would leave no entry marked.
   */
  segment: Segment;
  seriesKey: string;
  theme: DetailTone;
  /**
   * Receives the entry's segment value from the list, but a series key from the tabs.
   */
  onSelect(key: string): void;
}

const HEADING_CLASS = "font-[560] text-faint text-xs";
/**
 * The transparent border already takes up its room, so colouring it for the active entry does not
 * shift the layout.
 */
const ENTRY_CLASS =
  "flex h-8.5 shrink-0 items-center gap-3 rounded-m border border-transparent px-2.5 hover:bg-surface";

export function SegmentList({
  heading,
  model,
  segment,
  seriesKey,
  theme,
  onSelect,
}: NavigationProps & { heading: string }) {
  // Set inline, so these colours win over the transparent border and the hover background of the
  // entry class.
  const active = { borderColor: theme.navActiveBorder, background: theme.navActiveBackground };
  // Attached to the selected button alone, so it follows the selection from entry to entry.
  const selected = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each model begins with a selection, maybe one of ten years' days
  useLayoutEffect(() => {
    // Runs before the browser paints, so the list does not flash at its top first. Since only a
    // new model triggers it, clicking another entry does not move the list under the pointer.
    selected.current?.scrollIntoView({ block: "center", inline: "center" });
  }, [model]);
  return (
    <nav
      aria-label="Chart X-axis segments"
      className="flex shrink-0 flex-col border-line max-lg:border-b lg:w-52 lg:border-r"
    >
      <h3 className={`${HEADING_CLASS} px-4.5 pt-3 pb-1.5`}>{heading}</h3>
      <div className="flex min-h-0 gap-0.5 overflow-auto p-2 pt-1 lg:flex-col">
        {model.xNav.map((entry) => {
          const isSelected = entry === segment;
          // Zero dims the whole entry and leaves the number without the theme's tone. A series key
          // that the counts lack gives undefined, which neither dims the entry nor draws a number.
          const count = entry.counts[seriesKey];
          return (
            <button
              key={entry.segment}
              ref={isSelected ? selected : undefined}
              type="button"
              aria-current={isSelected}
              style={isSelected ? active : undefined}
              onClick={() => onSelect(entry.segment)}
              className={classNames(ENTRY_CLASS, "justify-between tabular-nums", count === 0 && "text-faint")}
            >
              <Clipped className={classNames(isSelected && "font-semibold")}>{entry.label}</Clipped>{" "}
              <span style={count! > 0 ? theme.headerTone : undefined} className="text-xs">
                {count}
              </span>
            </button>
          );
        })}
      </div>
    </nav>
  );
}

export function SeriesTabs({ model, segment, seriesKey, theme, onSelect }: NavigationProps) {
  const active = { borderColor: theme.tabActiveBorder, background: theme.tabActiveBackground };
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-x-3 border-line border-b px-4 py-2">
      <h3 className={HEADING_CLASS}>Series (Y)</h3>
      <div role="tablist" aria-label="Chart Y-axis series" className="flex flex-wrap gap-1">
        {model.ySeries.map(({ key, label }) => (
          <button
            key={key}
            type="button"
            role="tab"
            aria-selected={key === seriesKey}
            style={key === seriesKey ? active : undefined}
            onClick={() => onSelect(key)}
            className={classNames(ENTRY_CLASS, "font-[550]", key !== seriesKey && "text-muted")}
          >
            {label}{" "}
            <span style={{ color: theme.accentStrong }} className="text-xs tabular-nums">
              {segment.counts[key]}
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
