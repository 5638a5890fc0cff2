import { createId } from "../../../src/lib/ids";
import type { GroupInvitation, JoinRequest } from "../../../src/lib/records/groups";
import { asText, isFiniteNumber, trimmedText } from "../../../src/lib/values";
import type { Organization, StoredJoinRequest } from "../../data";
import { readAvatar, sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { notify } from "../notifications";
import {
  addMember,
  capsOf,
  describeGroup,
  findPerson,
  groupAvatarUrl,
  groupsOf,
  organizationOf,
} from "./records";

const MOST_OPEN_REQUESTS = 3;
const CAPACITY = { maxSlots: 500, maxProfileSlots: 5000, maxDailyCredits: 50_000 };

export function groupRoutes(server: Server): void {
  const { routes, data, files, now } = server;

  routes.account("GET /api/groups", ({ account, baseUrl }) => ({
    groups: data.organizations
      .list()
      .map((organization) => describeGroup(server, organization, account.id, baseUrl)),
  }));

  routes.account("GET /api/groups/mine", ({ account, baseUrl }) => ({
    groups: groupsOf(server, account.id, baseUrl),
  }));

  routes.account("GET /api/groups/:orgId/avatar", ({ params, reply }) =>
    sendFile(reply, files.find(`group:${params.orgId}`)),
  );

  routes.member("PATCH /api/groups/:orgId", ({ member, body, baseUrl }) => {
    requireRole(member, "groups", "update");
    const organization = organizationOf(server, member.orgId);
    const changes = { ...readDescription(body), ...readCapacity(body) };
    checkCapacity(changes);
    if (body.avatar) files.put(`group:${member.orgId}`, readAvatar(body.avatar));
    const avatarUpdatedAt = body.avatar ? now() : organization.avatarUpdatedAt;
    const changed = data.organizations.put({
      ...organization,
      ...changes,
      avatarUpdatedAt,
      updatedAt: now(),
    });
    if (Object.keys(CAPACITY).some((field) => field in changes)) announceCapacity(changed, member.clientId);
    return { group: describeGroup(server, changed, member.clientId, baseUrl) };

    function checkCapacity({ maxSlots, maxProfileSlots, maxDailyCredits }: Partial<Organization>) {
      const { allocatedProfiles, allocatedCredits } = capsOf(server, member.orgId);
      const size = data.members.count({ orgId: member.orgId });
      if (maxSlots !== undefined && maxSlots < size) {
        throw refuse(
          409,
          `This group has ${size} members already. Remove members before lowering their number.`,
        );
      }
      if (maxProfileSlots !== undefined && maxProfileSlots < allocatedProfiles) {
        throw refuse("ORG_PROFILE_CAP_TOO_LOW");
      }
      if (maxDailyCredits !== undefined && maxDailyCredits < allocatedCredits) {
        throw refuse("ORG_CREDIT_CAP_TOO_LOW");
      }
    }
  });

  const announceCapacity = (
    { id, name, maxSlots, maxProfileSlots, maxDailyCredits }: Organization,
    actorId: string,
  ) => {
    for (const { clientId } of data.members.list({ orgId: id })) {
      if (clientId === actorId) continue;
      notify(server, clientId, {
        orgId: id,
        type: "org_caps_changed",
        actorId,
        title: "Group capacity updated",
        body: `${name} has ${maxSlots} member slots, ${maxProfileSlots} profiles and ${maxDailyCredits} daily credits.`,
      });
    }
  };

  // Asking to join

  routes.account("POST /api/groups/:orgId/join-requests", ({ account, params }) => {
    const { id: orgId, maxSlots } = organizationOf(server, params.orgId);
    const clientId = account.id;
    if (data.members.find({ orgId, clientId })) throw refuse(409, "You are a member of this group already.");
    const open = data.joinRequests.list({ clientId, status: "pending" });
    if (open.some((request) => request.orgId === orgId)) {
      throw refuse(409, "You have asked to join this group already.");
    }
    if (open.length >= MOST_OPEN_REQUESTS) {
      throw refuse(409, `You can send up to ${MOST_OPEN_REQUESTS} invitations at a time.`);
    }
    if (data.members.count({ orgId }) >= maxSlots) throw refuse(409, "This group is full.");
    data.joinRequests.put({
      id: createId(),
      orgId,
      clientId,
      status: "pending",
      createdAt: now(),
      resolvedAt: null,
    });
  });

  routes.account("GET /api/groups/my-invitations", ({ account, baseUrl }) => {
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
  });

  routes.member("GET /api/groups/:orgId/join-requests", ({ member }) => {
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
    return { requests: data.joinRequests.list({ orgId: member.orgId }).map(describe) };
  });

  routes.member("POST /api/groups/:orgId/join-requests/:id/resolve", ({ member, params, body }) => {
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
    }
    data.joinRequests.put({ ...request, status: approve ? "approved" : "rejected", resolvedAt: now() });
  });
}

function readDescription(body: Record<string, unknown>): Partial<Organization> {
  const changes: Partial<Organization> = {};
  if ("name" in body) {
    changes.name = trimmedText(body.name).slice(0, 120);
    if (!changes.name) throw refuse(400, "Group name is required.");
  }
  if ("subtitle" in body) changes.subtitle = asText(body.subtitle).trim().slice(0, 300) || null;
  return changes;
}

function readCapacity(body: Record<string, unknown>): Partial<Organization> {
  const given = Object.entries(CAPACITY).filter(([field]) => field in body);
  return Object.fromEntries(
    given.map(([field, most]) => {
      const value = body[field];
      const isInRange = isFiniteNumber(value) && Math.round(value) >= 1 && value <= most;
      if (!isInRange) throw refuse(400, `Enter a capacity from 1 to ${most}.`);
      return [field, Math.round(value)];
    }),
  );
}
