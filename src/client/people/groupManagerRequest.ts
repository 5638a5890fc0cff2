import { createHub } from "#client/hub";
import type { GroupInvitation } from "#lib/records/groups";
import { type KeyValueStorage, readStoredText, writeStoredText } from "#lib/storage";

// The request to open the group manager: at most one, made by whoever wants it shown and taken by whoever shows it

let pendingOrgId: string | null = null;
const changes = createHub<void>();

export function requestGroupManagerOpen(orgId: string): void {
  const id = orgId.trim();
  if (!id) return;
  pendingOrgId = id;
  changes.publish();
}

export function pendingGroupManagerOrgId(): string | null {
  return pendingOrgId;
}

export function clearGroupManagerOpenRequest(): void {
  if (pendingOrgId === null) return;
  pendingOrgId = null;
  changes.publish();
}

export const subscribeGroupManagerOpenRequest = changes.subscribe;

// Answers to the user's own requests to join: whether there is one that the user has not seen

const INVITATIONS_SEEN_KEY = "kestrova.groupInvitationsSeenSignature";

type InvitationState = Pick<GroupInvitation, "id" | "status" | "resolvedAt">;

export function groupInvitationsSignature(invitations: readonly InvitationState[]): string {
  return invitations
    .map(({ id, status, resolvedAt }) => `${id}:${status}:${resolvedAt ?? 0}`)
    .sort()
    .join("|");
}

export function markGroupInvitationsSeen(
  invitations: readonly InvitationState[],
  storage: KeyValueStorage | null,
): void {
  writeStoredText(INVITATIONS_SEEN_KEY, groupInvitationsSignature(invitations), storage);
}

export function hasUnseenGroupInvitations(
  invitations: readonly InvitationState[],
  storage: KeyValueStorage | null,
): boolean {
  if (invitations.length === 0) return false;
  const seen = readStoredText(INVITATIONS_SEEN_KEY, storage);
  if (seen) return groupInvitationsSignature(invitations) !== seen;
  return invitations.some(({ status }) => status !== "pending");
}

export function invitationStatusLabel(status: string): string {
  if (status === "approved") return "Accepted";
  return status === "rejected" ? "Declined" : "Pending";
}
