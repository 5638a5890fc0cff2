import { tintedText } from "#client/jobs/colors";
import { buildAtsSuggestions } from "#lib/ats/suggestions";
import { atsMaxPoints } from "#lib/ats/weights";
import type { AtsBreakdown } from "#lib/records/ats";
import { distinctTexts } from "#lib/values";
import { PRESET_MIN_ROLE_ALIGNMENT } from "../presets/ranking";

const MOST_TIPS = 6;
const MOST_KEYWORDS = 6;

export function atsScoreColor(score: number): string {
  return score >= 80 ? "#34d399" : score >= 60 ? "#fbbf24" : "#f87171";
}

/** The same colour, as dark as figures need it on a light panel. */
export const atsScoreTextColor = (score: number) => tintedText(atsScoreColor(score), 100);

type Category = keyof ReturnType<typeof atsMaxPoints>;
type Wording = [problem: string, remedy: string];

/** Below which share of its points a category is worth a word, and that word for a resume and for a preset. */
const WEAKNESSES: readonly { category: Category; below: number; tip: Wording; advice: Wording }[] = [
  {
    category: "hardSkillScore",
    below: 0.67,
    tip: ["Hard skills are low", "Mirror exact tools/tech from the JD in skills and experience bullets."],
    advice: ["Hard skills are low", "Mirror exact tools/tech from the JD."],
  },
  {
    category: "experienceScore",
    below: 0.6,
    tip: [
      "Experience alignment is weak",
      "Add measurable achievements and relevant years for matching roles.",
    ],
    advice: ["Experience alignment is weak", "Add measurable achievements."],
  },
  {
    category: "jobTitleScore",
    below: 0.7,
    tip: ["Job title match is weak", "Use a closely matching title in summary or latest role heading."],
    advice: ["Job title match is weak", "Use a closely matching title."],
  },
  {
    category: "softSkillScore",
    below: 0.62,
    tip: ["Soft skills are underrepresented", "Add leadership, collaboration, and communication examples."],
    advice: ["Soft skills underrepresented", "Add leadership examples."],
  },
  {
    category: "searchabilityScore",
    below: 1,
    tip: ["ATS structure can improve", "Ensure clear section headings, contact details, and date ranges."],
    advice: ["ATS structure can improve", "Ensure clear section headings."],
  },
];

/** One entry for each weakness, blank where the resume doesn't have it. */
function weaknessLines(breakdown: AtsBreakdown, wording: "tip" | "advice"): string[] {
  const maxPoints = atsMaxPoints(breakdown);
  return WEAKNESSES.map(({ category, below, [wording]: [problem, remedy] }) => {
    const [points, max] = [breakdown[category], maxPoints[category]];
    return points < below * max ? `${problem} (${points}/${max}). ${remedy}` : "";
  });
}

function keywordLine(caption: string, { missingKeywords }: AtsBreakdown): string {
  return missingKeywords.length > 0
    ? `${caption}: ${missingKeywords.slice(0, MOST_KEYWORDS).join(", ")}`
    : "";
}

function firstTips(lines: readonly string[]): string[] {
  const lowerCase = lines.map((line) => line.toLowerCase());
  return lines
    .filter((line, index) => line && lowerCase.indexOf(lowerCase[index]!) === index)
    .slice(0, MOST_TIPS);
}

/** A stored breakdown is whatever some window once sent. */
const readable = (breakdown: AtsBreakdown) => ({
  ...breakdown,
  missingKeywords: distinctTexts(breakdown.missingKeywords),
});

/** How a resume on a job could score higher. */
export function buildAtsTips(stored: AtsBreakdown): string[] {
  const breakdown = readable(stored);
  // The score stands above the tips, and needs no sentence.
  const suggestions = buildAtsSuggestions(breakdown).suggestions.map((line) =>
    line.replace(/^your ats score[^.]*\.\s*/i, "").trim(),
  );
  return firstTips([
    ...weaknessLines(breakdown, "tip"),
    keywordLine("Top missing keywords", breakdown),
    ...suggestions,
  ]);
}

/** Why a preset doesn't score higher. */
export function buildPresetAtsAdvice(breakdown: AtsBreakdown): string[] {
  const { roleAlignmentScore: fit = 100 } = breakdown;
  const [hard = "", experience = "", title = "", ...others] = weaknessLines(breakdown, "advice");
  return firstTips([
    hard,
    experience,
    title,
    fit < PRESET_MIN_ROLE_ALIGNMENT
      ? `Role fit is weak (${fit}/100). Choose a preset aligned with the job title.`
      : "",
    ...others,
    keywordLine("Missing keywords", breakdown),
    ...buildAtsSuggestions(breakdown).suggestions,
  ]);
}
