/** Tailoring without a model: the person's own facts, in the order and with the emphasis that the posting asks for. */
import { computeAtsScore } from "#lib/ats/score";
import { plainJobTitle } from "#lib/jobs/posting/jobTitle";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import { LANGUAGES, type LanguageCode } from "#lib/languages/languages";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { resumeToPlainText } from "#lib/resume/content";
import { builtInLetter } from "../application/coverLetter";
import { skillsAskedFor, spellingIn } from "../application/facts";
import { careerOf } from "../career/career";
import { languageToWriteIn } from "../language";
import { bestMatches } from "../matching";
import { withFullStop, workOf } from "../ownLines";
import { type ProfileResume, resumeOfProfile, yearsOfExperience } from "./profileResume";

const HEADLINE_SKILLS = 3;
const SUMMARY_SKILLS = 8;

export async function builtInResume(
  profile: ResumeProfile,
  job: JobRow,
  now: number,
): Promise<ResumeContent> {
  const plain = resumeOfProfile(profile);
  const { jobDescription, companyName = "" } = job;
  const jobTitle = plainJobTitle(job.jobTitle ?? "", companyName);
  const posting = `${jobTitle}\n${jobDescription}`;
  const own = plain.skills.flatMap(({ items }) => items);
  const matching = skillsAskedFor(own, posting);

  const ordered: ProfileResume = {
    ...plain,
    experience: withBestBulletsFirst(plain.experience, posting),
    skills: matching.length > 0 ? skillGroups(matching, own) : plain.skills,
  };
  const lines = workOf(careerOf(plain)).map(({ text }) => text);
  const language = await languageToWriteIn(lines, posting);
  const role = plain.headline;
  // "Dental Assistant (RDA)" need not aim at "Dental Assistant".
  const aim = spellingIn(role, jobTitle) ? "" : jobTitle;
  const headline = [
    role,
    matching.slice(0, HEADLINE_SKILLS).join(", "),
    aim && language && `${LANGUAGES[language].targetRole} ${aim}`,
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
    coverLetter: { paragraphs: await builtInLetter({ resume, jobTitle, companyName, jobDescription }) },
  };
}

export function scoreOf(resume: ResumeContent, job: JobRow, now: number): number {
  const options = { jobTitle: job.jobTitle, currentYear: new Date(now).getFullYear() };
  return computeAtsScore(resumeToPlainText(resume), job.jobDescription, resolveJobPlatform(job), options)
    .overall;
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

/** "Staff Engineer. 11 years of work experience. Skills: Kafka, Go.": the years are those of all roles, of whatever kind. */
function opening(role: string, years: number, skills: readonly string[], language?: LanguageCode): string {
  if (!language) return "";
  const own = LANGUAGES[language];
  const named = skills.slice(0, SUMMARY_SKILLS).join(", ");
  return [
    role && withFullStop(role),
    years > 0 && own.workExperience(years),
    named && withFullStop(`${own.skills} ${named}`),
  ]
    .filter(Boolean)
    .join(" ");
}
