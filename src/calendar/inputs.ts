/** What the interview calendar is given: state to follow, with what can be done to it. */
import type { ResultsByProgressKey } from "../lib/records/applications";
import type { RegisteredInterview } from "../lib/records/interviews";
import type { JobActivityMap } from "../lib/records/jobs";
import type { ResumeProfile } from "../lib/records/profiles";
import type { Readable } from "../lib/store";

/**
 * Each part is a store to subscribe to; `interviews` and `jobs` also carry the methods that act on
 * what they hold.
 */
export interface CalendarInputs {
  workspace: Readable<{ serverUrl: string; clientId: string; orgRole: string | undefined }>;
  profiles: Readable<readonly ResumeProfile[]>;
  interviews: Interviews;
  jobs: InterviewedJobs;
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

/**
 * Two instants. `visibleRangeOf` fills them with the midnight that begins the first shown day and
 * the one that ends the last, so the end itself is no longer in the range.
 */
export interface CalendarVisibleRange {
  startIso: string;
  endIso: string;
}

export interface InterviewsState {
  registeredInterviews: readonly RegisteredInterview[];
  /**
   * While one is waiting, `startCreate` lets a hold be drawn even if no profile is available.
   */
  pendingInterviewSeed: InterviewSeed | null;
  interviewHighlightId: string | null;
  isSaving: boolean;
}

type MeetingDetails = Pick<
  RegisteredInterview,
  "meetingType" | "meetingMode" | "meetingLanguages" | "meetingLink" | "meetingNotes" | "durationMinutes"
>;

/**
 * State is read through the store and changed through these methods. Those that return a promise
 * can fail later than the call, so a caller that needs the outcome has to await it.
 */
export interface Interviews extends Readable<InterviewsState> {
  registerInterview(
    seed: InterviewSeed,
    scheduleIso: string,
    details: MeetingDetails,
    options?: { parentInterviewId?: string },
  ): Promise<void>;
  registerReservation(profileId: string, hold: Partial<RegisteredInterview>): Promise<void>;
  saveInterviewUpdate(id: string, changes: Partial<RegisteredInterview>): Promise<void>;
  removeInterview(id: string): Promise<void>;
  loadInterviewDetail(id: string): Promise<RegisteredInterview | null>;
  highlightInterview(id: string | null): void;
  dismissPendingSeed(): void;
  setVisibleRange(range: CalendarVisibleRange): void;
  jumpToInterview(id: string): void;
  reviewInterview(id: string, sessionId?: string): void;
}

/**
 * The first map is looked up by row id, the second by the progress key made of row id and profile
 * id. A row without activity means that nothing is known of the job, not that nobody applied.
 */
export interface InterviewedJobsState {
  jobProfileActivityByRowId: JobActivityMap;
  resultsByRowAndProfile: ResultsByProgressKey;
}

export interface InterviewedJobs extends Readable<InterviewedJobsState> {
  mergeJobProfileActivity(activity: JobActivityMap): void;
  openJobInKestrova(jobId: string, profileId?: string): void;
}
