/** The open conversation, and what a change does to it: be it the server's answer to an action, or its word of another's. */
import {
  CHAT_THREAD_AUTHORS,
  type ChatMessage,
  type ChatPin,
  type ChatReaction,
} from "../../lib/records/chat";
import { distinctTexts } from "../../lib/values";

export interface Conversation {
  /** Oldest first, as are the replies. */
  messages: readonly ChatMessage[];
  /** Newest first. */
  pins: readonly ChatPin[];
  openThreadId: string | null;
  threadReplies: readonly ChatMessage[];
}

export type ConversationChange = { channelId: string } & (
  | { op: "chat.message" | "chat.message.updated"; message: ChatMessage }
  | { op: "chat.message.deleted" | "chat.message.unpinned"; messageId: string }
  | { op: "chat.message.pinned"; pin: ChatPin }
  | { op: "chat.reaction.updated"; messageId: string; reactions: ChatReaction[] }
);

type Messages = readonly ChatMessage[];

function changeById<Item extends { id: string }>(
  list: readonly Item[],
  id: string,
  change: (item: Item) => Item,
) {
  return list.some((item) => item.id === id)
    ? list.map((item) => (item.id === id ? change(item) : item))
    : list;
}

function upsertById<Item extends { id: string }>(list: readonly Item[], item: Item): readonly Item[] {
  if (!item.id) return list;
  return list.some(({ id }) => id === item.id) ? changeById(list, item.id, () => item) : [...list, item];
}

export const removeById = <Item extends { id: string }>(list: readonly Item[], id: string) =>
  list.filter((item) => item.id !== id);

const replaceReactions = (messages: Messages, id: string, reactions: ChatReaction[]) =>
  changeById(messages, id, (message) => ({ ...message, reactions }));

function bumpThreadSummary(parent: ChatMessage, repliedAt: number, authorId: string): ChatMessage {
  const authors = distinctTexts([authorId, ...(parent.threadReplyAuthorClientIds ?? [])]);
  return {
    ...parent,
    threadReplyCount: (parent.threadReplyCount ?? 0) + 1,
    threadLastReplyAt: repliedAt,
    threadReplyAuthorClientIds: authors.slice(0, CHAT_THREAD_AUTHORS),
  };
}

const removePin = (pins: readonly ChatPin[], messageId: string) =>
  pins.filter((pin) => pin.messageId !== messageId);

const upsertPin = (pins: readonly ChatPin[], pin: ChatPin) =>
  [pin, ...removePin(pins, pin.messageId)].sort((a, b) => b.pinnedAt - a.pinnedAt);

/** A change may come twice, as an answer and as its echo: the second time it finds nothing left to do. */
export function applyChange(conversation: Conversation, change: ConversationChange): Partial<Conversation> {
  const { messages, pins, openThreadId, threadReplies } = conversation;
  switch (change.op) {
    case "chat.message": {
      const { message } = change;
      const { threadParentId, createdAt, authorClientId } = message;
      if (!threadParentId) return { messages: upsertById(messages, message) };
      const counted = (parent: ChatMessage) =>
        createdAt > (parent.threadLastReplyAt ?? 0)
          ? bumpThreadSummary(parent, createdAt, authorClientId)
          : parent;
      return {
        messages: changeById(messages, threadParentId, counted),
        threadReplies: threadParentId === openThreadId ? upsertById(threadReplies, message) : threadReplies,
      };
    }
    case "chat.message.updated": {
      // One that is too old to be loaded must not appear as the newest.
      const { message } = change;
      return {
        messages: changeById(messages, message.id, () => message),
        threadReplies: changeById(threadReplies, message.id, () => message),
        pins: pins.map((pin) => (pin.messageId === message.id ? { ...pin, message } : pin)),
      };
    }
    case "chat.message.deleted": {
      const { messageId } = change;
      const endsThread = messageId === openThreadId;
      return {
        messages: removeById(messages, messageId),
        pins: removePin(pins, messageId),
        openThreadId: endsThread ? null : openThreadId,
        threadReplies: endsThread ? [] : removeById(threadReplies, messageId),
      };
    }
    case "chat.message.pinned":
      return { pins: upsertPin(pins, change.pin) };
    case "chat.message.unpinned":
      return { pins: removePin(pins, change.messageId) };
    case "chat.reaction.updated":
      return {
        messages: replaceReactions(messages, change.messageId, change.reactions),
        threadReplies: replaceReactions(threadReplies, change.messageId, change.reactions),
      };
  }
}
