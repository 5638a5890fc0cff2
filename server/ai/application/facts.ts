/** What a resume says of its owner, in the forms in which a letter or an answer needs it. */
import { findTechnologies } from "../../../src/lib/jobs/posting/postingText";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { distinctTexts } from "../../../src/lib/values";
import type { Career, Position } from "../career/career";
import { type Deed, deedsOf, inFirstPerson, nameOf, sayingsOf, withFullStop } from "../deeds";
import { type Language, languageToWriteIn } from "../language";
import { bestMatches } from "../matching";
import { UNTIL_NOW } from "../resume/profileResume";

export const listed = (names: readonly string[], language = "en") =>
  new Intl.ListFormat(language).format(names);

/** Those that the text asks for and the person has named, spelled in our way. */
export function sharedTechnologies(career: Career, text: string): string[] {
  const own = [...career.skills, ...career.positions.flatMap(({ lines }) => lines)].join("\n");
  const known = findTechnologies(own, Number.POSITIVE_INFINITY);
  return findTechnologies(text).filter((name) => known.includes(name));
}

/** Licences, admissions and degrees, as the resume has them. */
export const credentialsOf = ({ certifications, education }: Career): string[] => [
  ...certifications.map(({ name, detail }) => (detail ? `${name}, ${detail}` : name)),
  ...education,
];

/** Every question has some of these, and they say nothing of its subject. */
const IDLE_WORDS =
  /\b(?:now|right|new|time|recent(?:ly)?|know|use[ds]?|handled?|end|one|team|example|thanks|want|work(?:ed|ing)?|jobs?|roles?|here|experience)\b/gi;
export const subjectOf = (question: string) => question.replace(IDLE_WORDS, "");

/** Those of the person's skills that the question names. */
export const skillsIn = (question: string, { skills }: Career) =>
  distinctTexts(skills)
    .slice(0, MOST_SKILLS_READ)
    .filter((skill) => spellingIn(question, skill));

/** A question about one of them is answered with its line, and with nothing that was done. */
export function credentialsAskedFor(career: Career, question: string): string {
  const credentials = credentialsOf(career);
  const subject = subjectOf(question);
  const lines = [...credentials, ...deedsOf(career).map(({ text }) => text)];
  const [best = ""] = bestMatches(subject, lines, (line) => line);
  if (!credentials.includes(best)) return "";
  return `From my resume: ${bestMatches(subject, credentials, (line) => line)
    .slice(0, 3)
    .join("; ")}`;
}

/** The best-matching of them, in the resume's order. */
export function closestTo(
  text: string,
  deeds: readonly Deed[],
  count: number,
  textOf = (deed: Deed) => deed.text,
): Deed[] {
  const best = bestMatches(text, deeds, textOf).slice(0, count);
  return deeds.filter((deed) => best.includes(deed));
}

/** A question may name the employer. */
export const withPlace = ({ text, position }: Deed) => `${position?.heading ?? ""} ${text}`;

export const educationOf = ({ education }: Career) =>
  education.length > 0 ? withFullStop(`My education: ${education.join("; ")}`) : "";

/** Between lines of another language, an English phrase would be no sentence of anybody's. */
function placeInWords(position: Position, language: Language = "en"): string {
  const { role, company, heading } = position;
  if (language !== "en") return role && company ? `${role}, ${company}` : heading;
  return role ? `My most recent role is ${nameOf(position)}` : `Most recently: ${nameOf(position)}`;
}

/** Who the person is, and what they did that fits the posting best. */
export function introduction(career: Career, posting: string): string {
  const jobs = career.positions.filter(({ isJob }) => isJob);
  const newest = jobs.find(({ dates }) => UNTIL_NOW.test(dates)) ?? jobs[0];
  const deeds = deedsOf(career);
  const language = languageToWriteIn(
    deeds.map(({ text }) => text),
    posting,
  );
  const now = newest && nameOf(newest) ? placeInWords(newest, language) : educationOf(career);
  const [example = deeds[0]] = closestTo(posting, deeds, 1);
  return [
    [inFirstPerson(sayingsOf(career).slice(0, 3)), now && withFullStop(now)].filter(Boolean).join(" "),
    example && inFirstPerson([example], newest),
  ]
    .filter(Boolean)
    .join("\n\n");
}

/** "Tell me about yourself", in the writer's six languages. "Stellen Sie sich vor, ein Kunde …" is another matter. */
export const ABOUT_YOU = new RegExp(
  [
    String.raw`\b(?:about|introduce|describe) yourself\b`,
    String.raw`(?:über|von) sich(?!\p{L})|stellen sie sich (?:(?:uns|mir|bitte|kurz) )*vor\W*$`,
    String.raw`\b(?:parle[zr]?|di(?:te)?s)[- ](?:moi|nous)\b.{0,20}\bde (?:vous|toi)\b|présente[zr]?[- ](?:vous|toi)\b`,
    String.raw`(?:h[aá]bl|cu[eé]nt)\p{L}+ .{0,20}(?:de|sobre) (?:s[ií]|ti|usted)(?!\p{L})|pres[eé]nt(?:ese|ate)\b`,
    String.raw`\b(?:fale|conte).{0,25} (?:de|sobre) (?:si|você|ti)(?!\p{L})|\bapresente-se\b`,
    String.raw`\b(?:parl|raccont)\p{L}+ .{0,20}di (?:sé|lei|te)(?!\p{L})|\b(?:si presenti|presentati)\b`,
  ].join("|"),
  "iu",
);

/** "Why do you want to work here?", which no resume answers. */
export const WHY_HERE = new RegExp(
  [
    String.raw`\bwhy (?:us|here|this|our)\b`,
    String.raw`\bwhy\b.{0,60}\b(?:interest\w*|appl(?:y|ied|ying)|(?:want|like|love) (?:to (?:work|join|be|become|come)|this|the|our)|joining)\b`,
    String.raw`\binterested in (?:this|the|our|us|working|joining)\b`,
    String.raw`\bwhat\b.{0,20}\b(?:interests|attract(?:s|ed)|excites|appeal(?:s|ed)|draws|drew) (?:to )?you\b`,
    String.raw`\bwhat (?:made|makes|motivates|motivated) you (?:want|apply|to apply|interested)\b`,
  ].join("|"),
  "i",
);

/** A question is searched once for each. */
const MOST_SKILLS_READ = 300;

/** What is longer is no name, and may be too long to search for. */
const LONGEST_SKILL = 200;

/** How the text spells a skill. The shortest names are also words: "Go" is one only with its capital. */
export function spellingIn(text: string, skill: string): string | undefined {
  if (skill.length > LONGEST_SKILL) return undefined;
  const name = new RegExp(
    `(?<![\\p{L}\\p{N}_])${skill.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&")}(?![\\p{L}\\p{N}_+#])`,
    "giu",
  );
  return text.match(name)?.find((found) => found.length > 2 || found !== found.toLowerCase());
}

/** All that it says but its letter, which may have been written for another job. */
export function resumeForModel({ coverLetter: _letter, ...resume }: ResumeContent): string {
  const isEmpty = (value: unknown) => value === "" || (Array.isArray(value) && value.length === 0);
  return JSON.stringify(resume, (_field, value) => (isEmpty(value) ? undefined : value));
}
