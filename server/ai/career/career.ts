/** A resume as the built-in writer reads it: who the person is, and what they did where. */
import type { ResumeContent } from "../../../src/lib/records/resume";
import { cleanResumeText, cleanResumeTextList } from "../../../src/lib/resume/text";
import { asList, asRecord } from "../../../src/lib/values";
import { sentencesOf } from "../matching";
import { careerOfText } from "./careerOfText";
import { NOTHING } from "./printedLines";

export interface Position {
  role: string;
  company: string;
  /** What the person's lines stand under, in their own words. Where nothing tells role and company apart, it is all there is. */
  heading: string;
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
  skills: string[];
  education: string[];
  certifications: { name: string; detail: string }[];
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
    ...entriesOf(volunteer).map((entry) => ({ ...entry, heading: entry.organization || entry.role })),
    ...entriesOf(sideProjects).map((entry) => ({ ...entry, heading: entry.name })),
    ...entriesOf(research).map((entry) => ({ ...entry, heading: entry.title })),
  ].map(({ heading, ...entry }) => ({
    role: "",
    company: "",
    heading: cleanResumeText(heading),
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
    return {
      role,
      company,
      heading: company || role,
      dates,
      isJob: true,
      lines: cleanResumeTextList(bullets),
    };
  });
  return {
    name: cleanResumeText(resume.name),
    location: cleanResumeText(asRecord(resume.contact).address),
    summary: cleanResumeTextList(resume.summary).flatMap(sentencesOf),
    positions: jobs.length > 0 ? jobs : unpaidWork(resume),
    skills: entriesOf(resume.skills).flatMap(({ items }) => cleanResumeTextList(items)),
    education: linesOf(resume.education, "degree", "institution", "end"),
    certifications: entriesOf(resume.certifications)
      .map(({ name, detail }) => ({ name: cleanResumeText(name), detail: cleanResumeText(detail) }))
      .filter(({ name }) => name),
  };
}

/** Of an uploaded resume, all lines stand in the summary as they were printed. */
export function careerOf(resume: ResumeContent): Career {
  const { name, headline: _headline, contact: _contact, coverLetter: _letter, summary, ...sections } = resume;
  if (Object.values(sections).some((section) => asList(section).length > 0)) return careerOfSections(resume);
  const career = careerOfText(cleanResumeTextList(summary).join("\n"));
  return name === NOTHING.name ? career : { ...career, name: cleanResumeText(name) };
}
