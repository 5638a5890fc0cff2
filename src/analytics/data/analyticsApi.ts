import type {
  AnalyticsDashboard,
  AnalyticsDetailResult,
  AnalyticsFilters,
} from "../../lib/analytics/records";
import { route } from "../../lib/backend/requests/route";
import { analyticsPeriodParams } from "../../lib/time/analyticsPeriods";
import { asList, asRecord, asText } from "../../lib/values";
import type { BoardScope } from "../board/boardState";

const DETAIL_FETCH_PAGE_SIZE = 200;

/** Whose rows are wanted: a figure's, or those of one segment of a chart. */
export interface DetailQuery {
  metric: string;
  segment?: string;
  series?: string;
}

const getDashboard = route<[], AnalyticsDashboard>("GET /api/analytics/dashboard");
const getDetails = route<[], AnalyticsDetailResult>("GET /api/analytics/details");
export const fetchAnalyticsFilters = route<[]>("GET /api/analytics/filters");

/** Two scopes with the same parameters ask for the same figures. */
export function analyticsQueryParams(scope: BoardScope) {
  return {
    ...analyticsPeriodParams(scope),
    profileId: scope.profileId || undefined,
    location: scope.locations.join(",") || undefined,
  };
}

export function fetchAnalyticsDashboard(serverUrl: string, clientId: string, scope: BoardScope) {
  return getDashboard(serverUrl, clientId, { query: analyticsQueryParams(scope) });
}

async function fetchAnalyticsDetails(
  serverUrl: string,
  clientId: string,
  scope: BoardScope,
  { metric, segment, series }: DetailQuery,
  page: number,
): Promise<AnalyticsDetailResult> {
  const query = {
    metric,
    ...analyticsQueryParams(scope),
    page,
    pageSize: DETAIL_FETCH_PAGE_SIZE,
    segment: segment || undefined,
    series: series || undefined,
  };
  const {
    supported = true,
    total = 0,
    rows = [],
    columns = [],
  } = await getDetails(serverUrl, clientId, { query });
  return { supported, total, rows, columns };
}

/** Page after page, for as long as somebody waits for them. */
export async function fetchAllAnalyticsDetailRows(
  serverUrl: string,
  clientId: string,
  scope: BoardScope,
  query: DetailQuery,
  isWanted: () => boolean,
): Promise<AnalyticsDetailResult> {
  const first = await fetchAnalyticsDetails(serverUrl, clientId, scope, query, 1);
  if (!first.supported || first.total <= first.rows.length) return first;
  const rows = [...first.rows];
  for (let page = 2; page <= Math.ceil(first.total / DETAIL_FETCH_PAGE_SIZE) && isWanted(); page += 1) {
    rows.push(...(await fetchAnalyticsDetails(serverUrl, clientId, scope, query, page)).rows);
  }
  return { ...first, rows };
}

export function normalizeAnalyticsDashboard(raw: Partial<AnalyticsDashboard>): AnalyticsDashboard {
  const { profile, series } = raw;
  return {
    ...raw,
    profile: {
      ...profile,
      intendedApplyLinks: profile?.intendedApplyLinks ?? 0,
      applyConversionRate: profile?.applyConversionRate ?? null,
      interviewRequests: profile?.interviewRequests ?? 0,
    },
    series: {
      ...series,
      platformBreakdown: series?.platformBreakdown ?? [],
      applicationsByWeekday: series?.applicationsByWeekday ?? [],
      applyTimingByHour: series?.applyTimingByHour ?? [],
      applicationsByTechStack: series?.applicationsByTechStack ?? [],
      interviewTimingFunnel: series?.interviewTimingFunnel ?? [],
      interviewFunnel: series?.interviewFunnel ?? [],
      atsDistribution: series?.atsDistribution ?? [],
    },
  } as AnalyticsDashboard;
}

export function normalizeAnalyticsFilters(raw: Record<string, unknown>): AnalyticsFilters {
  const profiles = asList(raw.profiles)
    .map(asRecord)
    .map((entry) => {
      const profileId = asText(entry.profileId) || asText(entry.profile_id);
      return { profileId, profileName: asText(entry.profileName ?? entry.profile_name, profileId) };
    });
  return {
    ...raw,
    profiles: profiles.filter(({ profileId }) => profileId),
    locations: asList(raw.locations)
      .map((location) => asText(location))
      .filter(Boolean),
  };
}
