import type { EngineeringSegment } from "#lib/jobs/posting/catalogue";
import { type JdInsights, mergeJdInsights } from "#lib/jobs/posting/insights";
import { findTechnologies, roleLabelFromText, technologiesOfPosting } from "#lib/jobs/posting/postingText";
import {
  parseMoneyAmount,
  parseSalaryRange,
  type SalaryRange,
  salaryRangeToYearly,
} from "#lib/jobs/posting/salary";
import type { JobRequirement, JobRequirementCode, JobRow } from "#lib/records/jobs";

/** The row with all that its description tells. What the description leaves open stays as it is. */
export function analyzeJob(row: JobRow): JobRow {
  const text = row.jobDescription;
  const jobTitle = row.jobTitle?.trim() || roleLabelFromText(text);
  const techStack = technologiesOfPosting(text);
  const salary = findSalary(text);
  const insights: JdInsights = {
    techStack,
    engineeringSegment: findSegment(jobTitle, techStack),
    jobRequirements: findRequirements(text),
    salaryYearly: salary && salaryRangeToYearly(salary),
  };
  return mergeJdInsights({ ...row, jobTitle }, insights);
}

// Segment: the title says it, and of several words in it the most special one counts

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
const PLAIN_TITLE = /^(?:(?:junior|senior|staff|principal|lead) )?(?:software|web) (?:engineer|developer)\b/i;
const FRONTEND_TOOLS = /^(?:React|Next\.js|Vue\.js|Angular|Svelte|CSS3|Tailwind CSS)$/;
const BACKEND_TOOLS =
  /^(?:Node\.js|Java|Go|Python|PHP|Spring Boot|Django|FastAPI|Flask|Laravel|Ruby on Rails|PostgreSQL|MySQL)$/;

