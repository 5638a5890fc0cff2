/*
 * Draws one chat message with its header, text, attachments, thread summary and reactions, and
 * swaps the content for a form while it is edited. The page's stores decide what the person may
 * do, and an action that is not allowed is passed down as undefined. Saving, deleting and reacting
 * run through a guard that refuses a second call while the first is running. The edit form keeps
 * its text in a draft tied to the message id, and hands it back to the page if the message is
 * deleted meanwhile.
 */
import { Pin } from "lucide-react";
import { memo, useEffect, useMemo, useState } from "react";
import { classNames, useAppTimeZone, useDraft, useStore } from "#kit";
import { renderChatMarkdown } from "#lib/chat/markdown";
import { pinPreviewText } from "#lib/chat/previews";
import { chatDisplayName } from "#lib/people/displayNames";
import type { ChatMessage } from "#lib/records/chat";
import { singleSpaced } from "#lib/values";
import { ChatAttachmentPreview } from "../attachments/previews";
import { ChatComposer } from "../composer/ChatComposer";
import { useChatPage } from "../page/chatPage";
import { authorOf } from "../people";
import { ChatAvatar } from "../pieces";
import { MessageActions } from "./MessageActions";
import { formatMessageTime } from "./timeline";
import { Reactions, ThreadSummary } from "./underMessage";

interface ChatMessageItemProps {
  message: ChatMessage;
  /** With the author's name and face. */
  showHeader: boolean;
  /** In a thread's panel nothing is pinned and no thread is opened. */
  place: "channel" | "thread";
}

/** Each follows only what is its own, so that a new message draws no other again. */
export const ChatMessageItem = memo(function ChatMessageItem({
  message,
  showHeader,
  place,
}: ChatMessageItemProps) {
  const page = useChatPage();
  const { timeZone } = useAppTimeZone();
  const { id, createdAt, updatedAt = 0, attachments = [] } = message;
  const isInChannel = place === "channel";
  const people = useStore(page.memberProfileLookup);
  // The selector reduces the channel to a yes or no, so that other changes to the channel do not
  // matter here. Observers cannot write even where the channel itself allows it.
  const canWrite = useStore(page.selectedChannel, (channel) =>
    Boolean(channel?.canWrite && !channel.observer),
  );
  const canDeleteMessages = useStore(page.rights, (rights) => rights.canDelete);
  // In a thread this stays undefined, which also switches off the pin's line, colour and forced
  // header there.
  const pinnerId = useStore(page.conversation, ({ pins }) =>
    isInChannel ? pins.find((pin) => pin.messageId === id)?.pinnedByClientId : undefined,
  );
  const hasOpenThread = useStore(page.openThreadId, (open) => isInChannel && open === id);
  const isJumpedTo = useStore(page.highlight, (jump) => isInChannel && jump?.messageId === id);
  const [isEditing, setEditing] = useState(false);
  // Its bar is most of a message's weight, and most messages are only read.
  const [wasReached, setReached] = useState(false);
  // Two separate guards: a reaction under way does not hold up a deletion, nor the other way
  // round.
  const [isSaving, whileSaving] = useOneAtATime();
  const [isReacting, whileReacting] = useOneAtATime();

  const author = authorOf(message, people.get(message.authorClientId));
  // Authorship is not enough: in a channel that can't be written to, people cannot edit their own
  // messages, and may delete them only with the general right to delete.
  const isOwn = canWrite && message.authorClientId === page.clientId;
  const isPinned = pinnerId !== undefined;
  // A pinned message shows its author even in the middle of a run by the same person.
  const hasHeader = showHeader || isPinned;
  const time = formatMessageTime(createdAt, timeZone);
  // A message without `updatedAt` counts as 0 and so has no mark. The mark stands beside the name,
  // or under the text where there is no header.
  const editedMark = updatedAt > createdAt && <span className="text-faint text-xs">(edited)</span>;
  // Also worked out for messages that are not pinned, hence the empty fallbacks; it is shown for
  // pinned ones alone.
  const pinner = pinnerId === page.clientId ? "you" : chatDisplayName(people.get(pinnerId ?? "") ?? {});

  // Undefined takes the reaction controls' handler away, here for want of the right to write.
  // While a reaction is being saved, the row under the message loses its handler too.
  const react = canWrite
    ? (emoji: string) => void whileReacting(() => page.toggleReaction(message, emoji))
    : undefined;
  const togglePin = () => (isPinned ? page.unpinMessage(message) : page.pinMessage(message));
  const openThread = () => page.showThread(message);

  async function remove(): Promise<void> {
    // The question is asked outside the guard, so the message is not marked as saving while the
    // person is still deciding.
    if (await page.confirmDeletion(message)) await whileSaving(() => page.deleteMessage(message));
  }

  return (
    <article
      data-message={id}
      aria-label={`${chatDisplayName(author)}, ${time}: ${singleSpaced(message.body) || pinPreviewText(message)}`}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the Tab key's way to the bar of actions
      tabIndex={0}
      onPointerEnter={() => setReached(true)}
      onFocus={() => setReached(true)}
      className={classNames(
        "chat-message group/message grid grid-cols-[36px_minmax(0,1fr)] gap-x-3 px-5 pb-1 -outline-offset-2 transition-colors duration-200",
        hasHeader ? "pt-2" : "pt-0.5",
        isJumpedTo
          ? "bg-accent-soft"
          : hasOpenThread || isEditing
            ? "bg-surface/70"
            : isPinned
              ? "bg-warning/6"
              : "hover:bg-surface/50",
      )}
    >
      {isPinned && (
        <p className="col-start-2 mb-0.5 flex items-center gap-1.5 text-warning text-xs">
          <Pin className="size-3.5!" />
          {pinner ? `Pinned by ${pinner}` : "Pinned message"}
        </p>
      )}
      <div className="col-start-1 pt-0.5">
        {hasHeader ? (
          <ChatAvatar person={author} size="sm" />
        ) : (
          <time className="block text-transparent text-xs leading-5 tabular-nums group-hover/message:text-faint">
            {time}
          </time>
        )}
      </div>
      <div>
        {hasHeader && (
          <p className="flex items-baseline gap-2">
            <span className="truncate font-semibold text-[15px]">{chatDisplayName(author)}</span>
            <time className="text-faint text-xs tabular-nums">{time}</time>
            {editedMark}
          </p>
        )}
        {isEditing ? (
          <EditForm message={message} place={place} onClose={() => setEditing(false)} />
        ) : (
          <>
            {message.body && <MessageText message={message} />}
            {!hasHeader && editedMark}
            {attachments.length > 0 && (
              <div className="my-1 flex flex-wrap items-end gap-2">
                {attachments.map((attachment) => (
                  <ChatAttachmentPreview key={attachment.id} attachment={attachment} />
                ))}
              </div>
            )}
            {isInChannel && Boolean(message.threadReplyCount) && (
              <ThreadSummary message={message} isOpen={hasOpenThread} onOpen={openThread} />
            )}
            <Reactions reactions={message.reactions} onToggle={isReacting ? undefined : react} />
            {wasReached && (
              <MessageActions
                isPinned={isPinned}
                isReacting={isReacting}
                isSaving={isSaving}
                onReact={react}
                onOpenThread={isInChannel ? openThread : undefined}
                onEdit={isOwn ? () => setEditing(true) : undefined}
                onTogglePin={isInChannel && canWrite ? togglePin : undefined}
                onDelete={isOwn || canDeleteMessages ? remove : undefined}
              />
            )}
          </>
        )}
      </div>
    </article>
  );
});

