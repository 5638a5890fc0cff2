/*
 * Pins the rules of the job table's columns: how a stored layout is repaired, which moves are
 * possible, what hiding takes along and how widths are limited. All tests but the one for widths
 * share one layout that includes the owner column. The functions under test return copies, so no
 * test changes it for the next.
 */
import { expect, test } from "vitest";
import {
  canMoveColumn,
  clearHiddenColumnFilters,
  defaultColumnLayout,
  drawnJobColumnWidths,
  type JobColumnKey,
  MOBILE_HIDDEN_JOB_COLUMNS,
  moveColumn,
  normalizeColumnLayout,
  normalizeColumnOrder,
  toggleColumnHidden,
  visibleColumns,
} from "./columns";
import { EMPTY_COLUMN_FILTERS } from "./filters";

const layout = defaultColumnLayout(true);

test("a stored layout keeps its order, and columns it does not know join before the actions", () => {
  expect(normalizeColumnOrder(["actions", "url", "batch", "url", "rowNumber", "bogus"])).toEqual([
    "rowNumber",
    "batch",
    "url",
    "actions",
  ]);
  // Reversed, the order starts with actions and exportAts. Actions goes back to the end, so
  // exportAts follows the two fixed columns.
  const stored = {
    order: layout.order.filter((key) => key !== "owner").reverse(),
    hidden: ["tags", "batch", "tags"],
  };
  const read = normalizeColumnLayout(stored, true);
  expect(read.order.slice(0, 3)).toEqual(["rowNumber", "batch", "exportAts"]);
  expect(read.order.slice(-2)).toEqual(["owner", "actions"]);
  // The repeated key counts once, and batch is fixed, so it cannot be hidden.
  expect(read.hidden).toEqual(["tags"]);
  expect(normalizeColumnLayout(read, false).order).not.toContain("owner");
  expect(normalizeColumnLayout([], false)).toEqual(defaultColumnLayout(false));
});

// createdAt and exportAts are the outermost movable columns, each with a fixed neighbour on one
// side.
test.each<[JobColumnKey, 1 | -1, boolean]>([
  ["createdAt", -1, false],
  ["createdAt", 1, true],
  ["exportAts", 1, false],
  ["exportAts", -1, true],
  ["batch", 1, false],
])("moving %s by %i is possible: %s", (key, step, isPossible) => {
  expect(canMoveColumn(layout, key, step)).toBe(isPossible);
  const moved = moveColumn(layout, key, step).order;
  const distance = moved.indexOf(key) - layout.order.indexOf(key);
  expect(distance).toBe(isPossible ? step : 0);
  expect(moved.toSorted()).toEqual(layout.order.toSorted());
});

test("hidden columns are left out, on a narrow window more of them, the fixed ones never", () => {
  // Toggling batch returns the layout unchanged, because it is fixed.
  const hidden = toggleColumnHidden(toggleColumnHidden(layout, "url"), "batch");
  const visible = visibleColumns(hidden, { mobileHidden: [...MOBILE_HIDDEN_JOB_COLUMNS, "actions"] });
  expect(visible).toEqual([
    "rowNumber",
    "batch",
    "createdAt",
    "posting",
    "company",
    "location",
    "applied",
    "exportAts",
    "actions",
  ]);
  expect(toggleColumnHidden(hidden, "url")).toEqual(layout);
});

test("hiding a column clears its filters", () => {
  const filters = {
    ...EMPTY_COLUMN_FILTERS,
    techStack: "Go",
    techStackAny: "Go, Rust",
    company: "Acme",
    owner: "me",
  };
  const withoutTech = toggleColumnHidden(layout, "techStack");
  expect(clearHiddenColumnFilters(filters, withoutTech, true)).toEqual({
    ...filters,
    techStack: "",
    techStackAny: "",
  });
  // Without the owner column its filter goes too, though the layout hides nothing.
  expect(clearHiddenColumnFilters(filters, layout, false)).toEqual({ ...filters, owner: "" });
  // Salary is hidden but its filter is blank, so there is nothing to clear.
  expect(clearHiddenColumnFilters(filters, toggleColumnHidden(layout, "salary"), true)).toBeNull();
});

test("columns are drawn in whole pixels, narrower on a narrow window", () => {
  const stored = { tags: 3, url: 300.4, actions: 20 };
  expect(drawnJobColumnWidths(stored)).toMatchObject({ tags: 16, url: 300, actions: 20, batch: 48 });
  // The limits apply after rounding: 300 is capped at 128, 20 raised to 88, and the default 396
  // capped at 280.
  expect(drawnJobColumnWidths(stored, { isMobile: true })).toMatchObject({
    url: 128,
    actions: 88,
    exportAts: 280,
  });
});
