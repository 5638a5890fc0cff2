import { asText, isFiniteNumber, trimmedText } from "../../../src/lib/values";
import type { Organization } from "../../data";
import { readAvatar, sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { notify } from "../notifications";
import { capsOf, describeGroup, groupsOf, organizationOf } from "./records";

const HIGHEST_CAPACITY = { maxSlots: 500, maxProfileSlots: 5000, maxDailyCredits: 50_000 };
type Capacity = keyof typeof HIGHEST_CAPACITY;
const CAPACITIES = Object.keys(HIGHEST_CAPACITY) as Capacity[];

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
    const present = organizationOf(server, member.orgId);
    if (body.avatar) files.put(`group:${present.id}`, readAvatar(body.avatar));
    const changed = data.organizations.put({
      ...present,
      ...readDescription(body),
      ...readCapacity(body),
      avatarUpdatedAt: body.avatar ? now() : present.avatarUpdatedAt,
      updatedAt: now(),
    });
    checkCapacity(present, changed);
    if (CAPACITIES.some((field) => changed[field] !== present[field]))
      announceCapacity(changed, member.clientId);
    return { group: describeGroup(server, changed, member.clientId, baseUrl) };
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
        body: `${name} has ${maxSlots} member slots, ${maxProfileSlots} profiles and ${maxDailyCredits} daily credits.`,
      });
    }
  };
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
  const read = (field: Capacity) => {
    const value = body[field];
    const highest = HIGHEST_CAPACITY[field];
    if (!isFiniteNumber(value) || value < 1 || value > highest) {
      throw refuse(400, `Enter a capacity from 1 to ${highest}.`);
    }
    return Math.round(value);
  };
  const given = CAPACITIES.filter((field) => field in body);
  return Object.fromEntries(given.map((field) => [field, read(field)]));
}
