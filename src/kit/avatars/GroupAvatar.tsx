import { Building2 } from "lucide-react";
import type { ReactNode } from "react";
import { getGroupColor, getGroupInitials } from "../../lib/people/displayNames";
import { classNames } from "../classNames";
import { useGroupAvatar } from "./avatarImages";

interface GroupAvatarProps {
  orgId: string;
  name: string;
  avatarUrl?: string | null;
  updatedAt?: number | null;
  className?: string;
  title?: string;
  /** Takes the place of the initials. */
  fallback?: ReactNode;
}

/** A group's picture, else its initials on the colour that it has everywhere; fills what it stands in. */
export function GroupAvatar({
  orgId,
  name,
  avatarUrl,
  updatedAt,
  className,
  title,
  fallback,
}: GroupAvatarProps) {
  const displayName = name.trim() || "Group";
  const image = useGroupAvatar({ orgId, avatarUrl, updatedAt, enabled: Boolean(avatarUrl) });
  if (image.avatarUrl) {
    return (
      <img
        src={image.avatarUrl}
        alt={displayName}
        data-tooltip={title}
        className={classNames("size-full object-cover", className)}
      />
    );
  }
  if (fallback) return fallback;
  return (
    <span
      aria-hidden
      data-tooltip={title}
      style={{ background: getGroupColor(orgId) }}
      className={classNames("grid size-full place-items-center font-[650] text-on-tile", className)}
    >
      {getGroupInitials(displayName)}
    </span>
  );
}

/** For where the group's name stands beside it: a pictogram, as initials would only repeat the name. */
export function HeaderGroupAvatar(group: Omit<GroupAvatarProps, "fallback">) {
  const pictogram = (
    <span
      aria-hidden
      data-tooltip={group.title}
      className={classNames(
        "grid size-full place-items-center bg-accent-strong text-on-accent",
        group.className,
      )}
    >
      <Building2 className="size-4" />
    </span>
  );
  return <GroupAvatar {...group} fallback={pictogram} />;
}
