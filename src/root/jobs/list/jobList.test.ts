/*
 * Checks how the job table's filters are committed, cleared along with their columns and replaced
 * by one another. Each test starts the root without storage, drives the shared jobList store
 * through its functions, and stops the root at the end.
 */
import { expect, test } from "vitest";
import { toggleColumnHidden } from "#lib/jobs/list/columns";
import { newFilterRule } from "#lib/jobs/list/filters";
import { patchStore } from "#lib/store";
import { start } from "../../start";
import { jobColumns } from "./columns";
import {
  applyColumnFilter,
  applyFeedFilters,
  applyStackColumnFilters,
  commitColumnFilters,
  jobList,
  setColumnFilterInputField,
  setFilterExpression,
} from "./jobList";

// After the typed text come the day left in the input, the day in force and the company in force.
// "soon" cannot be read, so the input falls back to 2024-01-01 and the company stays "". A blank
// is trimmed to "" and clears the day.
test.each([
  ["a readable day", "2024/3/5", "2024-03-05", "2024-03-05", "Acme"],
  ["a word", "soon", "2024-01-01", "2024-01-01", ""],
  ["nothing", " ", "", "", "Acme"],
])("committing the filters with %s as the day", (_case, typed, shown, inForce, company) => {
  const stop = start({ storage: null, bridge: {} });
  // Puts a day in force first, so that a refused commit has something to return to.
  applyColumnFilter("createdAt", "2024-01-01");
  setColumnFilterInputField("createdAt", typed);
  setColumnFilterInputField("company", "Acme");
  commitColumnFilters();
  const { columnFilterInput, columnFilters } = jobList.get();
  expect([columnFilterInput.createdAt, columnFilters.createdAt, columnFilters.company]).toEqual([
    shown,
    inForce,
    company,
  ]);
  stop();
});

test("a filter goes with its column, and the rules stay", () => {
  const stop = start({ storage: null, bridge: {} });
  const filterExpression = { op: "or" as const, rules: [newFilterRule({ value: "Go" })], groups: [] };
  // The tiers come before the rules, because applyColumnFilter empties the rules, while
  // setFilterExpression keeps both tiers.
  applyColumnFilter("salaryTier", "15");
  applyColumnFilter("atsTier", "generated");
  setFilterExpression(filterExpression);
  jobColumns.set((state) => ({ ...state, layout: toggleColumnHidden(state.layout, "salary") }));
  const { columnFilters, jobFilterExpression } = jobList.get();
  expect([columnFilters.salaryTier, columnFilters.atsTier]).toEqual(["", "generated"]);
  expect(jobFilterExpression).toBe(filterExpression);
  stop();
});

test("a row matches one technology or any of several, and a feed alone brings its rules", () => {
  const stop = start({ storage: null, bridge: {} });
  const stack = () => [jobList.get().columnFilters.techStack, jobList.get().columnFilters.techStackAny];
  applyStackColumnFilters({ techStackAny: "React, Go" });
  // An empty techStack clears only itself, so "React, Go" stays; a filled one, as below, empties
  // techStackAny.
  applyStackColumnFilters({ techStack: "" });
  expect(stack()).toEqual(["", "React, Go"]);
  applyStackColumnFilters({ techStack: "Rust" });
  expect(stack()).toEqual(["Rust", ""]);

  const filterExpression = { op: "or" as const, rules: [newFilterRule({ value: "Go" })], groups: [] };
  applyFeedFilters({ columnFilters: jobList.get().columnFilters, filterExpression });
  expect(jobList.get().jobFilterExpression).toBe(filterExpression);
  // Even an empty patch puts the filters in force anew, and without rules of its own that call
  // falls back to an empty expression.
  applyStackColumnFilters({});
  expect(jobList.get().jobFilterExpression.rules).toEqual([]);
  patchStore(jobList, { page: 1 });
  stop();
});
