import type { RegisteredInterview } from "../records/interviews";
import { RESUME_SECTION_KEYS, type ResumeContact, type ResumeContent } from "../records/resume";
import { asList, asRecord, isRecord, trimmedText } from "../values";
import { cleanResumeText, cleanResumeTextList, collapseBlankLines } from "./text";

/** Stands in for content that is not loaded; never modified. */
export const EMPTY_RESUME: ResumeContent = Object.freeze({
  name: "",
  headline: "",
  contact: {},
  summary: [],
  experience: [],
  skills: [],
  education: [],
  certifications: [],
});

const placeholder = {
  name: "Candidate Name",
  headline: "Target Role",
  summary: "Concise summary tailored to the job requirements.",
};

const contactFields = ["address", "phone", "email", "linkedin", "github", "portfolio"] as const;

const listSections = RESUME_SECTION_KEYS.filter((key) => key !== "headline");

const PASTED_RESUME_LINES = 12;

function hasEntries(value: unknown): boolean {
  return Array.isArray(value) && value.length > 0;
}

/** Whether a result or a preset carries anything of a resume. Lists count by length, not by what they hold. */
export function resumeHasContent(holder: { resumeJson?: ResumeContent | null } | null | undefined): boolean {
  const content = holder?.resumeJson;
  if (!isRecord(content)) return false;
  const contact: ResumeContact = asRecord(content.contact);
  return (
    Boolean(content.name || content.headline) ||
    contactFields.some((field) => contact[field]) ||
    hasEntries(contact.links) ||
    listSections.some((section) => hasEntries(content[section])) ||
    hasEntries(asRecord(content.coverLetter).paragraphs)
  );
}

/** Whether the content is only what stands there before somebody writes a resume. */
export function isPlaceholderResume(content: ResumeContent | null | undefined): boolean {
  if (!isRecord(content)) return true;
  const { experience, summary, education, skills } = content;
  if ([experience, summary, education].some(hasEntries)) return false;
  if (asList(skills).some((group) => hasEntries(asRecord(group).items))) return false;
  const name = trimmedText(content.name);
  const headline = trimmedText(content.headline);
  return name === placeholder.name
    ? headline === "" || headline === placeholder.headline
    : name === "" && headline === "";
}

// Plain text, as it is scored, compared and read by the Co-pilot

function joined(separator: string, ...texts: string[]): string {
  return texts.filter(Boolean).join(separator);
}

/** The list's entries with every malformed one read as an entry without fields. */
function entriesOf<T>(list: T[] | undefined): Partial<T>[] {
  return asList(list).map(asRecord) as Partial<T>[];
}

function contactLine(content: ResumeContent): string[] {
  const contact: ResumeContact = asRecord(content.contact);
  const line = joined(" | ", ...contactFields.map((field) => cleanResumeText(contact[field])));
  return line ? [line] : [];
}

function summaryLines(content: ResumeContent): string[] {
  const lines = cleanResumeTextList(content.summary);
  return lines.length > 0 ? lines : [placeholder.summary];
}

function experienceLines(content: ResumeContent): string[] {
  return entriesOf(content.experience).flatMap((entry) => {
    const position = joined(" · ", cleanResumeText(entry.roleTitle), cleanResumeText(entry.companyName));
    const heading = joined(", ", position, cleanResumeText(entry.location));
    const when = joined(", ", cleanResumeText(entry.workMode), cleanResumeText(entry.dateRange));
    const bullets = cleanResumeTextList(entry.bullets).map((bullet) => `- ${bullet}`);
    return [heading, when, ...bullets].filter(Boolean).concat("");
  });
}

function skillLines(content: ResumeContent): string[] {
  return entriesOf(content.skills).map((group) => {
    const category = cleanResumeText(group.category) || "Skills";
    return `${category}: ${cleanResumeTextList(group.items).join(", ")}`.trim();
  });
}

function educationLines(content: ResumeContent): string[] {
  return entriesOf(content.education)
    .map((entry) => {
      const dates = joined(" ~ ", cleanResumeText(entry.start), cleanResumeText(entry.end));
      const tail = joined(", ", dates, cleanResumeText(entry.location));
      return joined(" - ", cleanResumeText(entry.institution), cleanResumeText(entry.degree), tail);
    })
    .filter(Boolean);
}

