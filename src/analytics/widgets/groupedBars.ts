/** Charts that set a small outcome beside a large volume: it is scaled up, and read off an axis of its own. */
import type { AnalyticsChartRow } from "../data/chartRows";
import { cutTo } from "./chartSettings";

export interface CategoryAxis {
  /** How many labels are skipped between two that are shown. Else as many as must be, and evenly. */
  interval?: number | "preserveStartEnd";
  angle?: number;
  textAnchor?: "middle" | "end";
  height?: number;
  tickFormatter?: (label: string) => string;
}

interface GroupedBar {
  dataKey: string;
  name: string;
  colorIndex: number;
}

export interface GroupedBarConfig {
  /** On the left axis, in the order of drawing. */
  volumes: GroupedBar[];
  /** On the right axis. */
  outcome: GroupedBar;
  leftAxisLabel: string;
  barCategoryGap?: string;
  xAxisDesktop: CategoryAxis;
  xAxisMobile?: CategoryAxis;
}

const bar = (dataKey: string, name: string, colorIndex: number) => ({ dataKey, name, colorIndex });

/** Twelve whole ranges would be written over each other; the tooltip has the range. */
const startHour = (range: string) => range.slice(0, 2);

export const groupedBarConfigs: Readonly<Record<string, GroupedBarConfig>> = {
  "apply-timing-by-hour": {
    volumes: [bar("jobSubmissions", "Jobs submitted", 0), bar("applications", "Applications", 1)],
    outcome: bar("interviews", "Interview from application", 2),
    leftAxisLabel: "Jobs & applications",
    xAxisDesktop: { height: 24, tickFormatter: startHour },
    xAxisMobile: { interval: 2, height: 28, tickFormatter: startHour },
  },
  "ats-distribution": {
    volumes: [bar("allApplications", "All applications", 0)],
    outcome: bar("scheduledInterview", "Interview from application", 1),
    leftAxisLabel: "All applications",
    barCategoryGap: "18%",
    xAxisDesktop: { height: 32 },
  },
  "platform-breakdown": {
    volumes: [bar("jobs", "Jobs", 0), bar("applied", "Applied", 1)],
    outcome: bar("interviews", "Interviews registered", 2),
    leftAxisLabel: "Jobs & applied",
    xAxisDesktop: { interval: 0, angle: -18, height: 52 },
    xAxisMobile: {
      interval: "preserveStartEnd",
      angle: -42,
      textAnchor: "end",
      height: 76,
      tickFormatter: cutTo(10),
    },
  },
  "interview-funnel": {
    volumes: [bar("applications", "Applications (job → apply)", 0)],
    outcome: bar("interviews", "Interviews (same job → apply gap)", 1),
    leftAxisLabel: "Applications (job → apply)",
    xAxisDesktop: { height: 28 },
    xAxisMobile: { interval: 2, height: 32 },
  },
  "interview-passed-rounds": {
    volumes: [bar("scheduled", "Registered", 0)],
    outcome: bar("passed", "Passed to next round", 2),
    leftAxisLabel: "Registered",
    xAxisDesktop: { height: 32 },
  },
};

export function groupedBarDataKeys({ volumes, outcome }: GroupedBarConfig): string[] {
  return [...volumes, outcome].map(({ dataKey }) => dataKey);
}

/** Where a scaled row keeps what was counted. */
export const rawKeyOf = (dataKey: string) => `${dataKey}Raw`;

/** The scale is the largest ratio of a volume to its outcome, 1 at least. Both axes run from 0 to `top`. */
export function scaleOutcomeSeries(given: readonly AnalyticsChartRow[], config: GroupedBarConfig) {
  const volumeKeys = config.volumes.map(({ dataKey }) => dataKey);
  const outcomeKey = config.outcome.dataKey;
  const valueIn = (row: AnalyticsChartRow, key: string) => Number(row[key]) || 0;
  const ratios = given
    .filter((row) => valueIn(row, outcomeKey) > 0)
    .flatMap((row) => volumeKeys.map((volumeKey) => valueIn(row, volumeKey) / valueIn(row, outcomeKey)));
  const scale = Math.max(1, ...ratios);
  const rows = given.map(
    (row): AnalyticsChartRow => ({
      ...row,
      [rawKeyOf(outcomeKey)]: valueIn(row, outcomeKey),
      [outcomeKey]: valueIn(row, outcomeKey) * scale,
    }),
  );
  const highest = Math.max(
    0,
    ...rows.flatMap((row) => [...volumeKeys, outcomeKey].map((key) => valueIn(row, key))),
  );
  return { rows, scale, top: Math.max(1, Math.ceil(highest * 1.05)) };
}

/** At the very top of an axis there is no room for a label, and then every second one would go. */
const HIGHEST_LABEL = 0.97;

/** Five at most beside the zero, in round steps. */
export function wholeTicksUpTo(top: number): number[] {
  const unit = 10 ** Math.max(0, Math.floor(Math.log10(top / 5)));
  const step = unit * ([1, 2, 5].find((factor) => top / (unit * factor) < 6) ?? 10);
  return Array.from({ length: Math.floor((top * HIGHEST_LABEL) / step) + 1 }, (_, index) => index * step);
}

/** A tick of the right axis, in the outcome's own numbers. */
export function outcomeTickText(tick: number, scale: number): string {
  if (!Number.isFinite(tick)) return "0";
  return String(Math.round(scale <= 1.01 ? tick : tick / scale));
}
