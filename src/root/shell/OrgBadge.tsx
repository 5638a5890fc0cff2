import { Clipped, GroupAvatar } from "#kit";

interface OrgBadgeProps {
  orgId: string;
  name: string;
  roleLabel?: string;
  avatarUrl?: string | null;
  updatedAt?: number | null;
  collapsed?: boolean;
}

/** The group whose workspace is open, and what the person is in it. */
export function OrgBadge({ orgId, name, roleLabel = "", avatarUrl, updatedAt, collapsed }: OrgBadgeProps) {
  const group = { orgId, name: name.trim() || "Group", avatarUrl, updatedAt };
  const role = roleLabel.trim();
  const tile = "size-8 shrink-0 overflow-hidden rounded-m text-xs";
  if (collapsed) {
    return (
      <span
        role="img"
        className={tile}
        aria-label={group.name}
        data-tooltip={[group.name, role].filter(Boolean).join(" · ")}
      >
        <GroupAvatar {...group} />
      </span>
    );
  }
  return (
    <div className="flex min-w-0 items-center gap-2.5">
      <span className={tile}>
        <GroupAvatar {...group} />
      </span>
      <span className="flex min-w-0 flex-col">
        <Clipped className="font-[620] leading-tight [unicode-bidi:normal]">{group.name}</Clipped>
        {role && <span className="truncate text-faint text-xs">{role}</span>}
      </span>
    </div>
  );
}
