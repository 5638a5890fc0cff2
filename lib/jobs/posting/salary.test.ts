import { describe, expect, test } from "vitest";
import {
  formatYearlySalaryLabel,
  parseSalaryRange,
  salaryDisplayLabel,
  salaryFieldsForRow,
  salaryRangeUsd,
  salaryUpperBoundUsd,
} from "./salary";

describe("salary texts", () => {
  test.each([
    ["$120k - $150k", 120_000, 150_000, "$120k–$150k/yr"],
    ["120,000 to 150,000 USD", 120_000, 150_000, "$120k–$150k/yr"],
    ["$150k–$120k", 150_000, 120_000, "$120k–$150k/yr"],
    ["$45/hr", 93_600, 93_600, "$93.6k/yr"],
    ["$25-$30 per hour", 52_000, 62_400, "$52k–$62.4k/yr"],
    ["8,000 per month", 96_000, 96_000, "$96k/yr"],
    ["6,000/mo", 72_000, 72_000, "$72k/yr"],
    ["Up to $85.5K a year", 85_500, 85_500, "$85.5k/yr"],
    ["100-120k", 100, 120_000, "$100–$120k/yr"],
    ["€50,000", 50_000, 50_000, "$50k/yr"],
    ["£40k-£50k", 40_000, 40_000, "$40k/yr"],
    ["$1.2M", 1, 1, "$1/yr"],
    ["Since 2019-2020: $100k", 2019, 2020, "$2.0k–$2.0k/yr"],
    ["version 1.2.3-4", 2.3, 4, "$2–$4/yr"],
  ])("%j", (text, min, max, label) => {
    expect(parseSalaryRange(text)).toEqual({
      minYearlyUsd: Math.round(min),
      maxYearlyUsd: max,
      displayLabel: label,
    });
  });

  test.each([
    ["N/A"],
    ["Not listed"],
    ["  "],
    ["competitive"],
    [["$100k"]],
    [100_000],
    [null],
    [{}],
    [{ low: "?" }],
  ])("%j holds none", (value) => {
    expect(parseSalaryRange(value)).toEqual({ minYearlyUsd: null, maxYearlyUsd: null, displayLabel: "" });
  });

  test("a long text made to hold up the reader does not", () => {
    const text = `$1 ${"9,".repeat(200_000)}x ${"9".repeat(200_000)}.`;
    expect(parseSalaryRange(text).maxYearlyUsd).toBe(1);
  });
});

test.each([
  [{ low: 90_000 }, 90_000, 90_000],
  [{ max: " 150000 " }, 150_000, 150_000],
  [{ minYearlyUsd: null, maxYearlyUsd: 120_000 }, 120_000, 120_000],
])("salary range %j", (range, min, max) => {
  expect(parseSalaryRange(range)).toMatchObject({ minYearlyUsd: min, maxYearlyUsd: max });
});

test("long amounts are shortened", () => {
  expect([999_999, 1_000_000, 950].map((amount) => formatYearlySalaryLabel(null, amount))).toEqual([
    "$1000.0k/yr",
    "$1M/yr",
    "$950/yr",
  ]);
});

describe("the salary of a row", () => {
  test("a range that cannot be read hides the text beside it", () => {
    expect(salaryFieldsForRow({ salaryYearly: {}, suggestedSalaryRange: "$100k" })).toEqual({});
  });

  test("stored numbers become a range", () => {
    expect(
      salaryFieldsForRow({ salaryYearlyMinUsd: 95_000, salaryYearlyMaxUsd: 125_000 }).salaryYearly,
    ).toEqual({
      low: 95_000,
      high: 125_000,
      displayLabel: "$95k–$125k/yr",
    });
  });

  test.each([
    [{ suggestedSalaryRange: "$150k - $120k" }, "$120k–$150k/yr", 120_000, [120_000, 150_000]],
    [{ salaryYearly: { low: 1000, displayLabel: " about 1k " } }, "about 1k", 1000, [1000, 1000]],
    [{ salaryYearlyMinUsd: 5, salaryYearlyMaxUsd: 4 }, "", 4, [4, 5]],
    [{}, "", null, null],
  ])("%j reads %j, up to %j", (row, label, upper, range) => {
    expect(salaryDisplayLabel(row)).toBe(label);
    expect(salaryUpperBoundUsd(row)).toBe(upper);
    expect(salaryRangeUsd(row)).toEqual(range && { minUsd: range[0], maxUsd: range[1] });
  });
});
