import { useState } from "react";
import { todayKeyInZone } from "../../client/time/zones";
import { useAppTimeZone } from "../../kit";
import type { AnalyticsInputs } from "../analyticsInputs";
import type { BoardScope } from "../board/boardState";
import { analyticsQueryParams, normalizeAnalyticsDashboard, normalizeAnalyticsFilters } from "./analyticsApi";
import { useAnswer } from "./useAnswer";

export type Figures = ReturnType<typeof useAnalyticsDashboard>;

export function useAnalyticsDashboard(inputs: AnalyticsInputs, scope: BoardScope, enabled: boolean) {
  // The server knows the person's zone; it is not sent.
  const { timeZone } = useAppTimeZone();
  const [refreshes, setRefreshes] = useState(0);
  // After midnight a period is other days. A board that stayed open asks again with the next click, or its numbers would
  // open rows that they did not count.
  const today = todayKeyInZone(timeZone, Date.now());
  const version = JSON.stringify([timeZone, today, refreshes]);
  const query = analyticsQueryParams(scope);
  const question = JSON.stringify([query, version]);

  const { value, loading, error } = useAnswer(enabled ? question : null, inputs, async () => {
    const [dashboard, filters] = await Promise.all([
      inputs.ask("GET /api/analytics/dashboard", { query }),
      inputs.ask("GET /api/analytics/filters"),
    ]);
    return { dashboard: normalizeAnalyticsDashboard(dashboard), filters: normalizeAnalyticsFilters(filters) };
  });

  return {
    dashboard: value?.dashboard ?? null,
    filters: value?.filters ?? null,
    /** Changes when the same figures are wanted anew. */
    version,
    loading,
    error,
    refresh: () => setRefreshes((count) => count + 1),
  };
}
