/** What makes all charts alike. */
import type { CSSProperties } from "react";
import type { AnimationItem } from "recharts";
import { wantsLessMotion } from "#kit";
import type { AnalyticsChartRow } from "../data/chartRows";

export const chartPalette = ["#1b84ff", "#17c653", "#f6c000", "#f8285a", "#7239ea", "#06b6d4", "#84cc16"];

const fontFamily = '"Sora", "Segoe UI", sans-serif';

/** It fills the card's body. The keys reach its rows through the card's header. */
export const chartFrame = {
  responsive: true,
  accessibilityLayer: false,
  style: { width: "100%", height: "100%" },
} as const;

export const chartAnimation = {
  get isAnimationActive() {
    return !wantsLessMotion();
  },
  animationBegin: 0,
  animationDuration: 520,
  animationEasing: "ease-out",
} as const;

export const axisTickStyle = { fontSize: 11, fill: "var(--muted)", fontFamily };
export const axisSettings = { tick: axisTickStyle, stroke: "var(--edge)", tickLine: false };
/** For the labels of an axis; the tooltip has them whole. */
export const cutTo = (most: number) => (label: string) =>
  label.length > most ? `${label.slice(0, most - 1)}…` : label;
export const gridSettings = { strokeDasharray: "3 3", stroke: "var(--edge)" };

export const chartTooltipSettings = {
  cursor: false,
  isAnimationActive: false,
  separator: ": ",
  // In the order of the bars.
  itemSorter: () => 0,
  wrapperStyle: { zIndex: 1 },
  contentStyle: {
    padding: "10px 12px",
    border: "1px solid var(--edge)",
    borderRadius: 12,
    background: "var(--panel)",
    boxShadow: "var(--shadow-float)",
    fontFamily,
    fontSize: 12,
  },
  itemStyle: { display: "block", padding: "4px 0", color: "var(--text)" },
  labelStyle: { marginBottom: 4, fontWeight: 400, color: "var(--muted)" },
} as const;

export const legendSettings = {
  iconType: "circle",
  iconSize: 8,
  itemSorter: null,
  wrapperStyle: { fontSize: 11, fontFamily } satisfies CSSProperties,
  // The bars' own colours are too pale for a text in the light.
  formatter: (name: string) => <span className="text-muted">{name}</span>,
} as const;

interface Point {
  cx?: number;
  cy?: number;
  payload?: AnalyticsChartRow;
}

/**
 * The points that shape a curve or carry a dot. Amid empty days a point does neither, and ten years have thousands of those,
 * which each frame of the entrance would draw again. Tooltips and clicks still know every day.
 */
export function pointsWorthDrawing<Day extends Point>(items: readonly AnimationItem<Day>[] | null): Day[] {
  const points = (items ?? []).filter((item) => item.status !== "removed").map(({ next }) => next);
  const isEmpty = (index: number) => points[index]?.payload?.count === 0;
  return points.filter((_, index) => !(isEmpty(index - 1) && isEmpty(index) && isEmpty(index + 1)));
}

/** Days without anything get no dot, the best ones a larger one. */
export function lineDotRenderer(rows: readonly AnalyticsChartRow[], color: string) {
  const peak = rows.reduce((most, { count }) => Math.max(most, Number(count)), 0);
  return ({ cx, cy, payload }: Point) => {
    const value = Number(payload?.count);
    if (cx === undefined || cy === undefined || !(value > 0)) return null;
    const [r, ring] = value === peak ? [3, 1.5] : [2.5, 1];
    return <circle cx={cx} cy={cy} r={r} fill={color} stroke="var(--surface)" strokeWidth={ring} />;
  };
}

/** The row behind a bar or a slice. */
export function clickedElementDatum(element: { payload?: unknown }): AnalyticsChartRow | undefined {
  return element.payload as AnalyticsChartRow | undefined;
}

/** The row of the point that is nearest to the pointer. */
export function activePointDatum(
  { activeIndex }: { activeIndex?: number | string | null },
  rows: readonly AnalyticsChartRow[],
): AnalyticsChartRow | undefined {
  return rows[Number(activeIndex ?? Number.NaN)];
}
