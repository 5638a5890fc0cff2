import { memo, useMemo } from "react";
import { shortTimeZoneName } from "../../lib/time/zones";
import { chartRowsForMetric, hasSeriesData, mapRowsForMetric } from "../data/chartRows";
import { drillRequestForMetric, drillRequestForSegment } from "../detail/drill";
import { JobsWorldMap } from "../map/JobsWorldMap";
import { DualAxisBarChart } from "./DualAxisBarChart";
import { groupedBarConfigs, groupedBarDataKeys } from "./groupedBars";
import { KpiCard } from "./KpiCard";
import { Donut, LyingBars, Timeline, UprightBars } from "./plainCharts";
import { ChartCard } from "./WidgetShell";
import { canDrill, type WidgetProps } from "./widgetInputs";

export const AnalyticsWidget = memo(function AnalyticsWidget(props: WidgetProps) {
  return props.widget.type === "stat" ? <KpiCard {...props} /> : <ChartWidget {...props} />;
});

function chartDescriptionWithDrillHint(description: string | undefined, drillEnabled: boolean) {
  if (!drillEnabled || /Click |Double-click/.test(description ?? "")) return description;
  return [description, "Click bars or points for row details."].filter(Boolean).join(" ");
}

function descriptionOf({ widget, inputs }: WidgetProps): string | undefined {
  const { id, description } = widget;
  if (id !== "apply-timing-by-hour")
    return chartDescriptionWithDrillHint(description, canDrill({ widget, inputs }));
  const timeZone = inputs.dashboard?.period?.timeZone;
  return timeZone ? `${description} Hour labels in ${shortTimeZoneName(timeZone, Date.now())}.` : description;
}

function ChartWidget({ widget, inputs }: WidgetProps) {
  const { id, type, title, metricKey } = widget;
  const { dashboard, animationKey, loading, onDetailOpen } = inputs;
  const rows = useMemo(() => chartRowsForMetric(dashboard, metricKey), [dashboard, metricKey]);
  const config = type === "grouped-bar" ? groupedBarConfigs[id] : undefined;
  const drillEnabled = canDrill({ widget, inputs });

  const openSegmentDrill = (row: { segment: string } | undefined, series?: string) => {
    if (row) onDetailOpen(drillRequestForSegment(id, metricKey, row, series));
  };
  const onDrillDown = drillEnabled ? openSegmentDrill : undefined;
  const chart = { rows, onDrillDown };

  return (
    <ChartCard
      title={title}
      description={descriptionOf({ widget, inputs })}
      animationKey={animationKey}
      loading={loading}
      // The map's legend says when nothing is located.
      empty={
        type !== "geomap" && !hasSeriesData(metricKey, rows, config ? groupedBarDataKeys(config) : ["count"])
      }
      onTitleClick={drillEnabled ? () => onDetailOpen(drillRequestForMetric(id, metricKey)) : undefined}
    >
      {type === "geomap" && (
        <JobsWorldMap
          data={mapRowsForMetric(dashboard, metricKey)}
          onOpenLocation={onDrillDown && ((segment) => onDrillDown({ segment }))}
        />
      )}
      {config && <DualAxisBarChart {...chart} config={config} />}
      {(type === "line" || type === "area") && <Timeline {...chart} isFilled={type === "area"} />}
      {type === "bar" && <UprightBars {...chart} />}
      {type === "horizontal-bar" && <LyingBars {...chart} />}
      {type === "pie" && <Donut {...chart} />}
    </ChartCard>
  );
}
