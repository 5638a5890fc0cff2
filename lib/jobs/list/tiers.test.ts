/*
 * Pins the borders, filters, labels and sort order of the salary and ATS tiers. Both groups place
 * single rows in tiers, match rows against filter values and spell out the choices offered; the
 * ATS group also covers sorting. Many inputs sit right at a border, so a changed rounding or
 * comparison shows up here.
 */
import { describe, expect, test } from "vitest";
import {
  atsTierFilterOptions,
  atsTierForRow,
  compareAtsSortValues,
  rowMatchesAtsTier,
  rowMatchesSalaryTier,
  salaryTierFilterOptions,
  salaryTierForRow,
} from "./tiers";

describe("salary tiers", () => {
  const row = (low: number, high = low) => ({ salaryYearly: { low, high } });
  const matching = (salary: object) =>
    salaryTierFilterOptions()
      .map(({ value }) => value)
      .filter((value) => value && rowMatchesSalaryTier(salary, value));

  test("by the upper bound", () => {
    // 125,000 gives floor(12.5) + 1 = 13, and 200,000 is the first amount in the open top tier 21.
    expect([9_999, 10_000, 125_000, 199_999, 200_000].map((usd) => salaryTierForRow(row(usd)))).toEqual([
      1, 2, 13, 20, 21,
    ]);
    expect(salaryTierForRow({})).toBe(0);
  });

  test("a filter takes every row whose range touches the tier", () => {
    expect(matching(row(95_000, 125_000))).toEqual(["10", "11", "12", "13"]);
    // Both ends of a band count, so 100,000 matches as the end of tier 10 and as the start of tier
    // 11, though salaryTierForRow puts it in 11 alone.
    expect(matching(row(100_000))).toEqual(["10", "11"]);
    expect(matching({})).toEqual(["0"]);
    expect(rowMatchesSalaryTier({}, "abc")).toBe(true);
    // "50" is a number but no tier: it takes rows with a salary and still rejects those without
    // one.
    expect([rowMatchesSalaryTier({}, "50"), rowMatchesSalaryTier(row(1), "50")]).toEqual([false, true]);
  });

  test("the choices read well", () => {
    const labels = salaryTierFilterOptions().map(({ label }) => label);
    expect(labels).toHaveLength(23);
    // Choice 0 is "All tiers", so tier n stands at index n + 1.
    expect([0, 1, 2, 3, 21, 22].map((index) => labels[index])).toEqual([
      "All tiers",
      "Not mentioned",
      "Under $10k",
      "$10k – $20k",
      "$190k – $200k",
      "$200k+",
    ]);
  });
});

describe("ATS tiers", () => {
  test.each([
    [-5, 0],
    [49.9, 0],
    [50, 1],
    [54.9, 1],
    [94.9, 9],
    [95, 10],
    [100, 11],
    [130, 11],
  ])("score %d is in tier %d", (score, tier) => expect(atsTierForRow("a", "", {}, {}, score)).toBe(tier));

  test("a row without a result for the profile is staged, whatever others scored", () => {
    const others = { "a::q": { atsScore: 80 } };
    const best = { a: 80 };
    // The best score of 80 must not hide that profile "p" has no result of its own.
    expect(atsTierForRow("a", "p", others, best)).toBe(999);
    expect(atsTierForRow("a", "", others, best)).toBe(7);
    // An empty stored result ends the staged state, and the score falls back to the best one:
    // floor((80 - 50) / 5) + 1 = 7.
    expect(atsTierForRow("a", "p", { "a::p": {} }, best)).toBe(7);
    expect(rowMatchesAtsTier("a", "q", others, best, null, "generated")).toBe(true);
    expect(rowMatchesAtsTier("a", "", others, best, null, "generated")).toBe(false);
    expect(rowMatchesAtsTier("a", "p", others, best, null, "staged")).toBe(true);
    // The last ATS tier is 11, so "12" filters nothing.
    expect(rowMatchesAtsTier("a", "p", others, best, null, "12")).toBe(true);
  });

  test("staged rows sort last both ways, after those without a score", () => {
    const rows = [
      { name: "staged", staged: true, score: null },
      { name: "none", staged: false, score: null },
      { name: "60", staged: false, score: 60 },
      { name: "90", staged: false, score: 90 },
    ];
    const sorted = (direction: 1 | -1) =>
      rows
        .toSorted((a, b) => compareAtsSortValues(a.staged, b.staged, a.score, b.score, direction))
        .map(({ name }) => name);
    expect(sorted(1)).toEqual(["60", "90", "none", "staged"]);
    expect(sorted(-1)).toEqual(["90", "60", "none", "staged"]);
  });

  test("the choices read well", () => {
    expect(atsTierFilterOptions().map(({ value, label }) => `${value}: ${label}`)).toEqual([
      ": All tiers",
      "staged: Staged",
      "generated: Generated",
      "under50: Under 50",
      ...[50, 55, 60, 65, 70, 75, 80, 85, 90, 95].map((low, index) => `${index + 1}: ${low}–${low + 4}`),
      "11: 100–100",
    ]);
  });
});
