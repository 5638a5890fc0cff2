/** The way from one segment of a chart to the next, without going back to the board. */
import { type AnalyticsDashboard, LAST_FUNNEL_HOUR, type SeriesKey } from "#lib/analytics/analyticsRecords";
import { ownEntry } from "#lib/values";
import { chartRowsForMetric } from "../data/chartRows";
import { formatHourBucket } from "../data/metricFormat";

export interface DetailNavigationModel {
  /**
   * Follows the order of the chart's rows. The counts hold one number for each key of ySeries.
   */
  xNav: { segment: string; label: string; counts: Record<string, number> }[];
  ySeries: { key: string; label: string }[];
  defaultYSeries: string;
}

interface Axes {
  heading?: string;
  /** Labels by key; a single count where this is missing. */
  series?: Record<string, string>;
  /** Where it is not the first. */
  opensOn?: string;
}

const DAILY: Axes = { heading: "Date (X)" };

/**
 * Typed by SeriesKey, so a new series does not compile until it has an entry here, even an empty
 * one.
 */
const AXES: Record<SeriesKey, Axes> = {
  "series.interviewTimingFunnel": {
    heading: "Hours after submit (X)",
    series: { applications: "Applications", interviews: "Interviews" },
  },
  "series.applyTimingByHour": {
    heading: "Hour of day (X)",
    series: { jobSubmissions: "Jobs submitted", applications: "Applications", interviews: "Interviews" },
    opensOn: "applications",
  },
  "series.platformBreakdown": {
    heading: "Platform (X)",
    series: { jobs: "Jobs", applied: "Applied", interviews: "Interviews" },
  },
  "series.atsDistribution": {
    heading: "ATS tier (X)",
    series: { allApplications: "All applications", scheduledInterview: "With interview" },
  },
  "series.interviewFunnel": {
    heading: "Round (X)",
    series: { scheduled: "Registered", passed: "Passed to next" },
  },
  "series.applicationsByWeekday": { heading: "Weekday (X)" },
  "series.applicationsByTechStack": {},
  "series.applicationsByProfile": {},
  "series.jobsByLocation": {},
  "series.jobsSubmittedDaily": DAILY,
  "series.jobsAppliedDaily": DAILY,
  "series.jobsPublishedDaily": DAILY,
};

/**
 * Looks at own keys only, so a name such as "toString" is not taken for a metric. It also narrows
 * the type for the lookup in AXES.
 */
const hasDetailNavigation = (metric: string): metric is SeriesKey => Object.hasOwn(AXES, metric);

export const detailXAxisHeading = (metric: string) => ownEntry(AXES, metric)?.heading ?? "Segment (X)";

/**
 * The hour chart builds its label from the segment, which must therefore be numeric text. In the
 * funnel a label "3" becomes "3 hr", and the last hour is shown as open-ended. Other charts keep
 * their own label.
 */
function formatAnalyticsSegmentLabel(metric: string, label: string, segment: string): string {
  if (metric === "series.applyTimingByHour") return formatHourBucket(Number(segment));
  if (metric !== "series.interviewTimingFunnel") return label;
  return segment === String(LAST_FUNNEL_HOUR) ? "24+ hr" : `${label} hr`;
}

/** Null for a single figure, and for a chart without rows. */
export function detailNavigationModel(
  metric: string,
  dashboard: AnalyticsDashboard | null,
): DetailNavigationModel | null {
  const rows = chartRowsForMetric(dashboard, metric);
  if (!hasDetailNavigation(metric) || rows.length === 0) return null;
  const axes = AXES[metric];
  // Without named series the chart has one, read from the "count" field of each row.
  const ySeries = Object.entries(axes.series ?? { count: "Count" }).map(([key, label]) => ({ key, label }));
  const xNav = rows.map((row) => {
    // A row with an empty segment is known by its label, which then serves as its key and as the
    // value to ask for.
    const segment = row.segment || row.label;
    // Missing or non-numeric fields become 0, so counts can be compared without further checks.
    const counts = Object.fromEntries(ySeries.map(({ key }) => [key, Number(row[key]) || 0]));
    return { segment, label: formatAnalyticsSegmentLabel(metric, row.label, segment), counts };
  });
  // The first series opens unless the axes name another: the hour chart lists submitted jobs first
  // but opens on applications.
  return { xNav, ySeries, defaultYSeries: axes.opensOn ?? ySeries[0]!.key };
}

/** The wanted one, else the first in which there is something to see. */
export function initialDetailSegment({ xNav }: DetailNavigationModel, wanted: string | undefined) {
  // If the wanted segment is absent and the counts run 0, 0, 4, the third is chosen; a count above
  // zero in any series is enough. When all are zero the first is taken, which exists because no
  // model is made from zero rows.
  return (
    xNav.find(({ segment }) => segment === wanted) ??
    xNav.find(({ counts }) => Object.values(counts).some((count) => count > 0)) ??
    xNav[0]!
  );
}

export function initialDetailSeries(
  { ySeries, defaultYSeries }: DetailNavigationModel,
  wanted: string | undefined,
) {
  // An unknown or missing key finds nothing, so the choice passes from the wanted series to the
  // default and then to the first.
  const named = (key: string | undefined) => ySeries.find((series) => series.key === key);
  return named(wanted) ?? named(defaultYSeries) ?? ySeries[0]!;
}
