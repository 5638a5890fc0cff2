/** The open conversation, and what a change does to it: be it the server's answer to an action, or its word of another's. */
import { CHAT_THREAD_AUTHORS, type ChatMessage, type ChatPin, type ChatReaction } from "#lib/records/chat";
import { distinctTexts } from "#lib/values";

export interface Conversation {
  /** A stretch without a gap, oldest first, as are the replies. */
  messages: readonly ChatMessage[];
  /** Whether there may be some before the first of them. Undefined until the server has answered. */
  hasOlder?: boolean;
  /** Not the end is shown, but what is around a message that somebody looked up. */
  hasNewer: boolean;
  /** Newest first. */
  pins: readonly ChatPin[];
  /** The message whose thread is open. It need not be among those that are shown. */
  threadParent: ChatMessage | null;
  threadReplies: readonly ChatMessage[];
  hasOlderReplies?: boolean;
}

export const NO_THREAD = { threadParent: null, threadReplies: [], hasOlderReplies: undefined };

export type ConversationChange = { channelId: string } & (
  | { op: "chat.message" | "chat.message.updated"; message: ChatMessage }
  | { op: "chat.message.deleted" | "chat.message.unpinned"; messageId: string }
  | { op: "chat.message.pinned"; pin: ChatPin }
  | { op: "chat.reaction.updated"; messageId: string; reactions: ChatReaction[] }
);

/** The message that is told of. */
export function subjectOf(change: ConversationChange): string {
  if ("message" in change) return change.message.id;
  return "pin" in change ? change.pin.messageId : change.messageId;
}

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

/** Wherever it is shown. One that is not loaded must not appear as the newest. */
function changeMessage(
  { messages, threadParent, threadReplies }: Conversation,
  id: string,
  change: (message: ChatMessage) => ChatMessage,
) {
  return {
    messages: changeById(messages, id, change),
    threadParent: threadParent?.id === id ? change(threadParent) : threadParent,
    threadReplies: changeById(threadReplies, id, change),
  };
}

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
  const { messages, hasNewer, pins, threadParent, threadReplies } = conversation;
  switch (change.op) {
    case "chat.message": {
      const { message } = change;
      const { threadParentId, createdAt, authorClientId } = message;
      // After a gap it would pass for the next one.
      if (!threadParentId) return hasNewer ? {} : { messages: upsertById(messages, message) };
      const counted = (parent: ChatMessage) =>
        createdAt > (parent.threadLastReplyAt ?? 0)
          ? bumpThreadSummary(parent, createdAt, authorClientId)
          : parent;
      return {
        ...changeMessage(conversation, threadParentId, counted),
        threadReplies:
          threadParentId === threadParent?.id ? upsertById(threadReplies, message) : threadReplies,
      };
    }
    case "chat.message.updated": {
      const { message } = change;
      return {
        ...changeMessage(conversation, message.id, () => message),
        pins: pins.map((pin) => (pin.messageId === message.id ? { ...pin, message } : pin)),
      };
    }
    case "chat.message.deleted": {
      const { messageId } = change;
      return {
        messages: removeById(messages, messageId),
        pins: removePin(pins, messageId),
        ...(messageId === threadParent?.id
          ? NO_THREAD
          : { threadReplies: removeById(threadReplies, messageId) }),
      };
    }
    case "chat.message.pinned":
      return { pins: upsertPin(pins, change.pin) };
    case "chat.message.unpinned":
      return { pins: removePin(pins, change.messageId) };
    case "chat.reaction.updated": {
      const { messageId, reactions } = change;
      return changeMessage(conversation, messageId, (message) => ({ ...message, reactions }));
    }
  }
}
