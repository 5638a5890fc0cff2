import { expect, test } from "vitest";
import type { CodingSolution } from "#lib/coding/codingRecords";
import { closeTab, openTabsOf } from "./tabs";

const solutionWith = (...paths: string[]) => ({ files: paths.map((path) => ({ path })) }) as CodingSolution;
const solution = solutionWith("a", "b", "c");

test("closed tabs stay closed until the solution changes", () => {
  const kept = { solution, paths: ["c"] };
  expect(openTabsOf(solution, kept)).toEqual(["c"]);
  expect(openTabsOf(solutionWith("a", "b", "c", "d"), kept)).toEqual(["c", "a", "b", "d"]);
});

test.each([
  [["a", "b", "c"], "a", "a", { paths: ["b", "c"], activePath: "c" }],
  [["a", "b"], "b", "a", { paths: ["a"], activePath: "a" }],
  [["c"], "c", "c", { paths: ["a"], activePath: "a" }],
  [["c"], "c", "b", { paths: ["b"], activePath: "b" }],
])("of %j, closing %s while %s is shown", (tabs, closed, active, outcome) => {
  expect(closeTab(solution, tabs, closed, active)).toEqual(outcome);
});
