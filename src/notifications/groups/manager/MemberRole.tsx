import { Chip, SelectMenu } from "#kit";
import { groupMemberDisplayName } from "#lib/people/displayNames";
import { assignableGroupRole, GROUP_ROLE_OPTIONS, groupRoleDescription } from "#lib/people/groupRoles";
import type { GroupMemberRowProps } from "./GroupMemberRow";
import { changeMemberRole, memberAbilities, transferOwnership } from "./managerActions";

/** Keeps words with a hyphen on one line. */
const withoutBreaks = (text: string) => text.replaceAll("-", "-\u2060");

/** What the member is in the group; the owner may hand the group over here. */
export function MemberRole(props: GroupMemberRowProps) {
  const { group, member, members, clientId, isBusy, perform } = props;
  const name = groupMemberDisplayName(member);
  const { isOwner } = memberAbilities(member, group);
  const others = members.filter(({ clientId: id }) => id !== group.managerClientId);
  const canTransfer = isOwner && clientId === group.managerClientId && others.length > 0;
  return (
    <div className="flex flex-col gap-1.5">
      {isOwner && (
        <span className="flex h-9 items-center">
          <Chip tone="accent">Group Owner</Chip>
        </span>
      )}
      {canTransfer && (
        <SelectMenu
          ariaLabel={`Transfer group ownership from ${name}`}
          placeholder="Transfer ownership"
          value=""
          options={others.map((other) => ({ value: other.clientId, label: groupMemberDisplayName(other) }))}
          disabled={isBusy}
          onChange={(chosenId) => {
            const chosen = others.find((other) => other.clientId === chosenId);
            if (chosen) perform(transferOwnership(group.id, chosen));
          }}
        />
      )}
      {!isOwner && (
        <SelectMenu
          ariaLabel={`Role for ${name}`}
          value={assignableGroupRole(member.role)}
          options={GROUP_ROLE_OPTIONS}
          disabled={isBusy || member.clientId === clientId}
          onChange={(role) => perform(changeMemberRole(group.id, member, role))}
        />
      )}
      <span className="text-balance whitespace-normal text-faint text-xs">
        {withoutBreaks(groupRoleDescription(isOwner ? "owner" : member.role))}
      </span>
    </div>
  );
}
