import type { RefusalCode } from "#lib/api/refusals";
import { type AccessAction, type AccessFeature, roleAllows } from "#lib/people/groupRoles";
import {
  canProfileAccess,
  clampSharePermissions,
  hasAnySharePermission,
  profileAccessFor,
} from "#lib/profiles/shares";
import type { ResumeProfile } from "#lib/records/profiles";
import type { Data, Member, StoredProfile } from "../data";
import { refuse } from "./refusals";

type Need = `${AccessFeature} ${AccessAction}`;

/** How a group role and how a share refuse, where the client tells the area. */
const ROLE_REFUSALS: Partial<Record<Need, RefusalCode>> = {
  "kestrova read": "ORG_KESTROVA_READ_FORBIDDEN",
  "kestrova create": "ORG_KESTROVA_CREATE_FORBIDDEN",
  "kestrova update": "ORG_KESTROVA_CREATE_FORBIDDEN",
  "calendar create": "ORG_CALENDAR_MUTATE_FORBIDDEN",
  "calendar update": "ORG_CALENDAR_MUTATE_FORBIDDEN",
  "calendar delete": "ORG_CALENDAR_MUTATE_FORBIDDEN",
};
const SHARE_REFUSALS: Partial<Record<Need, RefusalCode>> = {
  "profiles update": "PROFILES_SHARE_EDIT_FORBIDDEN",
  "kestrova read": "PROFILES_SHARE_APPLICATION_READ_FORBIDDEN",
  "kestrova create": "PROFILES_SHARE_APPLY_FORBIDDEN",
  "kestrova update": "PROFILES_SHARE_APPLY_FORBIDDEN",
  "kestrova delete": "PROFILES_SHARE_APPLY_FORBIDDEN",
  "calendar read": "PROFILES_SHARE_VIEW_INTERVIEWS_FORBIDDEN",
  "calendar create": "PROFILES_SHARE_INTERVIEW_FORBIDDEN",
  "calendar update": "PROFILES_SHARE_INTERVIEW_FORBIDDEN",
  "calendar delete": "PROFILES_SHARE_INTERVIEW_FORBIDDEN",
  "copilot read": "INTERVIEW_COPILOT_FORBIDDEN",
  "copilot update": "INTERVIEW_COPILOT_FORBIDDEN",
};

export function requireRole(member: Member, feature: AccessFeature, action: AccessAction): void {
  if (roleAllows(member.role, feature, action)) return;
  throw refuse(ROLE_REFUSALS[`${feature} ${action}`] ?? "ORG_FEATURE_FORBIDDEN");
}

/**
 * A profile with this member's access to it; undefined when it is not theirs to see. The window's own rules
 * (`canEditProfile` and its like) answer for the result.
 */
export function seenBy(data: Data, member: Member, profile: StoredProfile): ResumeProfile | undefined {
  const { orgId, clientId, role } = member;
  if (profile.ownerId === clientId) return { ...profile.content, profileAccess: "owner" };
  const share = data.shares.held(orgId).get(`${profile.id}::${clientId}`);
  if (!share) return undefined;
  const sharePermissions = clampSharePermissions(role, share);
  if (!hasAnySharePermission(sharePermissions)) return undefined;
  return { ...profile.content, profileAccess: "collaborator", sharePermissions };
}

export function profilesSeenBy(data: Data, member: Member): ResumeProfile[] {
  const profiles = [...data.profiles.held(member.orgId).values()];
  return profiles.flatMap((profile) => seenBy(data, member, profile) ?? []);
}

/** The profiles for which the member may do this, by role and by share. */
export function profilesAllowing(
  data: Data,
  member: Member,
  feature: AccessFeature,
  action: AccessAction,
): ResumeProfile[] {
  if (!roleAllows(member.role, feature, action)) return [];
  return profilesSeenBy(data, member).filter((profile) =>
    canProfileAccess(profileAccessFor(profile, member.clientId), feature, action),
  );
}

export function visibleProfile(data: Data, member: Member, id: string): ResumeProfile {
  const profile = data.profiles.held(member.orgId).get(id);
  const visible = profile && seenBy(data, member, profile);
  if (!visible) throw refuse("PROFILES_NOT_FOUND");
  return visible;
}

/** For what its owner alone may do, whatever was shared. */
export function ownProfile(data: Data, member: Member, id: string): StoredProfile {
  visibleProfile(data, member, id);
  const profile = data.profiles.find({ orgId: member.orgId, id, ownerId: member.clientId });
  if (!profile) throw refuse("PROFILE_OWNED_BY_OTHER");
  return profile;
}

/** The one guard of everything that belongs to a profile: it is there, the role allows it, and so does the share. */
export function requireProfile(
  data: Data,
  member: Member,
  id: string,
  feature: AccessFeature,
  action: AccessAction,
): ResumeProfile {
  const profile = visibleProfile(data, member, id);
  requireRole(member, feature, action);
  if (canProfileAccess(profileAccessFor(profile, member.clientId), feature, action)) return profile;
  throw refuse(SHARE_REFUSALS[`${feature} ${action}`] ?? "ORG_FEATURE_FORBIDDEN");
}
