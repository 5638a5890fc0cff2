/** Keeps the open conversation as the server has it: first from the device, then read, then change by change. */
import { subscribeWorkspaceSync } from "../../lib/backend/workspaceSync";
import { fetchChannelMessages, fetchChatChannelMembers, fetchChatPins } from "../../lib/chat/client";
import { subscribeChatRefresh } from "../../lib/chat/liveState";
import { createHub } from "../../lib/hub";
import { CHAT_PAGE_SIZE, type ChatMember, type ChatMessage } from "../../lib/records/chat";
import { createStore, derive, onChange, patchStore, together } from "../../lib/store";
import { ownEntry } from "../../lib/values";
import {
  loadChatSnapshot,
  withChannelMembers,
  withChannelMessages,
  withChannelPins,
} from "../device/snapshot";
import { hasOwnMembers } from "../people";
import { fillThreadReplyAuthors } from "../sync/threadAuthors";
import { applyChange, type Conversation, type ConversationChange, NO_THREAD } from "./changes";
import type { PageState } from "./state";

const HIGHLIGHT_MS = 1800;
const NOTHING: Conversation = { messages: [], hasNewer: false, pins: [], ...NO_THREAD };

type Messages = readonly ChatMessage[];

const isWholePage = (page: Messages) => page.length >= CHAT_PAGE_SIZE;

/** The newest page over what is shown before it. Undefined where more was missed than a page holds. */
function continued(shown: Messages, newest: Messages): Messages | undefined {
  if (!isWholePage(newest)) return newest;
  const start = shown.findIndex(({ id }) => newest.some((message) => message.id === id));
  return start < 0 ? undefined : [...shown.slice(0, start), ...newest];
}

export type OpenConversation = ReturnType<typeof createConversation>;

