/** From the dashboard's series to what the charts draw: every bucket is there, so that gaps show as zeros. */

import { regionTitleForCode } from "#client/jobs/posting/regions";
import { addDaysToDayKey, dayKeyInZone, formatDayKeyLabel, getAppTimeZone } from "#client/time/zones";
import {
  type AnalyticsDashboard,
  ATS_DISTRIBUTION_BUCKETS,
  type DayCount,
  INTERVIEW_ROUND_COUNT,
  LAST_FUNNEL_HOUR,
  type SeriesKey,
  WEEKDAY_ORDER,
} from "#lib/analytics/analyticsRecords";
import { deviceStorage } from "#lib/storage";
import { asRecord, ownEntry, trimmedText } from "#lib/values";
import { formatHourBucket, readMetricValue } from "./metricFormat";

export interface AnalyticsChartRow {
  label: string;
  /** Names the row when its details are asked for. */
  segment: string;
  /**
   * The counts sit beside label and segment under their own names, so the type has to admit text
   * as well; readers convert the value back to a number.
   */
  [valueKey: string]: string | number;
}

export interface AnalyticsMapRow {
  code: string;
  label: string;
  count: number;
}

type Entry = Record<string, unknown>;

/**
 * Text such as "12" becomes 12; null, undefined and anything that is no number become 0.
 */
const toNumber = (value: unknown) => Number(value) || 0;
/**
 * Only null and undefined are replaced. A 0 stays "0", which the bucket for hour 0 relies on.
 */
const toText = (value: unknown, absent = "") => String(value ?? absent);
/**
 * Both ends are included: range(1, 3) gives 1, 2, 3.
 */
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, step) => first + step);

/**
 * Copies only the named values and makes each a number. They are spread last, so a value key must
 * not be called label or segment.
 */
function chartRow(label: string, segment: string, entry: Entry, valueKeys: string[]): AnalyticsChartRow {
  return { label, segment, ...Object.fromEntries(valueKeys.map((key) => [key, toNumber(entry[key])])) };
}

/** A row for each entry. */
function listed(labelField: string, segmentField: string, valueKeys: string[], unnamed = "Unknown") {
  return (entries: Entry[]) =>
    entries.map((entry) =>
      chartRow(toText(entry[labelField], unnamed), toText(entry[segmentField]), entry, valueKeys),
    );
}

/** A row for each bucket, with the values of the last entry that names it. */
function bucketed<Bucket extends string | number>(
  field: string,
  buckets: readonly Bucket[],
  labelOf: (bucket: Bucket) => string,
  valueKeys: string[],
) {
  return (entries: Entry[]) =>
    buckets.map((bucket) => {
      // Compared as text, so an hour of 5 and one of "5" both match. Values of duplicates are not
      // added up, and entries that name no known bucket drop out.
      const entry = entries.findLast((candidate) => toText(candidate[field]) === String(bucket));
      return chartRow(labelOf(bucket), String(bucket), entry ?? {}, valueKeys);
    });
}

const normalizeApplyTimingByHour = bucketed("hour", range(0, 23), formatHourBucket, [
  "jobSubmissions",
  "applications",
  "interviews",
]);

/**
 * The last bucket is open-ended and says so in its label only: where it is 24, the label reads
 * "24+" and the segment stays "24".
 */
const normalizeInterviewTimingFunnel = bucketed(
  "hour",
  range(1, LAST_FUNNEL_HOUR),
  (hour) => (hour === LAST_FUNNEL_HOUR ? `${hour}+` : String(hour)),
  ["applications", "interviews"],
);

const normalizeInterviewRounds = bucketed("round", range(1, INTERVIEW_ROUND_COUNT), (round) => `R${round}`, [
  "scheduled",
  "passed",
]);

/**
 * Each count may come under either of two spellings. They are brought to one name first, because
 * the bucket rows copy values by exact key.
 */
function normalizeAtsDistribution(entries: Entry[]): AnalyticsChartRow[] {
  const inBuckets = bucketed("bucket", ATS_DISTRIBUTION_BUCKETS, String, [
    "allApplications",
    "scheduledInterview",
  ]);
  return inBuckets(
    entries.map((entry) => ({
      bucket: entry.bucket,
      allApplications: entry.all_applications ?? entry.allApplications,
      scheduledInterview: entry.scheduled_interview ?? entry.scheduledInterview,
    })),
  );
}

function normalizeWeekdayLabel(label: unknown): string | undefined {
  // "Monday" and " MON " both shorten to "mon". This works only as long as the names in
  // WEEKDAY_ORDER have three letters.
  const start = trimmedText(label).slice(0, 3).toLowerCase();
  return WEEKDAY_ORDER.find((weekday) => weekday.toLowerCase() === start);
}

const sumOf = (entries: readonly { count?: unknown }[]) =>
  entries.reduce((sum, { count }) => sum + toNumber(count), 0);

/**
 * Here entries for the same day are added up, unlike in the other buckets: "Mon" with 2 and
 * "Monday" with 3 give 5. Labels that match no weekday are left out.
 */
function normalizeWeekdaySeries(entries: Entry[]): AnalyticsChartRow[] {
  return WEEKDAY_ORDER.map((weekday) => ({
    label: weekday,
    segment: weekday,
    count: sumOf(entries.filter(({ label }) => normalizeWeekdayLabel(label) === weekday)),
  }));
}

