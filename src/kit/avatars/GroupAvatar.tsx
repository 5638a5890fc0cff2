/*
 * Asks the shared image hook for a group's picture and shows a tile with initials as long as the
 * hook has none to give. The tile's colour is made from `orgId`, so renaming the group changes its
 * initials but not its colour.
 */
import { getGroupColor, getGroupInitials } from "#lib/people/displayNames";
import { classNames } from "../classNames";
import { useGroupAvatar } from "./avatarImages";

interface GroupAvatarProps {
  orgId: string;
  name: string;
  avatarUrl?: string | null;
  updatedAt?: number | null;
  className?: string;
  title?: string;
}

/** A group's picture, else its initials on the colour that it has everywhere; fills what it stands in. */
export function GroupAvatar({ orgId, name, avatarUrl, updatedAt, className, title }: GroupAvatarProps) {
  // A blank name becomes "Group", which keeps the picture's alternative text from being empty.
  const displayName = name.trim() || "Group";
  const image = useGroupAvatar({ orgId, avatarUrl, updatedAt, enabled: Boolean(avatarUrl) });
  // Tests the hook's local address, not the prop, which is set before the picture has arrived.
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
      style={{ background: getGroupColor(orgId) }}
      className={classNames("grid size-full place-items-center font-[650] text-on-tile", className)}
    >
      {getGroupInitials(displayName)}
    </span>
  );
}
