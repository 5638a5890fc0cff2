/** What waits for whom: the counts of a channel, and its one entry in a person's inbox. */
import { pinPreviewText } from "#lib/chat/previews";
import type { StoredNotification } from "../../data";
import type { Server } from "../../frame/server";
import { type Notice, notify, reviseNotification, withdrawNotification } from "../notifications";
import { memberIds } from "./access";
import type { StoredChannel, StoredMessage, Unread } from "./chatTables";
import { announceChannels, isOneOf } from "./events";

function noticeOf({ data }: Server, unread: Unread | undefined): StoredNotification | undefined {
  return unread?.notice && data.notifications.find({ id: unread.notice.id });
}

function withdrawNotice(server: Server, unread: Unread): void {
  const notice = noticeOf(server, unread);
  if (notice) withdrawNotification(server, notice);
}

function describeNews(
  { kind, name }: StoredChannel,
  isMention: boolean,
): Pick<Notice, "type"> & { title: string } {
  if (kind === "dm") return { type: "chat_dm_message", title: "New direct message" };
  return isMention
    ? { type: "chat_mention", title: `Mentioned in #${name}` }
    : { type: "chat_channel_message", title: `New message in #${name}` };
}

/** What is meant for the person is told every time. Other talk is told once, and does not push a mention aside. */
function tellOf(
  server: Server,
  channel: StoredChannel,
  message: StoredMessage,
  unread: Unread,
): Unread["notice"] {
  const news = {
    ...describeNews(channel, message.mentions.includes(unread.clientId)),
    orgId: channel.orgId,
    actorId: message.authorClientId,
    body: pinPreviewText(message),
    // A reply is found under the message that it answers, in its thread.
    about: {
      channelId: channel.id,
      messageId: message.threadParentId || message.id,
      isReply: message.threadParentId !== "",
      alsoIn: message.alsoIn,
    },
  };
  const earlier = noticeOf(server, unread);
  if (earlier?.readAt === null && news.type === "chat_channel_message") return unread.notice;
  if (earlier) withdrawNotification(server, earlier);
  return { id: notify(server, unread.clientId, news).id, messageId: message.id };
}

/** Of a reply that was sent to the channel too. Whoever has seen one has seen both, so only the reply is counted and told. */
const isCopy = ({ alsoIn, threadParentId }: StoredMessage) => Boolean(alsoIn) && !threadParentId;

export function countMessage(server: Server, channel: StoredChannel, message: StoredMessage): void {
  if (isCopy(message)) return;
  const { data } = server;
  for (const clientId of memberIds(data, channel)) {
    if (clientId === message.authorClientId) continue;
    const place = { channelId: channel.id, clientId };
    const unread = data.chatUnread.find(place) ?? {
      ...place,
      since: message.createdAt - 1,
      count: 0,
      mentionCount: 0,
    };
    const isMention = message.mentions.includes(clientId);
    const isHidden = message.threadParentId && !message.alsoIn && (isMention || channel.kind === "dm");
    const threadIds = unread.threadIds ?? [];
    data.chatUnread.put({
      ...unread,
      count: unread.count + 1,
      mentionCount: unread.mentionCount + Number(isMention),
      threadIds: isHidden ? [...new Set([...threadIds, message.threadParentId])] : threadIds,
      notice: tellOf(server, channel, message, unread),
    });
  }
}

/** What was taken out of a message does not stay in an inbox. */
export function retellMessage(server: Server, message: StoredMessage): void {
  for (const unread of server.data.chatUnread.list({ channelId: message.channelId })) {
    const notice = unread.notice?.messageId === message.id && noticeOf(server, unread);
    if (notice) reviseNotification(server, { ...notice, body: pinPreviewText(message) });
  }
}

export function uncountMessages(server: Server, channel: StoredChannel, deleted: StoredMessage[]): void {
  const changedFor: string[] = [];
  for (const unread of server.data.chatUnread.list({ channelId: channel.id })) {
    const { clientId, since, count, mentionCount, threadIds, notice } = unread;
    if (deleted.some(({ id }) => id === notice?.messageId)) withdrawNotice(server, unread);
    const counted = deleted.filter(
      (message) => message.createdAt > since && message.authorClientId !== clientId && !isCopy(message),
    );
    if (counted.length === 0) continue;
    const mentions = counted.filter((message) => message.mentions.includes(clientId));
    server.data.chatUnread.put({
      ...unread,
      count: Math.max(0, count - counted.length),
      mentionCount: Math.max(0, mentionCount - mentions.length),
      threadIds: count > counted.length ? threadIds : [],
    });
    changedFor.push(clientId);
  }
  announceChannels(server, channel.orgId, isOneOf(changedFor));
}

export function markRead(server: Server, channel: StoredChannel, clientId: string, sessionId: string): void {
  const unread = server.data.chatUnread.find({ channelId: channel.id, clientId });
  if (!unread?.count) return;
  server.data.chatUnread.put({
    ...unread,
    since: channel.updatedAt,
    count: 0,
    mentionCount: 0,
    threadIds: [],
  });
  const notice = noticeOf(server, unread);
  if (notice?.readAt === null) reviseNotification(server, { ...notice, readAt: server.now() });
  announceChannels(
    server,
    channel.orgId,
    (reader) => reader.clientId === clientId && reader.sessionId !== sessionId,
  );
}

/** For one who has lost the channel, or for all of them. */
export function forgetUnread(server: Server, where: { channelId: string; clientId?: string }): void {
  for (const unread of server.data.chatUnread.list(where)) withdrawNotice(server, unread);
  server.data.chatUnread.remove(where);
}
