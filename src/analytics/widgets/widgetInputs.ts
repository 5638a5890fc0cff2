import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import type { AnalyticsWidgetDef } from "../board/widgetCatalog";
import { type AnalyticsDrillRequest, isDrillableMetric } from "../detail/drill";

/** What the page hands to every widget. */
export interface WidgetInputs {
  dashboard: AnalyticsDashboard | null;
  /** With another one, values and charts are made anew and play their entrance again. */
  animationKey: string;
  loading: boolean;
  editMode: boolean;
  onDetailOpen(request: AnalyticsDrillRequest): void;
}

export interface WidgetProps {
  widget: AnalyticsWidgetDef;
  inputs: WidgetInputs;
}

export const canDrill = ({ widget, inputs }: WidgetProps) =>
  !inputs.editMode && isDrillableMetric(widget.metricKey);
