/** Changes of interviews on their way to the server. Each answers whether it was saved, and has said why if not. */

import { findInterviewProfile } from "#client/interviews/rows";
import type { ToastVariant } from "#client/ui/toastBus";
import type { InterviewDetails } from "#lib/api/interviews";
import type { Edits } from "#lib/mergeEdits";
import { canChangeInterview, ownsInterviewOrProfile } from "#lib/profiles/access";
import type { RegisteredInterview } from "#lib/records/interviews";
import { derive } from "#lib/store";
import type { InterviewsState } from "../../calendar/calendarInputs";
import { sendEdit } from "../edits";
import { profiles } from "../profiles/profiles";
import { askPerson, openQuestion, type Question } from "../question";
import { askWorkspace, recordSuccess, workspaceTarget } from "../session/connection";
import { clientId, orgRole } from "../session/session";
import { workspaceStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { asksBeforeLeaving } from "../workspace/leaving";
import {
  activeInterview,
  dropInterview,
  findInterview,
  movesUnderWay,
  storedInterviews,
  takeInterview,
} from "./interviews";
import { loadInterviewDetail, refreshRegisteredInterviews } from "./loading";

type SaveKind = NonNullable<InterviewsState["saveUnderWay"]>;

const guardedSave = workspaceStore<SaveKind | null>(() => null);

/** Blocks the calendar, but not while the person is asked about the save. */
export const saveUnderWay = derive([guardedSave, movesUnderWay, openQuestion], (kind, moves, question) =>
  question ? null : (kind ?? (moves.length > 0 ? "saving" : null)),
);

/** Says why nothing is done. */
export function refused(reason: string | null, variant: ToastVariant = "info"): false {
  if (reason) showToast(reason, variant);
  return false;
}

/** One save at a time: a second is refused, not queued. */
export async function interviewSaveGuard(kind: SaveKind, save: () => Promise<boolean>): Promise<boolean> {
  if (guardedSave.get()) return refused("Please wait — interview save already in progress.");
  guardedSave.set(kind);
  try {
    return await save();
  } catch (error) {
    showFailure(error, "Interview save failed.");
    return false;
  } finally {
    guardedSave.set(null);
  }
}

async function send<Reply>(
  action: "register" | "update" | "remove",
  request: () => Promise<Reply>,
): Promise<Reply> {
  if (!workspaceTarget()) throw new Error(`Organization context is required to ${action} interviews.`);
  const reply = await request();
  recordSuccess();
  return reply;
}

/** Sends a record or a change, and takes over what the server made of it. */
export async function sendInterview(
  action: "register" | "update",
  request: () => Promise<{ interview?: RegisteredInterview }>,
): Promise<true> {
  const before = storedInterviews.get();
  const { interview } = await send(action, request);
  if (!interview) throw new Error("Interview save failed.");
  const [known, current] = [before, storedInterviews.get()].map((list) =>
    list.find(({ id }) => id === interview.id),
  );
  takeInterview(interview);
  // Word of a colleague's change came first. Whether the answer knows of it only the server can tell.
  if (current !== known) loadInterviewDetail(interview.id).catch(() => {});
  return true;
}

type Changes = Edits<Partial<InterviewDetails>>;

function sendChanges(id: string, { base, edited }: Changes): Promise<true> {
  return sendInterview("update", () =>
    sendEdit((replace) =>
      askWorkspace("PATCH /api/interviews/:id", { id, body: { ...edited, base, replace } }),
    ),
  );
}

function isScheduleOnly(details: object): boolean {
  const fields = Object.keys(details);
  return fields.length > 0 && fields.every((field) => field === "scheduleIso" || field === "durationMinutes");
}

/** A drag shows at once, and does not wait for other saves. */
async function moveInterview(interview: RegisteredInterview, { base, edited }: Changes): Promise<boolean> {
  const { id, durationMinutes } = interview;
  const move = { id, patch: edited };
  movesUnderWay.set((moves) => [...moves, move]);
  try {
    return await sendChanges(id, {
      base: { durationMinutes, ...base },
      edited: { durationMinutes, ...edited },
    });
  } catch (error) {
    showFailure(error, "Interview schedule could not be saved.");
    void refreshRegisteredInterviews();
    return false;
  } finally {
    movesUnderWay.set((moves) => moves.filter((other) => other !== move));
  }
}

export async function saveInterviewUpdate(id: string, changes: Changes): Promise<boolean> {
  const interview = findInterview(id);
  const profile = interview && findInterviewProfile(interview, profiles.get());
  const { allowed, message } = canChangeInterview(interview, profile, clientId.get(), orgRole.get());
  if (!interview || !allowed) return refused(message);
  return isScheduleOnly(changes.edited)
    ? moveInterview(interview, changes)
    : interviewSaveGuard("saving", () => sendChanges(id, changes));
}

const LOSING_CAPTIONS = {
  title: "Remove this interview with its saved sessions?",
  text: "The captions of its call are deleted with it. This cannot be undone.",
  confirmLabel: "Remove",
  danger: true,
};

const LOSING_CALL = {
  ...LOSING_CAPTIONS,
  title: "Remove the interview of the running call?",
  text: "The call's captions and recording stop here, and its captions are deleted. This cannot be undone.",
};

function whatIsLost({ id, sessionArtifacts }: RegisteredInterview): Question | null {
  if (activeInterview.get()?.id === id && asksBeforeLeaving()) return LOSING_CALL;
  return sessionArtifacts?.length ? LOSING_CAPTIONS : null;
}

export async function handleRemoveInterview(id: string): Promise<boolean> {
  const interview = findInterview(id);
  if (!interview) return false;
  if (!ownsInterviewOrProfile(interview, clientId.get(), profiles.get())) {
    return refused("Only the teammate who registered this interview, or the profile owner, can remove it.");
  }
  const question = whatIsLost(interview);
  if (question && !(await askPerson(question))) return false;
  return interviewSaveGuard("saving", async () => {
    await send("remove", () => askWorkspace("DELETE /api/interviews/:id", { id }));
    dropInterview(id);
    activeInterview.set((active) => (active?.id === id ? null : active));
    void refreshRegisteredInterviews();
    return true;
  });
}
