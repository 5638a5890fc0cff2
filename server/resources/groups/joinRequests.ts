import type { InvitationApi, JoinRequestApi } from "#lib/api/groups";
import { roleAllows } from "#lib/people/groupRoles";
import type { GroupInvitation, JoinRequest } from "#lib/records/groups";
import type { StoredJoinRequest } from "../../data";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { findPerson } from "../accounts/people";
import { announceChannels } from "../chat/events";
import {
  addMember,
  askToJoin,
  groupAvatarUrl,
  organizationOf,
  ownerOf,
  reloadGroupsOf,
} from "./groupRecords";

const MOST_OPEN_REQUESTS = 3;

/** The person who asks sees them as invitations. */
export function joinRequestRoutes(server: Server): void {
  const { routes, data, now } = server;

  routes.account<InvitationApi>({
    "POST /api/groups/:groupId/join-requests": ({ account, params }) => {
      const { id: orgId, maxSlots } = organizationOf(server, params.groupId);
      const clientId = account.id;
      if (data.members.find({ orgId, clientId }))
        throw refuse(409, "You are a member of this group already.");
      const open = data.joinRequests.list({ clientId, status: "pending" });
      if (open.some((request) => request.orgId === orgId)) {
        throw refuse(409, "You have asked to join this group already.");
      }
      if (open.length >= MOST_OPEN_REQUESTS) {
        throw refuse(409, `You can send up to ${MOST_OPEN_REQUESTS} invitations at a time.`);
      }
      if (data.members.count({ orgId }) >= maxSlots) throw refuse(409, "This group is full.");
      askToJoin(server, orgId, clientId);
      reloadGroupsOf(server, ownerOf(server, orgId));
    },

    "GET /api/groups/my-invitations": ({ account, baseUrl }) => {
      const describe = ({ id, orgId, status, createdAt, resolvedAt }: StoredJoinRequest): GroupInvitation => {
        const organization = organizationOf(server, orgId);
        return {
          id,
          orgId,
          groupName: organization.name,
          groupSubtitle: organization.subtitle,
          groupAvatarUrl: groupAvatarUrl(organization, baseUrl),
          createdAt,
          resolvedAt,
          status,
        };
      };
      return { invitations: data.joinRequests.list({ clientId: account.id }).map(describe).reverse() };
    },
  });

  routes.member<JoinRequestApi>({
    "GET /api/groups/:orgId/join-requests": ({ member }) => {
      const describe = ({ id, clientId, createdAt, status }: StoredJoinRequest): JoinRequest => {
        const person = findPerson(server, clientId);
        return {
          id,
          clientId,
          requesterFullName: person?.fullName ?? "",
          requesterEmail: person?.email ?? "",
          requesterUsername: person?.username ?? "",
          createdAt,
          status,
        };
      };
      // Who asks, and from which address, is for those who answer.
      const isManager = roleAllows(member.role, "groups", "update");
      return { requests: isManager ? data.joinRequests.list({ orgId: member.orgId }).map(describe) : [] };
    },

    "POST /api/groups/:orgId/join-requests/:id/resolve": ({ member, params, body }) => {
      requireRole(member, "groups", "update");
      const { orgId } = member;
      const request = data.joinRequests.find({ id: params.id, orgId });
      if (!request) throw refuse(404, "Join request not found.");
      if (request.status !== "pending") throw refuse(409, "This request has been answered already.");
      const approve = body.approve === true;
      if (approve) {
        const { maxSlots } = organizationOf(server, orgId);
        if (data.members.count({ orgId }) >= maxSlots) {
          throw refuse(409, "This group is full. Raise its member slots first.");
        }
        addMember(server, orgId, request.clientId, "application_support");
        announceChannels(server, orgId);
      }
      data.joinRequests.put({ ...request, status: approve ? "approved" : "rejected", resolvedAt: now() });
      reloadGroupsOf(server, request.clientId);
    },
  });
}
