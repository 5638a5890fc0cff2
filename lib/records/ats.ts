export const ATS_PLATFORMS = [
  "Ashby",
  "Lever",
  "Greenhouse",
  "Workday",
  "Rippling",
  "Workable",
  "iCIMS",
  "Others",
] as const;
export type AtsPlatform = (typeof ATS_PLATFORMS)[number];

/** Points per category; a normalised table sums to 100. */
export interface AtsWeights {
  hard: number;
  experience: number;
  education: number;
  title: number;
  soft: number;
  other: number;
  search: number;
}

export interface AtsBreakdown {
  overall: number;
  hardSkillScore: number;
  softSkillScore: number;
  jobTitleScore: number;
  roleAlignmentScore?: number;
  experienceScore: number;
  educationScore: number;
  searchabilityScore: number;
  otherKeywordScore: number;
  matchedKeywords: string[];
  missingKeywords: string[];
  weights?: AtsWeights;
}
