/*
 * Builds the parts of the calendar's page around one view and hands them to components through a
 * context. While it runs, it passes the visible range to the interviews and answers two kinds of
 * request found there: an interview to highlight, and a seed for a new registration. Both are
 * looked at again whenever the interviews or the open form change, so a request that cannot be met
 * yet simply waits.
 */
import { createContext, useContext } from "react";
import { hasRegisteredInterview, isLiveJobRowId, registeredInterviewsForRow } from "#client/interviews/rows";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { KeyValueStorage } from "#lib/storage";
import { onChange, together } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import { createForms } from "../forms/forms";
import { createGoogle } from "../google/google";
import { createDrags } from "../grid/drags";
import { profileKeyOf } from "../model/entries";
import { createAgenda } from "./agenda";
import { createShown } from "./shown";
import { createView } from "./view";

export type Calendar = ReturnType<typeof createCalendar>;

/** All that the page holds while it is shown. Nothing runs until `start`, which returns what stops it. */
export function createCalendar(inputs: CalendarInputs, storage: KeyValueStorage | null) {
  const { interviews, profiles, workspace } = inputs;
  // The order is bound: each part is given the ones it builds on, such as the drags, which need
  // the forms and the agenda.
  const view = createView(inputs, storage);
  const shown = createShown(inputs, view);
  const agenda = createAgenda(inputs, view);
  const forms = createForms(inputs, view, agenda);
  const drags = createDrags(inputs, view, agenda, forms);
  const google = createGoogle(inputs, view, storage);

  // Selecting alone is not enough, as the profile may be hidden or the time out of view; `uncover`
  // gets both.
  function showInterview(interview: RegisteredInterview): void {
    const { id, scheduleIso } = interview;
    interviews.dismissPendingSeed();
    view.selectedId.set(id);
    view.uncover({ profileKey: profileKeyOf(interview), scheduleIso });
  }

  // Closing a form runs the requests again. Without this token, a seed still pending would open
  // its form anew at once.
  let handledToken = "";

  /** A registration that began at a job opens its form, unless the job has its interview by now. */
  function takePendingSeed(): void {
    const { pendingInterviewSeed: seed, registeredInterviews: all } = interviews.get();
    if (!seed) return;
    const { rowId, profileId } = seed;
    const { clientId } = workspace.get();
    if (isLiveJobRowId(rowId) && hasRegisteredInterview(all, rowId, profileId, profiles.get(), clientId)) {
      const ofRow = registeredInterviewsForRow(all, rowId, clientId, profiles.get());
      // Failing an interview with the seed's own profile id, the first of the job is shown. The
      // `!` relies on the check above having found one.
      showInterview(ofRow.find((interview) => interview.profileId === profileId) ?? ofRow[0]!);
    } else if (seed.token !== handledToken && !forms.open.get()) {
      handledToken = seed.token;
      forms.startSeededForm(seed);
    }
  }

  /** One that is not there yet is waited for, and so is the end of a form. */
  function takeHighlight(): void {
    const { interviewHighlightId, registeredInterviews: all } = interviews.get();
    const wanted =
      interviewHighlightId && !forms.open.get() && all.find(({ id }) => id === interviewHighlightId);
    if (!wanted) return;
    // Cleared before it is shown, so that later changes do not bring the calendar back to it.
    interviews.highlightInterview(null);
    showInterview(wanted);
  }

  function start(): () => void {
    // The highlight goes first: a form opened for the seed would hold it back until that form
    // closed.
    const takeRequests = () => {
      takeHighlight();
      takePendingSeed();
    };
    // Requests and a range may be there before anything is subscribed, so both are taken once by
    // hand.
    takeRequests();
    interviews.setVisibleRange(view.range.get());
    // `drags.cancel` and the last function are handed over uncalled: they do their work at the
    // stop, when the interviews are told that no range is visible.
    return together(
      onChange(view.range, (range) => interviews.setVisibleRange(range)),
      interviews.subscribe(takeRequests),
      forms.open.subscribe(takeRequests),
      view.followClock(),
      shown.follow(),
      google.follow(),
      drags.cancel,
      () => interviews.setVisibleRange(null),
    );
  }

  return { inputs, view, shown, agenda, forms, drags, google, start };
}

/**
 * Null stands for "no page around", which `useCalendar` turns into an error instead of handing it
 * to a component.
 */
export const CalendarContext = createContext<Calendar | null>(null);

export function useCalendar(): Calendar {
  const calendar = useContext(CalendarContext);
  if (!calendar) throw new Error("useCalendar must be used inside the calendar's page.");
  return calendar;
}
