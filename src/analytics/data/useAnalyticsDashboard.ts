import { useState } from "react";
import { useAppTimeZone } from "../../kit";
import { todayKeyInZone } from "../../lib/time/zones";
import type { BoardScope } from "../board/boardState";
import type { Ask } from "../inputs";
import {
  analyticsQueryParams,
  fetchAnalyticsDashboard,
  fetchAnalyticsFilters,
  normalizeAnalyticsDashboard,
  normalizeAnalyticsFilters,
} from "./analyticsApi";
import { useAnswer } from "./useAnswer";

export function useAnalyticsDashboard(ask: Ask, scope: BoardScope, enabled: boolean) {
  // The server knows the person's zone; it is not sent.
  const { timeZone } = useAppTimeZone();
  const [refreshes, setRefreshes] = useState(0);
  // After midnight a period is other days. A board that stayed open asks again with the next click, or its numbers would
  // open rows that they did not count.
  const today = todayKeyInZone(timeZone, Date.now());
  const question = JSON.stringify([analyticsQueryParams(scope), timeZone, today, refreshes]);

  const { value, loading, error } = useAnswer(enabled ? question : null, async () => {
    const [dashboard, filters] = await ask((...target) =>
      Promise.all([fetchAnalyticsDashboard(...target, scope), fetchAnalyticsFilters(...target)]),
    );
    return { dashboard: normalizeAnalyticsDashboard(dashboard), filters: normalizeAnalyticsFilters(filters) };
  });

  return {
    dashboard: value?.dashboard ?? null,
    filters: value?.filters ?? null,
    loading,
    error,
    refresh: () => setRefreshes((count) => count + 1),
  };
}
