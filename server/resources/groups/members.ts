import {
  GROUP_ROLES,
  groupRoleLabel,
  roleCanCreateProfiles,
  roleCanUseTailorCredits,
} from "../../../src/lib/people/groupRoles";
import { isFiniteNumber } from "../../../src/lib/values";
import type { Member } from "../../data";
import { sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { announceCredits } from "../credits";
import { giveJobs } from "../jobs/records";
import { notify } from "../notifications";
import { giveProfile, reloadProfiles, removeProfile } from "../profiles/records";
import { capsOf, describeMembers, organizationOf, reloadGroupsOf, withRole } from "./records";

const HIGHEST_QUOTA = 500;

export function memberRoutes(server: Server): void {
  const { routes, data, files, live } = server;

  routes.member("GET /api/groups/:orgId/members", ({ member }) => ({
    members: describeMembers(server, member.orgId),
  }));

  routes.member("GET /api/groups/:orgId/management", ({ member }) => ({
    caps: capsOf(server, member.orgId),
    members: describeMembers(server, member.orgId),
  }));

  // Also of people who only ask to join, and for people who look at the groups there are.
  routes.account("GET /api/groups/:orgId/members/:clientId/avatar", ({ params, reply }) =>
    sendFile(reply, files.find(`avatar:${params.clientId}`)),
  );

  /** The member that the owner is about to change. */
  const memberToChange = (owner: Member, clientId: string) => {
    requireRole(owner, "groups", "update");
    const member = data.members.find({ orgId: owner.orgId, clientId });
    if (!member) throw refuse(404, "Member not found.");
    return member;
  };

  /** For what would leave the group without its owner. */
  const otherMember = (owner: Member, clientId: string) => {
    const member = memberToChange(owner, clientId);
    if (member.clientId !== owner.clientId) return member;
    throw refuse(409, "A group needs its owner. Transfer the ownership to another member first.");
  };

  /** What the member's windows show of it, the slots and the rights to shared profiles too. */
  const announceAllowances = (member: Member) => {
    announceCredits(server, member);
    reloadProfiles(server, member.orgId, new Set([member.clientId]));
  };

  const changeRole = (member: Member, role: Member["role"], actorId: string) => {
    announceAllowances(data.members.put(withRole(member, role)));
    notify(server, member.clientId, {
      orgId: member.orgId,
      type: "org_role_changed",
      actorId,
      title: "Group role updated",
      body: `You are ${groupRoleLabel(role)} in ${organizationOf(server, member.orgId).name} now.`,
    });
  };

  routes.member("PATCH /api/groups/:orgId/members/:clientId", ({ member: owner, params, body }) => {
    const member = otherMember(owner, params.clientId);
    const role = GROUP_ROLES.find((candidate) => candidate === body.role);
    if (!role) throw refuse(400, "Choose one of the group's roles.");
    if (role === "owner") {
      // The slots go along: a new owner without any could not create a profile.
      const profileQuota = Math.max(member.profileQuota, owner.profileQuota);
      announceAllowances(data.members.put(withRole(owner, "application_support")));
      changeRole({ ...member, profileQuota }, "owner", owner.clientId);
    } else {
      changeRole(member, role, owner.clientId);
    }
  });

  routes.member(
    "PATCH /api/groups/:orgId/members/:clientId/allocations",
    ({ member: owner, session, params, body }) => {
      const member = memberToChange(owner, params.clientId);
      const changed = {
        ...member,
        profileQuota: readQuota(body.profileQuota, member.profileQuota),
        dailyCreditQuota: readQuota(body.dailyCreditQuota, member.dailyCreditQuota),
        canDirectMessage:
          typeof body.canDirectMessage === "boolean" ? body.canDirectMessage : member.canDirectMessage,
      };
      saveAllowances(member, changed);

      const excess = profilesOf(member).slice(changed.profileQuota);
      const removed = body.profileQuota === undefined ? [] : excess;
      for (const profile of removed) removeProfile(server, profile, session.id);

      if (
        changed.profileQuota !== member.profileQuota ||
        changed.dailyCreditQuota !== member.dailyCreditQuota
      ) {
        announceAllowances(changed);
        notify(server, member.clientId, {
          orgId: member.orgId,
          type: "org_allocation_changed",
          actorId: owner.clientId,
          title: "Allowance updated",
          body: `You have ${allowancesText(changed)} now.`,
        });
      }
      return { trim: { removed: removed.length } };
    },
  );

  /** Oldest first, so the newest go when there are too many. */
  const profilesOf = ({ orgId, clientId }: Member) => data.profiles.list({ orgId, ownerId: clientId });

  /** Saved first, so that the caps count them; a refusal undoes the whole write. */
  const saveAllowances = (before: Member, after: Member) => {
    const { role, profileQuota, dailyCreditQuota } = after;
    if (profileQuota > 0 && !roleCanCreateProfiles(role)) throw refuse("ORG_ROLE_PROFILE_FORBIDDEN");
    if (dailyCreditQuota > 0 && !roleCanUseTailorCredits(role)) throw refuse("ORG_ROLE_CREDIT_FORBIDDEN");
    data.members.put(after);
    const { allocatedProfiles, maxProfileSlots, allocatedCredits, maxDailyCredits } = capsOf(
      server,
      after.orgId,
    );
    const hasMoreProfiles = profileQuota > before.profileQuota;
    if (hasMoreProfiles && allocatedProfiles > maxProfileSlots) throw refuse("ORG_PROFILE_CAP_EXCEEDED");
    const hasMoreCredits = dailyCreditQuota > before.dailyCreditQuota;
    if (hasMoreCredits && allocatedCredits > maxDailyCredits) throw refuse("ORG_CREDIT_CAP_EXCEEDED");
  };

  routes.member("DELETE /api/groups/:orgId/members/:clientId", ({ member: owner, session, params }) => {
    const member = otherMember(owner, params.clientId);
    const { orgId, clientId } = member;
    const profiles = profilesOf(member);
    for (const profile of profiles) giveProfile(server, profile, owner.clientId, session.id);
    giveJobs(server, orgId, clientId, owner.clientId);
    for (const { profileId } of data.shares.list({ orgId, clientId })) {
      data.shares.remove({ orgId, profileId, clientId });
    }
    data.notifications.remove({ orgId, clientId });
    data.members.remove({ orgId, clientId });
    reloadGroupsOf(server, clientId);
    live.cutOff((reader) => reader.orgId === orgId && reader.clientId === clientId);
    return {
      transferred: profiles.length,
      transferredTo: owner.clientId,
      profileIds: profiles.map(({ id }) => id),
    };
  });
}

function allowancesText({ role, profileQuota, dailyCreditQuota }: Member): string {
  const slots = roleCanCreateProfiles(role) && `${profileQuota} profile slots`;
  return [slots, `${dailyCreditQuota} daily credits`].filter(Boolean).join(" and ");
}

function readQuota(value: unknown, present: number): number {
  if (value === undefined) return present;
  if (isFiniteNumber(value) && value >= 0 && value <= HIGHEST_QUOTA) return Math.round(value);
  throw refuse(400, `Enter an allowance from 0 to ${HIGHEST_QUOTA}.`);
}