function findSegment(title: string, technologies: readonly string[]): EngineeringSegment {
  // "Backend Engineer, Payments Platform": behind the comma stands the team, which says less than the role.
  const [role = title] = title.split(/[,(|]|\s[-–—]\s/);
  const find = (text: string) => SEGMENTS.find(([, words]) => words.test(text));
  const named = find(role) ?? find(title);
  if (named) return named[0];
  if (!PLAIN_TITLE.test(title)) return "Other";
  // "Software Engineer" leaves it to the tools, to those in the title first.
  return segmentOfTools(findTechnologies(title)) ?? segmentOfTools(technologies) ?? "Other";
}

function segmentOfTools(technologies: readonly string[]): EngineeringSegment | undefined {
  const uses = (tools: RegExp) => technologies.some((name) => tools.test(name));
  if (uses(FRONTEND_TOOLS)) return uses(BACKEND_TOOLS) ? "Full Stack" : "Frontend";
  return uses(BACKEND_TOOLS) ? "Backend" : undefined;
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

/** "No drug test", "you don't need to be a citizen": within the clause, close before what is named. */
const DENIED_BEFORE =
  /(?:\bno|(?:\bnot|n['’]t|\bnever) (?:require|need|ask for|run|perform|conduct|use|participate in)\w*(?: to be| to have| to hold)?(?: an?| any)?) (?:[\w-]+ )?$/i;
/** "Citizenship is not required", "drug tests are not part of it". */
const DENIED_AFTER =
  /^[^.,;:\n]{0,40}(?:\bnot|n['’]t) (?:be )?(?:required|needed|necessary|mandatory|used|a requirement|part of)\b/i;

/** Whether the text asks for it at least once, and not only says that it doesn't. */
function asksFor(text: string, words: RegExp): boolean {
  const found = text.matchAll(new RegExp(words, `${words.flags}g`));
  return [...found].some(({ 0: name, index }) => {
    const before = text.slice(Math.max(0, index - 60), index);
    const after = text.slice(index + name.length, index + name.length + 80);
    return !DENIED_BEFORE.test(before) && !DENIED_AFTER.test(after);
  });
}

function findRequirements(text: string): JobRequirement[] {
  return REQUIREMENTS.filter(([, words]) => asksFor(text, words)).map(([code, , reason]) =>
    reason ? { code, reason } : { code },
  );
}

// Another posting in the place of the first

/** Three words in a row; so much of a text survives a correction, and of a posting nothing in another one. */
function phrasesOf(text: string): Set<string> {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return new Set(words.slice(2).map((word, index) => `${words[index]} ${words[index + 1]} ${word}`));
}

function isOtherPosting(before: string, after: string): boolean {
  const [known, now] = [phrasesOf(before), phrasesOf(after)];
  const kept = [...known].filter((phrase) => now.has(phrase)).length;
  return known.size > 0 && kept < known.size / 3;
}

/** What was read from a posting goes with it: nobody could correct it, and the new one may say nothing of it. */
export function withoutOldReading(before: JobRow, row: JobRow): JobRow {
  if (!isOtherPosting(before.jobDescription, row.jobDescription)) return row;
  const { suggestedSalaryRange, salaryYearly, salaryYearlyMinUsd, salaryYearlyMaxUsd, ...rest } = row;
  const { techStack, jobRequirements, ...kept } = rest;
  return kept;
}

// Salary

/** Not "401(k)". */
const NUMBER = String.raw` ?\d[\d,.]{0,12} ?k?(?![\w%]|\(k)`;
const PERIOD = String.raw`(?: ?(?:\/|per|an?) ?(?:hr|hour|mo|month|yr|year|annum)\b)?`;
/** An amount or a range, with what follows it closely: "per hour" may stand there. */
const PAY = new RegExp(
  String.raw`\$(${NUMBER})(${PERIOD})(?:\s{0,2}(?:-|–|—|to|(?<=\bbetween .{1,24})and)\s{0,2}(?:[a-z]{0,3}\$)?(${NUMBER}))?([^\d$€£\n]{0,16})`,
  "gi",
);
/** "USD 140k", "US $140k" */
const DOLLARS_BEFORE = /\b(?:USD ?\$?|US \$)(?= ?\d)/g;
/** "140k–180k USD" */
const DOLLARS_BEHIND = /(?<![\w$€£.,])(?=\d[\d,.]{0,12} ?k?(?: ?(?:-|–|—|to) ?\d[\d,.]{0,12} ?k?)? ?USD\b)/gi;
/** Pay is kept in US dollars, so "CA$90k" and "AUD $90k" are none. */
const OTHER_DOLLARS = /\b(?:CAD|AUD|NZD|SGD|HKD|MXN)\b|\b(?:CA?|AU?|NZ|SG?|HK|MX|NT|R)\$/;
/** Less is a budget for books, more is somebody's funding. */
const LEAST_PAY = 18_000;
const MOST_PAY = 1_500_000;

/** What makes a single amount a salary; a range speaks for itself. */
const ABOUT_PAY =
  /\b(?:salary|pays?|compensation|wage|rate|annual(?:ly)?|(?:per|an?) (?:hour|month|year))\b|\/ ?(?:hr|hour|mo|yr|year)|\+ ?equity\b|\b(?:base|comp)\b[: ]{0,2}(?:of )?\$|[\dk] (?:base|comp)\b/i;
/** "You close $50-100k deals" */
const ABOUT_SALES = /\b(?:ACV|ARR|MRR|deals?|revenue)\b/i;

/** "$150–200k" means thousands twice, a period behind each amount is the same, and "an hour" is "per hour". */
function payText(from: string, period: string, to: string | undefined, behind: string): string {
  const rest = `${period}${behind}`.replace(/\ban? (?=hour|month)/i, "per ");
  if (to === undefined) return `$${from}${rest}`;
  const inThousands = [from, to].some((amount) => /k$/i.test(amount));
  const whole = (amount: string) =>
    inThousands && (parseMoneyAmount(amount) ?? 0) < 1000 ? `${amount}k` : amount;
  return `$${whole(from)}–$${whole(to)}${rest}`;
}

function findSalary(posting: string): SalaryRange | undefined {
  const text = posting
    .replace(DOLLARS_BEFORE, "$$")
    .replace(DOLLARS_BEHIND, "$$")
    .replace(/(?<=\dk? ?)USD\b/gi, "");
  const salaries = Array.from(text.matchAll(PAY), (found) => {
    const { 0: pay, index } = found;
    const range = parseSalaryRange(payText(found[1]!, found[2]!, found[3], found[4]!));
    const bounds = [range.minYearlyUsd ?? 0, range.maxYearlyUsd ?? 0];
    const isLikely = Math.min(...bounds) >= LEAST_PAY && Math.max(...bounds) <= MOST_PAY;
    const isRange = bounds[0] !== bounds[1] && !ABOUT_SALES.test(found[4]!);
    const isAboutPay = isRange || ABOUT_PAY.test(text.slice(Math.max(0, index - 40), index + pay.length));
    const isForeign = OTHER_DOLLARS.test(text.slice(Math.max(0, index - 8), index + pay.length));
    return { range, isRange, isSalary: isLikely && isAboutPay && !isForeign };
  }).filter(({ isSalary }) => isSalary);
  return (salaries.find(({ isRange }) => isRange) ?? salaries[0])?.range;
}
