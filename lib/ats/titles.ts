import { singleSpaced } from "../values";
import type { ResumeSections } from "./sections";
import { countTermWithSynonyms, indexAtsText, normalizeAtsText } from "./terms";
import { genericTitleWords, titleStopWords } from "./vocabulary";

/** How a posting's text names its role, most explicit first. */
const TITLE_PATTERNS = [
  /(?:job title|position title|role|title)\s*[:-]\s*([^\n|•·,]{4,60})/i,
  /we(?:'re| are) (?:looking for|hiring|seeking)(?: an?| the)?\s+([^\n.?!]{4,60})/i,
  /(?:hiring|seeking)\s+(?:an?\s+)?([^\n.?!,]{4,60})/i,
];

const WORK_MODE_LINE = /^(?:remote|hybrid|onsite|on-site|in[- ]office)\b/i;
const YEAR = /\b(?:19|20)\d{2}\b/;
const OPEN_END_OR_DASH = /present|current|[~–-]/i;
/** "2019", "06/2019", "June 2019" */
const SINGLE_DATE = /^(?:\p{L}+\.? |\d{1,2}[/.])?(?:19|20)\d{2}$/u;
/** Between a role and its company. */
const ROLE_SEPARATOR = /[·|/–-]\s/;

/** The title that a posting's text gives its job, in lower case; "" when it names none. */
export function extractJobTitle(jobDescription: string): string {
  for (const pattern of TITLE_PATTERNS) {
    const title = pattern.exec(jobDescription)?.[1]?.trim();
    if (title) return title.toLowerCase();
  }
  const isHeading = (line: string) => line.length >= 5 && line.length < 80 && /[a-z]{3}/i.test(line);
  const lines = jobDescription.split("\n").map((line) => line.trim());
  return lines.find(isHeading)?.toLowerCase() ?? "";
}

function resolveTargetJobTitle(jobTitle: string, jobDescription: string): string {
  return normalizeAtsText(jobTitle) || normalizeAtsText(extractJobTitle(jobDescription));
}

/** The titles under which a resume presents its owner: headline, held roles, and hints such as a file name. */
export function collectResumeTitleCandidates(sections: ResumeSections, hints: readonly string[]): string[] {
  const titles = [sections.headline];
  for (const rawLine of sections.experience.split("\n")) {
    const line = rawLine.trim();
    const isDateLine = SINGLE_DATE.test(line) || (YEAR.test(line) && OPEN_END_OR_DASH.test(line));
    if (line.startsWith("-") || WORK_MODE_LINE.test(line) || isDateLine) continue;
    const role = line.split(ROLE_SEPARATOR, 1)[0]!.trim();
    if (role.length >= 3 && role.length <= 80) titles.push(role);
  }
  for (const hint of hints) {
    const name = singleSpaced(
      hint
        .trim()
        .replace(/\.(?:pdf|docx?|json)$/i, "")
        .replace(/[_-]+/g, " "),
    );
    if (name.length >= 3) titles.push(name);
  }
  return [...new Set(titles.map(normalizeAtsText).filter(Boolean))];
}

function splitTitleWords(title: string): { specific: string[]; generic: string[] } {
  const words = title.split(" ").filter((word) => word.length >= 3 && !titleStopWords.has(word));
  return {
    specific: words.filter((word) => !genericTitleWords.has(word)),
    generic: words.filter((word) => genericTitleWords.has(word)),
  };
}

/** 0 to 100: how well a title of the resume answers the job's. Words that tell the field count most. */
export function scoreTitleSimilarity(jobTitle: string, resumeTitle: string): number {
  const job = normalizeAtsText(jobTitle);
  const candidate = normalizeAtsText(resumeTitle);
  if (!job || !candidate) return 0;
  if (job.includes(candidate) || candidate.includes(job)) return 100;

  const jobWords = splitTitleWords(job);
  const candidateWords = splitTitleWords(candidate);
  const genericShare =
    jobWords.generic.filter((word) => candidate.includes(word)).length / Math.max(1, jobWords.generic.length);
  if (jobWords.specific.length === 0) return Math.round(35 * genericShare);

  const candidateText = indexAtsText(candidate);
  const covered = jobWords.specific.filter(
    (word) => candidate.includes(word) || countTermWithSynonyms(candidateText, word) > 0,
  );
  const coverage = covered.length / jobWords.specific.length;
  const extras = candidateWords.specific.filter((word) => !jobWords.specific.includes(word)).length;
  const penalty = coverage < 0.6 ? Math.min(0.45, 0.12 * extras) : 0;
  const similarity = (coveragePoints(coverage) + 12 * genericShare) * (1 - penalty);
  return Math.round(Math.min(100, Math.max(0, similarity)));
}

function coveragePoints(coverage: number): number {
  if (coverage === 1) return 100;
  if (coverage >= 0.75) return Math.max(82, 88 * coverage);
  if (coverage >= 0.5) return Math.max(58, 88 * coverage);
  return 88 * coverage;
}

export interface TitleOptions {
  /** The job's own title; without one it is looked for in the description. */
  jobTitle?: string;
  /** More titles of the resume, such as its file name and its tag. */
  resumeTitleHints?: readonly string[];
}

/** 1 to 15 points, and the alignment of 0 to 100 that they come from. */
export function scoreJobTitle(
  sections: ResumeSections,
  jobDescription: string,
  { jobTitle = "", resumeTitleHints = [] }: TitleOptions,
): { points: number; roleAlignmentScore: number } {
  const target = resolveTargetJobTitle(jobTitle, jobDescription);
  if (!target) return { points: 8, roleAlignmentScore: 50 };
  const candidates = collectResumeTitleCandidates(sections, resumeTitleHints);
  if (candidates.length === 0) return { points: 2, roleAlignmentScore: 8 };
  const roleAlignmentScore = candidates.reduce(
    (best, candidate) => Math.max(best, scoreTitleSimilarity(target, candidate)),
    0,
  );
  return { points: Math.max(1, Math.round((roleAlignmentScore / 100) * 15)), roleAlignmentScore };
}
