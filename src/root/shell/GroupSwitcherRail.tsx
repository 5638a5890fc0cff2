import { Plus } from "lucide-react";
import { GroupAvatar, IconButton, UserAvatar, useStore } from "../../kit";
import { openAccountDrawer } from "../navigation/drawer";
import { session } from "../session/session";
import { switchOrganization } from "../session/signIn";

export interface GroupSwitcherRailProps {
  onAdd: () => void;
}

/** The person's groups, one tile each. */
export function GroupSwitcherRail({ onAdd }: GroupSwitcherRailProps) {
  const current = useStore(session);
  if (!current) return null;
  return (
    <nav aria-label="Your groups" className="flex w-16 shrink-0 flex-col items-center gap-3 pt-2.5 pb-4">
      <IconButton label="Choose another group" icon={<Plus />} onClick={onAdd} />
      {current.groups.map(({ id, name, avatarUrl, updatedAt }) => (
        <button
          key={id}
          type="button"
          aria-label={name}
          data-tooltip={name}
          aria-current={id === current.orgId}
          className="size-9 overflow-hidden rounded-m"
          onClick={() => void switchOrganization(id).catch(() => {})}
        >
          <GroupAvatar orgId={id} name={name} avatarUrl={avatarUrl} updatedAt={updatedAt} />
        </button>
      ))}
      <button type="button" aria-label="Account and settings" className="mt-auto" onClick={openAccountDrawer}>
        <UserAvatar {...current} size="sm" />
      </button>
    </nav>
  );
}
