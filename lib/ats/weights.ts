import { matchAtsPlatformName } from "../jobs/posting/platforms";
import type { AtsBreakdown, AtsPlatform, AtsWeights } from "../records/ats";

const MIN_HARD_WEIGHT = 65;

const defaultAtsWeights: AtsWeights = {
  hard: 45,
  experience: 20,
  education: 10,
  title: 10,
  soft: 8,
  other: 4,
  search: 3,
};

/** What each system's screen looks at most. Systems without a table of their own share the default one. */
const platformAtsWeights: Partial<Record<AtsPlatform, AtsWeights>> = {
  Ashby: { hard: 45, experience: 22, education: 8, title: 10, soft: 6, other: 4, search: 5 },
  Lever: { hard: 48, experience: 18, education: 9, title: 10, soft: 6, other: 5, search: 4 },
  Greenhouse: { hard: 50, experience: 18, education: 8, title: 10, soft: 5, other: 5, search: 4 },
  Workday: { hard: 40, experience: 22, education: 14, title: 8, soft: 6, other: 4, search: 6 },
  Workable: { hard: 47, experience: 19, education: 9, title: 10, soft: 6, other: 5, search: 4 },
  iCIMS: { hard: 42, experience: 20, education: 12, title: 9, soft: 7, other: 5, search: 5 },
};

/** How the points beside the hard skills are shared when a table gives them none. */
const EVEN_SHARES: AtsWeights = {
  hard: 0,
  experience: 37,
  education: 17,
  title: 17,
  soft: 14,
  other: 9,
  search: 6,
};

function total({ experience, education, title, soft, other, search }: AtsWeights): number {
  return experience + education + title + soft + other + search;
}

/** Whole points that add up to 100, with at least `minHardWeight` for the hard skills. */
export function normalizeAtsWeights(weights: AtsWeights, minHardWeight = MIN_HARD_WEIGHT): AtsWeights {
  const hard = Math.max(weights.hard, minHardWeight);
  const rest = 100 - hard;
  const isEmpty = total(weights) <= 0;
  const shares = isEmpty ? EVEN_SHARES : weights;
  const points = (share: number) => Math.round((share * rest) / total(shares));
  const normalized: AtsWeights = {
    hard,
    experience: points(shares.experience),
    education: points(shares.education),
    title: points(shares.title),
    soft: points(shares.soft),
    other: points(shares.other),
    search: points(shares.search),
  };
  // One category takes what rounding left over.
  normalized[isEmpty ? "search" : "experience"] += rest - total(normalized);
  return normalized;
}

const normalizedDefault = normalizeAtsWeights(defaultAtsWeights);
const normalizedByPlatform = new Map(
  Object.entries(platformAtsWeights).map(([platform, weights]) => [platform, normalizeAtsWeights(weights)]),
);

export function atsWeightsForPlatform(platform: string): AtsWeights {
  return normalizedByPlatform.get(matchAtsPlatformName(platform) ?? "Others") ?? normalizedDefault;
}

/** The most points that each category of a breakdown can reach. */
export function atsMaxPoints(breakdown: Pick<AtsBreakdown, "weights">) {
  const weights = breakdown.weights ?? normalizedDefault;
  return {
    hardSkillScore: weights.hard,
    softSkillScore: weights.soft,
    jobTitleScore: weights.title,
    experienceScore: weights.experience,
    educationScore: weights.education,
    otherKeywordScore: weights.other,
    searchabilityScore: weights.search,
  };
}
