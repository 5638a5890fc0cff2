/*
 * Draws the sidebar's rows for channels and for teammates on top of one shared row, which handles
 * the active look, the unread marks, the star and dragging. The two outer components work out the
 * mark, the name and what a click does, and the shared row reads the selection and the unread
 * counts by channel id. A teammate's channel is looked up by client id and may be missing; the row
 * can then still be clicked, but neither dragged nor starred.
 */
import { Star } from "lucide-react";
import { type DragEvent, type ReactNode, useState } from "react";
import { Badge, Clipped, classNames, useStore } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatChannel, ChatMember } from "#lib/records/chat";
import { ownEntry } from "#lib/values";
import { useChannelUnreadCounts, useChatPresence } from "../liveHooks";
import { useChatPage } from "../page/chatPage";
import { presenceStatus } from "../people";
import { ChannelMark, ChatAvatar } from "../pieces";
import { setDraggedChannelId } from "./dragging";

/**
 * With min-w-0 the button may become narrower than its text, so a long name is clipped instead of
 * pushing the star out of the row.
 */
export const ROW_BUTTON_CLASS =
  "flex h-9 min-w-0 flex-1 items-center gap-2 rounded-m px-2.5 text-left -outline-offset-2";
export const rowLook = (isActive: boolean) =>
  isActive ? "bg-accent-soft text-accent-strong" : "text-muted hover:bg-surface hover:text-text";

/** What pulses lies behind the name, which stays easy to read. */
const UNREAD_LOOK =
  "before:absolute before:inset-x-0 before:inset-y-px before:-z-10 before:rounded-m before:bg-hover motion-safe:before:animate-[breathe_3s_ease-in-out_infinite]";

/**
 * An unstarred button is made transparent and narrow rather than left out, so the keyboard can
 * still reach it and focus brings it into view.
 */
function StarButton({ channelId, name }: { channelId: string; name: string }) {
  const page = useChatPage();
  const isStarred = useStore(page.starredChannelIds, (ids) => ids.includes(channelId));
  return (
    <button
      type="button"
      aria-label={`${isStarred ? "Unstar" : "Star"} ${name}`}
      onClick={() => page.toggleStar(channelId)}
      className={classNames(
        "mr-1 grid size-7 shrink-0 place-items-center overflow-hidden rounded-s -outline-offset-2",
        isStarred
          ? "text-star"
          : // While it is out of sight, its room is the name's.
            "text-faint opacity-0 not-focus-visible:not-group-hover/row:w-0 hover:text-text focus-visible:opacity-100 group-hover/row:opacity-100",
      )}
    >
      <Star className={classNames("size-3.5!", isStarred && "fill-current")} />
    </button>
  );
}

interface SidebarRowProps {
  /** A teammate has none before the first direct message. */
  channel: ChatChannel | undefined;
  /**
   * Drawn inside the row's button, so it must not hold a control of its own.
   */
  mark: ReactNode;
  name: string;
  /**
   * Has no effect without a channel, since starring needs the channel's id.
   */
  showStar: boolean;
  onSelect(): void;
  /**
   * Gets the drop event untouched: the row neither cancels it nor reads the dragged id. The row
   * has no dragover handler either, so a drop arrives where an element around it allows one.
   */
  onDropBefore?(event: DragEvent): void;
}

/**
 * The star stands beside the main button, not in it, because buttons must not be nested; the list
 * item around both carries the drag. With 3 unread messages and 1 mention, an inactive row pulses,
 * has a bold name and a badge of 1. The active row leaves out the pulse but keeps the rest.
 */
function SidebarRowWrap({ channel, mark, name, showStar, onSelect, onDropBefore }: SidebarRowProps) {
  const page = useChatPage();
  const [isDragged, setDragged] = useState(false);
  // While the sidebar shows another view no row is active, even if its channel is still the
  // selected one.
  const isActive = useStore(
    page.view,
    (view) => view.sidebarView === "channels" && view.selectedChannelId === channel?.id,
  );
  const counts = ownEntry(useChannelUnreadCounts(page.orgId), channel?.id ?? "");
  const isUnread = Boolean(counts?.unreadCount);
  return (
    <li
      draggable={channel !== undefined}
      onDragStart={(event) => {
        // The fallback is there for the type: the row is draggable just when it has a channel.
        setDraggedChannelId(event.dataTransfer, channel?.id ?? "");
        setDragged(true);
      }}
      onDragEnd={() => setDragged(false)}
      onDrop={onDropBefore}
      className={classNames(
        "group/row relative isolate flex items-center rounded-m",
        rowLook(isActive),
        isUnread && !isActive && UNREAD_LOOK,
        isDragged && "opacity-45",
      )}
    >
      <button
        type="button"
        aria-current={isActive || undefined}
        onClick={onSelect}
        className={ROW_BUTTON_CLASS}
      >
        {mark}
        <Clipped className={classNames(isUnread && "font-bold", isUnread && !isActive && "text-text")}>
          {name}
        </Clipped>
        {isUnread && <span className="sr-only">, unread</span>}
        {channel?.observer && <span className="rounded-s bg-hover px-1.5 text-faint text-xs">view</span>}
        <Badge
          count={counts?.unreadMentionCount ?? 0}
          label="unread mentions"
          className="ml-auto shrink-0 animate-breathe"
        />
      </button>
      {channel && showStar && <StarButton channelId={channel.id} name={name} />}
    </li>
  );
}

export function ChatChannelRow({
  channel,
  ...row
}: { channel: ChatChannel } & Pick<SidebarRowProps, "showStar" | "onDropBefore">) {
  // The click takes the channel's id, while a teammate's row hands over the person, who may not
  // have a channel yet.
  const { selectChatChannel } = useChatPage();
  const mark = <ChannelMark visibility={channel.visibility} />;
  return (
    <SidebarRowWrap
      {...row}
      channel={channel}
      mark={mark}
      name={channel.name}
      onSelect={() => selectChatChannel(channel.id)}
    />
  );
}

/**
 * No drop handler is passed on, so a teammate's row takes no drops itself.
 */
export function ChatMemberRow({ member, showStar }: { member: ChatMember; showStar: boolean }) {
  const page = useChatPage();
  const channel = useStore(page.dmChannelByPeerId, (channels) => channels.get(member.clientId));
  const presence = presenceStatus(useChatPresence(page.orgId).isMemberOnline(member.clientId));
  return (
    <SidebarRowWrap
      channel={channel}
      mark={
        <ChatAvatar
          person={member}
          presence={presence}
          presenceVariant="sidebar"
          className="-ml-1 border-transparent bg-clip-padding"
        />
      }
      name={chatDisplayName(member)}
      showStar={showStar}
      onSelect={() => page.openDirectMessageWith(member)}
    />
  );
}
