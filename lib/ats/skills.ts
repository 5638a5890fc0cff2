import type { ResumeSections } from "./sections";
import {
  type AtsText,
  countSkill,
  countTermOccurrences,
  countTermWithSynonyms,
  indexAtsText,
  type JobTerm,
  normalizeAtsText,
} from "./terms";

/** The parts of a resume as the skills are looked for in them. */
export interface IndexedResume {
  /** Without an index: only the posting's few soft skills are looked for in it. */
  whole: AtsText;
  experience: AtsText;
  summary: AtsText;
  headline: AtsText;
  /** Summary and headline in one. */
  introduction: AtsText;
  skills: AtsText;
  /** Education, certifications and whatever stands before the first heading. */
  background: AtsText;
}

export function indexResume(text: string, sections: ResumeSections): IndexedResume {
  return {
    whole: { text: normalizeAtsText(text) },
    experience: indexAtsText(sections.experience),
    summary: indexAtsText(sections.summary),
    headline: indexAtsText(sections.headline),
    introduction: { text: normalizeAtsText(`${sections.summary}\n${sections.headline}`) },
    skills: indexAtsText(sections.skills),
    background: indexAtsText(`${sections.education}\n${sections.rest}`),
  };
}

export interface SkillTermScore {
  term: string;
  jdCount: number;
  matched: boolean;
  /** 0 to 1 */
  freqScore: number;
}

interface SkillScores {
  score: number;
  matched: SkillTermScore[];
  missing: SkillTermScore[];
}

function ofCategory(terms: readonly JobTerm[], category: JobTerm["category"]): JobTerm[] {
  return terms.filter((term) => term.category === category);
}

function weightedScore(
  skills: readonly SkillTermScore[],
  maximum: number,
  weightOf: (skill: SkillTermScore) => number,
): SkillScores {
  let earned = 0;
  let total = 0;
  for (const skill of skills) {
    const weight = weightOf(skill);
    earned += weight * skill.freqScore;
    total += weight;
  }
  return {
    // Sums of hundredths can fall a hair short of the half that goes up.
    score: Math.round((earned / total) * maximum + 1e-9),
    matched: skills.filter(({ matched }) => matched),
    missing: skills.filter(({ matched }) => !matched),
  };
}

// Hard skills

/** What 0 to 5 occurrences prove. */
const evidenceCurve = [0, 0.15, 0.3, 0.6, 0.9, 1];
/** Skills that are only listed prove less than skills at work. */
const LISTED_EVIDENCE_CAP = 0.48;
const REQUIRED_WEIGHT = 1.25;
const REQUIRED = /\b(?:required|must have|minimum|mandatory|needs? to)\b/;

function evidenceStrength(count: number, cap = 1): number {
  return Math.min(cap, evidenceCurve[Math.min(count, 5)]!);
}

/** How often a term stands in each kind of place. */
interface TermEvidence {
  experienceCount: number;
  contentCount: number;
  listingCount: number;
}

function classifyTermEvidence(resume: IndexedResume, term: string): TermEvidence {
  return {
    experienceCount: countSkill(resume.experience, term),
    contentCount: countSkill(resume.summary, term) + countSkill(resume.headline, term),
    listingCount: countSkill(resume.skills, term) + countSkill(resume.background, term),
  };
}

function hardSkillEvidenceScore({ experienceCount, contentCount, listingCount }: TermEvidence): number {
  return (
    evidenceStrength(experienceCount + contentCount) || evidenceStrength(listingCount, LISTED_EVIDENCE_CAP)
  );
}

/** The sentences that say what a candidate must bring. */
function requiredSentences(jobDescription: AtsText): AtsText {
  return indexAtsText(
    jobDescription.text
      .split(".")
      .filter((sentence) => REQUIRED.test(sentence))
      .join(" . "),
  );
}

const requirementWeight = (required: AtsText, term: string) =>
  countTermOccurrences(required, term) > 0 ? REQUIRED_WEIGHT : 1;

export function scoreHardSkills(
  resume: IndexedResume,
  jobDescription: AtsText,
  terms: readonly JobTerm[],
  hardWeight: number,
): SkillScores {
  const hardTerms = ofCategory(terms, "hard");
  if (hardTerms.length === 0) return { score: Math.round(0.35 * hardWeight), matched: [], missing: [] };

  const skills = hardTerms.map(({ term, jdCount }) => {
    const freqScore = hardSkillEvidenceScore(classifyTermEvidence(resume, term));
    return { term, jdCount, matched: freqScore > 0, freqScore };
  });

  const required = requiredSentences(jobDescription);
  return weightedScore(
    skills,
    hardWeight,
    ({ term, jdCount }) => jdCount * requirementWeight(required, term),
  );
}

// Soft skills, 0 to 15

export function scoreSoftSkills(resume: IndexedResume, terms: readonly JobTerm[]): SkillScores {
  const softTerms = ofCategory(terms, "soft");
  if (softTerms.length === 0) return { score: 10, matched: [], missing: [] };
  const skills = softTerms.map(({ term, jdCount }) => {
    const count = countSkill(resume.whole, term);
    return { term, jdCount, matched: count > 0, freqScore: Math.min(1, count / jdCount) };
  });
  return weightedScore(skills, 15, ({ jdCount }) => jdCount);
}

// Other keywords, 0 to 5

export function scoreOtherKeywords(resume: IndexedResume, terms: readonly JobTerm[]): number {
  const keywords = ofCategory(terms, "other");
  if (keywords.length === 0) return 4;
  const covered = keywords.filter(
    ({ term }) =>
      countTermWithSynonyms(resume.experience, term) > 0 ||
      countTermWithSynonyms(resume.introduction, term) > 0,
  );
  return Math.round((covered.length / keywords.length) * 5);
}
