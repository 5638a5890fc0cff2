import type { AtsBreakdown } from "../records/ats";
import { atsMaxPoints } from "./weights";

const MAX_SUGGESTIONS = 5;

/** Advice for raising a score, most pressing first. */
export function buildAtsSuggestions(breakdown: AtsBreakdown): { suggestions: string[] } {
  const maxPoints = atsMaxPoints(breakdown);
  const ratio = (category: keyof typeof maxPoints) => breakdown[category] / maxPoints[category];
  const hard = ratio("hardSkillScore");
  const title = ratio("jobTitleScore");
  const education = ratio("educationScore");
  const isTitleClose = title >= 0.7 || (breakdown.roleAlignmentScore ?? title * 100) >= 70;

  const advice: [applies: boolean, text: string][] = [
    [
      breakdown.overall < 50,
      "Your ATS score is low. Review the job description and add more matching keywords and skills to your resume.",
    ],
    [
      breakdown.overall >= 50 && breakdown.overall < 70,
      "Your ATS score could be improved. Focus on the areas below to increase your chances of passing ATS filters.",
    ],
    [
      hard >= 0.6 && hard < 0.8,
      "Move key technical skills into experience bullets, not only the skills list",
    ],
    [
      hard < 0.6,
      "Hard skills should appear in your experience content (bullets), not only in summary or skills sections.",
    ],
    [
      ratio("experienceScore") < 0.5,
      "Consider highlighting more years of relevant experience or relevant work history",
    ],
    [
      !isTitleClose,
      "Use a headline and recent role title that closely match the job title (e.g. AI Engineer vs Forward Deployed Engineer).",
    ],
    [education > 0 && education < 0.5, "Add your educational background if it matches the job requirements"],
    [
      ratio("softSkillScore") < 0.4,
      "Include soft skills like leadership, communication, collaboration, and problem-solving",
    ],
    [
      ratio("searchabilityScore") < 1,
      "Make sure your resume includes: email, phone number, LinkedIn profile, clear section headings, and date ranges",
    ],
    [
      breakdown.missingKeywords.length > 0,
      `Missing key terms: ${breakdown.missingKeywords.slice(0, 5).join(", ")}`,
    ],
  ];
  const suggestions = advice.filter(([applies]) => applies).map(([, text]) => text);
  return { suggestions: suggestions.slice(0, MAX_SUGGESTIONS) };
}
