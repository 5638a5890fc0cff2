import { findTechnologies } from "#lib/jobs/posting/postingText";
import type { PipelineEvidence } from "#lib/records/assistant";
import type { AtsBreakdown } from "#lib/records/ats";
import { resumeToPlainText } from "#lib/resume/content";
import { distinctTexts } from "#lib/values";
import type { ProfileResume } from "./profileResume";

const MOST_ENTRIES = 12;

/** The score finds "go" in a nurse's "go-live", too. */
function isMeant(keyword: string, facts: ProfileResume): boolean {
  if (keyword !== "go" && keyword !== "golang") return true;
  return findTechnologies(resumeToPlainText(facts), Number.POSITIVE_INFINITY).includes("Go");
}

/** What an interview is prepared from later: the person's own facts, and where the posting meets or misses them. */
export function evidenceOf(facts: ProfileResume, score: AtsBreakdown | undefined): PipelineEvidence {
  const { experience, skills, education = [], certifications = [] } = facts;
  const lists: PipelineEvidence = {
    alignment_signals: score?.matchedKeywords.filter((keyword) => isMeant(keyword, facts)),
    gap_signals: score?.missingKeywords,
    metrics: experience.flatMap(({ bullets }) => bullets).filter((bullet) => /\d/.test(bullet)),
    tech_stack: skills.flatMap(({ items }) => items),
    roles: experience.map(({ roleTitle = "" }) => roleTitle),
    companies: experience.map(({ companyName = "" }) => companyName),
    products: experience.map(({ bullets: [first = ""] }) => first),
    education: education.map(({ degree, institution }) => [degree, institution].filter(Boolean).join(", ")),
    certifications: certifications.map(({ name = "" }) => name),
  };
  return Object.fromEntries(
    Object.entries(lists).map(([kind, list]) => [kind, distinctTexts(list).slice(0, MOST_ENTRIES)]),
  );
}
