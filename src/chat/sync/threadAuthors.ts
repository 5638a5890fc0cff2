import { fetchChannelMessages } from "../../lib/chat/client";
import { CHAT_THREAD_AUTHORS, type ChatMessage } from "../../lib/records/chat";
import { distinctTexts } from "../../lib/values";

const REPLIES_TO_PROBE = 40;

/** A server may count a thread's replies without saying whose they are. */
export function fillThreadReplyAuthors(
  channelId: string,
  messages: readonly ChatMessage[],
): Promise<ChatMessage[]> {
  return Promise.all(
    messages.map(async (message) => {
      if (!message.threadReplyCount || message.threadReplyAuthorClientIds?.length) return message;
      const replies = await fetchChannelMessages(channelId, {
        threadParentId: message.id,
        limit: REPLIES_TO_PROBE,
      });
      const authors = distinctTexts(replies.map((reply) => reply.authorClientId)).slice(
        0,
        CHAT_THREAD_AUTHORS,
      );
      return authors.length > 0 ? { ...message, threadReplyAuthorClientIds: authors } : message;
    }),
  );
}
