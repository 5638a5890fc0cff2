import type { RegisteredInterview } from "../../records/interviews";
import { WORKSPACE_REQUEST_TIMEOUT_MS } from "../request";
import { type CallOptions, route } from "./route";

const timeoutMs = WORKSPACE_REQUEST_TIMEOUT_MS;

interface InterviewReply {
  interview: RegisteredInterview;
}

/** What is sent of a new one. The server adds the rest. */
export type NewInterview = Omit<RegisteredInterview, "id" | "registeredByClientId" | "createdAt">;

export const fetchInterview = route<[id: string], InterviewReply>("GET /api/interviews/:id", { timeoutMs });
export const updateInterview = route<[id: string, changes: Partial<RegisteredInterview>], InterviewReply>(
  "PATCH /api/interviews/:id",
  { body: ["..."], timeoutMs },
);
export const deleteInterview = route<[id: string]>("DELETE /api/interviews/:id", { timeoutMs });
const postInterview = route<[interview: Partial<RegisteredInterview>], InterviewReply>(
  "POST /api/interviews",
  { body: ["..."], timeoutMs },
);
const getInterviews = route<[], { state: { interviews?: RegisteredInterview[] } }>(
  "GET /api/workspace/interviews",
  { timeoutMs },
);

/** Lists come without descriptions, so the server looks through these. The query names the `text`. */
export const searchInterviewDescriptions = route<[], { interviewIds: string[] }>(
  "GET /api/workspace/interviews/search",
);

/** For one that was dragged or resized in the calendar. */
export const updateInterviewSchedule = updateInterview;

/** The server has the resume and the description of a job's interview already. */
export function stripLinkedInterviewContent(interview: NewInterview): Partial<RegisteredInterview> {
  const { resumeJson, jobDescription, ...rest } = interview;
  const rowId = interview.rowId.trim();
  const isLinked = rowId !== "" && !rowId.startsWith("manual-") && interview.profileId.trim() !== "";
  return isLinked && interview.calendarKind !== "reservation" ? rest : interview;
}

export function createInterview(
  serverUrl: string,
  clientId: string,
  interview: NewInterview,
  options?: CallOptions,
) {
  return postInterview(serverUrl, clientId, stripLinkedInterviewContent(interview), options);
}

interface InterviewListOptions extends CallOptions {
  rangeStartIso?: string;
  rangeEndIso?: string;
  onlyWithSessions?: boolean;
}

/** The list may leave out resumes and descriptions (`detailsLoaded` false). */
export function fetchWorkspaceInterviews(
  serverUrl: string,
  clientId: string,
  { rangeStartIso, rangeEndIso, onlyWithSessions, ...options }: InterviewListOptions = {},
) {
  const query = { rangeStartIso, rangeEndIso, onlyWithSessions: onlyWithSessions ? 1 : undefined };
  return getInterviews(serverUrl, clientId, { ...options, query });
}
