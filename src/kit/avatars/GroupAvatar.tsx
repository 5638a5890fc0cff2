import { UsersRound } from "lucide-react";
import type { ReactNode } from "react";
import { getGroupInitials } from "../../lib/people/displayNames";
import { classNames } from "../classNames";
import { useGroupAvatar } from "./avatarImages";

interface GroupAvatarProps {
  orgId: string;
  name: string;
  avatarUrl?: string | null;
  updatedAt?: number | null;
  className?: string;
  fallbackClassName?: string;
  /** In place of the initials. */
  fallback?: ReactNode;
  title?: string;
}

/** A group's picture, else its initials; fills what it stands in. */
export function GroupAvatar({
  orgId,
  name,
  avatarUrl,
  updatedAt,
  className,
  fallbackClassName = "bg-accent-strong/15 text-accent-strong",
  fallback,
  title,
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
  return (
    <span
      aria-hidden
      data-tooltip={title}
      className={classNames("grid size-full place-items-center font-[650]", fallbackClassName, className)}
    >
      {fallback ?? getGroupInitials(displayName)}
    </span>
  );
}

/** With a plain group sign where there is no picture. */
export function HeaderGroupAvatar(group: Omit<GroupAvatarProps, "fallback" | "fallbackClassName">) {
  return (
    <GroupAvatar
      {...group}
      fallbackClassName="bg-accent-strong text-on-accent"
      fallback={<UsersRound className="size-4!" />}
    />
  );
}
