import { analyticsWidgetCatalog, analyticsWidgetRegistry } from "../board/widgetCatalog";

/** What was clicked, and so whose rows are shown in the board's place. */
export interface AnalyticsDrillRequest {
  widgetId: string;
  metric: string;
  segment?: string;
  /** Of grouped bars, the one that was clicked. */
  series?: string;
}

export function isDrillableMetric(metric: string): boolean {
  return analyticsWidgetCatalog.some(({ metricKey }) => metricKey === metric);
}

export function drillRequestForMetric(widgetId: string, metric: string): AnalyticsDrillRequest {
  return { widgetId, metric };
}

export function drillRequestForSegment(
  widgetId: string,
  metric: string,
  row: { segment: string },
  series: string | undefined,
): AnalyticsDrillRequest {
  return { widgetId, metric, segment: row.segment || undefined, series };
}

export function detailTitleForWidget(widgetId: string, metric: string): string {
  return analyticsWidgetRegistry.get(widgetId)?.title ?? metric;
}
