/** A resume with its cover letter, for one posting. */
import { dedupeCaseInsensitive } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { asList } from "#lib/values";
import type { AiTask } from "../ai";
import { entriesOf } from "../career/career";
import { ownClaimsOnly } from "../claims";
import type { Usage } from "../model";
import { listOf, recordOf, TEXT } from "../schema";
import { letterParagraphs, plainLines, plainSkills, plainText } from "../wording";
import { builtInResume } from "./builtInResume";
import { type ProfileResume, resumeOfProfile, yearsOfExperience } from "./profileResume";
import { fillPrompt } from "./prompt";

export interface ResumeInput {
  profile: ResumeProfile;
  job: JobRow;
  /** The person's own instructions, which only a model can follow. */
  prompt: string;
  now: number;
  /** The share of the writing that is done, from 0 to 1. */
  onProgress(share: number, stage: string): void;
}

const INSTRUCTIONS = `You tailor a resume to a job posting, as the user's instructions say, and write a cover letter to go with it.
Whatever those instructions say about the form of the output, your answer is the JSON object described below.
- "experience" has one entry for each role of the work history, in its order, with the company's name and the role's title as given.
- "skills" holds each skill of the candidate's once, also those that the posting doesn't ask for, under categories in the resume's language.
- "coverLetter" is in the first person, 200 to 300 words, or fewer where the facts have little to tell. It speaks of what fits, and neither claims nor excuses what is missing. Its first paragraph is the greeting; its last is a closing such as "Sincerely," and, on the next line, the candidate's name.
- Write plain text, without markdown or placeholders.`;

const SCHEMA = recordOf({
  headline: TEXT,
  summary: listOf(TEXT),
  experience: listOf(recordOf({ companyName: TEXT, roleTitle: TEXT, bullets: listOf(TEXT) })),
  skills: listOf(recordOf({ category: TEXT, items: listOf(TEXT) })),
  coverLetter: listOf(TEXT),
});

export const resumeTask: AiTask<ResumeInput, { resume: ResumeContent; usage?: Usage }> = {
  name: "resume",
  builtIn: async ({ profile, job, now }) => ({ resume: await builtInResume(profile, job, now) }),
  async withModel(model, { profile, job, prompt, now, onProgress }, asking) {
    const facts = resumeOfProfile(profile);
    const years = yearsOfExperience(profile.experience, now);
    const { value, usage } = await model.json({
      name: "tailored_resume",
      schema: SCHEMA,
      instructions: INSTRUCTIONS,
      messages: [{ role: "user", text: fillPrompt(prompt, facts, years, job) }],
      read: (answer) => readResume(answer, facts, job, prompt),
      onPartial: (answer) => onProgress(...progressOf(answer, facts.experience.length)),
      ...asking,
    });
    return { resume: value, usage };
  },
};

function progressOf(answer: Record<string, unknown>, roles: number): [share: number, stage: string] {
  if ("coverLetter" in answer) return [0.9, "Writing cover letter..."];
  if ("skills" in answer) return [0.8, "Writing skills..."];
  if (!("experience" in answer)) return [0.1, "Writing summary..."];
  return [
    0.2 + 0.5 * Math.min(1, asList(answer.experience).length / Math.max(1, roles)),
    "Writing experience...",
  ];
}

/** Only wording is taken from the model. Who the person is, where and when they worked and studied, the profile says. */
async function readResume(
  answer: Record<string, unknown>,
  facts: ProfileResume,
  { jobTitle = "", companyName = "", jobDescription }: JobRow,
  prompt: string,
): Promise<ResumeContent | null> {
  const summary = plainLines(answer.summary);
  const names = { name: facts.name ?? "", jobTitle, companyName };
  const paragraphs = await letterParagraphs(answer.coverLetter, names);
  if (summary.length === 0 || paragraphs.length === 0 || !Array.isArray(answer.experience)) return null;
  const ownOnly = ownClaimsOnly(`${JSON.stringify(facts)}\n${prompt}`, jobDescription);
  const ownOf = (texts: string[]) => texts.map(ownOnly).filter(Boolean);
  const roles = readRoles(entriesOf(answer.experience), facts.experience);
  const skills = plainSkills(answer.skills).map(({ category, items }) => ({ category, items: ownOf(items) }));
  return {
    ...facts,
    headline: ownOnly(plainText(answer.headline)) || facts.headline,
    summary: ownOf(summary),
    experience: roles.map((role) => ({ ...role, bullets: ownOf(role.bullets) })),
    skills: readSkills(skills, facts.skills),
    coverLetter: { paragraphs: ownOf(paragraphs) },
  };
}

const plainName = (name: unknown) =>
  ` ${(
    plainText(name)
      .toLowerCase()
      .match(/[\p{L}\p{N}]+/gu) ?? []
  ).join(" ")} `;

/**
 * Each role gets what was written for it, by employer and title. What the model tells of an employer that the profile lacks
 * is dropped: "Meta" takes nothing from "Metabase". Of two roles at one employer, neither takes the other's. For a role
 * without an employer, the title alone tells, whatever the model has put in the employer's place.
 */
function readRoles(written: Record<string, unknown>[], roles: ProfileResume["experience"]) {
  const entries = written.map(({ companyName, roleTitle, bullets }) => ({
    company: plainName(companyName),
    title: plainName(roleTitle),
    roleTitle: plainText(roleTitle),
    bullets: plainLines(bullets),
  }));
  const isOf = (company: string, own: string) =>
    company.trim() !== "" && own.trim() !== "" && (company.includes(own) || own.includes(company));
  const own = roles.map((role) => ({
    company: plainName(role.companyName),
    title: plainName(role.roleTitle),
  }));

  return roles.map((role, index) => {
    const { company, title } = own[index]!;
    const exact = entries.filter((entry) => entry.company === company);
    const hasEmployer = company.trim() !== "";
    const isAlike = (entry: { company: string; title: string }) =>
      hasEmployer
        ? isOf(entry.company, company)
        : entry.title === title && !own.some((other) => isOf(entry.company, other.company));
    const there =
      hasEmployer && exact.length > 0
        ? exact
        : entries.filter((entry) => exact.includes(entry) || isAlike(entry));
    const rolesThere = own.filter((other) => other.company === company);
    const isSettled = (one: string) =>
      [there, rolesThere].every((list) => list.filter((other) => other.title === one).length === 1);
    // Under titles of the model's own, their order tells, as long as none is missing.
    const openEntries = there.filter((entry) => !isSettled(entry.title));
    const openRoles = rolesThere.filter((other) => !isSettled(other.title));
    const inOrder = openEntries.length === openRoles.length && openEntries[openRoles.indexOf(own[index]!)];
    const entry = isSettled(title) ? there.find((one) => one.title === title) : inOrder || undefined;
    return {
      ...role,
      roleTitle: role.roleTitle || entry?.roleTitle,
      bullets: entry && entry.bullets.length > 0 ? entry.bullets : role.bullets,
    };
  });
}

/** With the person's own, where the model left some out. */
function readSkills(written: ProfileResume["skills"], own: ProfileResume["skills"]): ProfileResume["skills"] {
  const groups = written.map(({ category, items }) => ({ category, items: dedupeCaseInsensitive(items) }));
  const named = new Set(groups.flatMap(({ items }) => items).map((skill) => skill.toLowerCase()));
  const left = own.flatMap(({ items }) => items).filter((skill) => !named.has(skill.toLowerCase()));
  return [...groups, { category: "Further skills", items: left }].filter(({ items }) => items.length > 0);
}
