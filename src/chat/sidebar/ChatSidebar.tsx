/*
 * Builds the chat's side column: links to the special views, then starred conversations, channels
 * and direct messages. The directory store supplies channels and people, and the people who can be
 * written to are worked out once and used for both the starred and the direct message rows. Stars
 * are set by dropping a row on the starred section; the new place goes to the page, and the list
 * is redrawn from its stored ids.
 */
import { BookUser, type LucideIcon, MessageSquareText, PencilLine, Plus } from "lucide-react";
import { type ComponentProps, type DragEvent, type ReactNode, useState } from "react";
import { isDirectMessageChannel } from "#client/chat/channels";
import { classNames, IconButton, useStore } from "#kit";
import type { ChatChannel, ChatMember } from "#lib/records/chat";
import { useChatPage } from "../page/chatPage";
import type { ChatSidebarView } from "../page/chatPageState";
import { allowChannelDrop, readDraggedChannelId } from "./dragging";
import { ChatChannelRow, ChatMemberRow, ROW_BUTTON_CLASS, rowLook } from "./rows";

const SIDE_VIEWS: [view: ChatSidebarView, label: string, icon: LucideIcon][] = [
  ["threads", "Threads", MessageSquareText],
  ["drafts", "Drafts", PencilLine],
  ["directories", "Directories", BookUser],
];

function SideViews() {
  const page = useChatPage();
  const shown = useStore(page.view, (view) => view.sidebarView);
  // Selects the count rather than the drafts, as the badge needs nothing else. At zero there is no
  // badge.
  const draftCount = useStore(page.drafts, (drafts) => drafts.length);
  return (
    <nav aria-label="Chat navigation">
      {SIDE_VIEWS.map(([view, label, Icon]) => (
        <button
          key={view}
          type="button"
          aria-current={view === shown || undefined}
          onClick={() => page.showSidebarView(view)}
          className={classNames(ROW_BUTTON_CLASS, "w-full", rowLook(view === shown))}
        >
          <Icon className="size-4!" />
          {label}
          {view === "drafts" && draftCount > 0 && (
            <span className="ml-auto text-faint text-xs tabular-nums"> {draftCount}</span>
          )}
        </button>
      ))}
    </nav>
  );
}

interface SectionProps extends ComponentProps<"section"> {
  title: string;
  action?: ReactNode;
  /** In place of the rows, where there are none. */
  hint: string;
  /**
   * Has to be an array, because its length decides between the list and the hint. Pass the rows as
   * one expression: a second child beside them would make the length 2 even with no rows at all.
   */
  children: ReactNode[];
}

/**
 * The title and className are taken out of the rest on purpose: the title would otherwise become a
 * tooltip on the section, and a className left in the rest would be replaced instead of joined
 * with the section's own.
 */
function SidebarSection({ title, action, hint, children, className, ...section }: SectionProps) {
  return (
    <section aria-label={title} {...section} className={classNames("mt-3 rounded-m", className)}>
      <div className="flex h-8 items-center justify-between pl-2.5">
        <h2 className="font-[560] text-faint text-xs">{title}</h2>
        {action}
      </div>
      {children.length > 0 ? <ul>{children}</ul> : <p className="px-2.5 pb-2 text-faint text-xs">{hint}</p>}
    </section>
  );
}

function Starred({
  channels,
  dmMembers,
}: {
  channels: readonly ChatChannel[];
  dmMembers: readonly ChatMember[];
}) {
  const page = useChatPage();
  const starredIds = useStore(page.starredChannelIds);
  const [isDropTarget, setDropTarget] = useState(false);

  // Serves both the section and its channel rows. The section's onDrop passes only the event, so
  // beforeId stays undefined; a row passes its own id to have the star placed before it.
  function drop(event: DragEvent, beforeId?: string): void {
    event.preventDefault();
    // A drop on a row would otherwise bubble to the section and place the star a second time, now
    // without beforeId.
    event.stopPropagation();
    // The browser sends no dragleave after a drop, so the highlight has to be taken off here.
    setDropTarget(false);
    const draggedId = readDraggedChannelId(event.dataTransfer);
    // Whatever was dragged counts only if its id belongs to a known channel; anything else dropped
    // here changes nothing.
    const dragged = channels.find(({ id }) => id === draggedId);
    if (dragged) page.placeStar(dragged.id, beforeId);
  }

  // Rows follow the order of the starred ids, not that of the channels. An id without a channel
  // yields an empty array, which flatMap removes: of "a", "b" and "c" with "b" unknown, rows "a"
  // and "c" remain, and with none left the section shows its hint.
  const rows = starredIds.flatMap((id) => {
    const channel = channels.find((known) => known.id === id);
    if (!channel) return [];
    if (!isDirectMessageChannel(channel)) {
      return (
        <ChatChannelRow
          key={id}
          channel={channel}
          showStar={false}
          onDropBefore={(event) => drop(event, id)}
        />
      );
    }
    // A starred direct message is drawn as the person, found through the channel's dmPeerClientId.
    // If that person isn't among dmMembers, the row is left out though the star is still stored.
    const peer = dmMembers.find(({ clientId }) => clientId === channel.dmPeerClientId);
    return peer ? <ChatMemberRow key={id} member={peer} showStar={false} /> : [];
  });

  return (
    <SidebarSection
      title="Starred"
      hint="Drag channels or DMs here to star them"
      className={classNames(isDropTarget && "bg-accent-soft outline-dashed outline-1 outline-accent")}
      onDragOver={(event) => {
        allowChannelDrop(event);
        // Set on each dragover, not once on entering: dragleave also bubbles up from the rows
        // inside and clears the highlight, and the next dragover brings it back.
        setDropTarget(true);
      }}
      onDragLeave={() => setDropTarget(false)}
      onDrop={drop}
    >
      {rows}
    </SidebarSection>
  );
}

export function ChatSidebar() {
  const page = useChatPage();
  const { channels, mentionCandidates, canDirectMessage } = useStore(page.directory);
  const { canCreate } = useStore(page.rights);
  // Leaves out people without a clientId, which is needed as key and for finding peers, and the
  // user's own entry. A person's canDirectMessage blocks only when it is exactly false; undefined
  // lets them through. If the directory's own canDirectMessage is off, the list is empty, so
  // starred direct messages disappear along with their section below.
  const dmMembers = mentionCandidates.filter(
    (person) =>
      canDirectMessage &&
      person.clientId &&
      person.clientId !== page.clientId &&
      person.canDirectMessage !== false,
  );
  return (
    <div className="relative w-62 shrink-0 overflow-y-auto border-line border-r p-2.5 max-[1100px]:w-52 max-[640px]:max-h-44 max-[640px]:w-auto max-[640px]:border-r-0 max-[640px]:border-b">
      <SideViews />
      <Starred channels={channels} dmMembers={dmMembers} />
      <SidebarSection
        title="Channels"
        hint="No channels yet."
        action={
          canCreate && (
            <IconButton label="Create a channel" icon={<Plus />} size="s" onClick={page.openCreateDialog} />
          )
        }
      >
        {channels
          .filter((channel) => !isDirectMessageChannel(channel))
          .map((channel) => (
            <ChatChannelRow key={channel.id} channel={channel} showStar />
          ))}
      </SidebarSection>
      {canDirectMessage && (
        <SidebarSection title="Direct messages" hint="No teammates yet.">
          {dmMembers.map((member) => (
            <ChatMemberRow key={member.clientId} member={member} showStar />
          ))}
        </SidebarSection>
      )}
    </div>
  );
}
