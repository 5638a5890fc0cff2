import { addDaysToDayKey, type Instant, todayKeyInZone } from "./zonedDates";

export const analyticsPeriodOptions = [
  { key: "1d", label: "1 day", shortLabel: "1D" },
  { key: "1w", label: "1 week", shortLabel: "1W" },
  { key: "1mo", label: "1 month", shortLabel: "1M" },
  { key: "3mo", label: "3 months", shortLabel: "3M" },
  { key: "6mo", label: "6 months", shortLabel: "6M" },
  { key: "1y", label: "1 year", shortLabel: "1Y" },
  { key: "10y", label: "10 years", shortLabel: "10Y" },
  { key: "all", label: "All", shortLabel: "All" },
] as const;

/** "custom" stands for a range of days chosen by date. */
export type AnalyticsPeriod = (typeof analyticsPeriodOptions)[number]["key"] | "custom";

export interface AnalyticsPeriodChoice {
  period: AnalyticsPeriod;
  /** Day keys in the user's time zone; they count only for "custom". */
  customFrom?: string;
  customTo?: string;
}

export interface AnalyticsPeriodParams {
  period: AnalyticsPeriod;
  from?: string;
  to?: string;
}

/** What the request for the figures carries. */
export function analyticsPeriodParams({
  period,
  customFrom,
  customTo,
}: AnalyticsPeriodChoice): AnalyticsPeriodParams {
  return period === "custom" && customFrom && customTo
    ? { period, from: customFrom, to: customTo }
    : { period };
}

/** Two choices with one key ask for the same figures. */
export function analyticsPeriodKey(choice: AnalyticsPeriodChoice): string {
  const { period, from, to } = analyticsPeriodParams(choice);
  return from && to ? `${period}:${from}:${to}` : period;
}

/** The last thirty days, today among them. */
export function defaultAnalyticsCustomRange(timeZone: string, now: Instant): { from: string; to: string } {
  const today = todayKeyInZone(timeZone, now);
  return { from: addDaysToDayKey(today, -29), to: today };
}
