import { roleCanReadCopilot } from "#lib/people/groupRoles";
import { canUseCopilotForProfile } from "#lib/profiles/access";
import type { RegisteredInterview } from "#lib/records/interviews";
import { asRecord } from "#lib/values";
import type { Data, Member } from "../../data";
import { seenBy } from "../../frame/rights";

function mayReviewCaptions(data: Data, member: Member, { profileId }: RegisteredInterview): boolean {
  const profile = data.profiles.held(member.orgId).get(profileId);
  const seen = profile && seenBy(data, member, profile);
  return roleCanReadCopilot(member.role) && canUseCopilotForProfile(seen, member.clientId);
}

/** The interview as this member gets it: to see it in the calendar is not to learn of its saved sessions. */
export function withSessionsFor(
  data: Data,
  member: Member,
  interview: RegisteredInterview,
): RegisteredInterview {
  if (!interview.sessionArtifacts || mayReviewCaptions(data, member, interview)) return interview;
  const { sessionArtifacts, ...rest } = interview;
  return rest;
}

/** A window can only take sessions off an interview's list, and only one that is shown them. */
export function sessionsLeftBy(data: Data, member: Member, interview: RegisteredInterview, sent: unknown) {
  if (!Array.isArray(sent) || !mayReviewCaptions(data, member, interview)) return interview.sessionArtifacts;
  const kept = new Set(sent.map((session) => asRecord(session).id));
  return interview.sessionArtifacts?.filter(({ id }) => kept.has(id));
}
