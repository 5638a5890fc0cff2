/*
 * Decides what a user may do with interviews and profiles, from who registered the interview, who
 * owns its profile, what was shared and, for some actions, the group role. Several checks first
 * settle ownership and, when it comes out as "collaborator", look further at the profile and its
 * shares. The gates at the end turn the same kind of check into a decision with a sentence, chosen
 * by the first condition that fails. Nothing is stored here, so an answer holds only for the
 * records and role passed in.
 */
import { type AccessAction, roleAllows, roleCanCreateCalendar } from "../people/groupRoles";
import type { RegisteredInterview } from "../records/interviews";
import type { ResumeContent } from "../records/resume";
import { EMPTY_RESUME } from "../resume/content";
import { trimmedText } from "../values";
import {
  type AccessedProfile,
  canProfileAccess,
  captionReviewProfiles,
  isProfileCollaborator,
  isProfileOwner,
  isSharedWith,
  type ProfileAccess,
  profileAccessFor,
} from "./shares";

/**
 * Lets a caller pass on the result of a failed lookup as it is; each check settles for itself what
 * a missing profile means.
 */
type MaybeProfile = AccessedProfile | null | undefined;

export type AccessedInterview = Pick<
  RegisteredInterview,
  "registeredByClientId" | "profileId" | "calendarKind" | "meetingType" | "sessionArtifacts"
>;

// Calendar holds: time blocked for a profile without a job

type CalendarKind = "interview" | "reservation";
type CalendarEntry = Partial<Pick<RegisteredInterview, "calendarKind" | "meetingType">> | null | undefined;

/**
 * Either sign is enough: an entry of kind "interview" whose meeting type is " Reservation " still
 * counts as a hold. A missing entry is an interview.
 */
export function calendarKindOf(interview: CalendarEntry): CalendarKind {
  // Holds saved before they had a kind of their own are told by their meeting type.
  const isHold =
    interview?.calendarKind === "reservation" ||
    trimmedText(interview?.meetingType).toLowerCase() === "reservation";
  return isHold ? "reservation" : "interview";
}

export function isCalendarHold(interview: CalendarEntry): boolean {
  return calendarKindOf(interview) === "reservation";
}

/**
 * The exact opposite of a hold, so null and undefined answer true here.
 */
export function isInterviewEntry(interview: CalendarEntry): boolean {
  return !isCalendarHold(interview);
}

/** Saved with every hold in place of a resume. */
export const PLACEHOLDER_CANDIDATE_RESUME: ResumeContent = { ...EMPTY_RESUME, name: "Candidate Name" };

// Whose interview it is, and what the user may do with it. Without a signed-in client id everything is the user's own.

type InterviewOwnership = "owned" | "collaborator" | "external";

export function interviewOwnership(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
): InterviewOwnership {
  // Trimmed, so " me " matches the client id "me" and a registrant of blanks counts as none.
  const registrant = trimmedText(interview.registeredByClientId);
  if (!clientId || registrant === clientId) return "owned";
  // Another registrant settles it without a look at the profile, so this does not prove that
  // anything was shared; callers must still check that for "collaborator".
  if (registrant) return "collaborator";
  if (!profile) return "external";
  // Reached only when no registrant is recorded. The interview then goes with its profile: the
  // owner's is "owned", a collaborator's "collaborator", and any other "external".
  if (isProfileOwner(profile, clientId)) return "owned";
  return isProfileCollaborator(profile, clientId) ? "collaborator" : "external";
}

export function isExternalInterview(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
): boolean {
  return interviewOwnership(interview, profile, clientId) === "external";
}

export function canRegisterOnSharedProfile(profile: MaybeProfile, clientId: string): boolean {
  return Boolean(profile && isSharedWith(profile, clientId, "canInterview"));
}

export function canEditInterview(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
  role: unknown,
): boolean {
  const ownership = interviewOwnership(interview, profile, clientId);
  // Whoever owns the interview may edit it whatever the role, and an external one is closed to
  // all. The role is asked only for somebody else's interview on the user's own profile; on a
  // shared profile the canInterview flag decides instead.
  if (ownership !== "collaborator") return ownership === "owned";
  return profile && isProfileOwner(profile, clientId)
    ? roleCanCreateCalendar(role)
    : canRegisterOnSharedProfile(profile, clientId);
}

