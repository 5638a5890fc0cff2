import { Check, X } from "lucide-react";
import { formatTimestampOrDash } from "#client/people/groupMembers";
import { Button, Section, TableCell, TableRow, UserAvatar, useAppTimeZone } from "#kit";
import { groupMemberDisplayName } from "#lib/people/displayNames";
import type { JoinRequest } from "#lib/records/groups";
import { WideTable } from "../WideTable";
import { resolveJoinRequest } from "./managerActions";
import type { GroupTools } from "./useGroupManagement";

interface JoinRequestsSectionProps extends GroupTools {
  groupId: string;
  requests: readonly JoinRequest[];
}

export function JoinRequestsSection({ groupId, requests, isBusy, perform }: JoinRequestsSectionProps) {
  const { timeZone } = useAppTimeZone();
  return (
    <Section title="Pending join requests" description={`${requests.length} waiting for approval`}>
      <WideTable columns={[["User"], ["Requested"], ["Actions"]]}>
        {requests.map((request) => {
          const { id, clientId, requesterEmail: email, createdAt } = request;
          const person = {
            fullName: request.requesterFullName,
            email,
            username: request.requesterUsername,
          };
          const name = groupMemberDisplayName(person);
          return (
            <TableRow key={id}>
              <TableCell className="py-2.5">
                <span className="flex items-center gap-3">
                  <UserAvatar clientId={clientId} {...person} orgId={groupId} size="sm" shape="rounded" />
                  <span className="min-w-0">
                    <span className="block font-[560]">{name}</span>
                    {email && <span className="block text-faint text-xs">{email}</span>}
                  </span>
                </span>
              </TableCell>
              <TableCell className="text-muted tabular-nums">
                {formatTimestampOrDash(createdAt, timeZone)}
              </TableCell>
              <TableCell>
                <span className="flex gap-2">
                  <Button
                    size="s"
                    kind="selected"
                    icon={<Check />}
                    disabled={isBusy}
                    onClick={() => perform(resolveJoinRequest(groupId, request, true))}
                  >
                    Approve
                  </Button>
                  <Button
                    size="s"
                    kind="quiet"
                    icon={<X />}
                    disabled={isBusy}
                    onClick={() => perform(resolveJoinRequest(groupId, request, false))}
                  >
                    Reject
                  </Button>
                </span>
              </TableCell>
            </TableRow>
          );
        })}
      </WideTable>
    </Section>
  );
}
