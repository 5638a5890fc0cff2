import type { ReactNode } from "react";
import { classNames, GroupAvatar } from "../../kit";
import { getGroupColor } from "../../lib/people/displayNames";
import type { Group } from "../../lib/records/groups";

interface GroupPictureProps {
  group: Pick<Group, "id" | "name" | "avatarUrl" | "updatedAt">;
  /** Size and corners. */
  className: string;
  /** In place of the initials. */
  fallback?: ReactNode;
}

/** Without a picture, a group keeps one colour wherever it is shown. */
export function GroupPicture({ group, className, fallback }: GroupPictureProps) {
  const { id, name, avatarUrl, updatedAt } = group;
  return (
    <span
      style={{ background: avatarUrl ? undefined : getGroupColor(id) }}
      className={classNames("block shrink-0 overflow-hidden text-on-tile", className)}
    >
      <GroupAvatar
        orgId={id}
        name={name}
        avatarUrl={avatarUrl}
        updatedAt={updatedAt}
        fallback={fallback}
        fallbackClassName=""
      />
    </span>
  );
}
