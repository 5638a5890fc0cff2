/** All interviews are loaded on entry, as light records, and kept current from then on. */

import { onWindowEvent } from "#client/backend/environment";
import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import { apiErrorStatus } from "#lib/backend/errors";
import { isInterviewBetween, mergeRegisteredInterviews } from "#lib/interviews/list";
import type { RegisteredInterview } from "#lib/records/interviews";
import { onChange, sameShallow, together } from "#lib/store";
import { asList, hasTexts } from "#lib/values";
import type { CalendarVisibleRange, InterviewsState } from "../../calendar/calendarInputs";
import { shownView } from "../navigation/navigation";
import { subscribeFeedReturn } from "../notifications/feed";
import { askWorkspace, connection, recordFailure, recordSuccess } from "../session/connection";
import { orgRole } from "../session/session";
import { workspaceStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { appDataHydrated, rememberWorkspace } from "../workspace/phase";
import {
  calendarRequest,
  dropInterview,
  findInterview,
  highlightInterview,
  isRemoved,
  storedInterviews,
  takeInterview,
} from "./interviews";

export const interviewsLoad = workspaceStore<InterviewsState["load"]>(() => "waiting");

const visibleRange = workspaceStore<CalendarVisibleRange | null>(() => null);

export function setVisibleRange(range: CalendarVisibleRange | null): void {
  if (!sameShallow(range, visibleRange.get())) visibleRange.set(range);
}

/** Takes over a list. Answers the known ones that it lacks. */
async function loadList(range: CalendarVisibleRange | null): Promise<RegisteredInterview[]> {
  const before = new Set(storedInterviews.get());
  const { state } = await askWorkspace("GET /api/workspace/interviews", {
    query: { rangeStartIso: range?.startIso, rangeEndIso: range?.endIso },
  });
  const listed = asList(state?.interviews).filter((one) => hasTexts(one, "id", "scheduleIso"));
  // What was saved or told meanwhile is newer than the answer.
  const current = storedInterviews.get();
  const newerIds = new Set(current.filter((known) => !before.has(known)).map(({ id }) => id));
  const loaded = (listed as unknown as RegisteredInterview[]).filter(
    (interview) => !newerIds.has(interview.id) && !isRemoved(interview),
  );
  const merged = mergeRegisteredInterviews(current, loaded);
  if (merged.length !== current.length || merged.some((one, index) => one !== current[index])) {
    storedInterviews.set(merged);
  }
  recordSuccess();
  const listedIds = new Set(listed.map(({ id }) => id));
  return current.filter(({ id }) => !listedIds.has(id) && !newerIds.has(id));
}

export async function reloadInterviews(): Promise<void> {
  if (!appDataHydrated.get()) return;
  const isSameWorkspace = rememberWorkspace();
  if (interviewsLoad.get() === "failed") interviewsLoad.set("waiting");
  try {
    const gone = new Set(await loadList(null));
    if (gone.size > 0) storedInterviews.set((stored) => stored.filter((known) => !gone.has(known)));
    interviewsLoad.set("done");
  } catch (error) {
    recordFailure(error, "Could not refresh interviews.");
    if (isSameWorkspace() && interviewsLoad.get() === "waiting") interviewsLoad.set("failed");
  }
}

/** Looks again at what the calendar shows; at all of them while it shows nothing. */
export async function refreshRegisteredInterviews(): Promise<void> {
  const range = visibleRange.get();
  if (!range || interviewsLoad.get() === "failed") return reloadInterviews();
  try {
    const [from, to] = [Date.parse(range.startIso), Date.parse(range.endIso)];
    const unlisted = await loadList(range);
    // Whether it was removed or moved elsewhere only the whole list tells.
    if (unlisted.some((known) => isInterviewBetween(known, from, to))) await reloadInterviews();
  } catch (error) {
    recordFailure(error, "Could not refresh interviews.");
  }
}

/** With its resume and its description. */
export async function loadInterviewDetail(id: string): Promise<RegisteredInterview | null> {
  const before = findInterview(id);
  const { interview } = await askWorkspace("GET /api/interviews/:id", { id });
  if (!interview) return null;
  const { resumeJson, jobDescription, pipelineEvidence } = interview;
  const current = findInterview(id);
  // It may have been dragged meanwhile: then only the details are news.
  const stored = current !== before && storedInterviews.get().find((known) => known.id === id);
  const details = { resumeJson, jobDescription, pipelineEvidence, detailsLoaded: undefined };
  takeInterview(stored ? { ...stored, ...details } : interview);
  return findInterview(id) ?? interview;
}

/** Has the calendar show it. One that was registered a moment ago may not be in the list yet. */
export async function showInterview(id: string): Promise<void> {
  highlightInterview(id);
  if (findInterview(id)) return;
  const isWanted = () => calendarRequest.get().interviewHighlightId === id;
  try {
    await loadInterviewDetail(id);
  } catch (error) {
    if (!isWanted()) return;
    highlightInterview(null);
    if (apiErrorStatus(error) === 404)
      showToast("Could not find that interview. It may have been removed.", "error");
    else showFailure(error, "Could not load that interview.");
  }
}

/** The whole record where it can be had; else the work goes on with the light one. */
export async function completeInterview(interview: RegisteredInterview): Promise<RegisteredInterview> {
  if (interview.detailsLoaded !== false) return interview;
  return (await loadInterviewDetail(interview.id).catch(() => null)) ?? interview;
}

export function followInterviews(): () => void {
  const reloadIfFailed = () => interviewsLoad.get() === "failed" && reloadInterviews();
  const refreshShown = () => visibleRange.get() && refreshRegisteredInterviews();
  return together(
    onChange(appDataHydrated, reloadInterviews),
    onChange(orgRole, reloadInterviews),
    // Turning a page asks nothing: the list is whole, and the stream keeps it so.
    onChange(visibleRange, (_range, before) => !before && refreshShown()),
    onWindowEvent("focus", refreshShown),
    onChange(shownView, (view) => (view === "projects" ? reloadInterviews() : reloadIfFailed())),
    onChange(connection, ({ isLost }, before) => before.isLost && !isLost && reloadIfFailed()),
    subscribeFeedReturn(reloadInterviews),
    subscribeWorkspaceSync((patch) => {
      if (!appDataHydrated.get()) return;
      if (patch.op === "interview.upsert") takeInterview(patch.interview as unknown as RegisteredInterview);
      if (patch.op === "interview.removed") dropInterview(patch.interviewId);
      if (patch.op === "app-state.reload" && patch.sections.includes("interviews")) void reloadInterviews();
    }),
  );
}