function certificationLines(content: ResumeContent): string[] {
  const entries = entriesOf(content.certifications);
  if (entries.length === 0) return [];
  const lines = entries.map((entry) =>
    joined(" - ", cleanResumeText(entry.name), cleanResumeText(entry.detail)),
  );
  return ["", "Certifications", ...lines.filter(Boolean)];
}

/** Cover letter and optional sections are left out: scoring and comparison look at the core resume. */
export function resumeToPlainText(content: ResumeContent | null | undefined): string {
  if (!isRecord(content)) return "";
  const lines = [
    `Name: ${cleanResumeText(content.name) || placeholder.name}`,
    `Headline: ${cleanResumeText(content.headline) || placeholder.headline}`,
    ...contactLine(content),
    "",
    "Summary",
    ...summaryLines(content),
    "",
    "Experience",
    // Every entry ends with an empty line, so "Skills" needs none of its own.
    ...experienceLines(content),
    "Skills",
    ...skillLines(content),
    "",
    "Education",
    ...educationLines(content),
    ...certificationLines(content),
  ];
  return collapseBlankLines(lines).join("\n").trim();
}

/** A placeholder resume that holds the first lines of the text as its summary. */
export function resumeFromPlainText(text: unknown): ResumeContent {
  const lines = cleanResumeTextList(cleanResumeText(text).split("\n"));
  return {
    name: placeholder.name,
    headline: placeholder.headline,
    contact: { phone: "", email: "", linkedin: "", github: "", portfolio: "", address: "", links: [] },
    summary: lines.length > 0 ? lines.slice(0, PASTED_RESUME_LINES) : [placeholder.summary],
    experience: [],
    skills: [],
    education: [],
    certifications: [],
    coverLetter: { paragraphs: [] },
  };
}

// What the Co-pilot can prepare from an interview alone

const INTERVIEW_HEADER_LINE = /^(?:Job title|Meeting type|Meeting mode|Meeting link):.*$/gim;
const LEAST_JOB_DESCRIPTION_LENGTH = 40;

/** Whether the interview has a job description beyond the header lines that we write ourselves. */
export function interviewJobDescriptionCounts(
  interview: Pick<RegisteredInterview, "jobDescription">,
): boolean {
  const description = trimmedText(interview.jobDescription).replace(INTERVIEW_HEADER_LINE, "").trim();
  return description.length >= LEAST_JOB_DESCRIPTION_LENGTH;
}

type InterviewJob = Pick<
  RegisteredInterview,
  "title" | "meetingType" | "meetingMode" | "meetingLink" | "jobDescription"
>;

export function buildInterviewJobText(interview: InterviewJob): string {
  const headers = [
    ["Job title", trimmedText(interview.title)],
    ["Meeting type", trimmedText(interview.meetingType)],
    ["Meeting mode", trimmedText(interview.meetingMode) && interview.meetingMode],
    ["Meeting link", trimmedText(interview.meetingLink)],
  ];
  const body = interviewJobDescriptionCounts(interview)
    ? trimmedText(interview.jobDescription)
    : "Paste the job description, requirements, and interview context below.";
  return [...headers.filter(([, value]) => value).map((header) => header.join(": ")), body].join("\n");
}

/** An interview registered without a job of the table. */
export function isManualRowId(rowId: string | null | undefined): boolean {
  return trimmedText(rowId).startsWith("manual-");
}

export function hasRealResume(
  interview: Pick<RegisteredInterview, "resumeJson"> | null | undefined,
): boolean {
  return Boolean(interview) && !isPlaceholderResume(interview?.resumeJson);
}

export function checkInterviewResumeAvailable(interview: {
  rowId: string | null | undefined;
  profileId: string | null | undefined;
  interviewResumeJson: ResumeContent | null | undefined;
}): boolean {
  const { rowId, profileId, interviewResumeJson } = interview;
  if (!trimmedText(rowId) || !trimmedText(profileId) || isManualRowId(rowId)) return false;
  return !isPlaceholderResume(interviewResumeJson);
}

type PreparedInterview = Pick<RegisteredInterview, "rowId" | "profileId" | "resumeJson" | "jobDescription">;

export function needsManualCopilotPrep(interview: PreparedInterview | null | undefined): boolean {
  if (!interview) return false;
  const { rowId, profileId, resumeJson } = interview;
  return (
    !checkInterviewResumeAvailable({ rowId, profileId, interviewResumeJson: resumeJson }) ||
    !interviewJobDescriptionCounts(interview)
  );
}
