/** The way to what was said earlier: page by page, or straight to one message. */
import { CHAT_PAGE_SIZE, type ChatMessage } from "#lib/records/chat";
import { createStore } from "#lib/store";
import type { PageState } from "./chatPageState";
import { isWholePage, type OpenConversation } from "./conversation";

/**
 * Counted from the latest jump, since jumpToMessage starts the time anew.
 */
const HIGHLIGHT_MS = 1800;

export type Browsing = ReturnType<typeof createBrowsing>;

export function createBrowsing(
  { selectedChannelId }: PageState,
  { conversation, read, fetchPage }: OpenConversation,
) {
  /** The message that was just jumped to; each jump is a record of its own. */
  const highlight = createStore<{ messageId: string } | null>(null);
  // There is one timer for all jumps. It is cancelled at each new jump, or the timer of the one
  // before would put out the new mark too early.
  let fading: ReturnType<typeof setTimeout> | undefined;

  // More of a list. When it has changed at that end meanwhile, the answer doesn't fit, and its view asks again.

  async function loadOlder(): Promise<boolean> {
    // The first message is remembered before asking. If another stands first when the answer
    // comes, read drops the page, which would no longer join on.
    const [channelId, first] = [selectedChannelId.get(), conversation.get().messages[0]];
    // Without a channel or a message there is no point to read back from. The answer is still
    // true, as false means that a failure was shown.
    if (!channelId || !first) return true;
    return read(
      "older",
      () => fetchPage(channelId, { before: first.createdAt }),
      () => conversation.get().messages[0]?.id === first.id,
      (older, { messages }) => ({ messages: [...older, ...messages], hasOlder: isWholePage(older) }),
    );
  }

  async function loadNewer(): Promise<boolean> {
    // The same at the other end: should the last message be deleted while the page is on its way,
    // the page is dropped.
    const [channelId, last] = [selectedChannelId.get(), conversation.get().messages.at(-1)];
    if (!channelId || !last) return true;
    return read(
      "newer",
      () => fetchPage(channelId, { after: last.createdAt }),
      () => conversation.get().messages.at(-1)?.id === last.id,
      (newer, { messages }) => ({ messages: [...messages, ...newer], hasNewer: isWholePage(newer) }),
    );
  }

  async function loadOlderReplies(): Promise<boolean> {
    const { threadParent, threadReplies } = conversation.get();
    const [first] = threadReplies;
    if (!threadParent || !first) return true;
    // The channel comes from the thread's parent, so the request doesn't depend on the selection.
    const { id: threadParentId, channelId } = threadParent;
    return read(
      "olderReplies",
      () => fetchPage(channelId, { threadParentId, before: first.createdAt }),
      () => conversation.get().threadReplies[0]?.id === first.id,
      (older, shown) => ({
        threadReplies: [...older, ...shown.threadReplies],
        hasOlderReplies: isWholePage(older),
      }),
    );
  }

  /** One that is not loaded comes with what was said around it. */
  async function findMessage(messageId: string): Promise<ChatMessage | undefined> {
    const channelId = selectedChannelId.get();
    const isIt = ({ id }: ChatMessage) => id === messageId;
    // A message that is already in the list costs no request and leaves the list as it is.
    if (channelId && !conversation.get().messages.some(isIt)) {
      await read(
        "around",
        () => fetchPage(channelId, { around: messageId }),
        () => selectedChannelId.get() === channelId,
        (around) => {
          const position = around.findIndex(isIt);
          const isHalf = (length: number) => length >= CHAT_PAGE_SIZE / 2;
          // A side with at least half a page may go on. With a page size of 50 and the message at
          // position 30 of 50, 31 count as older and 19 as newer: hasOlder is true, hasNewer is
          // false.
          const hasNewer = isHalf(around.length - position - 1);
          // An answer without the message changes nothing, so the person keeps their place and the
          // search below finds nothing.
          return position < 0 ? {} : { messages: around, hasOlder: isHalf(position + 1), hasNewer };
        },
      );
    }
    // Another channel may have been selected during the wait, and its messages are not the ones to
    // search. A failed read also ends here, with undefined.
    return selectedChannelId.get() === channelId ? conversation.get().messages.find(isIt) : undefined;
  }

  return {
    highlight,
    loadOlder,
    loadNewer,
    loadOlderReplies,

    async jumpToMessage(messageId: string): Promise<ChatMessage | undefined> {
      const found = await findMessage(messageId);
      if (!found) return undefined;
      highlight.set({ messageId });
      clearTimeout(fading);
      fading = setTimeout(() => highlight.set(null), HIGHLIGHT_MS);
      return found;
    },

    // Nothing needs starting. What is returned stops the timer when the page ends.
    follow: () => () => clearTimeout(fading),
  };
}
