/*
 * Shows a person as a picture or as initials, with a presence dot if one is asked for. Props that
 * are not named in the component's parameters are gathered in `member` and go to the image hook,
 * which finds the picture. The name props serve the label, the tooltip and the initials, with the
 * client id as the last resort.
 */
import type { CSSProperties } from "react";
import { getAvatarInitials } from "#lib/people/displayNames";
import { firstText } from "#lib/values";
import { classNames } from "../classNames";
import { type MemberAvatarInput, useMemberAvatar } from "./avatarImages";

export const AVATAR_SIZE_CLASSES = {
  /** The border sets stacked avatars apart. */
  xs: "size-7 border-2 border-surface text-[10px]",
  sm: "size-9 text-[12px]",
  md: "size-10 text-[14px]",
} as const;
type AvatarSize = keyof typeof AVATAR_SIZE_CLASSES;

export type Presence = "online" | "away" | "offline";

/** What lies behind the dot: it is cut out of the avatar in that colour. */
const PRESENCE_RINGS = {
  default: "ring-panel",
  sidebar: "ring-window",
  directory: "ring-surface",
} as const;
type PresenceVariant = keyof typeof PRESENCE_RINGS;

/** Each has a shape of its own: a full dot, a half one, a ring. */
const PRESENCE_LOOKS: Record<Presence, string> = {
  online: "is-online is-pulsing bg-success",
  away: "is-away border-2 border-warning bg-linear-to-r from-warning from-50% to-panel to-50%",
  offline: "is-offline border-2 border-faint bg-panel",
};

/**
 * The dot reaches one pixel past the avatar's corner. Its ripple has a negative z-index, which the
 * `isolate` on the avatar keeps from slipping behind the page around it.
 */
function PresenceDot({ presence, variant }: { presence: Presence; variant: PresenceVariant }) {
  return (
    <span
      className={classNames(
        "chat-member-presence absolute -right-px -bottom-px size-2.5 rounded-full ring-2",
        `chat-member-presence--${variant}`,
        PRESENCE_RINGS[variant],
        PRESENCE_LOOKS[presence],
      )}
    >
      <span className="sr-only">{presence}</span>
      {presence === "online" && (
        <span className="absolute inset-0 -z-1 animate-ripple rounded-full bg-success" />
      )}
    </span>
  );
}

interface UserAvatarProps extends MemberAvatarInput {
  fullName?: string | null;
  email?: string | null;
  username?: string | null;
  size?: AvatarSize;
  shape?: "circle" | "rounded";
  className?: string;
  style?: CSSProperties;
  title?: string;
  /**
   * Left out, there is no dot, and the avatar clips what it holds.
   */
  presence?: Presence;
  /**
   * Has to match the surface that the avatar stands on, or the ring shows as a visible rim.
   */
  presenceVariant?: PresenceVariant;
}

/** A person's picture, else their initials. */
export function UserAvatar({
  fullName,
  email,
  username,
  size = "xs",
  shape = "circle",
  className,
  style,
  title,
  presence,
  presenceVariant = "default",
  ...member
}: UserAvatarProps) {
  // Null also while the picture loads, so the initials and the `bg-person` ground stand in until
  // it arrives.
  const { avatarUrl } = useMemberAvatar(member);
  // A `title` replaces the names in the label and the tooltip but not in the initials: with the
  // title "You" and the full name "Ada Byron", the label is "You" and the initials still come from
  // "Ada Byron".
  const name = title || firstText(fullName, email, username, member.clientId);
  // Clipping is left off when there is a dot, since it would cut the part that reaches past the
  // edge. The picture takes on the avatar's corner radius itself, so it keeps its shape in both
  // cases.
  return (
    <span
      role="img"
      aria-label={name || undefined}
      data-tooltip={name}
      style={style}
      className={classNames(
        "relative isolate inline-grid shrink-0 select-none place-items-center font-[650] text-on-tile",
        avatarUrl ? "bg-surface" : "bg-person",
        shape === "circle" ? "rounded-full" : "rounded-[0.35rem]",
        !presence && "overflow-hidden",
        AVATAR_SIZE_CLASSES[size],
        className,
      )}
    >
      {avatarUrl ? (
        <img src={avatarUrl} alt="" className="absolute inset-0 size-full rounded-[inherit] object-cover" />
      ) : (
        getAvatarInitials(fullName, email, username || member.clientId)
      )}
      {presence && <PresenceDot presence={presence} variant={presenceVariant} />}
    </span>
  );
}
