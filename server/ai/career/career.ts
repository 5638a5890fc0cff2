/** A resume as the built-in writer reads it: who the person is, and what they did where. */
import type { ResumeContent } from "#lib/records/resume";
import { resumeFromPlainText } from "#lib/resume/content";
import { cleanResumeText, cleanResumeTextList } from "#lib/resume/text";
import { asList, asRecord } from "#lib/values";
import { sentencesOf } from "../matching";
import { isTimeOff, isUntold } from "./untold";
import { careerOfText } from "./uploaded";

/** Of an uploaded resume, neither role nor company is known for certain. */
export interface Position {
  role: string;
  company: string;
  /** As they were written. */
  dates: string;
  /** Not so for what somebody did unpaid, or as a study. */
  isJob: boolean;
  lines: string[];
}

export interface Career {
  name: string;
  location: string;
  summary: string[];
  /** The newest first. */
  positions: Position[];
  /** Of an uploaded resume, all that stands between the person's work: titles, employers, places and dates, as printed. */
  titles?: string[];
  /** What stands under no such heading, each line alone and all together: "English", "Languages: English, Spanish". */
  others: string[];
  skills: string[];
  education: string[];
  certifications: { name: string; detail: string }[];
  /** What only the person is reminded of, such as why a job ended. */
  untold: Position[];
}

export const entriesOf = (list: unknown) => asList(list).map(asRecord);

/** The texts of each entry on a line. */
const linesOf = (list: unknown, ...fields: string[]) =>
  entriesOf(list)
    .map((entry) => cleanResumeTextList(fields.map((field) => entry[field])).join(", "))
    .filter(Boolean);

/** What counts for somebody without a job yet. */
const unpaidWork = ({ volunteer, sideProjects, research }: ResumeContent): Position[] =>
  [
    ...entriesOf(volunteer).map((entry) => ({ ...entry, company: entry.organization || entry.role })),
    ...entriesOf(sideProjects).map((entry) => ({ ...entry, company: entry.name })),
    ...entriesOf(research).map((entry) => ({ ...entry, company: entry.title })),
  ].map(({ company, ...entry }) => ({
    role: "",
    company: cleanResumeText(company),
    dates: "",
    isJob: false,
    lines: sentencesOf(cleanResumeText(asRecord(entry).detail)),
  }));

function careerOfSections(resume: ResumeContent): Career {
  const jobs = entriesOf(resume.experience).map(({ roleTitle, companyName, dateRange, bullets }) => {
    const [role, company, dates] = [roleTitle, companyName, dateRange].map(cleanResumeText) as [
      string,
      string,
      string,
    ];
    return { role, company, dates, isJob: true, lines: cleanResumeTextList(bullets) };
  });
  const work = jobs
    .filter(({ role }) => !isTimeOff(role))
    .map(({ company, lines, ...job }) => ({
      ...job,
      company: isUntold(company) ? "" : company,
      lines: lines.filter((line) => !isUntold(line)),
    }));
  const skills = entriesOf(resume.skills).map(({ category, items }) => ({
    category: cleanResumeText(category),
    items: cleanResumeTextList(items),
  }));
  return {
    name: cleanResumeText(resume.name),
    location: cleanResumeText(asRecord(resume.contact).address),
    summary: cleanResumeTextList(resume.summary).flatMap(sentencesOf),
    positions: work.length > 0 ? work : unpaidWork(resume),
    skills: skills.flatMap(({ items }) => items),
    others: skills.map(({ category, items }) => `${category}: ${items.join(", ")}`),
    education: linesOf(resume.education, "degree", "institution", "end"),
    certifications: entriesOf(resume.certifications)
      .map(({ name, detail }) => ({ name: cleanResumeText(name), detail: cleanResumeText(detail) }))
      .filter(({ name }) => name),
    untold: jobs.map(({ lines, ...job }) => ({
      ...job,
      lines: lines.filter((line) => isTimeOff(job.role) || isUntold(line)),
    })),
  };
}

/** What stands in a plain text where a resume says nothing. */
const NOTHING = resumeFromPlainText("");

/** Of an uploaded resume, all lines stand in the summary as they were printed. */
export function careerOf(resume: ResumeContent): Career {
  const {
    name,
    headline: _headline,
    contact: _contact,
    coverLetter: _letter,
    summary,
    headings,
    ...sections
  } = resume;
  if (Object.values(sections).some((section) => asList(section).length > 0)) return careerOfSections(resume);
  const career = careerOfText(
    cleanResumeTextList(summary).join("\n"),
    headings && cleanResumeTextList(headings),
  );
  return name === NOTHING.name ? career : { ...career, name: cleanResumeText(name) };
}
