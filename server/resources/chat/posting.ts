/** How a message comes and goes, with all that hangs on it. */
import { mentionedClientIds } from "#lib/chat/markdown";
import { createId } from "#lib/ids";
import { CHAT_MESSAGE_RETENTION_MS, CHAT_PAGE_SIZE, CHAT_THREAD_AUTHORS } from "#lib/records/chat";
import type { Data } from "../../data";
import type { Server } from "../../frame/server";
import type { StoredFile } from "../../frame/store";
import { memberIds } from "./access";
import { keepAttachments, removeAttachments } from "./attachments";
import { describeTeam, messageDescriber } from "./chatRecords";
import type { StoredChannel, StoredMessage } from "./chatTables";
import { tellChannel } from "./events";
import { countMessage, uncountMessages } from "./unread";

/** The newest of a channel, or with a parent those of its thread; oldest first. */
export function newestMessages(
  data: Data,
  channelId: string,
  { threadParentId = "", limit = CHAT_PAGE_SIZE, before = Number.MAX_SAFE_INTEGER } = {},
): StoredMessage[] {
  return data.chatMessages
    .list(
      { channelId, threadParentId, createdAt: { before } },
      { orderBy: "createdAt", descending: true, limit },
    )
    .reverse();
}

/** From a time on, oldest first. */
export function messagesAfter(
  data: Data,
  channelId: string,
  { threadParentId = "", limit = CHAT_PAGE_SIZE, after = 0 } = {},
): StoredMessage[] {
  const where = { channelId, threadParentId, createdAt: { after } };
  return data.chatMessages.list(where, { orderBy: "createdAt", limit });
}

function tellMessage(
  server: Server,
  channel: StoredChannel,
  op: "chat.message" | "chat.message.updated",
  message: StoredMessage,
): void {
  const describe = messageDescriber(server);
  tellChannel(server, channel, op, (readerId) => ({ message: describe(message, readerId) }));
}

export function changeMessage(server: Server, channel: StoredChannel, message: StoredMessage): StoredMessage {
  const changed = server.data.chatMessages.put({ ...message, changedAt: server.now() });
  tellMessage(server, channel, "chat.message.updated", changed);
  return changed;
}

/** After a reply has come or gone. */
function summarizeThread(server: Server, channel: StoredChannel, threadParentId: string): void {
  const { data } = server;
  const parent = data.chatMessages.find({ id: threadParentId });
  if (!parent) return;
  const replies = newestMessages(data, channel.id, { threadParentId }).reverse();
  const authors = new Set(replies.map(({ authorClientId }) => authorClientId));
  const thread = replies[0] && {
    replyCount: data.chatMessages.count({ channelId: channel.id, threadParentId }),
    lastReplyAt: replies[0].createdAt,
    authorClientIds: [...authors].slice(0, CHAT_THREAD_AUTHORS),
  };
  changeMessage(server, channel, { ...parent, thread });
}

interface Post
  extends Pick<StoredMessage, "authorClientId" | "body" | "threadParentId" | "alsoIn" | "idempotencyKey"> {
  files: StoredFile[];
}

export function postMessage(server: Server, channel: StoredChannel, { files, ...post }: Post): StoredMessage {
  const { data, now } = server;
  const id = createId();
  const createdAt = Math.max(now(), channel.updatedAt + 1);
  const others = memberIds(data, channel).filter((clientId) => clientId !== post.authorClientId);
  const mentioned = mentionedClientIds(post.body, describeTeam(server, channel.orgId));
  const message = data.chatMessages.put({
    ...post,
    id,
    channelId: channel.id,
    mentions: mentioned.filter((clientId) => others.includes(clientId)),
    attachments: keepAttachments(server.files, id, files),
    reactions: [],
    createdAt,
    updatedAt: createdAt,
    changedAt: now(),
  });
  data.chatChannels.put({ ...channel, updatedAt: createdAt });
  tellMessage(server, channel, "chat.message", message);
  if (post.threadParentId) summarizeThread(server, channel, post.threadParentId);
  countMessage(server, channel, message);
  return message;
}

export function removeMessage(server: Server, channel: StoredChannel, message: StoredMessage): void {
  const { data, files, now } = server;
  const { id, channelId, threadParentId } = message;
  const deleted = [message, ...data.chatMessages.list({ channelId, threadParentId: id })];
  for (const gone of deleted) {
    removeAttachments(files, gone);
    data.chatMessages.remove({ id: gone.id });
  }
  data.chatPins.remove({ channelId, messageId: id });
  // By then no device has the message any more.
  data.chatDeletions.remove({ channelId, deletedAt: { before: now() - CHAT_MESSAGE_RETENTION_MS } });
  data.chatDeletions.put({ id, channelId, deletedAt: now() });
  tellChannel(server, channel, "chat.message.deleted", () => ({ messageId: id }));
  if (threadParentId) summarizeThread(server, channel, threadParentId);
  uncountMessages(server, channel, deleted);
}
