/*
 * Draws what hangs below a message: the button that opens its thread, with the repliers' pictures,
 * the count and the age of the last reply, and the row of reactions. Both keep no state of their
 * own; they show what the message carries and report presses to the caller.
 */
import { classNames, useAppTimeZone, useStore } from "#kit";
import { CHAT_THREAD_AUTHORS, type ChatMessage, type ChatReaction } from "#lib/records/chat";
import { useChatPage } from "../page/chatPage";
import { ChatAvatar } from "../pieces";
import { relativeTimeLabel } from "./timeline";
import { useMinute } from "./useMinute";

/**
 * A message without a count reads "0 replies"; only exactly one takes the singular.
 */
export const replyCountText = ({ threadReplyCount = 0 }: ChatMessage) =>
  `${threadReplyCount} ${threadReplyCount === 1 ? "reply" : "replies"}`;

export function ThreadSummary({
  message,
  isOpen,
  onOpen,
}: {
  message: ChatMessage;
  isOpen: boolean;
  onOpen(): void;
}) {
  const people = useStore(useChatPage().memberProfileLookup);
  const { timeZone } = useAppTimeZone();
  // Makes the age of the last reply move on while the message itself stays unchanged.
  const now = useMinute();
  const { threadReplyAuthorClientIds = [], threadLastReplyAt } = message;
  // Empty ids are dropped before the list is cut, so they use up none of the places for pictures.
  // An author missing from the lookup is still drawn, from the id alone. Without a time for the
  // last reply, its text is left out.
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={onOpen}
      className="mt-1 -ml-1 flex max-w-full items-center gap-2 rounded-m py-0.5 pr-3 pl-0.5 hover:bg-hover aria-expanded:bg-accent-soft"
    >
      <span className="flex">
        {threadReplyAuthorClientIds
          .filter(Boolean)
          .slice(0, CHAT_THREAD_AUTHORS)
          .map((clientId) => (
            <ChatAvatar
              key={clientId}
              person={people.get(clientId) ?? { clientId }}
              className="border-transparent bg-clip-padding"
            />
          ))}
      </span>
      <span className="whitespace-nowrap font-[560] text-accent-strong">{replyCountText(message)}</span>{" "}
      {threadLastReplyAt && (
        <span className="truncate text-muted text-xs">
          Last reply {relativeTimeLabel(threadLastReplyAt, timeZone, now)}
        </span>
      )}
    </button>
  );
}

export function Reactions({
  reactions = [],
  onToggle,
}: {
  reactions?: ChatReaction[];
  /**
   * Without it the reactions can still be read, but their buttons are disabled.
   */
  onToggle?(emoji: string): void;
}) {
  if (reactions.length === 0) return null;
  // The emoji is the key, so it may occur once in the list, with its total in `count`. A press
  // passes on the emoji alone; whether that adds or takes back a reaction is up to the caller.
  return (
    <div className="mt-1.5 mb-0.5 flex flex-wrap gap-1.5">
      {reactions.map(({ emoji, count, reactedByMe }) => (
        <button
          key={emoji}
          type="button"
          aria-pressed={reactedByMe}
          disabled={!onToggle}
          onClick={() => onToggle?.(emoji)}
          className={classNames(
            "flex h-7 items-center gap-1.5 rounded-full border px-2.5",
            reactedByMe
              ? "border-accent/50 bg-accent-soft text-accent-strong"
              : "border-line bg-surface text-muted enabled:hover:border-edge",
          )}
        >
          {emoji} <span className="font-[560] text-xs tabular-nums">{count}</span>
        </button>
      ))}
    </div>
  );
}
