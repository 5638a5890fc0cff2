/** Tailoring without a model: the person's own facts, in the order and with the emphasis that the posting asks for. */
import { computeAtsScore } from "../../../src/lib/ats/score";
import { countTermWithSynonyms, indexAtsText, normalizeAtsText } from "../../../src/lib/ats/terms";
import { canonicalTechName } from "../../../src/lib/jobs/posting/catalogue";
import { plainJobTitle } from "../../../src/lib/jobs/posting/jobTitle";
import { resolveJobPlatform } from "../../../src/lib/jobs/posting/platforms";
import { findTechnologies } from "../../../src/lib/jobs/posting/postingText";
import type { JobRow } from "../../../src/lib/records/jobs";
import type { ResumeProfile } from "../../../src/lib/records/profiles";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { resumeToPlainText } from "../../../src/lib/resume/content";
import { TARGET_ROLE } from "../../../src/lib/resume/presets";
import { builtInLetter } from "../application/coverLetter";
import { listed, spellingIn } from "../application/facts";
import { withFullStop } from "../deeds";
import { type Language, languageToWriteIn, OWN_SENTENCES } from "../language";
import { bestMatches } from "../matching";
import { type ProfileResume, resumeOfProfile, yearsOfExperience } from "./profileResume";

const HEADLINE_SKILLS = 3;
const SUMMARY_SKILLS = 8;

export function builtInResume(profile: ResumeProfile, job: JobRow, now: number): ResumeContent {
  const plain = resumeOfProfile(profile);
  const { jobDescription, companyName = "" } = job;
  const jobTitle = plainJobTitle(job.jobTitle ?? "", companyName);
  const posting = `${jobTitle}\n${jobDescription}`;
  const own = plain.skills.flatMap(({ items }) => items);
  const matching = skillsAskedFor([...own, ...toolsAtWork(plain.experience, own)], posting);

  const ordered: ProfileResume = {
    ...plain,
    experience: withBestBulletsFirst(plain.experience, posting),
    skills: matching.length > 0 ? skillGroups(matching, own) : plain.skills,
  };
  const lines = plain.experience.flatMap(({ bullets }) => bullets);
  const language = languageToWriteIn(lines, posting);
  const role = plain.headline;
  // "Dental Assistant (RDA)" need not aim at "Dental Assistant".
  const aim = spellingIn(role, jobTitle) ? "" : jobTitle;
  const headline = [
    role,
    matching.slice(0, HEADLINE_SKILLS).join(", "),
    aim && TARGET_ROLE[language ?? "en"] + aim,
  ];
  const aimed = { ...ordered, headline: headline.filter(Boolean).join(" | ") };

  // The true years can be fewer than a screen reads out of the dates. Then they are left unsaid.
  const drafts = [yearsOfExperience(profile.experience, now), 0].map((years) => ({
    ...aimed,
    summary: [opening(role, years, matching, language)].filter(Boolean),
  }));
  // Without a summary, a resume's text has one that speaks of jobs and requirements, as every posting does.
  const untailored = scoreOf({ ...plain, summary: [role] }, job, now);
  const resume = drafts.find((draft) => scoreOf(draft, job, now) >= untailored) ?? ordered;
  return {
    ...resume,
    coverLetter: { paragraphs: builtInLetter({ resume, jobTitle, companyName, jobDescription }) },
  };
}

export function scoreOf(resume: ResumeContent, job: JobRow, now: number): number {
  const options = { jobTitle: job.jobTitle, currentYear: new Date(now).getFullYear() };
  return computeAtsScore(resumeToPlainText(resume), job.jobDescription, resolveJobPlatform(job), options)
    .overall;
}

/** What the person has worked with by their own account, and has not listed among their skills. */
function toolsAtWork(roles: ProfileResume["experience"], skills: readonly string[]): string[] {
  const known = skills.map(canonicalTechName);
  const work = roles.flatMap(({ bullets }) => bullets).join("\n");
  return findTechnologies(work, Number.POSITIVE_INFINITY).filter((name) => !known.includes(name));
}

/** The most often named first. */
function skillsAskedFor(skills: readonly string[], posting: string): string[] {
  const text = indexAtsText(posting);
  const countOf = (skill: string) => {
    const count = countTermWithSynonyms(text, normalizeAtsText(skill));
    // "Go" and "R" are words too, and "C++" ends in no word at all.
    const isTricky = skill.length <= 2 || /\W$|^\W/.test(skill);
    return isTricky ? (spellingIn(posting, skill) ? Math.max(1, count) : 0) : count;
  };
  return skills
    .map((skill) => ({ skill, count: countOf(skill) }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count)
    .map(({ skill }) => skill);
}

function skillGroups(matching: string[], own: readonly string[]): ProfileResume["skills"] {
  const groups = [
    { category: "Key skills", items: matching },
    { category: "Further skills", items: own.filter((skill) => !matching.includes(skill)) },
  ];
  return groups.filter(({ items }) => items.length > 0);
}

/** A sentence that speaks of "it" stays behind the one before it. */
const REFERS_BACK = /\b(?:its?|them|their|this|these|that one)\b/i;

function withBestBulletsFirst(
  roles: ProfileResume["experience"],
  posting: string,
): ProfileResume["experience"] {
  const passages = roles.map(({ bullets }) =>
    bullets.reduce<string[][]>((all, bullet) => {
      const last = all.at(-1);
      if (last && REFERS_BACK.test(bullet)) last.push(bullet);
      else all.push([bullet]);
      return all;
    }, []),
  );
  const best = bestMatches(posting, passages.flat(), (passage) => passage.join(" "));
  const rankOf = (passage: string[]) => (best.includes(passage) ? best.indexOf(passage) : best.length);
  return roles.map((role, index) => ({
    ...role,
    bullets: passages[index]!.toSorted((a, b) => rankOf(a) - rankOf(b)).flat(),
  }));
}

/** "Staff Engineer. 11 years of work experience. Works with Go and Kafka.": the years are those of all roles, of whatever kind. */
function opening(role: string, years: number, skills: readonly string[], language?: Language): string {
  if (!language) return "";
  const { workExperience, worksWith } = OWN_SENTENCES[language];
  const tools = listed(skills.slice(0, SUMMARY_SKILLS), language);
  return [
    role && withFullStop(role),
    years > 0 && workExperience(years),
    tools && withFullStop(`${worksWith} ${tools}`),
  ]
    .filter(Boolean)
    .join(" ");
}