/** All other series go by days. */
const SHAPES: Partial<Record<SeriesKey, (entries: Entry[]) => AnalyticsChartRow[]>> = {
  "series.applicationsByProfile": listed("profile_name", "profile_id", ["count"]),
  "series.jobsByLocation": listed("location", "location", ["count"]),
  "series.platformBreakdown": listed("platform", "platform", ["jobs", "applied", "interviews"]),
  "series.applicationsByTechStack": listed("label", "label", ["count"], ""),
  "series.applicationsByWeekday": normalizeWeekdaySeries,
  "series.applyTimingByHour": normalizeApplyTimingByHour,
  "series.interviewTimingFunnel": normalizeInterviewTimingFunnel,
  "series.interviewFunnel": normalizeInterviewRounds,
  "series.atsDistribution": normalizeAtsDistribution,
};

/**
 * Makes one entry per day from the first to the last. A null start means the period has no
 * beginning, and the earliest row then sets it. Days are compared and sorted as text, so the keys
 * have to sort in date order.
 */
function fillDailySeries(rows: DayCount[], start: number | null, end: number, timeZone: string): DayCount[] {
  if (rows.length === 0 && start === null) return [];
  const lastDay = dayKeyInZone(end, timeZone);
  const firstDay = start === null ? rows.map(({ date }) => date).sort()[0] : dayKeyInZone(start, timeZone);
  // An entry without a date has an empty key that sorts first. With an open start there is then no
  // day to count from, and the rows stay as they are.
  if (!firstDay || !lastDay) return rows;
  // A period within one day becomes a single row whatever dates the entries carry: counts of 2 and
  // 3 give 5.
  if (start !== null && firstDay === lastDay) return [{ date: lastDay, count: sumOf(rows) }];
  // If a day occurs twice, the later entry counts. Entries outside the period are never looked up
  // and so don't appear.
  const counts = new Map(rows.map(({ date, count }) => [date, count]));
  const days: DayCount[] = [];
  for (let date = firstDay; date <= lastDay; date = addDaysToDayKey(date, 1)) {
    days.push({ date, count: counts.get(date) ?? 0 });
  }
  return days;
}

/**
 * Days must be cut in the zone of the period itself, or counts near midnight would land on the
 * wrong day; the app's own zone serves only where the period names none. A missing end means now.
 */
function dashboardPeriodWindow({ period }: Partial<AnalyticsDashboard>) {
  return {
    start: period?.fromMs ?? null,
    end: period?.toMs ?? Date.now(),
    timeZone: trimmedText(period?.timeZone) || getAppTimeZone(deviceStorage()),
  };
}

function dailyRows(entries: Entry[], dashboard: AnalyticsDashboard): AnalyticsChartRow[] {
  const { start, end, timeZone } = dashboardPeriodWindow(dashboard);
  const given = entries.map(({ date, count }) => ({ date: toText(date), count: toNumber(count) }));
  // Empty for other periods, so that each row below is labelled with its own date.
  const onlyDay = dashboard.period?.key === "1d" ? dayKeyInZone(end, timeZone) : "";
  return fillDailySeries(given, start, end, timeZone).map(({ date, count }) => ({
    label: formatDayKeyLabel(onlyDay || date),
    segment: date,
    count,
  }));
}

export function chartRowsForMetric(
  dashboard: AnalyticsDashboard | null,
  metric: string,
): AnalyticsChartRow[] {
  const series = readMetricValue(dashboard, metric);
  // Covers a dashboard that hasn't come yet, an unknown path and a metric that is a single figure.
  if (!dashboard || !Array.isArray(series)) return [];
  const entries = series.map(asRecord);
  // Falls through to days only where the metric has no shape of its own; an empty list from a
  // shape is kept.
  return ownEntry(SHAPES, metric)?.(entries) ?? dailyRows(entries, dashboard);
}

export function mapRowsForMetric(dashboard: AnalyticsDashboard | null, metric: string): AnalyticsMapRow[] {
  if (metric !== "series.jobsByLocation") return [];
  return chartRowsForMetric(dashboard, metric)
    .map(({ segment, count }) => {
      // The code comes from the segment, not the label, since a row without a location has
      // "Unknown" as label but an empty segment, which the filter drops. " us " becomes "US".
      const code = segment.trim().toUpperCase();
      return { code, label: regionTitleForCode(code), count: toNumber(count) };
    })
    .filter(({ code, count }) => code && code !== "UNKNOWN" && count > 0);
}

/** Their axes mean something even where nothing was counted. */
const ALWAYS_SHOWN_SERIES_METRICS: ReadonlySet<string> = new Set<SeriesKey>([
  "series.applicationsByWeekday",
  "series.applyTimingByHour",
  "series.jobsSubmittedDaily",
  "series.jobsAppliedDaily",
  "series.jobsPublishedDaily",
  "series.interviewFunnel",
  "series.interviewTimingFunnel",
  "series.atsDistribution",
]);

export function hasSeriesData(
  metric: string,
  rows: AnalyticsChartRow[],
  valueKeys: readonly string[],
): boolean {
  // For these, zeros are enough as long as there are rows. The others need at least one value
  // above zero, so a platform list full of zeros counts as no data.
  if (ALWAYS_SHOWN_SERIES_METRICS.has(metric)) return rows.length > 0;
  return rows.some((row) => valueKeys.some((key) => toNumber(row[key]) > 0));
}
