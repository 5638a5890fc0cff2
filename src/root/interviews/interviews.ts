/** The interviews and holds of the open workspace, as this window has them. */

import { removeDraftsOf } from "#client/drafts";
import { mergeInterviewPatch, upsertRegisteredInterview, withKnown } from "#lib/interviews/list";
import type { RegisteredInterview } from "#lib/records/interviews";
import { derive, patchStore } from "#lib/store";
import type { InterviewSeed } from "../../calendar/calendarInputs";
import { workspaceStore } from "../stores";

/** As the server has told them. */
export const storedInterviews = workspaceStore<readonly RegisteredInterview[]>(() => []);

interface Move {
  id: string;
  patch: Partial<RegisteredInterview>;
}

/** Drags that the server has not answered yet. They lie over its records, so one that fails just goes. */
export const movesUnderWay = workspaceStore<readonly Move[]>(() => []);

function withMoves(interview: RegisteredInterview, moves: readonly Move[]): RegisteredInterview {
  return moves.reduce(
    (moved, { id, patch }) => (id === interview.id ? mergeInterviewPatch(moved, patch) : moved),
    interview,
  );
}

export const registeredInterviews = derive([storedInterviews, movesUnderWay], (stored, moves) =>
  moves.length > 0 ? stored.map((interview) => withMoves(interview, moves)) : stored,
);

export function findInterview(id: string): RegisteredInterview | undefined {
  return registeredInterviews.get().find((interview) => interview.id === id);
}

/** When each that was removed had been registered. */
export const removedInterviews = workspaceStore<ReadonlyMap<string, number>>(() => new Map());

/** Late word of one must not bring it back. Whoever never got an answer may have registered it anew, though. */
export function isRemoved({ id, createdAt }: RegisteredInterview): boolean {
  const registeredAt = removedInterviews.get().get(id);
  return registeredAt !== undefined && !(createdAt > registeredAt);
}

/** What the Co-pilot works on. A call that has begun goes on when a teammate removes it from the calendar. */
export const activeInterview = workspaceStore<RegisteredInterview | null>(() => null);

/** Changes it in the list, and in the Co-pilot. */
export function changeInterview(
  id: string,
  change: (interview: RegisteredInterview) => RegisteredInterview,
): void {
  storedInterviews.set((stored) =>
    stored.map((interview) => (interview.id === id ? change(interview) : interview)),
  );
  activeInterview.set((active) => (active?.id === id ? change(active) : active));
}

/** For one whose form is sent again: what was removed before is not what it registers now. */
export function forgetRemoval(id: string): void {
  removedInterviews.set((removed) => new Map([...removed].filter(([other]) => other !== id)));
}

/** Takes over one that the server has sent. */
export function takeInterview(sent: RegisteredInterview): void {
  if (isRemoved(sent)) return;
  if (findInterview(sent.id)) changeInterview(sent.id, (known) => withKnown(sent, known));
  else storedInterviews.set((stored) => upsertRegisteredInterview(stored, sent));
}

export function dropInterview(id: string): void {
  const registeredAt =
    findInterview(id)?.createdAt ?? removedInterviews.get().get(id) ?? Number.POSITIVE_INFINITY;
  removedInterviews.set((removed) => new Map(removed).set(id, registeredAt));
  storedInterviews.set((stored) => stored.filter((interview) => interview.id !== id));
  removeDraftsOf(id);
}

// What other views ask the calendar to show

export const calendarRequest = workspaceStore<{
  pendingInterviewSeed: InterviewSeed | null;
  interviewHighlightId: string | null;
}>(() => ({ pendingInterviewSeed: null, interviewHighlightId: null }));

export function highlightInterview(interviewHighlightId: string | null): void {
  patchStore(calendarRequest, { interviewHighlightId });
}
