import type { ResumeContent } from "../../../src/lib/records/resume";
import { asData } from "../model";

/** What a person gave the assistant before an interview. Every answer stands on it. */
export interface Briefing {
  interviewType: string;
  jobDescription: string;
  personalNote: string;
  /** What tailoring found out. The window writes it into the personal note, and into the steering note. */
  evidence: string;
  resumeText: string;
  /** Null for a resume that came as text. */
  resume: ResumeContent | null;
}

export interface Languages {
  /** Of notes and explanations. */
  assistLanguage: string;
  /** Of what is spoken. */
  answerLanguage: string;
}

export function briefingAsData({
  interviewType,
  resumeText,
  jobDescription,
  personalNote,
}: Briefing): string {
  return [
    asData("type of interview", interviewType),
    asData("resume", resumeText),
    asData("job posting", jobDescription),
    asData("notes of the candidate", personalNote),
  ].join("\n\n");
}

export const SPOKEN_STYLE =
  "Answers are read aloud at a glance: first person, short plain sentences, the direct answer first, then one concrete example, about 60 to 130 words in two or three short paragraphs. No markdown, headings or lists in them. Claim only experience that the resume or the notes show; never invent employers, figures or tools, and say so honestly where the candidate lacks something.";

export const TEXT = { type: "string" };
export const listOf = (items: object) => ({ type: "array", items });
export const recordOf = (properties: Record<string, object>) => ({
  type: "object",
  properties,
  required: Object.keys(properties),
  additionalProperties: false,
});