function profileOfInterview<T extends AccessedProfile>(
  interview: AccessedInterview,
  profiles: readonly T[],
): T | undefined {
  const profileId = trimmedText(interview.profileId);
  // A blank profile id finds nothing, even if a profile in the list had an empty id too.
  return profileId ? profiles.find(({ id }) => id === profileId) : undefined;
}

export function ownsInterviewOrProfile(
  interview: AccessedInterview,
  clientId: string,
  profiles: readonly AccessedProfile[] = [],
): boolean {
  // Settled before the lookup, so a registrant needs no profile. With the default empty list this
  // is the only way to a yes for a signed-in user.
  if (!clientId || interview.registeredByClientId === clientId) return true;
  const profile = profileOfInterview(interview, profiles);
  return profile !== undefined && isProfileOwner(profile, clientId);
}

/** Only who registered an interview, or who owns its profile, removes it. */
export function canRemoveInterview(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
  profiles: readonly AccessedProfile[] = [],
): boolean {
  // A list that is not empty takes the place of the single profile. Either way the lookup by id
  // follows, so a profile passed in by itself counts only if the interview names it.
  const known = profiles.length === 0 && profile ? [profile] : profiles;
  return ownsInterviewOrProfile(interview, clientId, known);
}

export function canUseCopilotForProfile(profile: MaybeProfile, clientId: string): boolean {
  // Without a client id the answer is no, unlike in the interview checks, where that makes
  // everything the user's own.
  if (!profile || !clientId) return false;
  return canProfileAccess(profileAccessFor(profile, clientId), "copilot", "read");
}

export function canOpenInterviewInCopilot(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
): boolean {
  // Comes before ownership, so even the user's own hold cannot be joined, though its saved
  // sessions can still be reviewed.
  if (isCalendarHold(interview)) return false;
  const ownership = interviewOwnership(interview, profile, clientId);
  if (ownership !== "collaborator") return ownership === "owned";
  // A session stores its captions; who may only read them has nothing to join.
  return profile ? canProfileAccess(profileAccessFor(profile, clientId), "copilot", "update") : false;
}

export function canReviewInterviewSessions(
  interview: AccessedInterview,
  profile: MaybeProfile,
  clientId: string,
): boolean {
  // The profile is required even for the user's own interview, so one whose profile is gone cannot
  // be reviewed. An absent session list counts as an empty one.
  if (!interview.sessionArtifacts?.length || !profile) return false;
  const ownership = interviewOwnership(interview, profile, clientId);
  if (ownership !== "collaborator") return ownership === "owned";
  return (
    isProfileOwner(profile, clientId) ||
    isSharedWith(profile, clientId, "canReviewCaptions", "canParticipateInterview", "canInterview")
  );
}

/** The interviews whose saved sessions the user may open, of one profile when `profileId` is given. */
export function reviewableInterviews<T extends AccessedInterview>(
  interviews: readonly T[],
  profiles: readonly AccessedProfile[],
  clientId: string,
  profileId = "",
): T[] {
  // Narrows the profiles before the lookup. An interview on a profile left out here gets undefined
  // below and is dropped by the review check.
  const reviewed = captionReviewProfiles(profiles, clientId);
  const wantedId = profileId.trim();
  return interviews.filter((interview) => {
    const profile = profileOfInterview(interview, reviewed);
    // Compares the id of the profile found, not the interview's own text, so " p2 " in the record
    // and " p2 " as the wanted id both meet at "p2". A blank wanted id lets all profiles through.
    const isWanted = !wantedId || profile?.id === wantedId;
    return isWanted && canReviewInterviewSessions(interview, profile, clientId);
  });
}

