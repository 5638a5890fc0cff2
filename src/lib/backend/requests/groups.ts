import type { AvatarUpload } from "../../avatars";
import type {
  Group,
  GroupCaps,
  GroupInvitation,
  GroupMember,
  GroupProfileSummary,
  JoinRequest,
} from "../../records/groups";
import { asList, isFiniteNumber } from "../../values";
import { withErrorText } from "../errors";
import { requestJsonData } from "../request";
import { getAuthSession } from "../session";
import { type Address, type CallOptions, done, listIn, type Route, toRequest } from "./route";

type Reply = Record<string, unknown>;

/** Groups are always asked for where the user is signed in. */
export function groupApiBaseUrl(): string {
  const session = getAuthSession();
  if (!session) throw new Error("Sign in to manage groups.");
  return session.serverUrl;
}

/**
 * A request about groups as a function. It fails with the text to show, which is `failure` when the server gives
 * none. One with an ":orgId" in its address is made as a member of that group, the others as one of the open group.
 */
function groupRoute<Args extends unknown[], Result>(
  address: Address,
  failure: string,
  read: (reply: Reply) => Result,
  description: Route = {},
): (...args: Args) => Promise<Result> {
  return (...args) =>
    withErrorText(failure, async () => {
      const orgId = address.includes("/:orgId") ? String(args[0]) : undefined;
      const request = toRequest(groupApiBaseUrl(), address, { ...description, orgId }, {}, args);
      return read(await requestJsonData(...request));
    });
}

// Groups

const getGroups = groupRoute<[CallOptions], Group[]>(
  "GET /api/groups",
  "Failed to load groups.",
  listIn("groups"),
);
const getMyGroups = groupRoute<[CallOptions], Group[]>(
  "GET /api/groups/mine",
  "Failed to load your groups.",
  listIn("groups"),
);
export const fetchGroups = (clientId: string) => getGroups({ query: { clientId } });
export const fetchMyGroups = (clientId: string) => getMyGroups({ query: { clientId } });

export type GroupChanges = Partial<
  Pick<Group, "name" | "subtitle" | "maxSlots" | "maxProfileSlots" | "maxDailyCredits">
> & { avatar?: AvatarUpload };

export const updateGroup = groupRoute<[groupId: string, changes: GroupChanges], Group>(
  "PATCH /api/groups/:orgId",
  "Failed to update group.",
  (reply) => {
    const group = reply.group as Group | undefined;
    if (!group?.id) throw new Error("Group was not updated.");
    return group;
  },
  { body: ["..."] },
);

export interface OrgSwitchResult {
  orgId: string;
  groups: Group[];
  /** Takes the place of the session's token. */
  token: string;
  expiresAt: number | null;
}

export const switchOrganization = groupRoute<[orgId: string], OrgSwitchResult>(
  "POST /api/auth/switch-organization",
  "Failed to switch group.",
  ({ ok, token, orgId, groups, expiresAt }) => {
    if (!ok || !token || !orgId) throw new Error("Could not switch organization.");
    return {
      orgId: String(orgId),
      groups: asList(groups) as Group[],
      token: String(token),
      expiresAt: isFiniteNumber(expiresAt) ? expiresAt : null,
    };
  },
  { body: ["orgId"] },
);

// Asking to join

export const createGroupJoinRequest = groupRoute<[groupId: string], void>(
  "POST /api/groups/:groupId/join-requests",
  "Failed to request joining the group.",
  done,
  { body: [] },
);
export const fetchGroupJoinRequests = groupRoute<[groupId: string], JoinRequest[]>(
  "GET /api/groups/:orgId/join-requests",
  "Failed to load join requests.",
  listIn("requests"),
);
export const resolveGroupJoinRequest = groupRoute<
  [groupId: string, requestId: string, approve: boolean],
  void
>("POST /api/groups/:orgId/join-requests/:requestId/resolve", "Failed to resolve join request.", done, {
  body: ["approve"],
});
export const fetchMyGroupInvitations = groupRoute<[], GroupInvitation[]>(
  "GET /api/groups/my-invitations",
  "Failed to load your invitations.",
  listIn("invitations"),
);

// Members

type OneMember = [groupId: string, memberClientId: string];

export const fetchGroupMembers = groupRoute<[groupId: string], GroupMember[]>(
  "GET /api/groups/:orgId/members",
  "Failed to load group members.",
  listIn("members"),
);
export const fetchGroupManagement = groupRoute<
  [groupId: string],
  { caps: GroupCaps | undefined; members: GroupMember[] }
>("GET /api/groups/:orgId/management", "Failed to load group management data.", (reply) => ({
  caps: reply.caps as GroupCaps | undefined,
  members: listIn("members")(reply),
}));
export const updateGroupMemberRole = groupRoute<[...OneMember, role: string], void>(
  "PATCH /api/groups/:orgId/members/:clientId",
  "Failed to update member role.",
  done,
  { body: ["role"] },
);

interface MemberRemoval {
  /** How many profiles went to someone else, and to whom. */
  transferred?: number;
  transferredTo?: string;
  profileIds?: string[];
}
export const deleteGroupMember = groupRoute<OneMember, MemberRemoval>(
  "DELETE /api/groups/:orgId/members/:clientId",
  "Failed to remove member.",
  ({ transferred, transferredTo, profileIds }) =>
    ({ transferred, transferredTo, profileIds }) as MemberRemoval,
);

interface MemberAllowances
  extends Partial<Pick<GroupMember, "profileQuota" | "dailyCreditQuota" | "canDirectMessage">> {
  /** How many the owner agreed to lose. Would the new slots cost more, nothing changes. */
  profilesToRemove?: number;
}
/** `removed` counts the profiles that were taken away over the new limit. */
export const updateGroupMemberAllocations = groupRoute<
  [...OneMember, allowances: MemberAllowances],
  { removed: number } | undefined
>(
  "PATCH /api/groups/:orgId/members/:clientId/allocations",
  "Failed to update member allowances.",
  ({ trim }) => trim as { removed: number } | undefined,
  { body: ["..."] },
);

// Credits for today

type MemberCreditGrantResult = Record<"remaining" | "limit" | "granted", number>;
type MemberCreditRevokeResult = Record<"remaining" | "limit" | "revoked", number>;

const numbersIn =
  <Name extends string>(...names: Name[]) =>
  (reply: Reply) =>
    Object.fromEntries(names.map((name) => [name, isFiniteNumber(reply[name]) ? reply[name] : 0])) as Record<
      Name,
      number
    >;

export const grantMemberCreditsRequest = groupRoute<[...OneMember, amount: number], MemberCreditGrantResult>(
  "POST /api/groups/:orgId/members/:clientId/credits/grant",
  "Failed to grant credits.",
  numbersIn("remaining", "limit", "granted"),
  { body: ["amount"] },
);
export const revokeMemberCreditsRequest = groupRoute<
  [...OneMember, amount: number],
  MemberCreditRevokeResult
>(
  "POST /api/groups/:orgId/members/:clientId/credits/revoke",
  "Failed to remove credits.",
  numbersIn("remaining", "limit", "revoked"),
  { body: ["amount"] },
);

// Profiles of a group

export const fetchGroupProfiles = groupRoute<[groupId: string], GroupProfileSummary[]>(
  "GET /api/groups/:orgId/profiles",
  "Failed to load group profiles.",
  listIn("profiles"),
);
export const deleteGroupProfile = groupRoute<[groupId: string, profileId: string], void>(
  "DELETE /api/groups/:orgId/profiles/:profileId",
  "Failed to delete profile.",
  done,
);
