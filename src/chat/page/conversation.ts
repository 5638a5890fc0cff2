/** Keeps the open conversation as the server has it: first from the device, then read, then change by change. */

import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import { dataIn } from "#client/chat/envelope";
import { subscribeChatRefresh } from "#client/chat/liveState";
import { createHub } from "#client/hub";
import type { ChatMessageApi } from "#lib/api/chat";
import { CHAT_PAGE_SIZE, type ChatMessage } from "#lib/records/chat";
import { createStore, derive, onChange, patchStore, together } from "#lib/store";
import { ownEntry } from "#lib/values";
import { withChannelMessages, withChannelPins } from "../device/snapshot";
import { fillThreadReplyAuthors } from "../sync/threadAuthors";
import { applyChange, type Conversation, type ConversationChange, NO_THREAD, subjectOf } from "./changes";
import type { PageState } from "./chatPageState";

const NOTHING: Conversation = { messages: [], hasNewer: false, pins: [], ...NO_THREAD };

type Messages = readonly ChatMessage[];
type PageQuery = ChatMessageApi["GET /api/chat/channels/:id/messages"]["query"];

export const isWholePage = (page: Messages) => page.length >= CHAT_PAGE_SIZE;

/**
 * The newest page over what is shown before it. Undefined where more was missed than a page holds: what has come in by itself
 * since then stands behind a gap, and joins nothing.
 */
function continued(shown: Messages, newest: Messages): Messages | undefined {
  if (!isWholePage(newest)) return newest;
  const start = shown.findIndex(({ id }) => id === newest[0]?.id);
  return start < 0 ? undefined : [...shown.slice(0, start), ...newest];
}

export type OpenConversation = ReturnType<typeof createConversation>;

