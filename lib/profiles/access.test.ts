/*
 * Checks the access rules on small made-up records: who may edit, remove, join, review or see an
 * interview, and which sentence a gate answers with. The builders give an interview and a profile
 * that share the id "p1", so a lookup by profile finds its match unless a case overrides the id.
 * The user is "me", apart from one case with an empty client id, and "ann" is somebody else. The
 * first table packs ownership and rights into one text per case; the last compares whole
 * decisions.
 */
import { describe, expect, test } from "vitest";
import type { SessionArtifact } from "../records/interviews";
import type { SharePermissionFlag } from "../records/profiles";
import {
  type AccessedInterview,
  calendarKindOf,
  canChangeInterview,
  canEditInterview,
  canOpenGeneratedResume,
  canOpenInterviewInCopilot,
  canOpenJobsForProfile,
  canRegisterInterview,
  canRemoveInterview,
  canReviewInterviewSessions,
  canSeeInterview,
  canUpdateApplicationStatus,
  interviewOwnership,
  reviewableInterviews,
} from "./access";
import { type AccessedProfile, expandSharePermissions, NO_SHARE_PERMISSIONS } from "./shares";

/**
 * One saved session lets the review right hang on ownership and sharing; with an empty list
 * canReviewInterviewSessions answers false before it looks at either.
 */
const session: SessionArtifact = {
  id: "s1",
  interviewId: "i1",
  startedAt: 1,
  lineCount: 3,
  captionsOnServer: true,
};
/**
 * Fields given by a case win because they are spread last: a meetingType of " Reservation "
 * replaces "Screening" and turns the entry into a hold.
 */
const interview = (
  registeredByClientId: string,
  fields: Partial<AccessedInterview> = {},
): AccessedInterview => ({
  registeredByClientId,
  profileId: "p1",
  meetingType: "Screening",
  sessionArtifacts: [session],
  ...fields,
});
/**
 * Starts from no permissions and switches on the named flags before they are expanded. Without
 * flags it gives a collaborator to whom nothing is shared, which is not the same as the stranger
 * below.
 */
const shared = (...flags: SharePermissionFlag[]): AccessedProfile => ({
  id: "p1",
  profileAccess: "collaborator",
  sharePermissions: expandSharePermissions({
    ...NO_SHARE_PERMISSIONS,
    ...Object.fromEntries(flags.map((flag) => [flag, true])),
  }),
});
const own: AccessedProfile = { id: "p1", profileAccess: "owner" };
/**
 * Has no profileAccess, so the gates answer that the profile is not available, where shared() gets
 * as far as the refusal about sharing.
 */
const stranger: AccessedProfile = { id: "p1", sharePermissions: NO_SHARE_PERMISSIONS };