/** Work that is asked for while the last is under way is not done. */
function useOneAtATime() {
  const [isRunning, setRunning] = useState(false);
  // Gives the result of the work, or undefined when it was refused. Callers that test the result
  // therefore treat a refusal like a failure.
  async function run<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (isRunning) return undefined;
    setRunning(true);
    // Work that throws still frees the guard, or the message's buttons would stay blocked; the
    // error itself goes on to the caller.
    try {
      return await work();
    } finally {
      setRunning(false);
    }
  }
  return [isRunning, run] as const;
}

function MessageText({ message: { body, mentions = [] } }: { message: ChatMessage }) {
  const candidates = useStore(useChatPage().mentionCandidates);
  // Runs on every render, but gives an equal string for equal input, which is what the memo below
  // compares.
  const markup = renderChatMarkdown(body, mentions, candidates);
  // The same record for the same markup: a new one would be written into the page again, and end a selection there.
  const content = useMemo(() => ({ __html: markup }), [markup]);
  // biome-ignore lint/security/noDangerouslySetInnerHtml: all that was typed is escaped before any markup is added
  return <div className="wrap-anywhere text-[15px]" dangerouslySetInnerHTML={content} />;
}

interface EditFormProps extends Pick<ChatMessageItemProps, "message" | "place"> {
  onClose(): void;
}

/**
 * The form lives on a draft named after the message, so the text belongs to the message and not to
 * this one form.
 */
function EditForm({ message, place, onClose }: EditFormProps) {
  const { composerMentionCandidates, subscribeApplied, keepText, editMessage } = useChatPage();
  const candidates = useStore(composerMentionCandidates);
  const { fields, set, base, end } = useDraft(`message ${message.id}`, () => ({ text: message.body }));
  const [isSaving, whileSaving] = useOneAtATime();
  // Subscribes anew whenever the text changes, because the listener closes over `fields.text`;
  // with an older listener a deletion would rescue an outdated text.
  useEffect(
    () =>
      subscribeApplied((change) => {
        // Deletions of other messages, and other kinds of change, leave the form alone.
        if (change.op !== "chat.message.deleted" || change.messageId !== message.id) return;
        // The message can no longer be edited, so what was typed is handed to the page for the
        // channel or thread that the form stands in.
        keepText(place, fields.text);
        end();
      }),
    [subscribeApplied, keepText, message.id, place, fields.text, end],
  );

  // Cancelling ends the draft as well; closing the form alone would leave the typed text behind.
  function close(): void {
    end();
    onClose();
  }

  async function save(): Promise<void> {
    const text = fields.text.trim();
    // The form stays open with its text when there is nothing but spaces, when a save is already
    // running, or when `editMessage` gives a falsy result. Along with the new text goes the one
    // that the draft started from.
    if (!text || !(await whileSaving(() => editMessage(message, base().text, text)))) return;
    // Whoever went away meanwhile may be in a second form of this message.
    end(fields);
    onClose();
  }

  return (
    <div className="my-1.5">
      <ChatComposer
        value={fields.text}
        onChange={(text) => set({ text })}
        onSend={save}
        onCancel={close}
        placeholder="Edit message"
        disabled={isSaving}
        busy={isSaving}
        mentionCandidates={candidates}
      />
    </div>
  );
}
