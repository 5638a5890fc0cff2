import { describe, expect, test } from "vitest";
import type { AnalyticsDashboard } from "#lib/analytics/analyticsRecords";
import { testStorage } from "#lib/testStorage";
import { createBoard } from "./board/boardState";
import { stepWidget } from "./board/steps";
import { chartRowsForMetric } from "./data/chartRows";
import { formatKpiValue, kpiNumericValue } from "./data/metricFormat";
import {
  detailColumnSetKey,
  loadAnalyticsDetailColumnWeights,
  resizeDetailColumnWeights,
  saveDetailColumnWeights,
} from "./detail/columnWeights";
import { filterDetailRows, sortDetailRows } from "./detail/detailRows";
import { pointsWorthDrawing } from "./widgets/chartSettings";
import {
  groupedBarConfigs,
  outcomeTickText,
  scaleOutcomeSeries,
  wholeTicksUpTo,
} from "./widgets/groupedBars";

const owner = { orgId: "group", clientId: "ann" };

describe("the board on the device", () => {
  const idsOf = (board: ReturnType<typeof createBoard>) => board.get().layout.map(({ i }) => i);

  test("a hidden widget stays hidden, and another group begins with the person's last board", () => {
    const storage = testStorage();
    createBoard(owner, storage).toggleWidget("ats-distribution", false);
    for (const orgId of ["group", "other"]) {
      expect(idsOf(createBoard({ ...owner, orgId }, storage))).toHaveLength(17);
    }
  });

  test("a board of the earlier format loses what cannot be drawn, and gains the later widgets", () => {
    const storage = testStorage();
    const place = { x: 4, y: 20, w: 4, h: 5 };
    const earlier = [
      { i: "interview-funnel", ...place },
      { i: "gone", ...place },
      { i: "jobs-applied", ...place, x: "3" },
    ];
    storage.setItem("kestrova.analytics-layout.v2:group", JSON.stringify(earlier));
    const board = createBoard(owner, storage);
    expect(idsOf(board)).toEqual([
      "interview-funnel",
      "interview-passed-rounds",
      "apply-timing-by-hour",
      "ats-distribution",
    ]);
    expect(board.get().layout[1]).toMatchObject({ x: 4, y: 25 });
    for (const id of idsOf(board)) board.toggleWidget(id, false);
    expect(idsOf(board)).toHaveLength(18);
  });
});

test("the arrow keys move a widget past the others, and with Shift they change its size", () => {
  const board = createBoard(owner, testStorage());
  const press = (key: string, shiftKey = false) => {
    const layout = stepWidget(board.get().layout, "jobs-submitted", { key, shiftKey });
    if (layout) board.persistLayout(layout);
    const { x, y, w, h } = board.get().layout.find(({ i }) => i === "jobs-submitted")!;
    return [x, y, w, h];
  };
  expect(press("ArrowLeft")).toEqual([0, 0, 3, 2]);
  expect(press("ArrowDown")).toEqual([0, 2, 3, 2]);
  expect(press("ArrowRight")).toEqual([1, 2, 3, 2]);
  expect(press("ArrowUp")).toEqual([1, 0, 3, 2]);
  expect(press("ArrowRight", true)).toEqual([1, 0, 4, 2]);
  expect(stepWidget(board.get().layout, "jobs-submitted", { key: "a", shiftKey: false })).toBeNull();
});

test.each([
  [0.004, "0.4%"],
  [1, "100%"],
  [150, "150%"],
  [null, "-"],
])("a conversion of %j reads %s", (applyConversionRate, text) => {
  const metric = "profile.applyConversionRate";
  const dashboard = { profile: { applyConversionRate } } as AnalyticsDashboard;
  expect(formatKpiValue(kpiNumericValue(dashboard, metric), metric)).toBe(text);
});

test("days on which nothing happened are zeros, in the zone of the period", () => {
  const dashboard = {
    period: {
      key: "all",
      fromMs: null,
      toMs: Date.parse("2025-03-05T03:00:00Z"),
      timeZone: "America/Chicago",
    },
    series: {
      jobsAppliedDaily: [
        { date: "2025-03-01", count: 2 },
        { date: "2025-03-03", count: 1 },
      ],
    },
  } as AnalyticsDashboard;
  expect(chartRowsForMetric(dashboard, "series.jobsAppliedDaily").map(({ count }) => count)).toEqual([
    2, 0, 1, 0,
  ]);
});

test("a small outcome is drawn as tall as its volume, and read in its own numbers", () => {
  const rows = [
    { label: "1", segment: "1", applications: 40, interviews: 2 },
    { label: "2", segment: "2", applications: 10, interviews: 5 },
  ];
  const scaled = scaleOutcomeSeries(rows, groupedBarConfigs["interview-funnel"]);
  expect(scaled).toMatchObject({
    top: 105,
    rows: [{ interviews: 40, interviewsRaw: 2 }, { interviews: 100 }],
  });
  expect(outcomeTickText(100, scaled.scale)).toBe("5");
});

test.each([
  [1.06, [0, 1]],
  [5.25, [0, 1, 2, 3, 4, 5]],
  [26, [0, 5, 10, 15, 20, 25]],
  [30, [0, 10, 20]],
  [353, [0, 100, 200, 300]],
])("an axis up to %d has the ticks %j", (top, ticks) => {
  expect(wholeTicksUpTo(top)).toEqual(ticks);
});

test("rows sort by their numbers, and dates are found as they are shown", () => {
  const columns = [{ key: "at", label: "At", format: "datetime" } as const];
  const rows = [{ at: Date.UTC(2026, 0, 2) }, { at: Date.UTC(1999, 0, 2) }];
  expect(sortDetailRows(rows, columns, "at", "asc")).toEqual(rows.toReversed());
  expect(filterDetailRows(rows, columns, { at: "2026/01/01" }, "America/Chicago")).toEqual([rows[0]]);
});

test("stored widths count only while they know every column", () => {
  const [storage, columns] = [testStorage(), [{ key: "jobTitle" }]];
  const loadedAfter = (stored: Record<string, number>) => {
    saveDetailColumnWeights(detailColumnSetKey("metric", columns), stored, storage);
    return loadAnalyticsDetailColumnWeights("metric", columns, storage);
  };
  expect(loadedAfter({ __rowNo__: 3, jobTitle: 40, gone: 9 })).toEqual({ __rowNo__: 3, jobTitle: 40 });
  expect(loadedAfter({ __rowNo__: 0, jobTitle: 40 })).toEqual({ __rowNo__: 5, jobTitle: 24 });
});

test("a column that is dragged too far leaves the others their least share", () => {
  const weights = resizeDetailColumnWeights({ no: 5, title: 24, company: 20, applied: 17 }, "title", 0.5);
  expect(Object.values(weights).map((weight) => weight.toFixed(2))).toEqual([
    "2.64",
    "47.52",
    "8.80",
    "7.48",
  ]);
});

test.each([
  [[0], [0]],
  [
    [0, 0, 0, 0],
    [0, 3],
  ],
  [
    [0, 0, 0, 2, 0, 0, 0, 0, 1],
    [0, 2, 3, 4, 7, 8],
  ],
  [
    [3, 3, 3, 0, 3],
    [0, 1, 2, 3, 4],
  ],
])("a curve over the counts %j is drawn through the days %j", (counts, days) => {
  const items = counts.map((count, day) => ({
    status: "added" as const,
    next: { day, payload: { label: "", segment: "", count } },
  }));
  expect(pointsWorthDrawing(items).map(({ day }) => day)).toEqual(days);
});
