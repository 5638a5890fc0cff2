/** New interviews, their next rounds, and holds. */

import { hasRegisteredInterview, profileDisplayName, resolveProfileRef } from "#client/interviews/rows";
import type { NewInterview } from "#lib/api/interviews";
import { DEFAULT_DURATION_MINUTES, storedDuration } from "#lib/interviews/list";
import { isolated } from "#lib/isolated";
import { canRegisterInterview, PLACEHOLDER_CANDIDATE_RESUME } from "#lib/profiles/access";
import { interviewProfiles } from "#lib/profiles/shares";
import type { RegisteredInterview } from "#lib/records/interviews";
import type { ResumeProfile } from "#lib/records/profiles";
import { firstText } from "#lib/values";
import type { HoldDetails, InterviewMeetingDetails, InterviewSeed } from "../../calendar/calendarInputs";
import { profiles } from "../profiles/profiles";
import { askWorkspace } from "../session/connection";
import { clientId, orgRole } from "../session/session";
import { showToast } from "../toast";
import { findInterview, forgetRemoval, registeredInterviews } from "./interviews";
import { completeInterview } from "./loading";
import { interviewSaveGuard, refused, sendInterview } from "./saving";

const ownProfiles = () => interviewProfiles(profiles.get(), clientId.get());

/** Whether the person may put something on this profile's calendar. If not, they are told why. */
export function mayRegisterFor(profile: ResumeProfile | undefined): boolean {
  const { allowed, message } = canRegisterInterview(profile, clientId.get(), orgRole.get());
  return allowed || refused(message);
}

/** The server has the resume and the description of a job's interview already. */
function stripLinkedInterviewContent(interview: NewInterview): NewInterview {
  const { resumeJson, jobDescription, ...rest } = interview;
  const rowId = interview.rowId.trim();
  const isLinked = rowId !== "" && !rowId.startsWith("manual-") && interview.profileId.trim() !== "";
  return isLinked && interview.calendarKind !== "reservation" ? rest : interview;
}

async function create(
  profile: ResumeProfile,
  fields: Omit<NewInterview, "profileId" | "profileName">,
  success: string,
): Promise<true> {
  const record = {
    ...fields,
    profileId: profile.id,
    profileName: profileDisplayName(profile) || "Profile",
    durationMinutes: storedDuration(fields.durationMinutes) ?? DEFAULT_DURATION_MINUTES,
  };
  const body = stripLinkedInterviewContent(record);
  forgetRemoval(record.id);
  await sendInterview("register", () => askWorkspace("POST /api/interviews", { body }));
  showToast(success, "success");
  return true;
}

/** A next round is about the same job, with the same resume, and takes its place in the chain. */
async function roundAfter(parent: RegisteredInterview) {
  const whole = await completeInterview(parent);
  const { rowId, jobDescription, resumeJson, sourceUrl } = whole;
  return {
    ...(whole.detailsLoaded !== false && { rowId, jobDescription, resumeJson, sourceUrl }),
    chainRootId: parent.chainRootId ?? parent.id,
    parentInterviewId: parent.id,
    roundNumber: (parent.roundNumber ?? 1) + 1,
  };
}

export function handleRegisterInterview(
  seed: InterviewSeed,
  scheduleIso: string,
  details: InterviewMeetingDetails,
  { id, parentInterviewId }: { id: string; parentInterviewId?: string },
): Promise<boolean> {
  return interviewSaveGuard("registering", async () => {
    if (!clientId.get()) return refused("Sign in again before registering an interview.", "error");
    const profile = resolveProfileRef(ownProfiles(), seed);
    if (!profile) return refused("Select a profile for this interview.", "error");
    if (!mayRegisterFor(profile)) return false;
    const { rowId, personalNote, sourceUrl, resumeJson, jobDescription } = seed;
    const parent = parentInterviewId ? findInterview(parentInterviewId) : undefined;
    if (parentInterviewId && !parent) return refused("This interview is not available.");
    // Its own first try, whose answer was lost, is no other one.
    const others = registeredInterviews.get().filter((known) => known.id !== id);
    if (!parent && hasRegisteredInterview(others, rowId, profile.id, profiles.get(), clientId.get())) {
      return refused("This profile already has an interview registered for this job.");
    }
    const title = firstText(seed.jobTitle, "Interview");
    return create(
      profile,
      {
        ...details,
        id,
        meetingLanguages: details.meetingLanguages.length > 0 ? details.meetingLanguages : ["en"],
        rowId,
        title,
        personalNote,
        scheduleIso,
        sourceUrl,
        resumeJson,
        jobDescription,
        ...(parent ? await roundAfter(parent) : { roundNumber: 1 }),
      },
      `Interview registered: ${isolated(title)}${parent ? " (next round)" : ""}`,
    );
  });
}

export function handleRegisterReservation(scheduleIso: string, hold: HoldDetails): Promise<boolean> {
  return interviewSaveGuard("saving", async () => {
    if (!clientId.get()) return refused("Sign in again before saving a calendar hold.", "error");
    const profile = resolveProfileRef(ownProfiles(), hold);
    if (!profile) return refused("Select a profile for this hold.", "error");
    if (!mayRegisterFor(profile)) return false;
    const title = firstText(hold.title, "Reserved");
    return create(
      profile,
      {
        id: hold.id,
        calendarKind: "reservation",
        rowId: "",
        title,
        meetingType: "Reservation",
        meetingMode: "desktop-call",
        meetingLanguages: ["en"],
        scheduleIso,
        durationMinutes: hold.durationMinutes,
        jobDescription: "",
        resumeJson: PLACEHOLDER_CANDIDATE_RESUME,
      },
      `Calendar hold saved: ${title}`,
    );
  });
}
