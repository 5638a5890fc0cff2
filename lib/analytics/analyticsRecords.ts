/** What the server counts and the board shows. */

export const WEEKDAY_ORDER = ["Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"] as const;
export const ATS_DISTRIBUTION_BUCKETS = ["0-49", "50-59", "60-69", "70-79", "80-89", "90-100"] as const;
export const INTERVIEW_ROUND_COUNT = 9;
/** The funnel's last hour holds all that took longer. */
export const LAST_FUNNEL_HOUR = 24;

export interface DayCount {
  date: string;
  count: number;
}

export interface AnalyticsSeries {
  jobsSubmittedDaily: DayCount[];
  jobsAppliedDaily: DayCount[];
  jobsPublishedDaily: DayCount[];
  applicationsByProfile: { profile_id: string; profile_name: string; count: number }[];
  jobsByLocation: { location: string; count: number }[];
  platformBreakdown: { platform: string; jobs: number; applied: number; interviews: number }[];
  applicationsByWeekday: { label: string; count: number }[];
  applyTimingByHour: { hour: number; jobSubmissions: number; applications: number; interviews: number }[];
  applicationsByTechStack: { label: string; count: number }[];
  interviewTimingFunnel: { hour: number; applications: number; interviews: number }[];
  interviewFunnel: { round: number; scheduled: number; passed: number }[];
  atsDistribution: { bucket: string; allApplications: number; scheduledInterview: number }[];
}

export interface AnalyticsDashboard {
  /** From the first instant of its first day to the last of its last. "all" has no start while there is no record. */
  period: { key: string; fromMs: number | null; toMs: number; timeZone: string };
  serverTime: number;
  /** Of the profiles that were asked for. */
  profile: {
    jobsSubmitted: number;
    jobsApplied: number;
    intendedApplyLinks: number;
    /** A fraction up to 1; beyond that, a percentage. */
    applyConversionRate: number | null;
    resumesGenerated: number;
    interviewsInitial: number;
    interviewRequests: number;
    avgAtsScore: number | null;
  };
  /** Of the whole group. */
  global: { jobsPublished: number; applicationsTotal: number; applicationsPerDay: number };
  /** Segments in which nothing was counted are left out. */
  series: Partial<AnalyticsSeries>;
}

export type FigureKey =
  `profile.${keyof AnalyticsDashboard["profile"]}` | `global.${keyof AnalyticsDashboard["global"]}`;
export type SeriesKey = `series.${keyof AnalyticsSeries}`;
/** The path of a metric in the dashboard. */
export type MetricKey = FigureKey | SeriesKey;

export interface AnalyticsFilters {
  profiles: { profileId: string; profileName: string }[];
  locations: string[];
}

export interface AnalyticsDetailColumn {
  key: string;
  label: string;
  format?: "datetime" | "number";
  cell?: "company" | "location";
}

/** By column key; with `jobId`, and where there are such `profileId`, `interviewId` and `companyDomain`. */
export type AnalyticsDetailRow = Record<string, unknown>;

export interface AnalyticsDetailResult {
  supported: boolean;
  /** Of all pages. */
  total: number;
  rows: AnalyticsDetailRow[];
  columns: AnalyticsDetailColumn[];
}
