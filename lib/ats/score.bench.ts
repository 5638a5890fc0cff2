import { samplePosting, sampleResume } from "./samples";
import { computeAtsScore } from "./score";

/** What a score is measured against: splitting both texts into words once. */
export const baseline = () => [samplePosting.split(/\s+/), sampleResume.split(/\s+/)];

export const scoreResume = () =>
  computeAtsScore(sampleResume, samplePosting, "Greenhouse", { currentYear: 2026 });
