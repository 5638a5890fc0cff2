import { asList, asRecord, asText, isFiniteNumber } from "#lib/values";
import { type AnalyticsWidgetDef, analyticsWidgetRegistry } from "./widgetCatalog";

/** One widget on the board, in columns and rows of the grid. */
export interface BoardLayoutItem {
  /** The widget's id. */
  i: string;
  x: number;
  y: number;
  w: number;
  h: number;
  minW?: number;
  minH?: number;
}

export type BoardLayout = readonly BoardLayoutItem[];

export const BOARD_COLUMNS = 12;
export const STACKED_COLUMNS = 4;

const DEFAULT_ARRANGEMENT: [id: string, x: number, y: number, w: number, h: number][] = [
  ["jobs-submitted", 0, 0, 3, 2],
  ["jobs-applied", 3, 0, 3, 2],
  ["intended-apply-links", 6, 0, 3, 2],
  ["apply-conversion-rate", 9, 0, 3, 2],
  ["resumes-generated", 0, 2, 3, 2],
  ["interviews-initial", 3, 2, 3, 2],
  ["interview-requests", 6, 2, 3, 2],
  ["avg-ats-score", 9, 2, 3, 2],
  ["jobs-by-country-map", 0, 4, 8, 5],
  ["applications-by-weekday", 8, 4, 4, 5],
  ["platform-breakdown", 0, 9, 8, 4],
  ["applications-by-tech-stack", 8, 9, 4, 4],
  ["applications-timeline", 0, 13, 6, 4],
  ["submissions-timeline", 6, 13, 6, 4],
  ["interview-funnel", 0, 17, 4, 5],
  ["apply-timing-by-hour", 4, 17, 4, 5],
  ["ats-distribution", 8, 17, 4, 5],
  ["interview-passed-rounds", 0, 22, 6, 4],
];

const PASSED_ROUNDS_ID = "interview-passed-rounds";
const TIMING_WIDGET_IDS = ["interview-funnel", "apply-timing-by-hour", "ats-distribution"];

function builtInWidget(id: string): AnalyticsWidgetDef {
  const widget = analyticsWidgetRegistry.get(id);
  if (!widget) throw new Error(`Missing analytics widget: ${id}`);
  return widget;
}

function placed(i: string, x: number, y: number, w: number, h: number): BoardLayoutItem {
  const { minW, minH } = builtInWidget(i);
  return { i, x, y, w, h, minW, minH };
}

const itemOf = (layout: BoardLayout, id: string) => layout.find(({ i }) => i === id);

export function defaultBoardLayout(): BoardLayout {
  return DEFAULT_ARRANGEMENT.map((place) => placed(...place));
}

function defaultLayoutHeightFor({ id, defaultH }: AnalyticsWidgetDef): number {
  return itemOf(defaultBoardLayout(), id)?.h ?? defaultH;
}

function ensurePassedRoundsWidget(layout: BoardLayout): BoardLayout {
  if (itemOf(layout, PASSED_ROUNDS_ID)) return layout;
  const funnel = itemOf(layout, "interview-funnel");
  const item = funnel
    ? placed(PASSED_ROUNDS_ID, funnel.x, funnel.y + funnel.h, funnel.w, funnel.h)
    : placed(PASSED_ROUNDS_ID, 0, 22, 6, defaultLayoutHeightFor(builtInWidget(PASSED_ROUNDS_ID)));
  return [...layout, item];
}

function ensureTimingWidgets(layout: BoardLayout): BoardLayout {
  const missing = TIMING_WIDGET_IDS.flatMap((id, index) =>
    itemOf(layout, id) ? [] : placed(id, 4 * index, 17, 4, 5),
  );
  return missing.length > 0 ? [...layout, ...missing] : layout;
}

/** Gives a board of the earlier format the widgets that came after it. */
export function migrateBoardLayout(layout: BoardLayout): BoardLayout {
  return ensureTimingWidgets(ensurePassedRoundsWidget(layout));
}

/** The items that can be drawn; null when there is none. */
export function parseBoardLayout(stored: unknown): BoardLayout | null {
  const layout: BoardLayoutItem[] = [];
  for (const { i, x, y, w, h, minW, minH } of asList(stored).map(asRecord)) {
    const id = asText(i);
    if (!analyticsWidgetRegistry.has(id) || itemOf(layout, id) || ![x, y, w, h].every(isFiniteNumber))
      continue;
    layout.push({ i, x, y, w, h, minW, minH } as BoardLayoutItem);
  }
  return layout.length > 0 ? layout : null;
}

/** A widget that is turned on comes below all others. */
export function withWidget(layout: BoardLayout, id: string, isOn: boolean): BoardLayout {
  if (!isOn) return layout.filter(({ i }) => i !== id);
  const widget = analyticsWidgetRegistry.get(id);
  if (!widget || itemOf(layout, id)) return layout;
  const bottom = Math.max(0, ...layout.map(({ y, h }) => y + h));
  return [...layout, placed(id, 0, bottom, widget.defaultW, widget.defaultH)];
}

/** One below the other, in the order of the list. It is shown, and never stored. */
export function stackedMobileLayout(layout: BoardLayout): BoardLayout {
  let row = 0;
  return layout.map(({ i, h, minH }) => {
    const item = {
      i,
      x: 0,
      y: row,
      w: STACKED_COLUMNS,
      h: Math.max(minH ?? 2, h),
      minW: STACKED_COLUMNS,
      minH,
    };
    row += item.h;
    return item;
  });
}

/** What the grid reports, without the fields that it keeps for itself. */
export function withRegistryMinSizes(reported: BoardLayout): BoardLayout {
  return reported.map(({ i, x, y, w, h }) => placed(i, x, y, w, h));
}
