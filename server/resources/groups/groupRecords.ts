import { createId } from "#lib/ids";
import { roleCanCreateProfiles, roleCanUseTailorCredits } from "#lib/people/groupRoles";
import type { Group, GroupCaps, GroupMember, GroupRole } from "#lib/records/groups";
import { DAILY_TAILOR_CREDIT_LIMIT } from "#lib/tailorCredits";
import type { Account, Member, Organization } from "../../data";
import { RELOAD_PROFILES } from "../../frame/live";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { findPerson } from "../accounts/people";
import { creditsOf } from "../credits";

const FIRST_PROFILE_SLOTS = 10;
/** As many faces as the list of groups shows, and one to know that there are more. */
const PREVIEW_SIZE = 6;

export function createWorkspace(server: Server, account: Account): Organization {
  const { data, now } = server;
  const organization = data.organizations.put({
    id: createId(),
    name: `${account.fullName}'s workspace`,
    subtitle: null,
    avatarUpdatedAt: null,
    maxSlots: 10,
    maxProfileSlots: 50,
    maxDailyCredits: 200,
    reputation: 0,
    updatedAt: now(),
  });
  const owner = addMember(server, organization.id, account.id, "owner");
  data.members.put({ ...owner, profileQuota: FIRST_PROFILE_SLOTS });
  return organization;
}

/** Profile slots are the owner's to give. */
export function addMember(server: Server, orgId: string, clientId: string, role: GroupRole): Member {
  const dailyCreditQuota = roleCanUseTailorCredits(role) ? firstCredits(capsOf(server, orgId)) : 0;
  return server.data.members.put({
    orgId,
    clientId,
    role,
    profileQuota: 0,
    dailyCreditQuota,
    canDirectMessage: true,
  });
}

/** As many as the group has left, up to the usual number. */
function firstCredits({ maxDailyCredits, allocatedCredits }: GroupCaps): number {
  return Math.max(0, Math.min(DAILY_TAILOR_CREDIT_LIMIT, maxDailyCredits - allocatedCredits));
}

export function askToJoin({ data, now }: Server, orgId: string, clientId: string): void {
  const id = createId();
  data.joinRequests.put({ id, orgId, clientId, status: "pending", createdAt: now(), resolvedAt: null });
}

export function organizationOf({ data }: Server, id: string): Organization {
  const organization = data.organizations.find({ id });
  if (!organization) throw refuse(404, "Group not found.");
  return organization;
}

export function ownerOf({ data }: Server, orgId: string): string {
  return data.members.find({ orgId, role: "owner" })?.clientId ?? "";
}

/** Has the person's windows read their groups again, wherever they are. */
export function reloadGroupsOf({ live }: Server, clientId: string): void {
  live.tell((reader) => (reader.clientId === clientId ? RELOAD_PROFILES : undefined));
}

export function groupsOf(server: Server, clientId: string, baseUrl: string): Group[] {
  const memberships = server.data.members.list({ clientId });
  return memberships.map(({ orgId }) =>
    describeGroup(server, organizationOf(server, orgId), clientId, baseUrl),
  );
}

export function groupAvatarUrl({ id, avatarUpdatedAt }: Organization, baseUrl: string): string | null {
  return avatarUpdatedAt === null ? null : `${baseUrl}/api/groups/${id}/avatar?v=${avatarUpdatedAt}`;
}

/** A group as this person sees it. */
export function describeGroup(
  server: Server,
  organization: Organization,
  clientId: string,
  baseUrl: string,
): Group {
  const { data } = server;
  const { id, name, subtitle, updatedAt, maxSlots, maxProfileSlots, maxDailyCredits, reputation } =
    organization;
  const members = data.members.list({ orgId: id });
  const own = members.find((member) => member.clientId === clientId);
  const openSlots = Math.max(0, maxSlots - members.length);
  const preview = members
    .slice(0, PREVIEW_SIZE)
    .flatMap((member) => findPerson(server, member.clientId) ?? []);
  return {
    id,
    name,
    subtitle,
    avatarUrl: groupAvatarUrl(organization, baseUrl),
    updatedAt,
    role: own?.role ?? "",
    isManager: own?.role === "owner",
    isMember: own !== undefined,
    managerClientId: ownerOf(server, id),
    maxSlots,
    maxProfileSlots,
    maxDailyCredits,
    // Anyone can look at the groups there are; addresses are for teammates.
    memberPreview: own ? preview : preview.map((person) => ({ ...person, email: "" })),
    userCount: members.length,
    memberCount: members.length,
    reputation,
    hasOpenSlot: openSlots > 0,
    openSlots,
    hasPendingRequest: data.joinRequests.count({ orgId: id, clientId, status: "pending" }) > 0,
  };
}

export function describeMembers(server: Server, orgId: string): GroupMember[] {
  return server.data.members.list({ orgId }).flatMap((member) => {
    const person = findPerson(server, member.clientId);
    if (!person) return [];
    const { role, profileQuota, dailyCreditQuota, canDirectMessage } = member;
    return {
      ...person,
      role,
      profileCount: server.data.profiles.count({ orgId, ownerId: member.clientId }),
      profileQuota,
      dailyCreditQuota,
      dailyCreditsRemaining: creditsOf(server, member).remaining,
      canDirectMessage,
    };
  });
}

export function capsOf(server: Server, orgId: string): GroupCaps {
  const { maxProfileSlots, maxDailyCredits } = organizationOf(server, orgId);
  const members = server.data.members.list({ orgId });
  const sum = (quota: "profileQuota" | "dailyCreditQuota") =>
    members.reduce((total, member) => total + member[quota], 0);
  return {
    profileCount: server.data.profiles.count({ orgId }),
    allocatedProfiles: sum("profileQuota"),
    maxProfileSlots,
    allocatedCredits: sum("dailyCreditQuota"),
    maxDailyCredits,
  };
}

/**
 * A role that may hold no profiles or credits gives its allowances back. Who comes from such a role gets a newcomer's
 * credits, and slots for the profiles that are still theirs.
 */
export function withRole(server: Server, member: Member, role: GroupRole): Member {
  const { orgId, clientId, profileQuota, dailyCreditQuota } = member;
  const caps = capsOf(server, orgId);
  const slotsFor = (profiles: number) =>
    Math.max(profileQuota, Math.min(profiles, caps.maxProfileSlots - caps.allocatedProfiles));
  const slots = roleCanCreateProfiles(member.role)
    ? profileQuota
    : slotsFor(server.data.profiles.count({ orgId, ownerId: clientId }));
  const credits = roleCanUseTailorCredits(member.role) ? dailyCreditQuota : firstCredits(caps);
  return {
    ...member,
    role,
    profileQuota: roleCanCreateProfiles(role) ? slots : 0,
    dailyCreditQuota: roleCanUseTailorCredits(role) ? credits : 0,
  };
}
