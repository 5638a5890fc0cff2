import type { AvatarUpload } from "../records/avatars";
import type {
  Group,
  GroupCaps,
  GroupInvitation,
  GroupMember,
  GroupProfileSummary,
  JoinRequest,
} from "../records/groups";
import type { Based, FileReply, Nothing } from "./kinds";

/** What the owner says of a group, and how much it may hold. */
export type GroupDetails = Pick<
  Group,
  "name" | "subtitle" | "maxSlots" | "maxProfileSlots" | "maxDailyCredits"
>;

/** What one member may have of it. */
export type Allowances = Pick<GroupMember, "profileQuota" | "dailyCreditQuota" | "canDirectMessage">;

/** For everybody who is signed in, members or not. */
export interface GroupListApi {
  "GET /api/groups": { query: { clientId?: string }; reply: { groups: Group[] } };
  "GET /api/groups/mine": { query: { clientId?: string }; reply: { groups: Group[] } };
  "GET /api/groups/:orgId/avatar": { reply: FileReply };
  "GET /api/groups/:orgId/members/:clientId/avatar": { reply: FileReply };
}

/** The person who asks to join sees what they have asked as invitations. */
export interface InvitationApi {
  /** Not `orgId`: they speak as a member of another group, or of none. */
  "POST /api/groups/:groupId/join-requests": { body: Nothing };
  "GET /api/groups/my-invitations": { reply: { invitations: GroupInvitation[] } };
}

/** Everybody in the group. */
export interface GroupMembers {
  members: GroupMember[];
}

export interface GroupApi {
  "PATCH /api/groups/:orgId": {
    body: Partial<GroupDetails> & Based<Partial<GroupDetails>> & { avatar?: AvatarUpload };
    reply: { group: Group };
  };
  "GET /api/groups/:orgId/members": { reply: GroupMembers };
  "GET /api/groups/:orgId/management": { reply: GroupMembers & { caps: GroupCaps } };
  "GET /api/groups/:orgId/profiles": { reply: { profiles: GroupProfileSummary[] } };
  "DELETE /api/groups/:orgId/profiles/:id": Nothing;
}

export interface JoinRequestApi {
  "GET /api/groups/:orgId/join-requests": { reply: { requests: JoinRequest[] } };
  "POST /api/groups/:orgId/join-requests/:id/resolve": { body: { approve: boolean } };
}

export interface GroupMemberApi {
  "PATCH /api/groups/:orgId/members/:clientId": { body: { role: string } };
  "DELETE /api/groups/:orgId/members/:clientId": {
    /** How many profiles went to someone else, and to whom. */
    reply: { transferred: number; transferredTo: string; profileIds: string[] };
  };
}

export interface AllowanceApi {
  "PATCH /api/groups/:orgId/members/:clientId/allocations": {
    body: Partial<Allowances> &
      Based<Partial<Allowances>> & {
        /** How many the owner agreed to lose. Would the new slots cost more, nothing changes. */
        profilesToRemove?: number;
      };
    reply: { trim: { removed: number } };
  };
}

/** Credits for today alone; the daily allowance stays. */
export interface CreditGrantApi {
  "POST /api/groups/:orgId/members/:clientId/credits/grant": {
    body: { amount: number };
    reply: { remaining: number; limit: number; granted: number };
  };
  "POST /api/groups/:orgId/members/:clientId/credits/revoke": {
    body: { amount: number };
    reply: { remaining: number; limit: number; revoked: number };
  };
}
