import type { ResumeContent } from "./resume";

/** A saved live session of an interview. The server's record may carry more fields, which pass through. */
export interface SessionArtifact {
  id: string;
  interviewId: string;
  startedAt: number;
  endedAt?: number;
  lineCount: number;
  captionsOnServer: boolean;
  transcriptPath?: string;
  recordingPath?: string;
}

/** An interview, or a calendar hold (`calendarKind` "reservation"). */
export interface RegisteredInterview {
  id: string;
  calendarKind?: "reservation";
  registeredByClientId: string;
  rowId: string;
  title: string;
  chainRootId?: string;
  parentInterviewId?: string;
  roundNumber?: number;
  companyName?: string;
  companyDomain?: string;
  profileId: string;
  profileName: string;
  personalNote?: string;
  meetingType: string;
  meetingMode: string;
  meetingLanguages: string[];
  meetingLink?: string;
  meetingNotes?: string;
  scheduleIso: string;
  durationMinutes: number;
  createdAt: number;
  sourceUrl?: string;
  resumeJson: ResumeContent;
  jobDescription: string;
  pipelineEvidence?: Record<string, unknown>;
  /** False on a light list record whose resume and description are not loaded. */
  detailsLoaded?: boolean;
  sessionArtifacts?: SessionArtifact[];
}
