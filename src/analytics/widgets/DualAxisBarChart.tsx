import { useMemo } from "react";
import { Bar, BarChart, CartesianGrid, Legend, Tooltip, XAxis, YAxis } from "recharts";
import { useViewportTier } from "#kit";
import {
  axisSettings,
  axisTickStyle,
  chartAnimation,
  chartFrame,
  chartPalette,
  chartTooltipSettings,
  clickedElementDatum,
  gridSettings,
  legendSettings,
} from "./chartSettings";
import {
  type GroupedBarConfig,
  outcomeTickText,
  rawKeyOf,
  scaleOutcomeSeries,
  wholeTicksUpTo,
} from "./groupedBars";
import type { ChartProps } from "./plainCharts";

/** In a narrow chart labels would lie on each other: then every second one is shown, or every third. */
const EVENLY = "equidistantPreserveStart" as const;

/** Each series starts to grow this much after the one before it. */
const STAGGER_MS = 80;
/** An axis with its title. */
const AXIS_ROOM = 52;
/** With more groups than this, a gap between their bars would be wider than the bars. */
const MOST_SPACED_GROUPS = 12;

const SMALL_TEXT = { ...axisTickStyle, fontSize: 10 };

function axisTitle(value: string, side: "Left" | "Right") {
  const angle = side === "Left" ? -90 : 90;
  return {
    value,
    angle,
    position: `inside${side}`,
    offset: 8,
    style: { ...SMALL_TEXT, textAnchor: "middle" },
  } as const;
}

export function DualAxisBarChart({
  rows: given,
  config,
  onDrillDown,
}: ChartProps & { config: GroupedBarConfig }) {
  const { isMobile } = useViewportTier();
  const { rows, scale, top } = useMemo(() => scaleOutcomeSeries(given, config), [given, config]);
  const { volumes, outcome, leftAxisLabel, barCategoryGap = "12%" } = config;
  const categoryAxis = isMobile
    ? { interval: 1, height: 28, ...config.xAxisMobile }
    : { interval: EVENLY, height: 24, ...config.xAxisDesktop };
  const valueAxis = {
    ...axisSettings,
    allowDecimals: false,
    domain: [0, top],
    width: AXIS_ROOM,
    interval: EVENLY,
  };

  return (
    <BarChart
      {...chartFrame}
      data={rows}
      margin={{ top: 4, right: 0, bottom: isMobile ? 4 : 0, left: 0 }}
      barGap={rows.length > MOST_SPACED_GROUPS ? 0 : 2}
      barCategoryGap={barCategoryGap}
    >
      <CartesianGrid {...gridSettings} vertical={false} yAxisId="left" />
      <XAxis
        dataKey="label"
        {...axisSettings}
        tick={{ ...axisTickStyle, fontSize: isMobile ? 8 : 10 }}
        minTickGap={6}
        tickMargin={categoryAxis.angle && !isMobile ? 12 : 2}
        {...categoryAxis}
      />
      <YAxis
        yAxisId="left"
        {...valueAxis}
        ticks={wholeTicksUpTo(top)}
        label={axisTitle(leftAxisLabel, "Left")}
      />
      <YAxis
        yAxisId="right"
        orientation="right"
        {...valueAxis}
        tick={SMALL_TEXT}
        // Where the outcome is a whole number. Rounded from anywhere else, two ticks could say the same.
        ticks={wholeTicksUpTo(top / scale).map((count) => count * scale)}
        tickFormatter={(tick) => outcomeTickText(tick, scale)}
        label={axisTitle(outcome.name, "Right")}
      />
      <Tooltip
        {...chartTooltipSettings}
        formatter={(value, _name, { payload, dataKey }) =>
          String(payload?.[rawKeyOf(String(dataKey))] ?? value)
        }
      />
      <Legend {...legendSettings} />
      {[...volumes, outcome].map(({ dataKey, name, colorIndex }, place) => (
        <Bar
          key={dataKey}
          dataKey={dataKey}
          name={name}
          yAxisId={dataKey === outcome.dataKey ? "right" : "left"}
          fill={chartPalette[colorIndex]}
          radius={[4, 4, 0, 0]}
          {...chartAnimation}
          animationBegin={place * STAGGER_MS}
          cursor={onDrillDown && "pointer"}
          onClick={(element) => onDrillDown?.(clickedElementDatum(element), dataKey)}
        />
      ))}
    </BarChart>
  );
}