export function createConversation(state: PageState) {
  const { sync, selectedChannelId, showError, showFailure } = state;
  const conversation = createStore(NOTHING);
  const openThreadId = derive([conversation], ({ threadParent }) => threadParent?.id ?? null);
  const applied = createHub<ConversationChange>();
  let messagesRead: Promise<unknown> = Promise.resolve();

  const { ask } = sync;

  const isSelected = (channelId: string) => selectedChannelId.get() === channelId;

  function apply(change: ConversationChange): void {
    if (!isSelected(change.channelId)) return;
    patchStore(conversation, applyChange(conversation.get(), change));
    applied.publish(change);
  }

  /**
   * Makes a change, and shows its answer unless the stream has told of the same message meanwhile: that may be newer, and
   * the stream tells of one's own changes too.
   */
  async function make(request: () => Promise<ConversationChange>): Promise<void> {
    const told = new Set<string>();
    const stopListening = applied.subscribe((change) => told.add(subjectOf(change)));
    try {
      const made = await request();
      if (!told.has(subjectOf(made))) apply(made);
    } finally {
      stopListening();
    }
  }

  const newestRead = new Map<string, object>();

  /**
   * Shows the answer unless it comes too late, and on top of it what has happened while it was on its way. False when the
   * person has been told of a failure.
   */
  async function read<Answer>(
    what: "messages" | "around" | "older" | "newer" | "pins" | "replies" | "olderReplies",
    request: () => Promise<Answer>,
    isStillOpen: () => boolean,
    show: (answer: Answer, shown: Conversation) => Partial<Conversation>,
  ): Promise<boolean> {
    const meanwhile: ConversationChange[] = [];
    const isWanted = () => newestRead.get(what) === meanwhile && isStillOpen();
    newestRead.set(what, meanwhile);
    const stopListening = applied.subscribe((change) => meanwhile.push(change));
    try {
      const answer = await request();
      if (!isWanted()) return true;
      const shown = { ...conversation.get(), ...show(answer, conversation.get()) };
      for (const change of meanwhile) Object.assign(shown, applyChange(shown, change));
      conversation.set(shown);
      return true;
    } catch (failure) {
      if (!isWanted()) return true;
      if (what === "pins") patchStore(conversation, { pins: [] });
      else showFailure(failure);
      return false;
    } finally {
      stopListening();
    }
  }

  /** The newest, unless something else is asked for. */
  async function fetchPage(channelId: string, query: PageQuery = {}): Promise<Messages> {
    const asked = { id: channelId, query: { limit: CHAT_PAGE_SIZE, ...query } };
    const { messages = [] } = await dataIn(ask("GET /api/chat/channels/:id/messages", asked));
    return fillThreadReplyAuthors(ask, channelId, messages);
  }

  const readNewest = (
    channelId: string,
    show: (newest: Messages, shown: Conversation) => Partial<Conversation>,
  ) =>
    read(
      "messages",
      async () => {
        const newest = await fetchPage(channelId);
        sync.keep(channelId, (snapshot) => withChannelMessages(snapshot, channelId, newest));
        return newest;
      },
      () => isSelected(channelId),
      show,
    );

  const readPins = (channelId: string) =>
    read(
      "pins",
      async () => {
        const { pins = [] } = await dataIn(ask("GET /api/chat/channels/:id/pins", { id: channelId }));
        sync.keep(channelId, (snapshot) => withChannelPins(snapshot, channelId, pins));
        return pins;
      },
      () => isSelected(channelId),
      (pins) => ({ pins }),
    );

  const newestAlone = (newest: Messages, { threadParent }: Conversation) => ({
    messages: newest,
    hasOlder: isWholePage(newest),
    hasNewer: false,
    threadParent: newest.find(({ id }) => id === threadParent?.id) ?? threadParent,
  });

  const readReplies = (show: (newest: Messages, shown: Conversation) => Partial<Conversation>) => {
    const [channelId, threadParentId] = [selectedChannelId.get(), openThreadId.get()];
    if (!channelId || !threadParentId) return;
    const request = () => fetchPage(channelId, { threadParentId });
    void read("replies", request, () => openThreadId.get() === threadParentId, show);
  };

  const newestReplies = (newest: Messages) => ({
    threadReplies: newest,
    hasOlderReplies: isWholePage(newest),
  });

  /** Of what was said while the stream was away, it tells nothing. Whoever reads what is older keeps their place. */
  function catchUp(): void {
    const channelId = selectedChannelId.get();
    if (!channelId) return;
    // The server can be reached again, whatever the line says.
    showError(null);
    void readPins(channelId);
    messagesRead = readNewest(channelId, (newest, shown) => {
      if (shown.hasNewer) return {};
      const messages = continued(shown.messages, newest);
      const alone = newestAlone(newest, shown);
      return messages ? { ...alone, messages, hasOlder: isWholePage(newest) && shown.hasOlder } : alone;
    });
    readReplies((newest, { threadReplies, hasOlderReplies }) => {
      const replies = continued(threadReplies, newest);
      return replies
        ? { threadReplies: replies, hasOlderReplies: isWholePage(newest) && hasOlderReplies }
        : newestReplies(newest);
    });
  }

  /** So that it does not look older when one comes back. */
  function keepShown(channelId: string | null): void {
    const { messages, hasNewer, pins } = conversation.get();
    if (!channelId || hasNewer) return;
    sync.keep(channelId, (snapshot) =>
      withChannelPins(withChannelMessages(snapshot, channelId, messages), channelId, pins),
    );
  }

  function showChannel(channelId: string | null, previous: string | null): void {
    keepShown(previous);
    const { messagesByChannelId, pinsByChannelId } = sync.chatSnapshot();
    const ofChannel = <Item>(lists: Readonly<Record<string, readonly Item[]>>) =>
      ownEntry(lists, channelId ?? "") ?? [];
    conversation.set({
      ...NOTHING,
      messages: ofChannel(messagesByChannelId),
      pins: ofChannel(pinsByChannelId),
    });
    if (!channelId) return;
    messagesRead = readNewest(channelId, (newest, shown) =>
      shown.hasNewer ? {} : newestAlone(newest, shown),
    );
    void readPins(channelId);
  }

  /** Back from an older stretch. */
  async function showEnd(): Promise<void> {
    const channelId = selectedChannelId.get();
    if (channelId && conversation.get().hasNewer) await readNewest(channelId, newestAlone);
  }

  return {
    conversation,
    openThreadId,
    read,
    fetchPage,
    apply,
    make,
    subscribeApplied: applied.subscribe,
    whenMessagesAreRead: () => messagesRead,
    showEnd,

    showThread(parent: ChatMessage | null): void {
      if (parent?.id !== conversation.get().threadParent?.id)
        patchStore(conversation, { ...NO_THREAD, threadParent: parent });
    },

    follow: () =>
      together(
        onChange(selectedChannelId, showChannel),
        onChange(openThreadId, () => readReplies(newestReplies)),
        subscribeChatRefresh(catchUp),
        subscribeWorkspaceSync((change) => {
          if ("channelId" in change && change.op !== "chat.typing" && change.orgId === sync.orgId) {
            apply(change as unknown as ConversationChange);
          }
        }),
        () => keepShown(selectedChannelId.get()),
      ),
  };
}
