import type { GroupMemberApi } from "#lib/api/groups";
import { GROUP_ROLES, groupRoleLabel } from "#lib/people/groupRoles";
import type { Member, Session } from "../../data";
import { memberOf } from "../../frame/identity";
import { refuse } from "../../frame/refusals";
import type { Server } from "../../frame/server";
import { leaveChat } from "../chat/channels";
import { announceChannels } from "../chat/events";
import { giveJobs } from "../jobs/jobRecords";
import { notify } from "../notifications";
import { giveProfile } from "../profiles/profileRecords";
import { withdrawMaterials } from "../projects/hiringPath";
import { leaveProjects } from "../projects/projectRecords";
import { announceAllowances, memberToChange } from "./allowances";
import { organizationOf, reloadGroupsOf, withRole } from "./groupRecords";

export function memberRoutes(server: Server): void {
  const { routes, data, live } = server;

  /** For what would leave the group without its owner. */
  const otherMember = (owner: Member, clientId: string) => {
    const member = memberToChange(server, owner, clientId);
    if (member.clientId !== owner.clientId) return member;
    throw refuse(409, "A group needs its owner. Transfer the ownership to another member first.");
  };

  const changeRole = (member: Member, role: Member["role"], actorId: string) => {
    announceAllowances(server, data.members.put(withRole(server, member, role)));
    announceChannels(server, member.orgId);
    notify(server, member.clientId, {
      orgId: member.orgId,
      type: "org_role_changed",
      actorId,
      title: "Group role updated",
      body: `You are ${groupRoleLabel(role)} in ${organizationOf(server, member.orgId).name} now.`,
    });
  };

  routes.member<GroupMemberApi>(
    {
      "PATCH /api/groups/:orgId/members/:clientId": ({ member: owner, params, body }) => {
        const member = otherMember(owner, params.clientId);
        const role = GROUP_ROLES.find((candidate) => candidate === body.role);
        if (!role) throw refuse(400, "Choose one of the group's roles.");
        if (role === member.role) return;
        if (role === "owner") {
          // The slots go along: a new owner without any could not create a profile.
          const profileQuota = Math.max(member.profileQuota, owner.profileQuota);
          announceAllowances(server, data.members.put(withRole(server, owner, "application_support")));
          changeRole({ ...member, profileQuota }, "owner", owner.clientId);
        } else {
          changeRole(member, role, owner.clientId);
        }
      },

      "DELETE /api/groups/:orgId/members/:clientId": async ({ member: owner, session, params }) => {
        await giveJobs(server, owner.orgId, otherMember(owner, params.clientId).clientId, owner.clientId);
        // Ownership may have changed meanwhile.
        const present = () => memberOf(data, owner.orgId, owner.clientId);
        return server.write(() => remove(present(), session, params.clientId), true);
      },
    },
    { "DELETE /api/groups/:orgId/members/:clientId": { waits: true } },
  );

  const remove = (owner: Member, session: Session, id: string) => {
    const { orgId, clientId } = otherMember(owner, id);
    const profiles = data.profiles.list({ orgId, ownerId: clientId });
    const projectIds = leaveProjects(server, orgId, clientId, owner.clientId);
    for (const profile of profiles) giveProfile(server, profile, owner.clientId, session.id);
    data.shares.remove({ orgId, clientId });
    leaveChat(server, orgId, clientId);
    withdrawMaterials(server, orgId, ({ id }) => projectIds.includes(id));
    data.notifications.remove({ orgId, clientId });
    data.assistantMemories.remove({ orgId, clientId });
    data.members.remove({ orgId, clientId });
    reloadGroupsOf(server, clientId);
    live.cutOff((reader) => reader.orgId === orgId && reader.clientId === clientId);
    return {
      transferred: profiles.length,
      transferredTo: owner.clientId,
      profileIds: profiles.map(({ id }) => id),
    };
  };
}
