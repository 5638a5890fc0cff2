/*
 * Reads a metric from the dashboard by its dotted path and turns figures and hours into text. The
 * conversion rate alone is treated as a percentage, both when read and when written.
 */
import { twoDigits } from "#client/time/zones";
import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import { asRecord, clamp, isFiniteNumber } from "#lib/values";

const CONVERSION = "profile.applyConversionRate";

export function readMetricValue(dashboard: AnalyticsDashboard | null, path: string): unknown {
  return path.split(".").reduce<unknown>((value, field) => asRecord(value)[field], dashboard) ?? null;
}

/**
 * Takes a share or a percentage: 0.42 becomes 42 and 1 becomes 100, while 42 stays.
 */
const toPercentValue = (rate: number) => (rate > 0 && rate <= 1 ? rate * 100 : rate);

export function kpiNumericValue(dashboard: AnalyticsDashboard | null, metricKey: string): number | null {
  const value = readMetricValue(dashboard, metricKey);
  if (!isFiniteNumber(value)) return null;
  return metricKey === CONVERSION ? toPercentValue(value) : value;
}

export const formatNumber = (value: number) => (Number.isInteger(value) ? String(value) : value.toFixed(1));

export function formatKpiValue(value: number | null, metricKey: string): string {
  if (value === null) return "-";
  return metricKey === CONVERSION ? `${Math.round(value * 10) / 10}%` : formatNumber(value);
}

export function formatHourBucket(hour: number): string {
  // Out-of-range hours are pulled to 0 or 23. The end wraps round: 23 gives "23:00 ~ 00:00".
  const start = clamp(Math.floor(hour) || 0, 0, 23);
  return `${twoDigits(start)}:00 ~ ${twoDigits((start + 1) % 24)}:00`;
}
