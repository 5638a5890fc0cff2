import type { ChatMessageApi } from "#lib/api/chat";
import { CHAT_EMOJI_PALETTE, QUICK_REACTIONS } from "#lib/chat/emoji";
import { roleAllows } from "#lib/people/groupRoles";
import { CHAT_MAX_MESSAGE_CHARS, CHAT_PAGE_SIZE } from "#lib/records/chat";
import { asRecord, asText, toCount, trimmedText } from "#lib/values";
import { type Readers, settleEdits, withSent } from "../../frame/edits";
import { sendFile } from "../../frame/files";
import { refuse } from "../../frame/refusals";
import type { Call } from "../../frame/routes";
import type { Server } from "../../frame/server";
import { requireChannel, requireMessage } from "./access";
import { attachmentFileId, messageIdOf, readAttachments } from "./attachments";
import { describeReactions, messageDescriber } from "./chatRecords";
import type { StoredMessage } from "./chatTables";
import { tellChannel } from "./events";
import { changeMessage, messagesAfter, newestMessages, postMessage, removeMessage } from "./posting";
import { retellMessage } from "./unread";

const LARGEST_PAGE = 200;
const LONGEST_KEY = 100;
const REACTIONS = new Set([...CHAT_EMOJI_PALETTE, ...QUICK_REACTIONS]);

function readText(value: unknown, hasFiles: boolean): string {
  const text = trimmedText(value);
  if (!text && !hasFiles) throw refuse(400, "Write a message or attach a file.");
  if (text.length > CHAT_MAX_MESSAGE_CHARS) {
    throw refuse(400, `A message holds at most ${CHAT_MAX_MESSAGE_CHARS} characters.`);
  }
  return text;
}

/** Each emoji keeps its place for as long as somebody stands by it. */
export function withReactionToggled(message: StoredMessage, emoji: string, clientId: string): StoredMessage {
  const byEmoji = new Map(message.reactions.map((reaction) => [reaction.emoji, reaction.clientIds]));
  const before = byEmoji.get(emoji) ?? [];
  const after = before.includes(clientId) ? before.filter((id) => id !== clientId) : [...before, clientId];
  if (after.length > 0) byEmoji.set(emoji, after);
  else byEmoji.delete(emoji);
  return { ...message, reactions: [...byEmoji].map(([emoji, clientIds]) => ({ emoji, clientIds })) };
}