export function canSeeInterview(
  interview: AccessedInterview,
  profiles: readonly AccessedProfile[],
  clientId: string,
): boolean {
  if (!clientId) return true;
  const profile = profileOfInterview(interview, profiles);
  // The registrant counts only while the profile is unknown; once it is found, owning it or
  // holding one of the three flags decides.
  if (!profile) return interview.registeredByClientId === clientId;
  return (
    isProfileOwner(profile, clientId) ||
    isSharedWith(profile, clientId, "canInterview", "canParticipateInterview", "canViewInterviews")
  );
}

export function canOpenJobsForProfile(profile: MaybeProfile, clientId: string): boolean {
  // Only collaborators can be refused. A missing profile and one the user has no share in both
  // answer true, so this is no test of whether the profile is available.
  if (!profile || !isProfileCollaborator(profile, clientId)) return true;
  return isSharedWith(profile, clientId, "canView", "canApply");
}

// Gates: asked before an action, they answer with the sentence to show when it is refused

export interface AccessDecision {
  allowed: boolean;
  message: string | null;
}

/**
 * Derives both fields from one value, so an allowed decision cannot carry a message and a refused
 * one cannot lack it.
 */
function decide(refusal: string | null): AccessDecision {
  return { allowed: refusal === null, message: refusal };
}

function decideForProfile(
  profile: MaybeProfile,
  clientId: string,
  missingProfile: string,
  refusalFor: (access: ProfileAccess) => string | null,
): AccessDecision {
  // An empty id counts as no profile. This and the unknown access below are settled before
  // refusalFor runs, so a stranger's profile gives the same sentence whatever the role.
  if (!profile?.id) return decide(missingProfile);
  const access = profileAccessFor(profile, clientId);
  const isKnown = access.kind !== "none";
  return decide(isKnown ? refusalFor(access) : "This profile is not available in your workspace.");
}

/**
 * Builds a gate for one action. The group role and the access to the profile must both allow it,
 * and one sentence serves whichever of them fails.
 */
function jobsGate(action: AccessAction, missingProfile: string, refusal: string) {
  return (profile: MaybeProfile, clientId: string, role: unknown): AccessDecision =>
    decideForProfile(profile, clientId, missingProfile, (access) =>
      roleAllows(role, "kestrova", action) && canProfileAccess(access, "kestrova", action) ? null : refusal,
    );
}

export const canOpenGeneratedResume = jobsGate(
  "read",
  "Choose an active profile before opening a generated resume.",
  "You cannot view generated resumes for this profile. Enable Kestrova (apply), View profile, or interview access on the share.",
);

/**
 * Asks for "update", so canView alone is refused here while canApply passes.
 */
export const canUpdateApplicationStatus = jobsGate(
  "update",
  "Choose an active profile before updating application status.",
  "Kestrova (apply) is not enabled for you on this profile. Check the share table: Apply must be on, and your group role must allow Kestrova updates.",
);

export function canRegisterInterview(profile: MaybeProfile, clientId: string, role: unknown): AccessDecision {
  return decideForProfile(profile, clientId, "Select a profile for this interview.", (access) => {
    // The role is asked before the share: when both fail, the user reads about the role, which the
    // profile's owner could not mend by sharing more.
    if (!roleCanCreateCalendar(role)) return "Your group role cannot register interviews on the calendar.";
    return canProfileAccess(access, "calendar", "create")
      ? null
      : "Register & edit interviews is not enabled for you on this profile. Ask the owner to turn it on in profile sharing.";
  });
}

export function canChangeInterview(
  interview: AccessedInterview | null | undefined,
  profile: MaybeProfile,
  clientId: string,
  role: unknown,
): AccessDecision {
  if (!interview) return decide("This interview is not available.");
  // Stricter than canEditInterview by itself: the role is needed even for an interview the user
  // registered. A missing profile does not refuse by itself, so one's own interview can still be
  // changed without it.
  if (!roleCanCreateCalendar(role)) {
    return decide("Your group role cannot change interviews on the calendar.");
  }
  return decide(
    canEditInterview(interview, profile, clientId, role)
      ? null
      : "This interview is read-only for you. Scheduling changes were not shared on this profile.",
  );
}
