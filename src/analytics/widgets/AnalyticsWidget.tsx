import { memo, useMemo } from "react";
import { shortTimeZoneName } from "#client/time/zones";
import { chartRowsForMetric, hasSeriesData, mapRowsForMetric } from "../data/chartRows";
import { drillRequestForMetric, drillRequestForSegment } from "../detail/drill";
import { JobsWorldMap } from "../map/JobsWorldMap";
import { DualAxisBarChart } from "./DualAxisBarChart";
import { groupedBarConfigs, groupedBarDataKeys } from "./groupedBars";
import { KpiCard } from "./KpiCard";
import { type ChartProps, Donut, LyingBars, Timeline, UprightBars } from "./plainCharts";
import { ChartCard } from "./WidgetShell";
import { canDrill, type WidgetInputs, type WidgetProps } from "./widgetInputs";

export const AnalyticsWidget = memo(function AnalyticsWidget(props: WidgetProps) {
  return props.widget.type === "stat" ? <KpiCard {...props} /> : <ChartWidget {...props} />;
});

/** Not every description ends with a full stop. */
const followedBy = (description: string | undefined, sentence: string) =>
  description ? `${description.replace(/\.$/, "")}. ${sentence}` : sentence;

function chartDescriptionWithDrillHint(description: string | undefined, drillEnabled: boolean) {
  if (!drillEnabled || /Click |Double-click/.test(description ?? "")) return description;
  return followedBy(description, "Click bars or points for row details.");
}

function descriptionOf({ widget, inputs }: WidgetProps): string | undefined {
  const { id, description } = widget;
  if (id !== "apply-timing-by-hour")
    return chartDescriptionWithDrillHint(description, canDrill({ widget, inputs }));
  const timeZone = inputs.dashboard?.period?.timeZone;
  return timeZone
    ? followedBy(description, `Hour labels in ${shortTimeZoneName(timeZone, Date.now())}.`)
    : description;
}

function ChartWidget({ widget, inputs }: WidgetProps) {
  const { id, type, title, metricKey } = widget;
  const { dashboard, animationKey, loading } = inputs;
  const rows = useMemo(() => chartRowsForMetric(dashboard, metricKey), [dashboard, metricKey]);
  const grouped = type === "grouped-bar" && groupedBarConfigs[id];
  const valueKeys = grouped ? groupedBarDataKeys(grouped) : ["count"];
  const onDetailOpen = canDrill({ widget, inputs }) ? inputs.onDetailOpen : undefined;

  return (
    <ChartCard
      title={title}
      description={descriptionOf({ widget, inputs })}
      animationKey={animationKey}
      loading={loading}
      // The map's legend says when nothing is located.
      empty={type !== "geomap" && !hasSeriesData(metricKey, rows, valueKeys)}
      onTitleClick={onDetailOpen && (() => onDetailOpen(drillRequestForMetric(id, metricKey)))}
    >
      <Drawing widget={widget} dashboard={dashboard} rows={rows} onDetailOpen={onDetailOpen} />
    </ChartCard>
  );
}

interface DrawingProps extends Pick<WidgetProps, "widget">, Pick<ChartProps, "rows"> {
  dashboard: WidgetInputs["dashboard"];
  /** Missing where the rows cannot be opened. */
  onDetailOpen: WidgetInputs["onDetailOpen"] | undefined;
}

/** It knows nothing of loading, so that it rests while the next numbers are awaited. */
const Drawing = memo(function Drawing({ widget, dashboard, rows, onDetailOpen }: DrawingProps) {
  const { id, type, metricKey } = widget;
  const openSegmentDrill = (row: { segment: string } | undefined, series?: string) => {
    if (row) onDetailOpen?.(drillRequestForSegment(id, metricKey, row, series));
  };
  const chart = { rows, onDrillDown: onDetailOpen && openSegmentDrill };

  switch (type) {
    case "geomap":
      return (
        <JobsWorldMap
          data={mapRowsForMetric(dashboard, metricKey)}
          onOpenLocation={onDetailOpen && ((segment) => openSegmentDrill({ segment }))}
        />
      );
    case "grouped-bar": {
      const config = groupedBarConfigs[id];
      return config && <DualAxisBarChart {...chart} config={config} />;
    }
    case "line":
    case "area":
      return <Timeline {...chart} isFilled={type === "area"} />;
    case "bar":
      return <UprightBars {...chart} />;
    case "horizontal-bar":
      return <LyingBars {...chart} />;
    case "pie":
      return <Donut {...chart} />;
  }
});
