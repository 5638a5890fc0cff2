import { expect, test } from "vitest";
import { analyticsPeriodKey, analyticsPeriodParams, defaultAnalyticsCustomRange } from "./analyticsPeriods";

test("a custom period counts with both its days, and its days only there", () => {
  const days = { customFrom: "2026-05-01", customTo: "2026-05-31" };
  expect(analyticsPeriodKey({ period: "custom", ...days })).toBe("custom:2026-05-01:2026-05-31");
  expect(analyticsPeriodParams({ period: "custom", customFrom: "2026-05-01" })).toEqual({ period: "custom" });
  expect(analyticsPeriodParams({ period: "3mo", ...days })).toEqual({ period: "3mo" });
});

test("the range to start from is the last thirty days in the user's zone", () => {
  const now = Date.parse("2024-03-02T03:00:00Z");
  expect(defaultAnalyticsCustomRange("America/New_York", now)).toEqual({
    from: "2024-02-01",
    to: "2024-03-01",
  });
});
