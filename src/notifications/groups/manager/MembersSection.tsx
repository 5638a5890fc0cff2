import { Section } from "#kit";
import type { Group } from "#lib/records/groups";
import { WideTable } from "../WideTable";
import { GroupMemberRow } from "./GroupMemberRow";
import type { GroupManagement, GroupTools } from "./useGroupManagement";

const COLUMNS = [
  ["User", 220],
  ["Role", 250],
  ["Profile slots", 100],
  ["Daily credits", 100],
  ["Direct messages", 130],
  ["Credits today", 360],
  ["Profile usage", 110],
  ["Profiles", 280],
  ["Actions", 110],
] as const;

interface MembersSectionProps extends GroupTools {
  group: Group;
  clientId: string;
  management: GroupManagement;
}

export function MembersSection({ management, ...tools }: MembersSectionProps) {
  const { members, profiles } = management;
  return (
    <Section
      title="Members & profiles"
      description="Roles, allowances, and resume profiles for each user in one place."
    >
      <WideTable columns={COLUMNS}>
        {members.map((member) => (
          <GroupMemberRow
            key={member.clientId}
            {...tools}
            member={member}
            members={members}
            profiles={profiles.filter(({ ownerId }) => ownerId === member.clientId)}
          />
        ))}
      </WideTable>
    </Section>
  );
}
