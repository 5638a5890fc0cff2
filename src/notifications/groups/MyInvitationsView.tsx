import { useEffect, useEffectEvent, useState } from "react";
import { askGroups } from "#client/backend/askGroups";
import { invitationStatusLabel, markGroupInvitationsSeen } from "#client/people/groupManagerRequest";
import { formatTimestampOrDash, groupActionErrorText } from "#client/people/groupMembers";
import {
  Chip,
  type ChipTone,
  Clipped,
  ErrorState,
  GroupAvatar,
  Section,
  TableCell,
  TableRow,
  useAppTimeZone,
} from "#kit";
import type { GroupInvitation } from "#lib/records/groups";
import { deviceStorage } from "#lib/storage";
import { BackToGroupsButton, GroupWorkspaceHeader } from "./GroupWorkspaceHeader";
import { WideTable } from "./WideTable";

const STATUS_TONES: Record<GroupInvitation["status"], ChipTone> = {
  approved: "success",
  rejected: "danger",
  pending: "warning",
};

interface MyInvitationsViewProps {
  isRefreshing: boolean;
  onBack: () => void;
  /** The person has seen how their requests stand. */
  onSeen: () => void;
}

/** The person's own requests to join groups, and what became of them. */
export function MyInvitationsView({ isRefreshing, onBack, onSeen }: MyInvitationsViewProps) {
  const [invitations, setInvitations] = useState<GroupInvitation[]>();
  const [error, setError] = useState<string>();

  const loadMyInvitations = async () => {
    setError(undefined);
    try {
      const { invitations: answer = [] } = await askGroups("GET /api/groups/my-invitations");
      setInvitations(answer);
      markGroupInvitationsSeen(answer, deviceStorage());
      onSeen();
    } catch (failure) {
      setError(groupActionErrorText(failure, "Failed to load invitations."));
    }
  };
  const loadFirst = useEffectEvent(loadMyInvitations);
  useEffect(() => void loadFirst(), []);

  const pendingCount = invitations?.filter(({ status }) => status === "pending").length ?? 0;
  const isLoading = !invitations && !error;
  return (
    <>
      <GroupWorkspaceHeader
        title="My invitations"
        subtitle={
          pendingCount > 0
            ? `${pendingCount} pending · You can send up to 3 invitations at a time.`
            : "Track pending, accepted, and declined group invitations."
        }
        busy={isLoading || isRefreshing}
        leading={<BackToGroupsButton onClick={onBack} />}
      />
      {error ? (
        <ErrorState title={error} onRetry={loadMyInvitations} className="m-auto" />
      ) : (
        <Section
          title="Group invitations"
          description="Requests you sent to join discoverable groups."
          className="overflow-y-auto px-5.5 pt-3 pb-8"
        >
          <WideTable columns={[["Group"], ["Sent"], ["Resolved"], ["Status"]]}>
            {invitations?.map((invitation) => (
              <InvitationRow key={invitation.id} {...invitation} />
            ))}
            {!invitations?.length && (
              <tr>
                <td colSpan={4} className="py-12 text-center text-muted">
                  {isLoading
                    ? "Loading invitations…"
                    : "No invitations yet. Send a join request from a discoverable group."}
                </td>
              </tr>
            )}
          </WideTable>
        </Section>
      )}
    </>
  );
}

function InvitationRow(invitation: GroupInvitation) {
  const { orgId, groupName, groupSubtitle, groupAvatarUrl, createdAt, resolvedAt, status } = invitation;
  const { timeZone } = useAppTimeZone();
  return (
    <TableRow>
      <TableCell className="py-2.5">
        <span className="flex items-center gap-3">
          <span className="size-9 shrink-0 overflow-hidden rounded-m">
            <GroupAvatar orgId={orgId} name={groupName} avatarUrl={groupAvatarUrl} />
          </span>
          <span className="min-w-0">
            <Clipped className="font-[560] [unicode-bidi:normal]">{groupName}</Clipped>
            {groupSubtitle && <Clipped className="text-faint text-xs">{groupSubtitle}</Clipped>}
          </span>
        </span>
      </TableCell>
      <TableCell className="text-muted tabular-nums">{formatTimestampOrDash(createdAt, timeZone)}</TableCell>
      <TableCell className="text-muted tabular-nums">
        {resolvedAt ? formatTimestampOrDash(resolvedAt, timeZone) : "-"}
      </TableCell>
      <TableCell>
        <Chip tone={STATUS_TONES[status] ?? "warning"}>{invitationStatusLabel(status)}</Chip>
      </TableCell>
    </TableRow>
  );
}
