import type { EngineeringSegment } from "../../../src/lib/jobs/catalogue";
import { type JdInsights, mergeJdInsights } from "../../../src/lib/jobs/insights";
import { findTechnologies, roleLabelFromText } from "../../../src/lib/jobs/postingText";
import { parseSalaryRange, type SalaryRange, salaryRangeToYearly } from "../../../src/lib/jobs/salary";
import type { JobRequirement, JobRequirementCode, JobRow } from "../../../src/lib/records/jobs";

/** The row with all that its description tells. What the description leaves open stays as it is. */
export function analyzeJob(row: JobRow): JobRow {
  const text = row.jobDescription;
  const jobTitle = row.jobTitle?.trim() || roleLabelFromText(text);
  const salary = findSalary(text);
  const insights: JdInsights = {
    techStack: findTechnologies(text),
    engineeringSegment: findSegment(jobTitle, text),
    jobRequirements: findRequirements(text),
    salaryYearly: salary && salaryRangeToYearly(salary),
  };
  return mergeJdInsights({ ...row, jobTitle }, insights);
}

// Segment: the title says it best, and of several the most special one counts

const SEGMENTS: [EngineeringSegment, RegExp][] = [
  ["Management", /\b(?:engineering|product|delivery) manager\b|\b(?:head|director|vp) of\b|\bcto\b/i],
  ["QA / Testing", /\bqa\b|\bquality\b|\btest(?:er|ing)?\b|\bsdet\b/i],
  ["Security", /\b(?:cyber)?security\b|\bappsec\b|\bpenetration\b/i],
  ["Salesforce", /\bsalesforce\b|\bsfdc\b/i],
  ["Applied AI", /\b(?:applied )?ai\b|\bllms?\b|\bgenerative\b/i],
  ["Machine Learning", /\bmachine learning\b|\bml(?:ops)?\b|\bdata scientist\b|\bcomputer vision\b|\bnlp\b/i],
  ["Data Engineering", /\bdata\b|\banalytics engineer\b|\betl\b/i],
  ["Mobile", /\bmobile\b|\bios\b|\bandroid\b/i],
  ["DevOps", /\bdev ?ops\b|\bsre\b|\breliability\b|\bplatform\b|\binfrastructure\b|\bcloud\b/i],
  ["Full Stack", /\bfull[ -]?stack\b/i],
  ["Frontend", /\bfront[ -]?end\b|\bui\b|\bdesign systems?\b/i],
  ["Backend", /\bback[ -]?end\b|\bserver\b|\bapis?\b|\bdistributed systems\b/i],
];
const OPENING_LENGTH = 600;

function findSegment(title: string, text: string): EngineeringSegment {
  for (const part of [title, text.slice(0, OPENING_LENGTH)]) {
    const found = SEGMENTS.find(([, words]) => words.test(part));
    if (found) return found[0];
  }
  return "Other";
}

// Requirements

const REQUIREMENTS: [JobRequirementCode, RegExp, reason?: string][] = [
  ["drug_test", /\bdrug[- ](?:test|screen)/i],
  ["e_verify", /\be-?verify\b/i],
  ["deel", /\bDeel\b/],
  ["security_clearance", /\b(?:security|secret) clearance\b|\bTS\/SCI\b/i],
  ["gov_id_verification", /\bgovernment[- ](?:issued )?id\b|\bidentity verification\b/i],
  ["fingerprint", /\bfingerprint/i],
  ["us_citizen", /\b(?:U\.?S\.?|United States) citizen/i],
  ["dod_background_check", /\bbackground (?:check|investigation|screening)\b/i, "Background check"],
  ["other", /\b(?:no|not|unable to|cannot)\b[^.\n]{0,40}\bsponsor/i, "No visa sponsorship"],
];

function findRequirements(text: string): JobRequirement[] {
  return REQUIREMENTS.filter(([, words]) => words.test(text)).map(([code, , reason]) =>
    reason ? { code, reason } : { code },
  );
}

// Salary

const AMOUNT = String.raw`[$€£] ?\d[\d,.]{0,12} ?k?(?![\w%])`;
/** An amount or a range, with what follows it closely: "per hour" may stand there. */
const PAY = new RegExp(
  String.raw`${AMOUNT}(?:\s{0,2}(?:-|–|—|to)\s{0,2}[$€£]? ?\d[\d,.]{0,12} ?k?(?![\w%]))?.{0,16}`,
  "gi",
);
/** Less is a budget for books, more is somebody's funding. */
const LEAST_PAY = 18_000;
const MOST_PAY = 1_500_000;

function findSalary(text: string): SalaryRange | undefined {
  const amounts = Array.from(text.matchAll(PAY), ([pay]) => parseSalaryRange(pay.replace(/[€£]/g, "$")));
  const salaries = amounts.filter(
    ({ minYearlyUsd, maxYearlyUsd }) =>
      Math.min(minYearlyUsd ?? 0, maxYearlyUsd ?? 0) >= LEAST_PAY && (maxYearlyUsd ?? 0) <= MOST_PAY,
  );
  return salaries.find(({ minYearlyUsd, maxYearlyUsd }) => minYearlyUsd !== maxYearlyUsd) ?? salaries[0];
}
