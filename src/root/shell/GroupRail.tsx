import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { Badge, classNames, IconButton } from "#kit";
import type { Group } from "#lib/records/groups";
import { GroupPicture } from "../groups/GroupPicture";

interface GroupRailProps {
  groups: readonly Group[];
  /** Marked, and first in the rail. */
  activeOrgId?: string;
  unreadCountByOrgId: Readonly<Record<string, number>>;
  busy: boolean;
  onSelect: (groupId: string) => void;
  onAdd: () => void;
  footer: ReactNode;
}

/** The person's groups, one tile each. */
export function GroupRail({
  groups,
  activeOrgId,
  unreadCountByOrgId,
  busy,
  onSelect,
  onAdd,
  footer,
}: GroupRailProps) {
  const isActive = ({ id }: Group) => id === activeOrgId;
  const tiles = [...groups.filter(isActive), ...groups.filter((group) => !isActive(group))];
  return (
    <nav
      aria-label="Your groups"
      data-tooltips-beside=""
      className="flex w-16 shrink-0 flex-col items-center gap-1 pt-1 pb-4"
    >
      <IconButton
        label="Create a group (partner access)"
        kind="plain"
        icon={<Plus />}
        disabled={busy}
        onClick={onAdd}
      />
      <div className="flex min-h-0 w-full flex-1 flex-col items-center gap-3 overflow-y-auto py-2 [scrollbar-width:none]">
        {tiles.map((group) => (
          <GroupTile
            key={group.id}
            group={group}
            active={isActive(group)}
            unreadCount={unreadCountByOrgId[group.id] ?? 0}
            disabled={busy}
            onClick={() => onSelect(group.id)}
          />
        ))}
      </div>
      {footer}
    </nav>
  );
}

interface GroupTileProps {
  group: Group;
  active: boolean;
  unreadCount: number;
  disabled: boolean;
  onClick: () => void;
}

function GroupTile({ group, active, unreadCount, disabled, onClick }: GroupTileProps) {
  return (
    <div className="relative flex w-full shrink-0 justify-center">
      {active && <span className="absolute inset-y-2 left-0 w-0.75 rounded-r-full bg-accent" />}
      <button
        type="button"
        aria-label={group.name}
        aria-description={unreadCount > 0 ? `${unreadCount} unread notifications` : undefined}
        aria-current={active || undefined}
        data-tooltip={group.name}
        disabled={disabled}
        onClick={onClick}
        className={classNames(
          "relative rounded-m transition-opacity disabled:opacity-45",
          active ? "ring-2 ring-accent" : "enabled:hover:opacity-85",
        )}
      >
        <GroupPicture group={group} className="size-9 rounded-m" />
        <Badge
          count={unreadCount}
          label="unread notifications"
          className="absolute -top-1.5 -right-2 ring-2 ring-window"
        />
      </button>
    </div>
  );
}
