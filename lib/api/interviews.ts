import type { RegisteredInterview, SessionArtifact } from "../records/interviews";
import type { Based, Nothing } from "./kinds";

/** What the calendar's forms say of an interview or a hold. */
export type InterviewDetails = Pick<
  RegisteredInterview,
  | "title"
  | "companyName"
  | "meetingType"
  | "meetingMode"
  | "meetingLanguages"
  | "meetingLink"
  | "meetingNotes"
  | "scheduleIso"
  | "durationMinutes"
>;

/** The server adds what it knows of the job and the profile. The same id again takes the place of the first attempt. */
export type NewInterview = Partial<InterviewDetails> &
  Pick<RegisteredInterview, "id" | "rowId" | "profileId" | "profileName" | "scheduleIso"> &
  Partial<
    Pick<
      RegisteredInterview,
      | "calendarKind"
      | "personalNote"
      | "sourceUrl"
      | "resumeJson"
      | "jobDescription"
      | "chainRootId"
      | "parentInterviewId"
      | "roundNumber"
    >
  >;

interface OneInterview {
  interview: RegisteredInterview;
}

export interface InterviewApi {
  /** Resumes and descriptions may be left out (`detailsLoaded` false). */
  "GET /api/workspace/interviews": {
    query: { rangeStartIso?: string; rangeEndIso?: string; onlyWithSessions?: 1 };
    reply: { state: { interviews: RegisteredInterview[] } };
  };
  /** Lists come without descriptions, so the server looks through these. */
  "GET /api/workspace/interviews/search": { query: { text: string }; reply: { interviewIds: string[] } };
  "GET /api/interviews/:id": { reply: OneInterview };
  "POST /api/interviews": { body: NewInterview; reply: OneInterview };
  "PATCH /api/interviews/:id": {
    body: Partial<InterviewDetails> &
      Based<Partial<InterviewDetails>> & { /** Those that stay. */ sessionArtifacts?: SessionArtifact[] };
    reply: OneInterview;
  };
  "DELETE /api/interviews/:id": Nothing;
}
