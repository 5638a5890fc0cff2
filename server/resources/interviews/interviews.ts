/*
 * Serves the interviews of an organisation's calendar: listing, searching, creating, changing and
 * removing them, and telling other open windows and inboxes about it. Each route asks
 * interviewFilter, directly or through find, whether the member may see an interview before it
 * answers with it, and the changing routes check further rights after that. Creating and changing
 * end in saveInterview, removing in removeInterviews; both write to the store first, then send
 * live messages, then have the job badges counted anew. The stored isUntouched flag links creating
 * and changing: it decides whether a form sent twice may replace its first attempt.
 */
import type { InterviewApi } from "#lib/api/interviews";
import { isInterviewBetween } from "#lib/interviews/list";
import { isolated } from "#lib/isolated";
import { roleAllows } from "#lib/people/groupRoles";
import {
  canEditInterview,
  canRemoveInterview,
  canReviewInterviewSessions,
  canSeeInterview,
  isInterviewEntry,
} from "#lib/profiles/access";
import { labelWithPerson } from "#lib/profiles/names";
import type { RegisteredInterview } from "#lib/records/interviews";
import { formatDateTimeInZone } from "#lib/time/dateTexts";
import { trimmedText } from "#lib/values";
import type { Data, Member, StoredInterview } from "../../data";
import { change } from "../../frame/live";
import { inPieces } from "../../frame/pieces";
import { refuse } from "../../frame/refusals";
import { profilesSeenBy, requireProfile, requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { sessionsLeftBy, withSessionsFor } from "../copilotSessions/access";
import { removeCopilotSessions } from "../copilotSessions/copilotSessionRecords";
import { announceActivity } from "../jobs/activity";
import { notify } from "../notifications";
import { newInterview, withChanges } from "./interviewRecords";

/** Whether the member may see an interview in the calendar, or open its saved sessions in the Co-pilot. */
export function interviewFilter(data: Data, member: Member): (interview: RegisteredInterview) => boolean {
  // A role without the right to read the calendar gets a filter that refuses each interview,
  // whatever its profile would allow.
  if (!roleAllows(member.role, "calendar", "read")) return () => false;
  const { clientId } = member;
  // The profiles are fetched once for the filter, not once per interview, so one filter can go
  // through a whole list. Build a new one for each request or reader, because it keeps the rights
  // it started with.
  const profiles = profilesSeenBy(data, member);
  return (interview) => {
    // This stays undefined when the interview belongs to a profile outside the member's view, and
    // canReviewInterviewSessions has to cope with that.
    const profile = profiles.find(({ id }) => id === interview.profileId);
    return (
      canSeeInterview(interview, profiles, clientId) ||
      canReviewInterviewSessions(interview, profile, clientId)
    );
  };
}

/** Puts a new interview into the inboxes of the others who may see it. */
export function announceInterview(
  server: Server,
  { orgId, clientId: actorId }: Member,
  interview: RegisteredInterview,
): void {
  const { id: interviewId, title, companyName, profileName, profileId, scheduleIso } = interview;
  const { data } = server;
  // A part that comes out empty is dropped before joining, so an interview without a company reads
  // as its title alone, with no dangling " at ".
  const subject = [title, companyName].map(isolated).filter(Boolean).join(" at ");
  // The label comes from the profile as it is now. The name kept in the interview steps in when
  // the profile can't be found.
  const profile = data.profiles.find({ orgId, id: profileId })?.content;
  const candidate = profile ? labelWithPerson(profile) : profileName;
  for (const teammate of data.members.list({ orgId })) {
    // The filter is built for each teammate in turn, so a notice reaches nobody who couldn't open
    // the interview it speaks of.
    if (teammate.clientId === actorId || !interviewFilter(data, teammate)(interview)) continue;
    // The date in the text is written in the recipient's time zone, not the sender's, and in UTC
    // when the account or its setting is missing.
    const { calendarTimezone = "UTC" } = data.accounts.find({ id: teammate.clientId })?.settings ?? {};
    notify(server, teammate.clientId, {
      orgId,
      type: "interview_registered",
      actorId,
      about: { interviewId, profileId, scheduleIso, registeredByClientId: actorId },
      // The inbox shows titles alone until one is pointed at.
      title: `Interview: ${subject}`,
      body: `Interview on ${formatDateTimeInZone(scheduleIso, calendarTimezone)}: ${subject}, for ${isolated(candidate)}`,
    });
  }
}

/** Stores it and tells the others. The sender has it from the answer, with more than they get. */
export function saveInterview(
  server: Server,
  stored: StoredInterview,
  senderId: string,
): RegisteredInterview {
  const { data, live } = server;
  const { orgId, id, interview } = data.interviews.put(stored);
  live.tell((reader) => {
    // This leaves out the sender's session, not the person: another session of the same member
    // still gets the change.
    if (reader.orgId !== orgId || reader.sessionId === senderId) return undefined;
    const member = data.members.find({ orgId, clientId: reader.clientId });
    // Readers get the light record held in memory. The full one returned by put goes back to the
    // caller alone.
    const light = data.interviews.held(orgId).get(id);
    const isTheirs = member && light && interviewFilter(data, member)(light);
    return isTheirs
      ? change("interview.upsert", { interview: withSessionsFor(data, member, light) })
      : undefined;
  });
  // This has to follow put, because the badges are counted from the interviews held in the store.
  // Called earlier, it would send the counts from before the change.
  announceActivity(server, orgId, [interview.rowId]);
  return interview;
}

export function interviewRoutes(server: Server): void {
  const { routes, data } = server;

  /** By the light record, which is made anew with every change: a description is read from the disk once. */
  const descriptions = new WeakMap<RegisteredInterview, string>();

  // A missing interview and one the member may not see are refused alike, so the answer doesn't
  // reveal that a hidden one exists.
  const find = (member: Member, id: string): StoredInterview => {
    const stored = data.interviews.find({ orgId: member.orgId, id });
    if (!stored || !interviewFilter(data, member)(stored.interview)) throw refuse("INTERVIEW_NOT_FOUND");
    return stored;
  };

  /**
   * Whoever never got the answer sends the form once more. The first one must neither stay nor stand in its way, unless
   * somebody has worked on it since.
   */
  const withdrawAttempt = ({ orgId, clientId }: Member, id: string, profileId: string): boolean => {
    const stored = data.interviews.find({ orgId, id });
    // No record under this id is the ordinary case of a form sent for the first time.
    if (!stored) return false;
    const { interview, isUntouched } = stored;
    const isAttempt = interview.registeredByClientId === clientId && interview.profileId === profileId;
    // The record gives way only if the same person registered it for the same profile, no PATCH
    // has touched it and no sessions hang on it. In each other case the request ends with a 409
    // and the stored interview stays.
    if (!isAttempt || !isUntouched || interview.sessionArtifacts?.length) {
      throw refuse(409, "This is in the calendar already.");
    }
    data.interviews.remove({ orgId, id });
    return true;
  };

  routes.member<InterviewApi>(
    {
      "GET /api/workspace/interviews": ({ member, query }) => {
        const isVisible = interviewFilter(data, member);
        // A missing or unreadable date parses to NaN, which leaves that end of the range open.
        // Without either date the whole calendar is wanted.
        const from = Date.parse(query.rangeStartIso ?? "") || Number.NEGATIVE_INFINITY;
        const to = Date.parse(query.rangeEndIso ?? "") || Number.POSITIVE_INFINITY;
        const isWanted = (interview: RegisteredInterview) =>
          isInterviewBetween(interview, from, to) &&
          (query.onlyWithSessions !== "1" || Boolean(interview.sessionArtifacts?.length));
        // Both filters judge the record as withSessionsFor returns it for this member, so
        // onlyWithSessions goes by those sessions and not by the ones in the store. Moving that
        // step to the end could change which interviews are found.
        const interviews = [...data.interviews.held(member.orgId).values()]
          .map((interview) => withSessionsFor(data, member, interview))
          .filter(isWanted)
          .filter(isVisible);
        return { state: { interviews } };
      },

      "GET /api/workspace/interviews/search": async ({ member, query }) => {
        const { orgId } = member;
        // Both sides are compared in lower case. An empty search text is contained in every
        // description and so finds each visible interview.
        const wanted = trimmedText(query.text).toLowerCase();
        const holdsText = (light: RegisteredInterview) => {
          // The light record serves as the key, while the description is taken from the full
          // record. A missing one is remembered as an empty text, which ?? accepts, so it isn't
          // looked up again.
          const description =
            descriptions.get(light) ??
            (data.interviews.find({ orgId, id: light.id })?.interview.jobDescription ?? "").toLowerCase();
          descriptions.set(light, description);
          return description.includes(wanted);
        };
        // Visibility is settled before any description is read, which spares the disk reads for
        // interviews that couldn't be in the answer.
        const visible = [...data.interviews.held(orgId).values()].filter(interviewFilter(data, member));
        // After a start all of them are read from the disk.
        const found = await inPieces(visible, (light) => (holdsText(light) ? [light.id] : []));
        return { interviewIds: found.flat() };
      },

      "GET /api/interviews/:id": ({ member, params }) => ({
        interview: withSessionsFor(data, member, find(member, params.id).interview),
      }),

      "POST /api/interviews": ({ member, session, body }) => {
        const profile = requireProfile(data, member, trimmedText(body.profileId), "calendar", "create");
        const parentId = trimmedText(body.parentInterviewId);
        // The parent goes through find as well, so naming one that the member can't see refuses
        // the whole request.
        const parent = parentId ? find(member, parentId).interview : undefined;
        // This deletes the earlier attempt, so it comes after the checks of profile and parent: a
        // request refused by those leaves the first one in place.
        const isRepeated = withdrawAttempt(member, trimmedText(body.id), profile.id);
        const interview = newInterview(server, member, profile, body, parent);
        // A repeated form isn't announced again, or teammates would find the same interview in
        // their inboxes twice. The filter is given the interview itself, so this works before it
        // is stored.
        if (isInterviewEntry(interview) && !isRepeated) announceInterview(server, member, interview);
        // The flag is set here and cleared by PATCH; withdrawAttempt relies on both.
        const stored = { orgId: member.orgId, id: interview.id, interview, isUntouched: true };
        return { interview: saveInterview(server, stored, session.id) };
      },

      "PATCH /api/interviews/:id": ({ member, session, params, body }) => {
        const stored = find(member, params.id);
        requireRole(member, "calendar", "update");
        const { interview } = stored;
        const profile = profilesSeenBy(data, member).find(({ id }) => id === interview.profileId);
        if (!canEditInterview(interview, profile, member.clientId, member.role)) {
          throw refuse("PROFILES_SHARE_INTERVIEW_FORBIDDEN");
        }
        // These sessions are spread in after withChanges and replace the ones it read from the
        // body, so sessionsLeftBy has the last word on them.
        const sessionArtifacts = sessionsLeftBy(data, member, interview, body.sessionArtifacts);
        const edited = { ...withChanges(interview, body), sessionArtifacts };
        // Any accepted PATCH clears the flag, even one that alters nothing, and from then on a
        // repeated form can't replace this interview.
        const changed = { ...stored, interview: edited, isUntouched: false };
        return { interview: withSessionsFor(data, member, saveInterview(server, changed, session.id)) };
      },

      "DELETE /api/interviews/:id": ({ member, session, params }) => {
        const { orgId, clientId } = member;
        // One that is gone already is no reason to complain.
        if (!data.interviews.held(orgId).has(params.id)) return;
        // An interview that exists but is hidden from the member is refused here, unlike one that
        // is already gone.
        const { interview } = find(member, params.id);
        requireRole(member, "calendar", "delete");
        if (!canRemoveInterview(interview, undefined, clientId, profilesSeenBy(data, member))) {
          throw refuse(
            403,
            "Only the teammate who registered this interview, or the profile owner, can remove it.",
          );
        }
        removeInterviews(server, orgId, [interview], session.id);
      },
    },
    {
      "GET /api/workspace/interviews": { inTurn: true },
      "POST /api/interviews": {
        most: { jobDescription: 200_000, personalNote: 200_000, meetingNotes: 200_000 },
      },
      "PATCH /api/interviews/:id": { most: { meetingNotes: 200_000 } },
    },
  );
}

/**
 * Removes interviews together with what is stored under their ids, the Co-pilot sessions and the
 * assistant's memories, which would otherwise stay behind. It checks no rights, so callers must
 * have done that.
 */
export function removeInterviews(
  server: Server,
  orgId: string,
  interviews: readonly RegisteredInterview[],
  senderId = "",
): void {
  for (const { id: interviewId } of interviews) {
    server.data.interviews.remove({ orgId, id: interviewId });
    removeCopilotSessions(server.data, orgId, interviewId);
    server.data.assistantMemories.remove({ orgId, interviewId });
    // The message holds nothing but the id, so it goes to the organisation's readers without
    // asking interviewFilter.
    server.live.tell((reader) =>
      reader.orgId === orgId && reader.sessionId !== senderId
        ? change("interview.removed", { interviewId })
        : undefined,
    );
  }
  // The badges are counted once, after the loop, when the last interview has left the store.
  // Several interviews of one job lead to one count, since announceActivity drops repeated ids.
  const jobIds = interviews.map(({ rowId }) => rowId);
  announceActivity(server, orgId, jobIds);
}
