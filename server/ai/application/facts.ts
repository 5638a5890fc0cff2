/** What a resume says of its owner, in the forms in which a letter or an answer needs it. */
import { countTermWithSynonyms, indexAtsText, normalizeAtsText } from "#lib/ats/terms";
import { inAnyLanguage } from "#lib/languages/languages";
import type { ResumeContent } from "#lib/records/resume";
import { goesOn } from "#lib/resume/dates";
import { asPattern, distinctTexts } from "#lib/values";
import type { Career } from "../career/career";
import { bestMatches, termsOf } from "../matching";
import {
  asLists,
  jobsOf,
  listOfLines,
  nameOf,
  type OwnLine,
  sayingsOf,
  withFullStop,
  workOf,
} from "../ownLines";

export const paragraphs = (...parts: (string | false)[]) => parts.filter(Boolean).join("\n\n");

export const listed = (names: readonly string[], language = "en") =>
  new Intl.ListFormat(language).format(names);

/** "Auslan, basic" is told whole, and looked for as "Auslan". */
const withoutLevel = (skill: string) => skill.split(", ", 1)[0]!;

/** Those of the person's listed skills that a posting names, the most often named first. */
export function skillsAskedFor(skills: readonly string[], posting: string): string[] {
  const text = indexAtsText(posting);
  const countOf = (written: string) => {
    const skill = withoutLevel(written);
    const count = countTermWithSynonyms(text, normalizeAtsText(skill));
    // "Go" and "R" are words too, and "C++" ends in no word at all.
    const isTricky = skill.length <= 2 || /\W$|^\W/.test(skill);
    return isTricky ? (spellingIn(posting, skill) ? Math.max(1, count) : 0) : count;
  };
  return distinctTexts(skills)
    .slice(0, MOST_SKILLS_READ)
    .map((skill) => ({ skill, count: countOf(skill) }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count)
    .map(({ skill }) => skill);
}

export const skillsTold = (skills: readonly string[]) => (skills.length > 0 ? `- ${skills.join(", ")}` : "");

/** The detail may say that it has expired. */
export const withDetail = ({ name, detail }: Career["certifications"][number]) =>
  detail ? `${name}, ${detail}` : name;

/** Licences, admissions and degrees, as the resume has them. */
export const credentialsOf = ({ certifications, education }: Career): string[] => [
  ...certifications.map(withDetail),
  ...education,
];

/** Every question has some of these, and they say nothing of its subject. */
const IDLE_WORDS =
  /\b(?:now|right|new|time|recent(?:ly)?|know|use[ds]?|handled?|end|one|team|example|thanks|want|work(?:ed|ing)?|jobs?|roles?|here|experience|keep|days?|see|owned)\b|['’]s\b|(?<!\p{L})(?:\p{L}|qu)['’](?=\p{L})/giu;
export const subjectOf = (question: string) => question.replace(IDLE_WORDS, "");

/** Those of the person's skills that the question names. */
export const skillsIn = (question: string, { skills }: Career) =>
  distinctTexts(skills)
    .slice(0, MOST_SKILLS_READ)
    .filter((skill) => spellingIn(question, withoutLevel(skill)));

export const fromResume = (lines: readonly string[]) =>
  lines.length > 0 ? `From my resume: ${lines.join("; ")}` : "";

/** A question about one of them, or an employer, is answered with its line, and with nothing that was done. */
export function credentialsAskedFor(career: Career, question: string): string {
  const credentials = credentialsOf(career);
  const { titles = [] } = career;
  const subject = subjectOf(question);
  const lines = [...credentials, ...workOf(career).map(({ text }) => text), ...titles];
  const [best = ""] = bestMatches(subject, lines, (line) => line);
  if (titles.includes(best)) return fromResume([best]);
  if (!credentials.includes(best)) return "";
  return fromResume(bestMatches(subject, credentials, (line) => line).slice(0, 3));
}

/** The best-matching of them, in the resume's order. */
export function closestTo(
  text: string,
  lines: readonly OwnLine[],
  count: number,
  textOf = (line: OwnLine) => line.text,
): OwnLine[] {
  const best = bestMatches(text, lines, textOf).slice(0, count);
  return lines.filter((line) => best.includes(line));
}

const MOST_LINES = 3;
const LEAST_LINES = 2;
/** Fewer than two are no list: the newest are added. What somebody names last of a job may be why it ended. */
export function listFittingTo(text: string, lines: readonly OwnLine[], most = MOST_LINES): OwnLine[] {
  const fitting = closestTo(text, lines, most);
  const isLast = ({ text, position }: OwnLine) =>
    position !== null && position.lines.length > 1 && position.lines.at(-1) === text;
  const added = lines
    .filter((line) => !fitting.includes(line))
    .sort((a, b) => Number(isLast(a)) - Number(isLast(b)))
    .slice(0, Math.max(0, LEAST_LINES - fitting.length));
  return lines.filter((line) => fitting.includes(line) || added.includes(line));
}

/** A question may name the employer. */
export const withPlace = ({ text, position }: OwnLine) => `${position ? nameOf(position) : ""} ${text}`;

export const workHistoryOf = (career: Career) => career.titles?.join("\n") ?? listOfLines(jobsOf(career));

export const educationOf = ({ education }: Career) => education.join("\n");

/** Who the person is, and what they do now that fits the posting best. */
export function introduction(career: Career, posting: string): string {
  const jobs = career.positions.filter(({ isJob }) => isJob);
  // What goes on without an employer may be a search for work, or time with a child.
  const newest =
    jobs.find(({ company, dates }) => company && goesOn(dates)) ?? jobs[0] ?? career.positions[0];
  const role = withFullStop(newest?.role ?? "");
  const sayings = sayingsOf(career)
    .map(({ text }) => withFullStop(text))
    // The writer's own summary begins with the role, which stands above its lines.
    .map((text) => (text.startsWith(role) ? text.slice(role.length).trim() : text))
    .filter(Boolean);
  const work = workOf(career).filter(({ position }) => career.titles || position === newest);
  // Typed without any headings, the first lines say who somebody is, and the next may begin with "before that".
  const lines = career.titles?.length === 0 ? work.slice(0, MOST_LINES) : listFittingTo(posting, work);
  const isStudent = jobs.length === 0 && !career.titles;
  const now = lines.length > 0 ? asLists(lines) : [newest ? nameOf(newest) : ""];
  return paragraphs(sayings.slice(0, 3).join(" "), isStudent && educationOf(career), ...now);
}

/** No resume answers these, whatever words it shares with them. */
export const PAY =
  /\b(?:your|what|desired|expected|minimum) (?:\w+ )?(?:salary|pay|compensation)\b|\b(?:salary|pay) expectations?\b|\b(?:day|hourly) rate\b/i;
export const OWN_WORDS =
  /\b(?:weakness\w*|fail(?:ed|ures?)|mistakes?|conflicts?|disagree\w*|why .{0,40}(?:leav\w+|left|looking))\b/i;

/** "Tell me about yourself". "Stellen Sie sich vor, ein Kunde …" is another matter. */
export const ABOUT_YOU = inAnyLanguage(({ asksWhoYouAre }) => asksWhoYouAre);
export const WHY_HERE = inAnyLanguage(({ asksWhyHere }) => asksWhyHere);
export const WHAT_YOU_BRING = inAnyLanguage(({ asksWhatYouBring }) => asksWhatYouBring);
export const STUDIES = inAnyLanguage(({ asksYourStudies }) => asksYourStudies);
export const WHERE_YOU_LIVE = inAnyLanguage(({ asksWhereYouLive }) => asksWhereYouLive);
export const WHICH_JOBS = inAnyLanguage(({ asksYourJobs }) => asksYourJobs);

const EXPERIENCE_WITH = inAnyLanguage(({ asksExperienceWith }) => asksExperienceWith);

/** "What experience do you have with boilers?" is about those, and so is "in heating", as long as the resume speaks of it. */
export function asksForOneThing(question: string, career: Career): boolean {
  if (!WHAT_YOU_BRING.test(question)) return false;
  const [, thing = ""] = question.split(EXPERIENCE_WITH);
  const subject = subjectOf(question.split(WHAT_YOU_BRING).join(" "));
  const isTold = closestTo(subject, workOf(career), 1, withPlace).length > 0;
  return termsOf(subjectOf(thing)).size > 0 || isTold || skillsIn(question, career).length > 0;
}

/** What the resume says of it anywhere else, where no work tells of it: a title, a language. */
export function mentionsOf(question: string, { summary, titles = [], skills, others }: Career): string {
  const lines = [...summary, ...titles, ...skills, ...others];
  return fromResume(bestMatches(subjectOf(question), lines, (line) => line).slice(0, 1));
}

/** A question may be about what the resume says in other words. */
export const NOT_FOUND = "I found nothing about that in the resume, so this one needs your own words.";

/** A question is searched once for each. */
const MOST_SKILLS_READ = 300;

/** What is longer is no name, and may be too long to search for. */
const LONGEST_SKILL = 200;

/** How the text spells a skill. The shortest names are also words: "Go" is one only with its capital. */
export function spellingIn(text: string, skill: string): string | undefined {
  if (skill.length > LONGEST_SKILL) return undefined;
  const name = new RegExp(`(?<![\\p{L}\\p{N}_])${asPattern(skill)}(?![\\p{L}\\p{N}_+#])`, "giu");
  return text.match(name)?.find((found) => found.length > 2 || found !== found.toLowerCase());
}

/** All that it says but its letter, which may have been written for another job. */
export function resumeForModel({ coverLetter: _letter, ...resume }: ResumeContent): string {
  const isEmpty = (value: unknown) => value === "" || (Array.isArray(value) && value.length === 0);
  return JSON.stringify(resume, (_field, value) => (isEmpty(value) ? undefined : value));
}
