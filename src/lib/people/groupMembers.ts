import type { GroupMember } from "../records/groups";

/** What the group manager's allowance editor holds: the quotas as the texts of their fields. */
export interface GroupMemberAllowance {
  profileQuota: string;
  dailyCreditQuota: string;
  canDirectMessage: boolean;
}

export function memberAllowanceDraft(
  member: Pick<GroupMember, "profileQuota" | "dailyCreditQuota" | "canDirectMessage">,
): GroupMemberAllowance {
  return {
    profileQuota: String(member.profileQuota),
    dailyCreditQuota: String(member.dailyCreditQuota),
    canDirectMessage: member.canDirectMessage !== false,
  };
}
