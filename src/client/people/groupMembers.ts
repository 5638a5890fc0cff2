import { userFacingError } from "#lib/backend/errors";
import type { GroupMember } from "#lib/records/groups";
import { formatDateTimeInZone } from "#lib/time/dateTexts";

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

export function groupMemberCount(group: { userCount?: unknown; memberCount?: unknown }): number {
  const count = [group.userCount, group.memberCount].map(Number).find(Number.isFinite) ?? 0;
  return Math.max(0, Math.round(count));
}

/** An action that came to nothing always says so, also one that was cancelled. */
export function groupActionErrorText(error: unknown, fallback: string): string {
  return userFacingError(error, fallback) ?? fallback;
}

/** When someone asked to join, or was answered. */
export function formatTimestampOrDash(ms: number, timeZone: string): string {
  return Number.isFinite(ms) && ms > 0 ? formatDateTimeInZone(ms, timeZone) : "-";
}