export function messageRoutes(server: Server): void {
  const { routes, data, files, now } = server;
  const answer = (message: StoredMessage, readerId: string) => ({
    data: { message: messageDescriber(server)(message, readerId) },
  });

  /** The newest, those before or after a time, or those around a message; a half of these comes from each side. */
  const pageOf = (channelId: string, query: Call["query"]): StoredMessage[] => {
    const limit = Math.min(toCount(query.limit) || CHAT_PAGE_SIZE, LARGEST_PAGE);
    const threadParentId = trimmedText(query.threadParentId);
    const [before, after] = [toCount(query.before), toCount(query.after)];
    if (after) return messagesAfter(data, channelId, { threadParentId, limit, after });
    const around = trimmedText(query.around);
    if (!around)
      return newestMessages(data, channelId, { threadParentId, limit, before: before || undefined });
    const middle = data.chatMessages.find({ id: around });
    if (middle?.channelId !== channelId) throw refuse(404, "This message is no longer there.");
    const half = Math.ceil(limit / 2);
    return [
      ...newestMessages(data, channelId, { limit: half, before: middle.createdAt + 1 }),
      ...messagesAfter(data, channelId, { limit: half, after: middle.createdAt }),
    ];
  };

  routes.member<ChatMessageApi>(
    {
      "GET /api/chat/channels/:id/messages": ({ member, params, query }) => {
        const channel = requireChannel(data, member, params.id, "read");
        const describe = messageDescriber(server);
        const page = pageOf(channel.id, query);
        return { data: { messages: page.map((message) => describe(message, member.clientId)) } };
      },

      "POST /api/chat/channels/:id/messages": ({ member, params, body }) => {
        const channel = requireChannel(data, member, params.id, "write");
        const idempotencyKey = trimmedText(body.idempotencyKey).slice(0, LONGEST_KEY);
        const sender = { authorClientId: member.clientId, idempotencyKey };
        const posted = idempotencyKey && data.chatMessages.find({ channelId: channel.id, ...sender });
        if (posted) return answer(posted, member.clientId);

        const threadParentId = trimmedText(body.threadParentId);
        const parent = data.chatMessages.find({ id: threadParentId });
        if (threadParentId && (parent?.channelId !== channel.id || parent.threadParentId)) {
          throw refuse(404, "The message that you are replying to is gone.");
        }
        const uploads = readAttachments(body.attachments);
        const alsoIn = trimmedText(body.alsoIn);
        const isAlsoThere = threadParentId
          ? alsoIn === channel.id
          : data.chatMessages.find({ id: alsoIn })?.channelId === channel.id;
        const post = {
          ...sender,
          threadParentId,
          ...(isAlsoThere && { alsoIn }),
          files: uploads,
          body: readText(body.body, uploads.length > 0),
        };
        const isCopied = Boolean(threadParentId && isAlsoThere && idempotencyKey);
        if (isCopied) {
          // With the reply, and before it: whoever is told of that has its copy before them. The window asks for it again.
          const copy = {
            threadParentId: "",
            alsoIn: threadParentId,
            idempotencyKey: `${idempotencyKey}:copy`,
          };
          postMessage(server, channel, { ...post, ...copy });
        }
        const present = requireChannel(data, member, channel.id, "write");
        const { message } = answer(postMessage(server, present, post), member.clientId).data;
        return { data: { message, isCopied } };
      },

      "PATCH /api/chat/messages/:id": ({ member, params, body }) => {
        const { message, channel } = requireMessage(data, member, params.id, "write");
        if (message.authorClientId !== member.clientId)
          throw refuse(403, "You can only edit your own messages.");
        const readers: Readers<Pick<StoredMessage, "body">> = {
          body: (text) => readText(text, message.attachments.length > 0),
        };
        const seen = withSent(message, readers, asRecord(body.base));
        const rewritten = withSent(seen, readers, { body: body.body ?? "" });
        const settled = settleEdits({ base: seen, edited: rewritten }, message, body.replace);
        if (settled.body === message.body) return answer(message, member.clientId);
        const updatedAt = Math.max(now(), message.updatedAt + 1);
        const edited = changeMessage(server, channel, { ...settled, updatedAt });
        retellMessage(server, edited);
        return answer(edited, member.clientId);
      },

      "DELETE /api/chat/messages/:id": ({ member, params }) => {
        const { message, channel } = requireMessage(data, member, params.id, "read");
        if (message.authorClientId !== member.clientId && !roleAllows(member.role, "chat", "delete")) {
          throw refuse(403, "You can only delete your own messages.");
        }
        removeMessage(server, channel, message);
        return { data: {} };
      },

      "POST /api/chat/messages/:id/reactions": ({ member, params, body }) => {
        const { message, channel } = requireMessage(data, member, params.id, "write");
        const emoji = asText(body.emoji);
        if (!REACTIONS.has(emoji)) throw refuse(400, "Choose one of the reactions.");
        const toggled = withReactionToggled(message, emoji, member.clientId);
        data.chatMessages.put({ ...toggled, changedAt: now() });
        tellChannel(server, channel, "chat.reaction.updated", (readerId) => ({
          messageId: message.id,
          reactions: describeReactions(toggled, readerId),
        }));
        return { data: { reactions: describeReactions(toggled, member.clientId) } };
      },

      "GET /api/chat/attachments/:assetId": ({ member, params, reply }) => {
        requireMessage(data, member, messageIdOf(params.assetId), "read");
        return sendFile(reply, files.open(attachmentFileId(params.assetId)));
      },
    },
    { "POST /api/chat/channels/:id/messages": { large: true } },
  );
}