describe("what the user may do with an interview", () => {
  // The role reaches only canEditInterview, so going from "profile_manager" to "member" on a
  // teammate's interview costs "edit" and nothing else. With canParticipateInterview even the role
  // "owner" does not bring "edit", because on a shared profile the canInterview flag decides that.
  test.each<[string, AccessedInterview, AccessedProfile | null, string, string]>([
    ["my own", interview(" me "), null, "profile_manager", "owned: edit copilot"],
    ["mine, on my profile", interview("me"), own, "member", "owned: edit remove copilot review see"],
    [
      "a teammate's, on my profile",
      interview("ann"),
      own,
      "profile_manager",
      "collaborator: edit remove copilot review see",
    ],
    [
      "the same with a lesser role",
      interview("ann"),
      own,
      "member",
      "collaborator: remove copilot review see",
    ],
    [
      "shared to register",
      interview("ann"),
      shared("canInterview"),
      "member",
      "collaborator: edit copilot review see",
    ],
    [
      "shared to take part",
      interview("ann"),
      shared("canParticipateInterview"),
      "owner",
      "collaborator: copilot review see",
    ],
    ["shared to look at", interview("ann"), shared("canViewInterviews"), "owner", "collaborator: see"],
    ["a stranger's", interview(""), stranger, "owner", "external:"],
    [
      "a hold of mine",
      interview("me", { meetingType: " Reservation " }),
      own,
      "owner",
      "owned: edit remove review see",
    ],
  ])("%s", (_name, entry, profile, role, expected) => {
    // canSeeInterview searches a list by id, so a missing profile must become an empty list; a
    // null inside it would make the lookup throw.
    const profiles = profile ? [profile] : [];
    const rights = {
      edit: canEditInterview(entry, profile, "me", role),
      remove: canRemoveInterview(entry, profile, "me"),
      copilot: canOpenInterviewInCopilot(entry, profile, "me"),
      review: canReviewInterviewSessions(entry, profile, "me"),
      see: canSeeInterview(entry, profiles, "me"),
    };
    // Keeps the order of the object above, which the expected texts must follow. Through
    // canViewInterviews only "see" is true, giving "collaborator: see"; with no rights at all
    // "external:" stands without a trailing space.
    const allowed = Object.entries(rights).flatMap(([name, isAllowed]) => (isAllowed ? [name] : []));
    expect([`${interviewOwnership(entry, profile, "me")}:`, ...allowed].join(" ")).toBe(expected);
  });

  test("saved sessions to review, of one profile or all", () => {
    const interviews = [
      interview("me"),
      interview("me", { sessionArtifacts: [] }),
      interview("ann", { profileId: " p2 " }),
      interview("me", { profileId: "gone" }),
    ];
    // The second profile gets the id "p2", which the third interview, stored with " p2 ", matches
    // after trimming.
    const profiles = [own, { ...shared("canReviewCaptions"), id: "p2" }];
    // The second interview has no sessions. The fourth names a profile that is not in the list,
    // and having registered it is not enough, as a review needs the profile.
    expect(reviewableInterviews(interviews, profiles, "me")).toEqual([interviews[0], interviews[2]]);
    expect(reviewableInterviews(interviews, profiles, "me", " p2 ")).toEqual([interviews[2]]);
  });

  test("a hold is told by its kind or, in older records, by its meeting type", () => {
    expect(calendarKindOf({ calendarKind: "reservation", meetingType: "" })).toBe("reservation");
    expect(calendarKindOf({ meetingType: " Reservation " })).toBe("reservation");
    expect(calendarKindOf(undefined)).toBe("interview");
  });

  test("jobs of a shared profile open for those who may see or use it", () => {
    // Only a collaborator can be refused here, and shared() is the one without canView or
    // canApply; null and the stranger pass because they are no collaborators.
    const profiles = [null, own, stranger, shared(), shared("canApply")];
    expect(profiles.map((profile) => canOpenJobsForProfile(profile, "me"))).toEqual([
      true,
      true,
      true,
      false,
      true,
    ]);
  });
});

describe("refusals say what is missing", () => {
  const unavailable = "This profile is not available in your workspace.";

  // The decisions are computed while the table is built, before a case runs, so a gate that throws
  // stops the whole file from being collected and not just one case.
  test.each<[string, { message: string | null }, string | null]>([
    [
      "resume, no profile",
      canOpenGeneratedResume(null, "me", "owner"),
      "Choose an active profile before opening a generated resume.",
    ],
    ["resume, a stranger's", canOpenGeneratedResume(stranger, "me", "owner"), unavailable],
    [
      "resume, nothing shared",
      canOpenGeneratedResume(shared(), "me", "owner"),
      "You cannot view generated resumes for this profile. Enable Kestrova (apply), View profile, or interview access on the share.",
    ],
    ["resume, analytics shared", canOpenGeneratedResume(shared("canViewAnalytics"), "me", "member"), null],
    [
      "status, only viewing shared",
      canUpdateApplicationStatus(shared("canView"), "me", "owner"),
      "Kestrova (apply) is not enabled for you on this profile. Check the share table: Apply must be on, and your group role must allow Kestrova updates.",
    ],
    ["status, applying shared", canUpdateApplicationStatus(shared("canApply"), "me", "member"), null],
    [
      "interview, a stranger's before the role",
      canRegisterInterview(stranger, "me", "job_search_specialist"),
      unavailable,
    ],
    [
      "interview, role",
      canRegisterInterview(own, "me", "member"),
      "Your group role cannot register interviews on the calendar.",
    ],
    [
      "interview, only taking part shared",
      canRegisterInterview(shared("canParticipateInterview"), "me", "manager"),
      "Register & edit interviews is not enabled for you on this profile. Ask the owner to turn it on in profile sharing.",
    ],
    ["interview, nobody signed in", canRegisterInterview(shared(), "", "manager"), null],
    [
      "change, no interview",
      canChangeInterview(null, own, "me", "owner"),
      "This interview is not available.",
    ],
    [
      "change, role, even of one's own",
      canChangeInterview(interview("me"), own, "me", "job_search_specialist"),
      "Your group role cannot change interviews on the calendar.",
    ],
    [
      "change, not shared",
      canChangeInterview(interview("ann"), shared("canViewInterviews"), "me", "owner"),
      "This interview is read-only for you. Scheduling changes were not shared on this profile.",
    ],
  ])("%s", (_name, decision, message) => {
    // Both fields follow from the one expected message: null must come with allowed true, a
    // sentence with allowed false.
    expect(decision).toEqual({ allowed: message === null, message });
  });
});
