/*
 * Draws a group's avatar in a box that clips it to shape; the caller's className sets that shape,
 * and the group's id reaches the avatar as orgId.
 */
import { classNames, GroupAvatar } from "#kit";
import type { Group } from "#lib/records/groups";

interface GroupPictureProps {
  group: Pick<Group, "id" | "name" | "avatarUrl" | "updatedAt">;
  /** Size and corners. */
  className: string;
}

export function GroupPicture({ group: { id, name, avatarUrl, updatedAt }, className }: GroupPictureProps) {
  return (
    <span className={classNames("block shrink-0 overflow-hidden", className)}>
      <GroupAvatar orgId={id} name={name} avatarUrl={avatarUrl} updatedAt={updatedAt} />
    </span>
  );
}
