/*
 * Gathers what the calendar needs from the session, the interviews and the jobs into one object,
 * so that the calendar gets its stores and actions from a single place. Current values flow in
 * through derived stores, and changes go back through the functions placed beside them. The fields
 * of calendarRequest are spread into the interviews' state, so a seed changed through this object
 * comes back to the calendar as input.
 */
import { derive, patchStore } from "#lib/store";
import type { CalendarInputs } from "../../calendar/calendarInputs";
import { openJobInKestrova } from "../jobs/actions/opening";
import {
  jobProfileActivityByRowId,
  resultsByRowAndProfile,
  takeProfileActivity,
} from "../jobs/records/workingCopies";
import { profiles } from "../profiles/profiles";
import { askWorkspace } from "../session/connection";
import { orgRole, session } from "../session/session";
import { appTimeZone } from "../settings/timeZone";
import { handleJumpToInterview, handleReviewInterview } from "./copilot";
import { calendarRequest, highlightInterview, registeredInterviews } from "./interviews";
import { interviewsLoad, loadInterviewDetail, reloadInterviews, setVisibleRange } from "./loading";
import { handleRegisterInterview, handleRegisterReservation } from "./registration";
import { handleRemoveInterview, saveInterviewUpdate, saveUnderWay } from "./saving";

/** For the calendar's view. */
export const calendarInputs: CalendarInputs = {
  workspace: derive([session, orgRole, appTimeZone], (current, role, timeZone) => ({
    serverUrl: current?.serverUrl ?? "",
    clientId: current?.clientId ?? "",
    currentOrgRole: role,
    timeZone,
  })),
  profiles,
  interviews: {
    ...derive(
      [registeredInterviews, interviewsLoad, calendarRequest, saveUnderWay],
      (list, load, request, save) => ({
        registeredInterviews: list,
        load,
        ...request,
        saveUnderWay: save,
      }),
    ),
    registerInterview: handleRegisterInterview,
    registerReservation: handleRegisterReservation,
    saveInterviewUpdate,
    removeInterview: handleRemoveInterview,
    loadInterviewDetail,
    reloadInterviews,
    // The server does the searching and answers with ids only, which the caller has to match to
    // interviews. A failed request is not caught here and rejects to the caller.
    async searchDescriptions(text) {
      const { interviewIds } = await askWorkspace("GET /api/workspace/interviews/search", {
        query: { text },
      });
      // An answer without ids counts as no match.
      return interviewIds ?? [];
    },
    highlightInterview,
    // Patches the seed alone, so a highlight waiting in the same store is kept.
    changePendingSeed: (pendingInterviewSeed) => patchStore(calendarRequest, { pendingInterviewSeed }),
    // Null stands for no pending seed; the rest of the request stays as it is.
    dismissPendingSeed: () => patchStore(calendarRequest, { pendingInterviewSeed: null }),
    setVisibleRange,
    jumpToInterview: handleJumpToInterview,
    reviewInterview: handleReviewInterview,
  },
  jobs: {
    ...derive([jobProfileActivityByRowId, resultsByRowAndProfile], (activity, results) => ({
      jobProfileActivityByRowId: activity,
      resultsByRowAndProfile: results,
    })),
    mergeJobProfileActivity: takeProfileActivity,
    openJobInKestrova,
  },
};
