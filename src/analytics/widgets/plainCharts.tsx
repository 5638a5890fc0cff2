/** The charts of one count. */
import { type ReactNode, useEffect, useMemo, useState } from "react";
import {
  Area,
  Bar,
  BarChart,
  CartesianGrid,
  ComposedChart,
  Legend,
  Line,
  Pie,
  PieChart,
  Tooltip,
  useChartWidth,
  XAxis,
  YAxis,
} from "recharts";
import type { AnalyticsChartRow } from "../data/chartRows";
import {
  activePointDatum,
  axisSettings,
  axisTickStyle,
  chartAnimation,
  chartFrame,
  chartPalette,
  chartTooltipSettings,
  clickedElementDatum,
  cutTo,
  gridSettings,
  legendSettings,
  lineDotRenderer,
  pointsWorthDrawing,
} from "./chartSettings";

export interface ChartProps {
  rows: AnalyticsChartRow[];
  /** Missing where the rows cannot be opened. */
  onDrillDown?: (row: AnalyticsChartRow | undefined, series?: string) => void;
}

const COUNT = { dataKey: "count", name: "Count", ...chartAnimation };
const VALUE_AXIS_WIDTH = 36;
const MARGIN = { top: 8, right: 12, bottom: 0, left: 0 };

/** For a bar or a slice. */
function opening(onDrillDown: ChartProps["onDrillDown"]) {
  return {
    cursor: onDrillDown && "pointer",
    onClick: (element: { payload?: unknown }) => onDrillDown?.(clickedElementDatum(element)),
  };
}

/** With the space between two labels, spread over the letters of one. */
const LABEL_PX_PER_LETTER = 10;

/** Evenly back from the last row. Left to itself, the chart would measure the label of each of ten years' days. */
function labelsThatFit(rows: ChartProps["rows"], width: number): string[] {
  const room = Math.max(1, Math.floor(width / (LABEL_PX_PER_LETTER * rows[0]!.label.length)));
  const step = Math.ceil(rows.length / room);
  return rows.filter((_, index) => (rows.length - 1 - index) % step === 0).map(({ label }) => label);
}

function UprightAxes({ rows, children }: Pick<ChartProps, "rows"> & { children: ReactNode }) {
  const width = useChartWidth() ?? 0;
  // Until the chart has taken in the axes, the grid would measure a label for every row, and every row be placed in vain.
  const [hasAxes, setHasAxes] = useState(false);
  useEffect(() => setHasAxes(true), []);
  const ticks = useMemo(() => labelsThatFit(rows, width - VALUE_AXIS_WIDTH), [rows, width]);
  return (
    <>
      <XAxis dataKey="label" {...axisSettings} height={24} ticks={ticks} />
      <YAxis allowDecimals={false} {...axisSettings} width={VALUE_AXIS_WIDTH} />
      {hasAxes && (
        <>
          <CartesianGrid {...gridSettings} />
          <Tooltip {...chartTooltipSettings} />
          {children}
        </>
      )}
    </>
  );
}

export function Timeline({ rows, onDrillDown, isFilled }: ChartProps & { isFilled: boolean }) {
  const [color] = chartPalette;
  const curve = {
    ...COUNT,
    type: "monotone",
    stroke: color,
    strokeWidth: 2,
    animationInterpolateFn: pointsWorthDrawing,
    dot: lineDotRenderer(rows, color!),
    activeDot: { r: 4, strokeWidth: 1.5, stroke: "var(--surface)" },
  } as const;
  return (
    <ComposedChart
      {...chartFrame}
      data={rows}
      margin={MARGIN}
      onClick={(state) => onDrillDown?.(activePointDatum(state, rows))}
    >
      <UprightAxes rows={rows}>
        {isFilled ? <Area {...curve} fill={color} fillOpacity={0.18} /> : <Line {...curve} />}
      </UprightAxes>
    </ComposedChart>
  );
}

export function UprightBars({ rows, onDrillDown }: ChartProps) {
  return (
    <BarChart {...chartFrame} data={rows} margin={MARGIN} maxBarSize={56}>
      <UprightAxes rows={rows}>
        <Bar {...COUNT} {...opening(onDrillDown)} fill={chartPalette[1]} radius={[4, 4, 0, 0]} />
      </UprightAxes>
    </BarChart>
  );
}

export function LyingBars({ rows, onDrillDown }: ChartProps) {
  return (
    <BarChart {...chartFrame} data={rows} layout="vertical" margin={{ left: 8, right: 12 }} maxBarSize={28}>
      <CartesianGrid {...gridSettings} horizontal={false} />
      <XAxis type="number" allowDecimals={false} {...axisSettings} height={24} />
      <YAxis
        type="category"
        dataKey="label"
        {...axisSettings}
        // Without a width, a label is not broken into lines.
        tick={{ ...axisTickStyle, fontSize: 10, width: undefined }}
        tickFormatter={cutTo(28)}
        width="auto"
        minTickGap={0}
      />
      <Tooltip {...chartTooltipSettings} />
      <Bar {...COUNT} {...opening(onDrillDown)} fill={chartPalette[4]} radius={[0, 4, 4, 0]} />
    </BarChart>
  );
}

export function Donut({ rows, onDrillDown }: ChartProps) {
  return (
    <PieChart {...chartFrame}>
      <Pie
        {...COUNT}
        {...opening(onDrillDown)}
        data={rows.map((row, index) => ({ ...row, fill: chartPalette[index % chartPalette.length] }))}
        nameKey="label"
        innerRadius="48%"
        outerRadius="76%"
        paddingAngle={2}
        stroke="none"
        rootTabIndex={-1}
      />
      <Tooltip {...chartTooltipSettings} />
      <Legend {...legendSettings} />
    </PieChart>
  );
}
