import { inFigures, withFullYears } from "../resume/dates";
import { ENGLISH_SECTIONS, isLetterSpaced, sectionNamed } from "../resume/headings";
import { splitResumeSections } from "./sections";
import { degreePatterns } from "./vocabulary";

/** What a resume's plain text tells without any dictionary: degrees, years of work, and how easily it is read. */

// Education, 0 to 10

export function scoreEducation(resume: string, jobDescription: string): number {
  const asked = detectDegreeLevel(jobDescription);
  if (!asked) return 8;
  const held = detectDegreeLevel(resume);
  if (!held) return 1;
  if (held.value >= asked.value) return 10;
  return held.value === asked.value - 1 ? 5 : 2;
}

function detectDegreeLevel(text: string) {
  return degreePatterns.find(({ pattern }) => pattern.test(text));
}

// Experience, 0 to 20

/** [share of the years asked for, points] */
const SHARE_OF_YEARS_POINTS = [
  [1, 20],
  [0.8, 16],
  [0.6, 12],
  [0.4, 8],
  [0, 4],
] as const;

/** [years held, points], where a posting asks for none */
const YEARS_POINTS = [
  [8, 16],
  [4, 14],
  [1, 11],
  [0, 8],
] as const;

function pointsFrom(table: readonly (readonly [atLeast: number, points: number])[], value: number): number {
  return table.find(([atLeast]) => value >= atLeast)?.[1] ?? 0;
}

export function scoreExperience(resume: string, jobDescription: string, currentYear: number): number {
  const required = mostYearsMentioned(jobDescription.replace(NO_REQUIREMENT, ""));
  // One bullet tells of a year; the dates tell of all.
  const held = Math.max(mostYearsMentioned(resume) ?? 0, estimateYearsFromDateRanges(resume, currentYear));
  if (required === undefined) return pointsFrom(YEARS_POINTS, held);
  if (held <= 0) return 2;
  return pointsFrom(SHARE_OF_YEARS_POINTS, required === 0 ? 1 : held / required);
}

/** "At least 18 years old", "For over 50 years Acme …": years of somebody's life, or of the company's. */
const NO_REQUIREMENT = /\b\d{1,2}\s*years? old\b|\bFor over \d{1,2} years\b|\bfor over [2-9]\d years\b/g;

function mostYearsMentioned(text: string): number | undefined {
  const yearsMentions = text.matchAll(/(\d{1,2})\s*(?:\+\s*)?(?:years?|yrs?)\b/gi);
  let most: number | undefined;
  for (const [, years] of yearsMentions) {
    most = Math.max(most ?? 0, Number(years));
  }
  return most;
}

const MONTHS = "jan feb mar apr may jun jul aug sep oct nov dec".split(" ");
const YEAR = String.raw`((?:19|20)\d{2})`;
const DATE = String.raw`(?:(\d{1,2})[/.]|(${MONTHS.join("|")})[a-z]{0,6}\.? )?${YEAR}`;
const RANGE_OF_YEARS = new RegExp(
  String.raw`\b${YEAR}\s*(?:[-–/]|to)\s*(?:present|current|now|${YEAR})\b`,
  "gi",
);
/** "04/2015 ~ Present", "Jan 2015 - Dec 2024": how roles are dated. Studies dated so are no experience. */
const RANGE_OF_DATES = new RegExp(
  String.raw`\b${DATE}\s*(?:[-–—~→/]|to)\s*(?:present|current|now|${DATE})\b`,
  "gi",
);

const SENTENCE = /^\s*[-*•]|[.!?]$/;

/** "2018-01", "03/18" and "since 2018" as the other dates are written. */
const withUsualDates = (text: string) =>
  withFullYears(text.replace(/\b((?:19|20)\d{2})-(0[1-9]|1[0-2])\b(?!-)/g, "$2/$1"))
    .split("\n")
    .map((line) =>
      // In a bullet or a sentence, something else than the role has lasted since.
      SENTENCE.test(line)
        ? line
        : line.replace(/\bsince\s+((?:\S+\s+)?\S*(?:19|20)\d{2})\b/gi, "$1 - present"),
    )
    .join("\n");

