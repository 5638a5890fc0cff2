import type {
  AnalyticsDashboard,
  AnalyticsDetailResult,
  AnalyticsFilters,
} from "../analytics/analyticsRecords";
import type { AnalyticsPeriodParams } from "../time/analyticsPeriods";

/** What is counted: days, and where they are left out all profiles and regions. */
export interface AnalyticsScopeQuery extends AnalyticsPeriodParams {
  profileId?: string;
  /** Region codes, with commas between them. */
  location?: string;
}

/** Whose rows are wanted: a figure's, or those of one segment of a chart. */
export interface DetailQuery {
  metric: string;
  segment?: string;
  series?: string;
}

export interface AnalyticsApi {
  "GET /api/analytics/dashboard": { query: AnalyticsScopeQuery; reply: AnalyticsDashboard };
  "GET /api/analytics/details": {
    query: AnalyticsScopeQuery & DetailQuery & { page: number; pageSize: number };
    reply: AnalyticsDetailResult;
  };
  "GET /api/analytics/filters": { reply: AnalyticsFilters };
}
