/*
 * Checks how findings from a job description are merged into a row and which changes are then
 * sent. Each case compares the merged row with the patch for the same findings, because the two
 * can differ: a row may be renewed while the patch stays empty.
 */
import { expect, test } from "vitest";
import type { JobRow } from "../../records/jobs";
import { jdInsightsOfResult, jdInsightsPatch, mergeJdInsights } from "./insights";

const salary = { low: 100_000, high: 120_000, displayLabel: "$100k–$120k/yr" };
const row: JobRow = {
  id: "a",
  createdAt: "",
  jobLocations: ["US"],
  url: "",
  jobDescription: "",
  includeInBatch: false,
  exportFormat: "pdf",
  suggestedSalaryRange: salary,
  salaryYearly: salary,
  techStack: ["React", "Go"],
  engineeringSegment: "backend",
  jobRequirements: [{ code: "deel" }],
};

test("findings that say nothing new leave the row as it is", () => {
  // Once normalized, these equal the row's values: the aliases resolve to React and Go, and the
  // unknown "Vue 3" drops out.
  const known = {
    techStack: ["reactjs", "Golang", "Vue 3"],
    engineeringSegment: "Backend",
    jobRequirements: [{ code: "deel" as const }],
  };
  for (const insights of [
    {},
    known,
    { techStack: ["Vue 3"], engineeringSegment: " ", jobRequirements: [] },
  ]) {
    // Checks identity, not just equal content: the very same object has to come back.
    expect(mergeJdInsights(row, insights)).toBe(row);
    expect(jdInsightsPatch(row, insights)).toEqual({});
  }
});

test("an equal salary renews the row but sends nothing", () => {
  const merged = mergeJdInsights(row, { salaryYearly: salary });
  expect(merged).toEqual(row);
  expect(merged).not.toBe(row);
  expect(jdInsightsPatch(row, { salaryYearly: salary })).toEqual({});
});

test("new findings replace the old ones and are sent", () => {
  const range = { low: 1000, high: 2000 };
  // The yearly range wins over the text "$5" and fills both salary fields. The technologies are
  // the row's own in another order, and that alone counts as a change.
  const insights = jdInsightsOfResult({
    suggestedSalaryRange: "$5",
    salaryYearly: range,
    techStack: ["go", "react"],
    engineeringSegment: " Platform ",
    jobRequirements: ["drug test"],
  });
  const changes = {
    suggestedSalaryRange: { ...range, displayLabel: "$1k–$2k/yr" },
    salaryYearly: { ...range, displayLabel: "$1k–$2k/yr" },
    techStack: ["Go", "React"],
    engineeringSegment: "Other",
    jobRequirements: [{ code: "drug_test" }],
  };
  expect(mergeJdInsights(row, insights)).toEqual({ ...row, ...changes });
  expect(jdInsightsPatch(row, insights)).toEqual(changes);
});
