/** What the interview calendar is given: state to follow, with what can be done to it. */
import type { InterviewDetails } from "#lib/api/interviews";
import type { Edits } from "#lib/mergeEdits";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { JobActivityMap } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { Readable } from "#lib/store";

export interface CalendarInputs {
  workspace: Readable<CalendarWorkspace>;
  profiles: Readable<readonly ResumeProfile[]>;
  interviews: Interviews;
  jobs: InterviewedJobs;
}

export interface CalendarWorkspace {
  serverUrl: string;
  clientId: string;
  currentOrgRole: string | undefined;
  timeZone: string;
}

/** What the form that registers an interview starts from. */
export type InterviewSeed = Pick<
  RegisteredInterview,
  | "rowId"
  | "companyName"
  | "companyDomain"
  | "profileId"
  | "profileName"
  | "personalNote"
  | "jobDescription"
  | "resumeJson"
  | "pipelineEvidence"
  | "sourceUrl"
> & { token: string; jobTitle?: string };

export type InterviewMeetingDetails = Omit<InterviewDetails, "title" | "scheduleIso">;

export type HoldDetails = Pick<RegisteredInterview, "id" | "title" | "profileId" | "durationMinutes">;

/** From 00:00 of the first day shown to 00:00 of the day after the last, in the calendar's zone. */
export interface CalendarVisibleRange {
  startIso: string;
  endIso: string;
}

export interface InterviewsState {
  /** All that the person may see, mostly without resumes and descriptions. */
  registeredInterviews: readonly RegisteredInterview[];
  /** "waiting" until the first list has come. */
  load: "waiting" | "failed" | "done";
  pendingInterviewSeed: InterviewSeed | null;
  interviewHighlightId: string | null;
  saveUnderWay: "registering" | "saving" | null;
}

/** A save answers whether it was saved. Why not, the person has been told already. */
export interface Interviews extends Readable<InterviewsState> {
  registerInterview(
    seed: InterviewSeed,
    scheduleIso: string,
    details: InterviewMeetingDetails,
    options: { id: string; parentInterviewId?: string },
  ): Promise<boolean>;
  registerReservation(scheduleIso: string, hold: HoldDetails): Promise<boolean>;
  /** A change of the start or the length alone shows at once, and is taken back when it fails. */
  saveInterviewUpdate(id: string, changes: Edits<Partial<InterviewDetails>>): Promise<boolean>;
  removeInterview(id: string): Promise<boolean>;
  loadInterviewDetail(id: string): Promise<RegisteredInterview | null>;
  reloadInterviews(): Promise<void>;
  /** The ids of those whose job description holds the text. */
  searchDescriptions(text: string): Promise<string[]>;
  highlightInterview(id: string | null): void;
  changePendingSeed(seed: InterviewSeed): void;
  dismissPendingSeed(): void;
  /** Null when the calendar is no longer shown. */
  setVisibleRange(range: CalendarVisibleRange | null): void;
  jumpToInterview(interview: RegisteredInterview): void;
  reviewInterview(interview: RegisteredInterview): void;
}

export interface InterviewedJobsState {
  jobProfileActivityByRowId: JobActivityMap;
  resultsByRowAndProfile: ResultsByProgressKey;
}

export interface InterviewedJobs extends Readable<InterviewedJobsState> {
  mergeJobProfileActivity(activity: JobActivityMap): void;
  openJobInKestrova(jobId: string, profileId: string): void;
}
