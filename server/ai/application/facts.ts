/** What a resume says of its owner, in the forms in which a letter or an answer needs it. */
import { extractJobTerms, indexAtsText } from "../../../src/lib/ats/terms";
import type { ResumeContent } from "../../../src/lib/records/resume";
import { resumeToPlainText } from "../../../src/lib/resume/content";
import { cleanResumeText, cleanResumeTextList } from "../../../src/lib/resume/text";
import { asList, asRecord, distinctTexts } from "../../../src/lib/values";
import { asOwnDeed, beginsWithDeed, withFullStop } from "../deeds";
import { sentencesOf } from "../matching";

/** Something that the person did, in their own words. */
export interface Statement {
  text: string;
  /** Where they did it; "" when the resume does not say. */
  employer: string;
}

export const entriesOf = (list: unknown) => asList(list).map(asRecord);

export const listed = (names: readonly string[], language = "en") =>
  new Intl.ListFormat(language).format(names);

/** Shorter lines that end no sentence are headings, names and dates. */
const SHORTEST_WRAPPED_LINE = 60;

/** The summary of an uploaded PDF holds all its lines as they were printed. Its sentences are put together again. */
export function summarySentences(resume: ResumeContent): string[] {
  const isProse = (line: string) =>
    !/[@|]/.test(line) && (line.length >= SHORTEST_WRAPPED_LINE || /[.!?]$/.test(line));
  const text = cleanResumeTextList(resume.summary)
    .map((line) => (!isProse(line) ? "\n" : /^[-*] /.test(line) ? `\n${line}` : line))
    .join(" ");
  return sentencesOf(text).filter((sentence) => /^[\p{Lu}\d].{20,400}[.!?]$/u.test(sentence));
}

/** The latest role first. Of a resume without roles, its summary is all there is. */
export function statementsOf(resume: ResumeContent): Statement[] {
  const bullets = entriesOf(resume.experience).flatMap(({ companyName, bullets }) =>
    cleanResumeTextList(bullets).map((text) => ({
      text: withFullStop(text),
      employer: cleanResumeText(companyName),
    })),
  );
  // "Tools: Go, Kafka" is a list, and tells nothing that was done.
  const deeds = bullets.filter(({ text }) => !/^[\w ]{1,20}: /.test(text));
  return deeds.length > 0 ? deeds : summarySentences(resume).map((text) => ({ text, employer: "" }));
}

/** Statements as running text. */
export function tell(statements: readonly Statement[]): string {
  return statements
    .map(({ text, employer }, index) => {
      const isNewPlace = employer && employer !== statements[index - 1]?.employer;
      if (!beginsWithDeed(text)) return isNewPlace ? `From my time at ${employer}: ${text}` : text;
      return asOwnDeed(text, isNewPlace ? employer : "");
    })
    .join(" ");
}

/** A posting or a question is searched once for each. */
export const MOST_SKILLS_READ = 300;

/** The skills that the text asks for and the resume has, spelled as the resume spells them. */
export function sharedSkills(resume: ResumeContent, text: string): string[] {
  const own = distinctTexts(entriesOf(resume.skills).flatMap(({ items }) => cleanResumeTextList(items)));
  if (own.length > 0) return own.slice(0, MOST_SKILLS_READ).filter((skill) => spellingIn(text, skill));
  const plain = resumeToPlainText(resume);
  return hardSkillsIn(text).flatMap((term) => spellingIn(plain, term) ?? []);
}

/** The most often named first. */
export function hardSkillsIn(text: string): string[] {
  return extractJobTerms(indexAtsText(text))
    .filter(({ category }) => category === "hard")
    .sort((a, b) => b.jdCount - a.jdCount)
    .map(({ term }) => term);
}

/** What is longer is no name, and may be too long to search for. */
const LONGEST_SKILL = 200;

/** How the text spells a skill. The shortest names are also words: "Go" is one only with its capital. */
export function spellingIn(text: string, skill: string): string | undefined {
  if (skill.length > LONGEST_SKILL) return undefined;
  const name = new RegExp(`(?<!\\w)${skill.replace(/[^\w ]/g, "\\$&")}(?![\\w+#])`, "gi");
  return text.match(name)?.find((found) => found.length > 2 || found !== found.toLowerCase());
}

/** All that it says but its letter, which may have been written for another job. */
export function resumeForModel({ coverLetter: _letter, ...resume }: ResumeContent): string {
  const isEmpty = (value: unknown) => value === "" || (Array.isArray(value) && value.length === 0);
  return JSON.stringify(resume, (_field, value) => (isEmpty(value) ? undefined : value));
}
