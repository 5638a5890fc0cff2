/** Keeps the open conversation as the server has it: first from the device, then read, then change by change. */
import { subscribeWorkspaceSync } from "../../lib/backend/workspaceSync";
import { fetchChannelMessages, fetchChatChannelMembers, fetchChatPins } from "../../lib/chat/client";
import { subscribeChatRefresh } from "../../lib/chat/liveState";
import { createHub } from "../../lib/hub";
import { CHAT_PAGE_SIZE, type ChatMember } from "../../lib/records/chat";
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
import { applyChange, type Conversation, type ConversationChange } from "./changes";
import type { PageState } from "./state";

const HIGHLIGHT_MS = 1800;
const NO_THREAD = { openThreadId: null, threadReplies: [] };

export type OpenConversation = ReturnType<typeof createConversation>;

export function createConversation({ sync, selectedChannelId, selectedChannel, showFailure }: PageState) {
  const conversation = createStore<Conversation>({ messages: [], pins: [], ...NO_THREAD });
  const openThreadId = derive([conversation], (state) => state.openThreadId);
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

  const newestRead = new Map<keyof Conversation, object>();

  /** Shows the answer unless it comes too late, and on top of it what has happened while it was on its way. */
  async function read<Part extends "messages" | "pins" | "threadReplies">(
    part: Part,
    request: () => Promise<Conversation[Part]>,
    isStillOpen: () => boolean,
  ): Promise<void> {
    const meanwhile: ConversationChange[] = [];
    const isWanted = () => newestRead.get(part) === meanwhile && isStillOpen();
    newestRead.set(part, meanwhile);
    const stopListening = applied.subscribe((change) => meanwhile.push(change));
    try {
      const answer = await request();
      if (!isWanted()) return;
      const shown: Conversation = { ...conversation.get(), [part]: answer };
      for (const change of meanwhile) Object.assign(shown, applyChange(shown, change));
      patchStore(conversation, { [part]: shown[part] });
    } catch (failure) {
      if (!isWanted()) return;
      if (part === "pins") patchStore(conversation, { pins: [] });
      else showFailure(failure);
    } finally {
      stopListening();
    }
  }

  function readChannel(channelId: string): void {
    const isStillOpen = () => isSelected(channelId);
    const readMessages = async () => {
      const page = await fetchChannelMessages(channelId, { limit: CHAT_PAGE_SIZE });
      const messages = await fillThreadReplyAuthors(channelId, page);
      sync.keep(channelId, (snapshot) => withChannelMessages(snapshot, channelId, messages));
      return messages;
    };
    const readPins = async () => {
      const pins = await fetchChatPins(channelId);
      sync.keep(channelId, (snapshot) => withChannelPins(snapshot, channelId, pins));
      return pins;
    };
    messagesRead = read("messages", readMessages, isStillOpen);
    void read("pins", readPins, isStillOpen);
  }

  function readThread(): void {
    const [channelId, threadParentId] = [selectedChannelId.get(), openThreadId.get()];
    if (!channelId || !threadParentId) return;
    const request = () => fetchChannelMessages(channelId, { limit: CHAT_PAGE_SIZE, threadParentId });
    void read("threadReplies", request, () => openThreadId.get() === threadParentId);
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
    if (!channelId) return;
    const { messages, pins } = conversation.get();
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
      messages: ofChannel(stored?.messagesByChannelId),
      pins: ofChannel(stored?.pinsByChannelId),
      ...NO_THREAD,
    });
    channelMembers.set(ofChannel(stored?.membersByChannelId));
    if (channelId) readChannel(channelId);
  }

  /** Of what was said while the stream was away, it tells nothing. */
  function catchUp(): void {
    const channelId = selectedChannelId.get();
    if (channelId) readChannel(channelId);
    readThread();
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

    showThread(messageId: string | null): void {
      if (messageId !== openThreadId.get())
        patchStore(conversation, { ...NO_THREAD, openThreadId: messageId });
    },

    jumpToMessage(messageId: string): void {
      if (!conversation.get().messages.some(({ id }) => id === messageId)) return;
      highlight.set({ messageId });
      clearTimeout(fading);
      fading = setTimeout(() => highlight.set(null), HIGHLIGHT_MS);
    },

    follow: () =>
      together(
        onChange(selectedChannelId, showChannel),
        onChange(selectedChannel, readMembers),
        onChange(openThreadId, readThread),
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
