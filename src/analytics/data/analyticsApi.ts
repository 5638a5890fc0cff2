/*
 * Turns a board's scope into query parameters, reads the rows behind a figure page by page, and
 * fills out what the server answers before the board uses it. The parameters for the rows come
 * from the same function that serves the dashboard, so a figure and its rows are asked for under
 * the same filters. The two normalizers do no requests; they only reshape an answer.
 */
import type { Ask } from "#client/backend/callServer";
import type {
  AnalyticsDashboard,
  AnalyticsDetailResult,
  AnalyticsFilters,
} from "#lib/analytics/analyticsRecords";
import type { AnalyticsScopeQuery, DetailQuery } from "#lib/api/analytics";
import type { Unchecked } from "#lib/api/kinds";
import { analyticsPeriodParams } from "#lib/time/analyticsPeriods";
import { asList, asRecord, asText } from "#lib/values";
import type { BoardScope } from "../board/boardState";

/**
 * Sent with each request and also used to work out the number of pages, so both have to use this
 * one value: 450 rows make 3 pages, the last with 50.
 */
const DETAIL_FETCH_PAGE_SIZE = 200;

/** Two scopes with the same parameters ask for the same figures. */
export function analyticsQueryParams(scope: BoardScope): AnalyticsScopeQuery {
  // An empty choice becomes undefined and not "", so it vanishes when the parameters are turned
  // into a JSON key. The order of locations does count: the same two in another order make another
  // key.
  return {
    ...analyticsPeriodParams(scope),
    profileId: scope.profileId || undefined,
    location: scope.locations.join(",") || undefined,
  };
}

async function fetchAnalyticsDetails(
  ask: Ask,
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
  // The defaults apply only to fields that are absent. An answer that doesn't mention support
  // counts as supported.
  const {
    supported = true,
    total = 0,
    rows = [],
    columns = [],
  } = await ask("GET /api/analytics/details", { query });
  return { supported, total, rows, columns };
}

/** Page after page, for as long as somebody waits for them. */
export async function fetchAllAnalyticsDetailRows(
  ask: Ask,
  scope: BoardScope,
  query: DetailQuery,
  isWanted: () => boolean,
): Promise<AnalyticsDetailResult> {
  const first = await fetchAnalyticsDetails(ask, scope, query, 1);
  // Nothing more to fetch when the metric has no rows to show or the first page held them all.
  if (!first.supported || first.total <= first.rows.length) return first;
  const rows = [...first.rows];
  // The page count rests on the total of the first answer. Pages are read one after another, which
  // keeps the rows in order and lets the loop stop between two requests; a caller that stops it
  // gets an incomplete list and has to drop it.
  for (let page = 2; page <= Math.ceil(first.total / DETAIL_FETCH_PAGE_SIZE) && isWanted(); page += 1) {
    rows.push(...(await fetchAnalyticsDetails(ask, scope, query, page)).rows);
  }
  return { ...first, rows };
}

/**
 * Absent lists become empty and absent counts zero, but an absent conversion rate stays null,
 * because that is shown as "-" and not as 0%. Fields not named here pass as they came.
 */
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

export function normalizeAnalyticsFilters(raw: Unchecked<AnalyticsFilters>): AnalyticsFilters {
  const profiles = asList(raw.profiles)
    .map(asRecord)
    .map((entry) => {
      // Both spellings of the field are accepted, and an empty first one gives way to the second.
      const profileId = asText(entry.profileId) || asText(entry.profile_id);
      return { profileId, profileName: asText(entry.profileName ?? entry.profile_name, profileId) };
    });
  // A profile without an id is dropped: choosing it would mean an empty profileId, which asks for
  // all profiles.
  return {
    ...raw,
    profiles: profiles.filter(({ profileId }) => profileId),
    locations: asList(raw.locations)
      .map((location) => asText(location))
      .filter(Boolean),
  };
}
