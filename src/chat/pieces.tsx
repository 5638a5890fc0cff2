/** Small things that several of the chat's screens draw. */
import { Hash, Lock } from "lucide-react";
import type { ComponentProps } from "react";
import { classNames, type Presence, UserAvatar } from "#kit";
import type { ChatChannelVisibility, ChatMember } from "#lib/records/chat";
import { toMentionCandidate } from "./people";

type AvatarLook = Pick<
  ComponentProps<typeof UserAvatar>,
  "size" | "presence" | "presenceVariant" | "className"
>;

/** Beside a name it is left out for screen readers, which would say the name twice. */
export function ChatAvatar({ person, ...look }: { person: ChatMember } & AvatarLook) {
  return (
    <span aria-hidden className="flex shrink-0">
      <UserAvatar {...toMentionCandidate(person)} shape="rounded" {...look} />
    </span>
  );
}

export function ChannelMark({ visibility }: { visibility: ChatChannelVisibility }) {
  const Mark = visibility === "restricted" ? Lock : Hash;
  return <Mark className="size-4! text-faint" />;
}

const PRESENCE_LOOKS: Record<Presence, [title: string, look: string]> = {
  online: ["Online", "animate-breathe bg-success"],
  away: ["Away", "bg-warning"],
  offline: ["Offline", "border-[1.5px] border-faint"],
};

export function PresenceDot({ status }: { status: Presence }) {
  const [title, look] = PRESENCE_LOOKS[status];
  return (
    <span
      role="img"
      aria-label={title}
      data-tooltip={title}
      className={classNames("inline-block size-2.5 shrink-0 rounded-full", look)}
    />
  );
}

export function TypingDots({ variant = "bars" }: { variant?: "bars" | "dots" }) {
  return (
    <span aria-hidden className={`chat-typing chat-typing--${variant} flex items-center gap-0.5`}>
      <span />
      <span />
      <span />
    </span>
  );
}

/** For a button beside a text field: the press leaves the focus, and the selection, where they are. */
export const keepFocus = (event: { preventDefault(): void }) => event.preventDefault();
