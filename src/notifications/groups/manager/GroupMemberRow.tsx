import { Save, Trash2, UserMinus } from "lucide-react";
import type { ReactNode } from "react";
import {
  CheckboxControl,
  Chip,
  Clipped,
  classNames,
  IconButton,
  SelectMenu,
  TableCell,
  TableRow,
  TextInput,
  UserAvatar,
} from "../../../kit";
import { countryByCode } from "../../../lib/countries/countries";
import { groupMemberDisplayName, groupMemberSecondaryLine } from "../../../lib/people/displayNames";
import { memberAllowanceDraft } from "../../../lib/people/groupMembers";
import {
  assignableGroupRole,
  GROUP_ROLE_OPTIONS,
  groupRoleDescription,
} from "../../../lib/people/groupRoles";
import type { Group, GroupMember, GroupProfileSummary } from "../../../lib/records/groups";
import {
  changeMemberRole,
  deleteProfile,
  memberAbilities,
  removeMember,
  saveAllowances,
  transferOwnership,
} from "./actions";
import { CreditsToday } from "./CreditsToday";
import { useEdits } from "./useEdits";
import type { GroupTools } from "./useGroupManagement";

export interface GroupMemberRowProps extends GroupTools {
  group: Group;
  member: GroupMember;
  members: readonly GroupMember[];
  /** Those that the member owns. */
  profiles: readonly GroupProfileSummary[];
  /** The person at the screen. */
  clientId: string;
}

export function GroupMemberRow(props: GroupMemberRowProps) {
  const { group, member, profiles, clientId, isBusy, perform } = props;
  const name = groupMemberDisplayName(member);
  const { canOwnProfiles, canUseCredits } = memberAbilities(member, group);
  const { form, isEdited, edit, forgetEdits } = useEdits(memberAllowanceDraft(member));
  const { profileCount, profileQuota } = member;
  const isOverQuota = profileCount > profileQuota;
  return (
    <TableRow
      className={classNames(
        "align-top",
        isOverQuota ? "bg-[color-mix(in_oklab,var(--warning)_8%,var(--panel))]" : "bg-panel",
      )}
    >
      <Cell className="z-1 bg-inherit sm:sticky sm:left-0">
        <span className="flex items-center gap-3">
          <UserAvatar {...member} orgId={group.id} size="sm" shape="rounded" />
          <span className="min-w-0">
            <Clipped className="font-[560]">{name}</Clipped>
            <Clipped className="text-faint text-xs">{groupMemberSecondaryLine(member)}</Clipped>
          </span>
        </span>
      </Cell>
      <Cell>
        <MemberRole {...props} name={name} />
      </Cell>
      <Cell>
        <Allowance
          label={`Profile slots for ${name}`}
          value={canOwnProfiles ? form.profileQuota : null}
          onChange={(text) => edit({ profileQuota: text })}
        />
      </Cell>
      <Cell>
        <Allowance
          label={`Daily credits for ${name}`}
          value={canUseCredits ? form.dailyCreditQuota : null}
          onChange={(text) => edit({ dailyCreditQuota: text })}
        />
      </Cell>
      <Cell>
        <span className="flex h-9 items-center gap-2">
          <CheckboxControl
            ariaLabel={`Direct messages for ${name}`}
            checked={form.canDirectMessage}
            disabled={isBusy}
            onChange={(canDirectMessage) => edit({ canDirectMessage })}
          />
          Allowed
        </span>
      </Cell>
      <Cell>
        <CreditsToday
          groupId={group.id}
          member={member}
          isEligible={canUseCredits}
          isBusy={isBusy}
          perform={perform}
        />
      </Cell>
      <Cell>
        <span className="flex h-9 items-center gap-1.5">
          <Chip tone={isOverQuota ? "warning" : "plain"} className="tabular-nums">
            {profileCount}/{profileQuota} used
          </Chip>
          {isOverQuota && <span className="text-warning text-xs">Over quota</span>}
        </span>
      </Cell>
      <Cell>
        <Profiles {...props} ownerName={name} />
      </Cell>
      <Cell>
        <span className="flex gap-1">
          <IconButton
            label={`Save allowances for ${name}`}
            tooltip="Save allowances"
            icon={<Save />}
            kind={isEdited ? "selected" : "quiet"}
            disabled={isBusy}
            onClick={() => perform(saveAllowances(group, member, form), forgetEdits)}
          />
          {member.clientId !== clientId && (
            <IconButton
              label={`Remove ${name}`}
              tooltip="Remove member"
              icon={<UserMinus />}
              disabled={isBusy}
              onClick={() => perform(removeMember(group.id, member, profiles.length))}
            />
          )}
        </span>
      </Cell>
    </TableRow>
  );
}

/** Rows are as high as they need to be, so everything begins on one line. */
function Cell({ className, children }: { className?: string; children: ReactNode }) {
  return <TableCell className={classNames("py-3", className)}>{children}</TableCell>;
}

function Allowance({
  label,
  value,
  onChange,
}: {
  label: string;
  /** Null for a role that cannot have any. */
  value: string | null;
  onChange: (text: string) => void;
}) {
  if (value === null) return <span className="flex h-9 items-center px-3 text-faint">0</span>;
  return (
    <TextInput
      aria-label={label}
      inputMode="numeric"
      value={value}
      onChange={(event) => onChange(event.target.value)}
      className="tabular-nums"
    />
  );
}

function MemberRole(props: GroupMemberRowProps & { name: string }) {
  const { group, member, members, clientId, name, isBusy, perform } = props;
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
        {groupRoleDescription(isOwner ? "owner" : member.role)}
      </span>
    </div>
  );
}

function Profiles(props: GroupMemberRowProps & { ownerName: string }) {
  const { group, profiles, ownerName, isBusy, perform } = props;
  if (profiles.length === 0) return <span className="flex h-9 items-center text-faint">No profiles yet</span>;
  return (
    <ul className="flex flex-wrap gap-2">
      {profiles.map((profile) => {
        const { id, name, fullName, nationalityCode } = profile;
        const title = name || fullName || "Profile";
        const nationality =
          countryByCode(nationalityCode)?.label ?? (nationalityCode || "Nationality not set");
        return (
          <li key={id} className="flex max-w-60 items-center gap-1 rounded-m bg-surface py-1.5 pr-1 pl-3">
            <span className="min-w-0">
              <Clipped className="font-[560] text-xs">{title}</Clipped>
              <Clipped className="text-faint text-xs">
                {[fullName !== title && fullName, nationality].filter(Boolean).join(" · ")}
              </Clipped>
            </span>
            <IconButton
              size="s"
              label={`Delete profile ${name || id}`}
              tooltip="Delete profile"
              icon={<Trash2 />}
              disabled={isBusy}
              onClick={() => perform(deleteProfile(group.id, profile, ownerName))}
            />
          </li>
        );
      })}
    </ul>
  );
}
