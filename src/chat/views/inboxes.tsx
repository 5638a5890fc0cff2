/*
 * Draws two lists that stand in the place of a conversation: unsent drafts and threads with
 * replies. Both turn the entries of a page store into the same kind of row, with a place, a short
 * note and a preview, and leave opening an entry to the page. Neither starts any loading itself;
 * the thread list just shows whether its store is busy.
 */
import { MessageSquareText, PencilLine } from "lucide-react";
import type { ReactNode } from "react";
import { formatDateTimeInZone } from "#client/time/zones";
import { EmptyState, Spinner, useAppTimeZone, useStore } from "#kit";
import { pinPreviewText, truncatePreview } from "#lib/chat/previews";
import { chatDisplayName } from "#lib/people/displayNames";
import { replyCountText } from "../messages/underMessage";
import { useChatPage } from "../page/chatPage";
import { authorOf, conversationLabel } from "../people";
import { SideView } from "./SideView";

const DRAFT_PREVIEW_CHARS = 160;

/**
 * The whole row is one button, so the children must be inline content without controls of their
 * own.
 */
function InboxRow({
  place,
  note,
  onOpen,
  children,
}: {
  place: string;
  /**
   * A time for a draft, a reply count for a thread. It keeps its width, while a long place is cut
   * off.
   */
  note: string;
  onOpen(): void;
  children: ReactNode;
}) {
  return (
    <button
      type="button"
      onClick={onOpen}
      className="block w-full border-line border-b px-5 py-3 text-left -outline-offset-2 hover:bg-surface/50"
    >
      <span className="flex items-baseline gap-3">
        <span className="truncate font-semibold">{place}</span>
        <span className="shrink-0 text-faint text-xs tabular-nums">{note}</span>
      </span>
      <span className="wrap-anywhere mt-0.5 block text-muted">{children}</span>
    </button>
  );
}

/**
 * The channel id is the row's key, so the store must hold at most one draft for a channel. A draft
 * without text is previewed by its files: "a.png" and "b.png" read as "a.png, b.png".
 */
export function ChatDraftsInbox() {
  const page = useChatPage();
  const drafts = useStore(page.drafts);
  const { channels } = useStore(page.directory);
  const { timeZone } = useAppTimeZone();
  return (
    <SideView title="Drafts" subtitle="Unsent messages saved on this device.">
      {drafts.length === 0 && (
        <EmptyState
          icon={<PencilLine />}
          title="No drafts yet. Start typing in a channel or DM to save one automatically."
        />
      )}
      {drafts.map((draft) => (
        <InboxRow
          key={draft.channelId}
          place={conversationLabel(channels, draft.channelId)}
          note={formatDateTimeInZone(draft.updatedAt, timeZone)}
          onOpen={() => page.openDraft(draft)}
        >
          {truncatePreview(draft.body || (draft.files ?? []).join(", "), DRAFT_PREVIEW_CHARS)}
        </InboxRow>
      ))}
    </SideView>
  );
}

/**
 * Rows and spinner can show together, so known threads stay in sight during loading. The empty
 * note waits until the store is no longer busy, or it would appear before the first answer.
 */
export function ChatThreadsInbox() {
  const page = useChatPage();
  // Each item brings its channel along, so the label is looked up in a list of one and does not
  // need the directory.
  const { items, isBusy } = useStore(page.threadInbox);
  return (
    <SideView title="Threads" subtitle="All conversations with replies across your channels.">
      {items.map(({ channel, message }) => (
        <InboxRow
          key={message.id}
          place={conversationLabel([channel], channel.id)}
          note={replyCountText(message)}
          onOpen={() => page.openThreadFromInbox(message)}
        >
          <span className="font-[550] text-text">{chatDisplayName(authorOf(message))}</span>{" "}
          {pinPreviewText(message)}
        </InboxRow>
      ))}
      {isBusy && (
        <p role="status" className="flex items-center gap-2 px-5 py-4 text-muted">
          <Spinner /> Loading threads…
        </p>
      )}
      {!isBusy && items.length === 0 && (
        <EmptyState
          icon={<MessageSquareText />}
          title="No active threads yet. Reply to a message to start one."
        />
      )}
    </SideView>
  );
}