export function createConversation(state: PageState) {
  const { sync, selectedChannelId, selectedChannel, showFailure } = state;
  const conversation = createStore(NOTHING);
  const openThreadId = derive([conversation], ({ threadParent }) => threadParent?.id ?? null);
  const channelMembers = createStore<readonly ChatMember[]>([]);
  /** The message that was just jumped to; each jump is a record of its own. */
  const highlight = createStore<{ messageId: string } | null>(null);
  const applied = createHub<ConversationChange>();
  let messagesRead = Promise.resolve();

  const isSelected = (channelId: string) => selectedChannelId.get() === channelId;

  function apply(change: ConversationChange): void {
    if (!isSelected(change.channelId)) return;
    patchStore(conversation, applyChange(conversation.get(), change));
    applied.publish(change);
  }

  const newestRead = new Map<string, object>();

  /** Shows the answer unless it comes too late, and on top of it what has happened while it was on its way. */
  async function read<Answer>(
    what: "messages" | "around" | "older" | "newer" | "pins" | "replies" | "olderReplies",
    request: () => Promise<Answer>,
    isStillOpen: () => boolean,
    show: (answer: Answer, shown: Conversation) => Partial<Conversation>,
  ): Promise<void> {
    const meanwhile: ConversationChange[] = [];
    const isWanted = () => newestRead.get(what) === meanwhile && isStillOpen();
    newestRead.set(what, meanwhile);
    const stopListening = applied.subscribe((change) => meanwhile.push(change));
    try {
      const answer = await request();
      if (!isWanted()) return;
      const shown = { ...conversation.get(), ...show(answer, conversation.get()) };
      for (const change of meanwhile) Object.assign(shown, applyChange(shown, change));
      conversation.set(shown);
    } catch (failure) {
      if (!isWanted()) return;
      if (what === "pins") patchStore(conversation, { pins: [] });
      else showFailure(failure);
    } finally {
      stopListening();
    }
  }

  async function fetchPage(
    channelId: string,
    where: { before?: number; after?: number; around?: string } = {},
  ) {
    const page = await fetchChannelMessages(channelId, { limit: CHAT_PAGE_SIZE, ...where });
    return fillThreadReplyAuthors(channelId, page);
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
        const pins = await fetchChatPins(channelId);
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
    const request = () => fetchChannelMessages(channelId, { limit: CHAT_PAGE_SIZE, threadParentId });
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

  function showMembers(channelId: string, members: readonly ChatMember[]): void {
    sync.keep(channelId, (snapshot) => withChannelMembers(snapshot, channelId, members));
    if (isSelected(channelId)) channelMembers.set(members);
  }

  async function readMembers(): Promise<void> {
    const channel = selectedChannel.get();
    if (!channel || !hasOwnMembers(channel)) return;
    try {
      showMembers(channel.id, await fetchChatChannelMembers(channel.id));
    } catch {
      // The conversation can be read without them.
      if (isSelected(channel.id)) channelMembers.set([]);
    }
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
    const stored = loadChatSnapshot(sync.clientId, sync.orgId);
    const ofChannel = <Item>(lists?: Readonly<Record<string, readonly Item[]>>) =>
      ownEntry(lists, channelId ?? "") ?? [];
    conversation.set({
      ...NOTHING,
      messages: ofChannel(stored?.messagesByChannelId),
      pins: ofChannel(stored?.pinsByChannelId),
    });
    channelMembers.set(ofChannel(stored?.membersByChannelId));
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

  // More of a list. When it has changed at that end meanwhile, the answer doesn't fit, and its view asks again.

  async function loadOlder(): Promise<void> {
    const [channelId, first] = [selectedChannelId.get(), conversation.get().messages[0]];
    if (!channelId || !first) return;
    await read(
      "older",
      () => fetchPage(channelId, { before: first.createdAt }),
      () => conversation.get().messages[0]?.id === first.id,
      (older, { messages }) => ({ messages: [...older, ...messages], hasOlder: isWholePage(older) }),
    );
  }

  async function loadNewer(): Promise<void> {
    const [channelId, last] = [selectedChannelId.get(), conversation.get().messages.at(-1)];
    if (!channelId || !last) return;
    await read(
      "newer",
      () => fetchPage(channelId, { after: last.createdAt }),
      () => conversation.get().messages.at(-1)?.id === last.id,
      (newer, { messages }) => ({ messages: [...messages, ...newer], hasNewer: isWholePage(newer) }),
    );
  }

  async function loadOlderReplies(): Promise<void> {
    const { threadParent, threadReplies } = conversation.get();
    const [first] = threadReplies;
    if (!threadParent || !first) return;
    const { id: threadParentId, channelId } = threadParent;
    await read(
      "olderReplies",
      () =>
        fetchChannelMessages(channelId, { limit: CHAT_PAGE_SIZE, threadParentId, before: first.createdAt }),
      () => conversation.get().threadReplies[0]?.id === first.id,
      (older, shown) => ({
        threadReplies: [...older, ...shown.threadReplies],
        hasOlderReplies: isWholePage(older),
      }),
    );
  }

  /** One that is not loaded comes with what was said around it. */
  async function findMessage(messageId: string): Promise<boolean> {
    const channelId = selectedChannelId.get();
    const isIt = ({ id }: ChatMessage) => id === messageId;
    if (channelId && !conversation.get().messages.some(isIt)) {
      await read(
        "around",
        () => fetchPage(channelId, { around: messageId }),
        () => isSelected(channelId),
        (around) => {
          const position = around.findIndex(isIt);
          const isHalf = (length: number) => length >= CHAT_PAGE_SIZE / 2;
          const hasNewer = isHalf(around.length - position - 1);
          return position < 0 ? {} : { messages: around, hasOlder: isHalf(position + 1), hasNewer };
        },
      );
    }
    return isSelected(channelId ?? "") && conversation.get().messages.some(isIt);
  }

  let fading: ReturnType<typeof setTimeout> | undefined;

  return {
    conversation,
    openThreadId,
    channelMembers,
    highlight,
    apply,
    showMembers,
    whenMessagesAreRead: () => messagesRead,
    showEnd,
    loadOlder,
    loadNewer,
    loadOlderReplies,

    async jumpToMessage(messageId: string): Promise<void> {
      if (!(await findMessage(messageId))) return;
      highlight.set({ messageId });
      clearTimeout(fading);
      fading = setTimeout(() => highlight.set(null), HIGHLIGHT_MS);
    },

    showThread(parent: ChatMessage | null): void {
      if (parent?.id !== conversation.get().threadParent?.id)
        patchStore(conversation, { ...NO_THREAD, threadParent: parent });
    },

    follow: () =>
      together(
        onChange(selectedChannelId, showChannel),
        onChange(selectedChannel, readMembers),
        onChange(openThreadId, () => readReplies(newestReplies)),
        subscribeChatRefresh(catchUp),
        subscribeWorkspaceSync((change) => {
          if ("channelId" in change && change.op !== "chat.typing" && change.orgId === sync.orgId) {
            apply(change as unknown as ConversationChange);
          }
        }),
        () => clearTimeout(fading),
        () => keepShown(selectedChannelId.get()),
      ),
  };
}
