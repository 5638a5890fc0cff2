/*
 * Completes messages that have a reply count but no reply authors, by loading some of each
 * thread's replies and collecting their distinct authors.
 */
import type { Ask } from "#client/backend/callServer";
import { dataIn } from "#client/chat/envelope";
import { CHAT_THREAD_AUTHORS, type ChatMessage } from "#lib/records/chat";
import { distinctTexts } from "#lib/values";

const REPLIES_TO_PROBE = 40;

/** A server may count a thread's replies without saying whose they are. */
export function fillThreadReplyAuthors(
  ask: Ask,
  channelId: string,
  messages: readonly ChatMessage[],
): Promise<ChatMessage[]> {
  // Order and length stay the same. The requests run side by side, and a single failure rejects
  // the whole result.
  return Promise.all(
    messages.map(async (message) => {
      if (!message.threadReplyCount || message.threadReplyAuthorClientIds?.length) return message;
      const query = { threadParentId: message.id, limit: REPLIES_TO_PROBE };
      const { messages: replies = [] } = await dataIn(
        ask("GET /api/chat/channels/:id/messages", { id: channelId, query }),
      );
      const authors = distinctTexts(replies.map((reply) => reply.authorClientId)).slice(
        0,
        CHAT_THREAD_AUTHORS,
      );
      // Without any author found, the message stays as it came.
      return authors.length > 0 ? { ...message, threadReplyAuthorClientIds: authors } : message;
    }),
  );
}
