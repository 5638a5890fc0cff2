import { useState } from "react";
import { todayKeyInZone } from "#client/time/zones";
import { useAppTimeZone } from "#kit";
import { useAnswer } from "../../kit/useAnswer";
import type { AnalyticsInputs } from "../analyticsInputs";
import type { BoardScope } from "../board/boardState";
import { analyticsQueryParams, normalizeAnalyticsDashboard, normalizeAnalyticsFilters } from "./analyticsApi";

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

  const { last, isLoading, error } = useAnswer({
    about: enabled ? question : null,
    ask: async () => {
      const [dashboard, filters] = await Promise.all([
        inputs.ask("GET /api/analytics/dashboard", { query }),
        inputs.ask("GET /api/analytics/filters"),
      ]);
      return {
        dashboard: normalizeAnalyticsDashboard(dashboard),
        filters: normalizeAnalyticsFilters(filters),
      };
    },
    onReturn: inputs.onReturn,
  });

  return {
    dashboard: last?.dashboard ?? null,
    filters: last?.filters ?? null,
    /** Changes when the same figures are wanted anew. */
    version,
    loading: isLoading,
    error,
    refresh: () => setRefreshes((count) => count + 1),
  };
}
