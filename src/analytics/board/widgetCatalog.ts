/*
 * Builds the fixed list of widgets for the board and a look-up of the same objects by id. Two
 * small builders turn each table row into a definition: one for single figures, which share one
 * size, and one for charts, which take a named pair of sizes. Everything is built once, when the
 * module loads. The look-up is derived from the list, so a widget added to the list is found by
 * its id without a second entry.
 */
import type { FigureKey, MetricKey, SeriesKey } from "#lib/analytics/analyticsRecords";

export type WidgetAccent = "primary" | "success" | "info" | "warning";
/**
 * Leaves out "stat", so that the chart builder can't be given a single figure's type.
 */
type ChartType = "geomap" | "grouped-bar" | "line" | "area" | "bar" | "horizontal-bar" | "pie";

export interface AnalyticsWidgetDef {
  /**
   * Has to be unique, for it is the key of the registry. The metric could not serve as one:
   * series.jobsByLocation is drawn both by the map and by the pie.
   */
  id: string;
  type: "stat" | ChartType;
  title: string;
  description?: string;
  /**
   * A dotted path into the dashboard: profile.jobsSubmitted stands for the field jobsSubmitted of
   * its profile. What is chosen here therefore has to agree with the shape of the dashboard.
   */
  metricKey: MetricKey;
  /**
   * A name, not a component. Figures must give one; the chart builder sets none, so a chart that
   * wants an icon adds it by spreading, as applications-by-tech-stack does.
   */
  icon?: string;
  /** Colours its detail view. */
  accent?: WidgetAccent;
  /** In grid units, when it is added to a board. */
  defaultW: number;
  defaultH: number;
  /**
   * The least size, in the same grid units. No default in this catalog lies below it, and a new
   * entry should keep to that, or the widget would start smaller than it may become.
   */
  minW: number;
  minH: number;
}

/**
 * Width comes first. Both are plain numbers, so the compiler doesn't notice when they are swapped.
 */
type Size = [w: number, h: number];

/**
 * Takes a FigureKey and not any metric, so that a series given to a single figure fails to
 * compile. The icon and the accent travel as a pair to keep each table row short.
 */
function stat(
  id: string,
  metricKey: FigureKey,
  [icon, accent]: [string, WidgetAccent],
  title: string,
  counts: string,
): AnalyticsWidgetDef {
  // The hint is joined on with a space, so the text passed in has to end its own sentence:
  // "Org-wide job submissions." becomes "Org-wide job submissions. Double-click for row details."
  const description = `${counts} Double-click for row details.`;
  // The default height is already the least one: a figure can become one unit narrower than it
  // starts, but no lower.
  const size = { defaultW: 3, defaultH: 2, minW: 2, minH: 2 };
  return { id, type: "stat", title, description, metricKey, icon, accent, ...size };
}

/**
 * The type and its series are one argument, the two sizes another, usual before least. SIZES.tall,
 * [[4, 5], [4, 4]], gives a chart that starts 4 wide and 5 high and may lose one row but no
 * column.
 */
function chart(
  id: string,
  [type, metricKey]: [ChartType, SeriesKey],
  [[defaultW, defaultH], [minW, minH]]: [usual: Size, least: Size],
  title: string,
  description?: string,
): AnalyticsWidgetDef {
  return { id, type, title, description, metricKey, defaultW, defaultH, minW, minH };
}

// biome-ignore format: a table
const SIZES = {
  small: [[4, 4], [3, 3]],
  tall: [[4, 5], [4, 4]],
  half: [[6, 4], [4, 3]],
  wide: [[8, 4], [5, 3]],
  large: [[8, 5], [5, 4]],
} satisfies Record<string, [Size, Size]>;