const monthOf = (number?: string, name?: string) =>
  name ? MONTHS.indexOf(name.toLowerCase()) + 1 : Math.min(12, Number(number ?? 0));

/** A resume that has its work under a heading of another language, or under "W O R K", has all its headings in it. */
function withEnglishHeadings(text: string): string {
  const lines = text.split("\n");
  // "Expérience" is English but for its accent.
  const isEnglish = (line: string) =>
    /^\p{ASCII}*$/u.test(line) && !isLetterSpaced(line) && sectionNamed(line, ENGLISH_SECTIONS);
  const isForeign = lines.some((line) => sectionNamed(line) === "work" && !isEnglish(line));
  const headed = (line: string) => {
    const section = sectionNamed(line);
    if (section === "profile") return "Summary";
    return section ? (section === "work" ? "Experience" : "Education") : line;
  };
  return isForeign ? lines.map(headed).join("\n") : text;
}

/** An uploaded resume heads its sections as it likes. */
const withOurHeadings = (text: string) =>
  withEnglishHeadings(text)
    .replace(
      /^(?:(?:work|professional|relevant) experience|(?:work|career|employment) history|employment):?$/gim,
      "Experience",
    )
    .replace(/^(?:education(?::| (?:and|&) \w+:?)|academic background:?)$/gim, "Education");

/** Adds up the years of all date ranges, overlapping ones too, but not those of studies; 40 at most. */
export function estimateYearsFromDateRanges(text: string, currentYear: number): number {
  const { experience, education, ...others } = splitResumeSections(withOurHeadings(inFigures(text)));
  const elsewhere = Object.values(experience ? others : { ...others, education }).join("\n");
  let years = 0;
  for (const [, start, end] of elsewhere.matchAll(RANGE_OF_YEARS)) {
    years += Math.max(0, Number(end ?? currentYear) - Number(start));
  }
  for (const [, ...parts] of withUsualDates(experience).matchAll(RANGE_OF_DATES)) {
    const [first, last] = [monthOf(parts[0], parts[1]), monthOf(parts[3], parts[4])];
    const months = first && last ? last - first + 1 : 0;
    years += Math.max(0, Number(parts[5] ?? currentYear) - Number(parts[2]) + months / 12);
  }
  return Math.min(40, years);
}

// Searchability, 0 to 10

const MONTH_OR_YEAR = String.raw`jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec|\d{4}`;

const CONTACT_AND_DATES: readonly [points: number, pattern: RegExp][] = [
  [2, /[a-z0-9._%+-]@[a-z0-9.-]+\.[a-z]{2,}/i],
  [1, /\(?\d{3}\)?[\s.-]?\d{3}[\s.-]?\d{4}/],
  [1, /linkedin\.com\/in\//i],
  [2, new RegExp(String.raw`(?:${MONTH_OR_YEAR})\s*[-–—/to]+\s*(?:${MONTH_OR_YEAR}|present|current)`, "i")],
];

/** One point for each kind of heading, four at most. */
const sectionHeadingPatterns = [
  /\b(?:summary|objective|about me|profile)\b/i,
  /\b(?:experience|employment|work history|career history)\b/i,
  /\b(?:education|academic)\b/i,
  /\b(?:skills|competencies|expertise|technologies)\b/i,
  /\b(?:certifications?|licenses?|credentials?|awards?)\b/i,
  /\b(?:projects?|portfolio|publications?)\b/i,
];

export function scoreSearchability(resume: string): number {
  const headings = sectionHeadingPatterns.filter((pattern) => pattern.test(resume)).length;
  return CONTACT_AND_DATES.reduce(
    (sum, [points, pattern]) => sum + (pattern.test(resume) ? points : 0),
    Math.min(4, headings),
  );
}
