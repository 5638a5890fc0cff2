import type { GroupApi, GroupDetails, GroupListApi, GroupMembers } from "#lib/api/groups";
import { roleAllows } from "#lib/people/groupRoles";
import { asRecord, isFiniteNumber, trimmedText } from "#lib/values";
import type { Member, Organization } from "../../data";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { readAvatar, sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import { requireRole, seenBy } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { notify } from "../notifications";
import { removeProfile } from "../profiles/profileRecords";
import {
  capsOf,
  describeGroup,
  describeMembers,
  groupsOf,
  organizationOf,
  reloadGroupsOf,
} from "./groupRecords";

const upTo = (highest: number) => (sent: unknown) => {
  if (isFiniteNumber(sent) && sent >= 1 && sent <= highest) return Math.round(sent);
  throw refuse(400, `Enter a capacity from 1 to ${highest}.`);
};

const readers: Readers<GroupDetails> = {
  name(sent) {
    const name = trimmedText(sent).slice(0, 120);
    if (name) return name;
    throw refuse(400, "Group name is required.");
  },
  subtitle: (sent) => trimmedText(sent).slice(0, 300) || null,
  maxSlots: upTo(500),
  maxProfileSlots: upTo(5000),
  maxDailyCredits: upTo(50_000),
};
const CAPACITIES = ["maxSlots", "maxProfileSlots", "maxDailyCredits"] as const;
type Capacity = (typeof CAPACITIES)[number];

export function groupRoutes(server: Server): void {
  const { routes, data, files, now } = server;

  routes.account<GroupListApi>({
    "GET /api/groups": ({ account, baseUrl }) => ({
      groups: data.organizations
        .list()
        .map((organization) => describeGroup(server, organization, account.id, baseUrl)),
    }),

    "GET /api/groups/mine": ({ account, baseUrl }) => ({ groups: groupsOf(server, account.id, baseUrl) }),

    "GET /api/groups/:orgId/avatar": ({ params, reply }) =>
      sendFile(reply, files.open(`group:${params.orgId}`)),

    // Also of people who only ask to join, and for people who look at the groups there are.
    "GET /api/groups/:orgId/members/:clientId/avatar": ({ params, reply }) =>
      sendFile(reply, files.open(`avatar:${params.clientId}`)),
  });

  const membersOf = ({ orgId }: Member): GroupMembers => ({
    members: describeMembers(server, orgId),
  });

  routes.member<GroupApi>({
    "PATCH /api/groups/:orgId": ({ member, body, baseUrl }) => {
      requireRole(member, "groups", "update");
      const present = organizationOf(server, member.orgId);
      const base = withSent(present, readers, asRecord(body.base));
      const edited = withSent(base, readers, body);
      if (body.avatar) files.put(`group:${present.id}`, readAvatar(body.avatar));
      const changed = data.organizations.put({
        ...settleEdits({ base, edited }, present, body.replace),
        avatarUpdatedAt: body.avatar ? now() : present.avatarUpdatedAt,
        updatedAt: now(),
      });
      checkCapacity(present, changed);
      if (CAPACITIES.some((field) => changed[field] !== present[field]))
        announceCapacity(changed, member.clientId);
      for (const { clientId } of data.members.list({ orgId: present.id })) reloadGroupsOf(server, clientId);
      return { group: describeGroup(server, changed, member.clientId, baseUrl) };
    },

    "GET /api/groups/:orgId/members": ({ member }) => membersOf(member),

    "GET /api/groups/:orgId/management": ({ member }) => ({
      caps: capsOf(server, member.orgId),
      ...membersOf(member),
    }),

    /** Everyone may look at the group's page. Who does not run the group finds there what they see elsewhere too. */
    "GET /api/groups/:orgId/profiles": ({ member }) => {
      const isManager = roleAllows(member.role, "groups", "update");
      const profiles = [...data.profiles.held(member.orgId).values()];
      return {
        profiles: profiles
          .filter((profile) => isManager || seenBy(data, member, profile))
          .map(({ id, ownerId, content: { name, fullName, nationalityCode } }) => {
            return { id, ownerId, name, fullName, nationalityCode };
          }),
      };
    },

    "DELETE /api/groups/:orgId/profiles/:id": ({ member, session, params }) => {
      requireRole(member, "groups", "update");
      const profile = data.profiles.find({ orgId: member.orgId, id: params.id });
      if (profile) removeProfile(server, profile, member, session.id);
    },
  });

  /** A group that is over a limit already may still lower the others, and its name. */
  const checkCapacity = (before: Organization, after: Organization) => {
    const isLower = (field: Capacity) => after[field] < before[field];
    const size = data.members.count({ orgId: after.id });
    if (isLower("maxSlots") && after.maxSlots < size) {
      throw refuse(409, `This group has ${size} members. Remove some before you lower the member slots.`);
    }
    const { allocatedProfiles, allocatedCredits } = capsOf(server, after.id);
    if (isLower("maxProfileSlots") && after.maxProfileSlots < allocatedProfiles) {
      throw refuse("ORG_PROFILE_CAP_TOO_LOW");
    }
    if (isLower("maxDailyCredits") && after.maxDailyCredits < allocatedCredits) {
      throw refuse("ORG_CREDIT_CAP_TOO_LOW");
    }
  };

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
        body: `The group ${name} has ${maxSlots} member slots, ${maxProfileSlots} profiles and ${maxDailyCredits} daily credits.`,
      });
    }
  };
}