/** In the order of the widgets panel. */
// biome-ignore format: a table
export const analyticsWidgetCatalog: readonly AnalyticsWidgetDef[] = [
  chart("apply-timing-by-hour", ["grouped-bar", "series.applyTimingByHour"], SIZES.tall,
    "Apply timing: applications vs interviews",
    "Jobs submitted and applications by hour; the interview series counts linked job interviews (excludes holds and orphans) on applied applications"),
  stat("jobs-submitted", "profile.jobsSubmitted", ["briefcase", "primary"],
    "Jobs submitted", "Jobs added to the org catalog in the selected period."),
  stat("jobs-applied", "profile.jobsApplied", ["send", "success"],
    "Applications sent", "Marked applied for visible profiles."),
  stat("intended-apply-links", "profile.intendedApplyLinks", ["link", "info"],
    "Apply links tracked", "Jobs with an application URL in period."),
  stat("apply-conversion-rate", "profile.applyConversionRate", ["percent", "warning"],
    "Apply conversion", "Applied ÷ apply links tracked."),
  stat("resumes-generated", "profile.resumesGenerated", ["file", "primary"],
    "Resumes generated", "Resumes generated in period."),
  stat("interviews-initial", "profile.interviewsInitial", ["calendar", "success"],
    "Initial interviews registered",
    "Round 1 interviews linked to a live job (excludes calendar holds and orphans), by registration date."),
  stat("interview-requests", "profile.interviewRequests", ["users", "info"],
    "Interviews registered",
    "All interview rounds linked to a live job (excludes calendar holds and orphans), by registration date."),
  stat("avg-ats-score", "profile.avgAtsScore", ["target", "warning"],
    "Avg ATS (with interview)",
    "Average ATS for applications marked Applied in period that have an interview registered from that application."),
  stat("global-jobs-published", "global.jobsPublished", ["globe", "primary"],
    "Jobs published", "Org-wide job submissions."),
  stat("global-applications", "global.applicationsTotal", ["layers", "success"],
    "Total applications", "Jobs marked Applied in period (not resume generation)."),
  stat("global-applications-per-day", "global.applicationsPerDay", ["trending", "info"],
    "Applications / day", "Average Applied status marks per day in period."),
  chart("jobs-by-country-map", ["geomap", "series.jobsByLocation"], SIZES.large,
    "Jobs by location", "Distribution of jobs by region"),
  chart("platform-breakdown", ["grouped-bar", "series.platformBreakdown"], SIZES.wide,
    "Platform: jobs vs applied vs interviews",
    "Jobs submitted and applications marked Applied in period, plus interviews registered in period that are linked to a job on that platform"),
  chart("applications-by-weekday", ["bar", "series.applicationsByWeekday"], SIZES.small,
    "Applications by weekday", "When you apply most often (Mon–Sun)"),
  { ...chart("applications-by-tech-stack", ["horizontal-bar", "series.applicationsByTechStack"], SIZES.half,
    "Applications by tech stack"), icon: "code" },
  chart("submissions-timeline", ["area", "series.jobsSubmittedDaily"], SIZES.half,
    "Job submissions over time"),
  chart("applications-timeline", ["line", "series.jobsAppliedDaily"], SIZES.half,
    "Applications over time", "Jobs marked Applied by day (not resume generation)"),
  chart("published-timeline", ["bar", "series.jobsPublishedDaily"], SIZES.half,
    "Org jobs published over time"),
  chart("applications-by-profile", ["horizontal-bar", "series.applicationsByProfile"], SIZES.half,
    "Applications by profile"),
  chart("jobs-by-location", ["pie", "series.jobsByLocation"], SIZES.small,
    "Jobs by location (list)"),
  chart("interview-funnel", ["grouped-bar", "series.interviewTimingFunnel"], SIZES.tall,
    "Interview timing funnel",
    "Hourly gap from job submit → apply. Applications count applies in each bucket; interviews count R1 interviews linked to those applications. Bucket 24 = more than 23 hours."),
  chart("interview-passed-rounds", ["grouped-bar", "series.interviewFunnel"], SIZES.tall,
    "Interviews passed by round (R1–R9)",
    "Interviews registered in period vs passed to the next round, by round"),
  chart("ats-distribution", ["grouped-bar", "series.atsDistribution"], SIZES.tall,
    "ATS score distribution",
    "Applications marked Applied by ATS tier; interview bar counts those with a linked job interview registered (excludes holds and orphans)"),
];

/**
 * Of two widgets with the same id the map keeps the later one, while the list still holds both. An
 * unknown id gives undefined, so whoever looks one up has to handle that.
 */
export const analyticsWidgetRegistry: ReadonlyMap<string, AnalyticsWidgetDef> = new Map(
  analyticsWidgetCatalog.map((widget) => [widget.id, widget]),
);
