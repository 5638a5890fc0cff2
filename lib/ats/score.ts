import type { AtsBreakdown } from "../records/ats";
import { scoreEducation, scoreExperience, scoreSearchability } from "./background";
import { splitResumeSections } from "./sections";
import {
  indexResume,
  type SkillTermScore,
  scoreHardSkills,
  scoreOtherKeywords,
  scoreSoftSkills,
} from "./skills";
import { extractJobTerms, indexAtsText } from "./terms";
import { scoreJobTitle, type TitleOptions } from "./titles";
import { atsWeightsForPlatform } from "./weights";

export { buildAtsSuggestions } from "./suggestions";
export { atsMaxPoints } from "./weights";

export interface AtsScoreOptions extends TitleOptions {
  /** Where date ranges end that run to the present. */
  currentYear: number;
}

/** "En vue de", "tableau de bord", "ses clients" and "tempo pieno" name no tools: SES and Tempo have capitals. */
const FOREIGN_WORDS = /\b(?:(?:[Vv]ue|[Tt]ableau)(?= (?:d|de|des|du|sur)\b)|(?:lit|ses|tempo)\b)/g;

/**
 * How well a resume would pass the keyword screen of an applicant tracking system for one posting. The resume comes
 * in the plain-text form that `resumeToPlainText` writes; `platform` picks what the screen weighs most.
 */
export function computeAtsScore(
  resumeText: string,
  jobDescription: string,
  platform: string,
  options: AtsScoreOptions,
): AtsBreakdown {
  const weights = atsWeightsForPlatform(platform);
  const sections = splitResumeSections(resumeText);
  const resume = indexResume(resumeText, sections);
  const posting = indexAtsText(jobDescription.replace(FOREIGN_WORDS, ""));
  const terms = extractJobTerms(posting);

  const hard = scoreHardSkills(resume, posting, terms, weights.hard);
  const soft = scoreSoftSkills(resume, terms);
  const title = scoreJobTitle(sections, jobDescription, options);
  const points = (score: number, maximum: number, weight: number) => Math.round((score / maximum) * weight);
  const scores = {
    hardSkillScore: hard.score,
    softSkillScore: points(soft.score, 15, weights.soft),
    jobTitleScore: points(title.points, 15, weights.title),
    experienceScore: points(
      scoreExperience(resumeText, jobDescription, options.currentYear),
      20,
      weights.experience,
    ),
    educationScore: points(scoreEducation(resumeText, jobDescription), 10, weights.education),
    searchabilityScore: points(scoreSearchability(resumeText), 10, weights.search),
    otherKeywordScore: points(scoreOtherKeywords(resume, terms), 5, weights.other),
  };

  const { hardSkillScore, softSkillScore, jobTitleScore, ...otherScores } = scores;
  return {
    overall: Object.values(scores).reduce((sum, score) => sum + score, 0),
    hardSkillScore,
    softSkillScore,
    jobTitleScore,
    roleAlignmentScore: title.roleAlignmentScore,
    ...otherScores,
    matchedKeywords: [...mostFrequent(hard.matched, 10), ...names(soft.matched).slice(0, 5)],
    missingKeywords: [...mostFrequent(hard.missing, 10), ...names(soft.missing).slice(0, 4)],
    weights,
  };
}

function names(skills: readonly SkillTermScore[]): string[] {
  return skills.map(({ term }) => term);
}

function mostFrequent(skills: readonly SkillTermScore[], limit: number): string[] {
  return names(skills.toSorted((a, b) => b.jdCount - a.jdCount)).slice(0, limit);
}
