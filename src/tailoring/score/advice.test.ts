/*
 * Checks the two tip builders against a breakdown with full marks, which the cases weaken by
 * overriding single fields. Whole sentences are compared, so a change of wording or order can fail
 * here.
 */
import { expect, test } from "vitest";
import type { AtsBreakdown } from "#lib/records/ats";
import { buildAtsTips, buildPresetAtsAdvice } from "./advice";

/**
 * Every category stands at its weight, and the weights add up to 100, so no category counts as
 * weak.
 */
const full: AtsBreakdown = {
  overall: 100,
  hardSkillScore: 65,
  experienceScore: 10,
  jobTitleScore: 10,
  educationScore: 5,
  softSkillScore: 5,
  searchabilityScore: 3,
  otherKeywordScore: 2,
  roleAlignmentScore: 100,
  matchedKeywords: [],
  missingKeywords: [],
  weights: { hard: 65, experience: 10, title: 10, education: 5, soft: 5, search: 3, other: 2 },
};

test("tips name the weak categories with their points, and leave the score itself to the ring", () => {
  expect(buildAtsTips(full)).toEqual([]);
  // 12 lies below 0.67 × 65 = 43.55, which brings up the hard skills line; the keyword line
  // follows it.
  expect(
    buildAtsTips({ ...full, overall: 45, hardSkillScore: 12, missingKeywords: ["go"] }).slice(0, 3),
  ).toEqual([
    "Hard skills are low (12/65). Mirror exact tools/tech from the JD in skills and experience bullets.",
    "Top missing keywords: go",
    "Review the job description and add more matching keywords and skills to your resume.",
  ]);
});

test("a preset for another role is told so after the title, within six lines", () => {
  const points = {
    hardSkillScore: 0,
    experienceScore: 0,
    jobTitleScore: 0,
    softSkillScore: 0,
    searchabilityScore: 0,
  };
  // Hard skills, experience and title fill places 0 to 2, role fit takes 3, and soft skills and
  // structure complete the six.
  const advice = buildPresetAtsAdvice({ ...full, ...points, overall: 7, roleAlignmentScore: 20 });
  expect(advice).toHaveLength(6);
  expect(advice[3]).toBe("Role fit is weak (20/100). Choose a preset aligned with the job title.");
});
