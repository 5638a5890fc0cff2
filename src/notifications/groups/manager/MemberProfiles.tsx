import { Trash2 } from "lucide-react";
import { Clipped, IconButton } from "#kit";
import { countryByCode } from "#lib/countries/countries";
import { groupMemberDisplayName } from "#lib/people/displayNames";
import { labelWithPerson } from "#lib/profiles/names";
import type { GroupMemberRowProps } from "./GroupMemberRow";
import { deleteProfile } from "./managerActions";

/** The resume profiles that the member owns. */
export function MemberProfiles(props: GroupMemberRowProps) {
  const { group, member, profiles, isBusy, perform } = props;
  if (profiles.length === 0) {
    // Who does not run the group finds only what they may see.
    const text = member.profileCount > 0 ? "Not shared with you" : "No profiles yet";
    return <span className="flex h-9 items-center text-faint">{text}</span>;
  }
  return (
    <ul className="flex max-h-50 flex-col gap-2 overflow-y-auto">
      {profiles.map((profile) => {
        const { id, name, fullName, nationalityCode } = profile;
        const title = name || fullName || "Profile";
        const nationality =
          countryByCode(nationalityCode)?.label ?? (nationalityCode || "Nationality not set");
        return (
          <li key={id} className="flex shrink-0 items-center gap-1 rounded-m bg-surface py-1.5 pr-1 pl-3">
            <span className="min-w-0 flex-1">
              <Clipped className="font-[560] text-xs">{title}</Clipped>
              <Clipped className="text-faint text-xs">
                {[fullName !== title && fullName, nationality].filter(Boolean).join(" · ")}
              </Clipped>
            </span>
            <IconButton
              size="s"
              label={`Delete profile ${labelWithPerson(profile) || id}`}
              tooltip="Delete profile"
              icon={<Trash2 />}
              disabled={isBusy}
              onClick={() => perform(deleteProfile(group.id, profile, groupMemberDisplayName(member)))}
            />
          </li>
        );
      })}
    </ul>
  );
}
