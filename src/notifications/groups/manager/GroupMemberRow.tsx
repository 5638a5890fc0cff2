import { Save, UserMinus } from "lucide-react";
import type { ReactNode } from "react";
import { memberAllowanceDraft } from "#client/people/groupMembers";
import {
  CheckboxControl,
  Chip,
  Clipped,
  classNames,
  IconButton,
  TableCell,
  TableRow,
  TextInput,
  UserAvatar,
} from "#kit";
import { groupMemberDisplayName, groupMemberSecondaryLine } from "#lib/people/displayNames";
import type { Group, GroupMember, GroupProfileSummary } from "#lib/records/groups";
import { FADING_EDGE } from "../WideTable";
import { CreditsToday } from "./CreditsToday";
import { MemberProfiles } from "./MemberProfiles";
import { MemberRole } from "./MemberRole";
import { memberAbilities, removeMember, saveAllowances } from "./managerActions";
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
  const { form, edits, isEdited, edit, forgetEdits } = useEdits(memberAllowanceDraft(member));
  const { profileCount, profileQuota } = member;
  const isOverQuota = profileCount > profileQuota;
  return (
    <TableRow
      className={classNames(
        "align-top",
        isOverQuota ? "bg-[color-mix(in_oklab,var(--warning)_8%,var(--panel))]" : "bg-panel",
      )}
    >
      <Cell className={classNames("z-1 overflow-visible bg-inherit sm:sticky sm:left-0", FADING_EDGE)}>
        <span className="flex items-center gap-3">
          <UserAvatar {...member} orgId={group.id} size="sm" shape="rounded" />
          <span className="min-w-0">
            <Clipped className="font-[560]">{name}</Clipped>
            <Clipped className="text-faint text-xs">{groupMemberSecondaryLine(member)}</Clipped>
          </span>
        </span>
      </Cell>
      <Cell>
        <MemberRole {...props} />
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
        <MemberProfiles {...props} />
      </Cell>
      <Cell>
        <span className="flex gap-1">
          <IconButton
            label={`Save allowances for ${name}`}
            tooltip="Save allowances"
            icon={<Save />}
            kind={isEdited ? "selected" : "quiet"}
            disabled={isBusy}
            onClick={() => perform(saveAllowances(group, member, edits), forgetEdits)}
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
