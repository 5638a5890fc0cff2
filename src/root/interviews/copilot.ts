/** The way from the calendar into the Co-pilot, and what the Co-pilot has of the interviews. */

import { isLiveJobRowId } from "#client/interviews/rows";
import { latest } from "#client/latest";
import {
  removeSessionArtifact,
  sortSessionArtifacts,
  upsertSessionArtifact,
} from "#lib/interviews/sessionArtifacts";
import { resolveRowCompanyDomain } from "#lib/jobs/companyDomains";
import { isCalendarHold } from "#lib/profiles/access";
import type { RegisteredInterview, SessionArtifact } from "#lib/records/interviews";
import { resumeHasContent } from "#lib/resume/content";
import { derive, onChange, together } from "#lib/store";
import { firstText } from "#lib/values";
import type { CopilotInterviews, CopilotInterviewsState } from "../../copilot/copilotInputs";
import { loadApplicationFromServer } from "../jobs/records/results";
import { findRow, otherRows, rows } from "../jobs/records/workingCopies";
import { rememberView, shownView } from "../navigation/navigation";
import { switchTabWithFly } from "../navigation/switchView";
import { turnToProfile } from "../profiles/profiles";
import { askWorkspace } from "../session/connection";
import { workspaceStore } from "../stores";
import { showToast } from "../toast";
import { mayLeave } from "../workspace/leaving";
import {
  activeInterview,
  calendarRequest,
  changeInterview,
  highlightInterview,
  registeredInterviews,
} from "./interviews";
import { completeInterview, interviewsLoad, loadInterviewDetail, reloadInterviews } from "./loading";
import { interviewSaveGuard, sendInterview } from "./saving";

const review = workspaceStore<CopilotInterviewsState["review"]>(() => null);

/** Marks the Co-pilot in the navigation. */
export const isLiveSessionActive = workspaceStore(() => false);

/** The job's resume may have been tailored anew since the interview was registered. */
async function latestResume({
  rowId,
  profileId,
}: RegisteredInterview): Promise<Partial<RegisteredInterview>> {
  if (!isLiveJobRowId(rowId) || !profileId) return {};
  // Without it, the resume that the interview brings along serves.
  const result = await loadApplicationFromServer(rowId, profileId).catch(() => null);
  if (!result || !resumeHasContent(result)) return {};
  const { resumeJson, pipelineEvidence } = result;
  return { resumeJson, ...(pipelineEvidence && { pipelineEvidence }) };
}

/** Whoever chooses another interview before the first is open wants the other. */
const openings = latest();

export async function handleJumpToInterview(interview: RegisteredInterview): Promise<void> {
  if (isCalendarHold(interview)) return showToast("This calendar hold is not a registered interview.");
  const isStillHere = rememberView();
  if (activeInterview.get()?.id !== interview.id && !(await mayLeave())) return;
  const opening = openings.begin();
  const [whole, resume] = await Promise.all([completeInterview(interview), latestResume(interview)]);
  if (!isStillHere() || opening.aborted) return;
  const jobDescription = firstText(whole.jobDescription, findRow(whole.rowId)?.jobDescription);
  changeInterview(whole.id, (known) => ({ ...known, ...resume, jobDescription }));
  activeInterview.set({ ...whole, ...resume, jobDescription });
  review.set(null);
  switchTabWithFly("copilot");
}

/** Opens the newest of its saved sessions. The Co-pilot may be in the middle of another interview, and goes on with it. */
export async function handleReviewInterview(interview: RegisteredInterview): Promise<void> {
  const isStillHere = rememberView();
  const opening = openings.begin();
  const whole = await completeInterview(interview);
  if (!isStillHere() || opening.aborted) return;
  const sessionId = sortSessionArtifacts(whole.id, whole.sessionArtifacts).at(0)?.id;
  review.set({ interviewId: whole.id, sessionId });
  switchTabWithFly("copilot");
}

/** The server has the session already: the Co-pilot has stored it there. */
function handleAppendSessionArtifact(interviewId: string, artifact: SessionArtifact): void {
  changeInterview(interviewId, (known) => upsertSessionArtifact(known, artifact));
}

async function handleRemoveSessionArtifact(interviewId: string, sessionId: string): Promise<void> {
  await interviewSaveGuard("saving", () =>
    sendInterview("update", async () => {
      // The server keeps the sessions that are named, so they must include those that this window has not heard of.
      const { interview } = await askWorkspace("GET /api/interviews/:id", { id: interviewId });
      if (!interview) return {};
      const { sessionArtifacts } = removeSessionArtifact(interview, sessionId);
      return askWorkspace("PATCH /api/interviews/:id", { id: interviewId, body: { sessionArtifacts } });
    }),
  );
}

/** Of the jobs with an interview: the window may hold thousands of others. */
const jobRowMetaByRowId = derive([registeredInterviews, rows, otherRows], (interviews) => {
  const found = interviews.map(({ rowId }) => findRow(rowId)).filter((row) => row !== undefined);
  return Object.fromEntries(found.map((row) => [row.id, row]));
});

/** For the Co-pilot's view. */
export const copilotInterviews: CopilotInterviews = {
  ...derive(
    [activeInterview, registeredInterviews, interviewsLoad, review, jobRowMetaByRowId],
    (active, interviews, load, reviewed, companies) => ({
      activeInterview: active,
      interviewCompanyDomain: (active && resolveRowCompanyDomain(active, {}, companies)) ?? undefined,
      interviews,
      load,
      review: reviewed,
      jobRowMetaByRowId: companies,
    }),
  ),
  reloadInterviews,
  endInterview: () => activeInterview.set(null),
  dismissReview: () => review.set(null),
  loadInterviewDetail,
  saveSessionArtifact: handleAppendSessionArtifact,
  removeSessionArtifact: handleRemoveSessionArtifact,
  setLiveSessionActive: isLiveSessionActive.set,
};

export function followActiveInterview(): () => void {
  const interviewed = derive([activeInterview], (active) => ({
    id: active?.id,
    profileId: active?.profileId.trim(),
  }));
  let reviewedId: string | undefined;
  return together(
    onChange(interviewed, ({ profileId }) => {
      if (profileId) turnToProfile(profileId);
    }),
    onChange(shownView, (view, before) => {
      if (view === "copilot") reviewedId = review.get()?.interviewId;
      if (before !== "copilot") return;
      review.set(null);
      // Whoever comes back to the calendar finds the interview that they reviewed, unless they come for another.
      // Not before now: the calendar that was being left would have taken the request.
      if (reviewedId && !calendarRequest.get().interviewHighlightId) highlightInterview(reviewedId);
    }),
  );
}
