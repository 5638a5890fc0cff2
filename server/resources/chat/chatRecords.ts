/** Channels, people and messages as one person gets them. */
import type { ChatChannel, ChatMember, ChatMessage, ChatReaction } from "#lib/records/chat";
import type { Person } from "#lib/records/groups";
import type { Data, Member } from "../../data";
import type { Server } from "../../frame/server";
import { findPerson } from "../accounts/people";
import { chatTeam, standingIn } from "./access";
import type { StoredChannel, StoredMessage } from "./chatTables";

export function describeTeam(server: Server, orgId: string): ChatMember[] {
  return chatTeam(server.data, orgId).flatMap(({ clientId, role, canDirectMessage }) => {
    const person = findPerson(server, clientId);
    return person ? { ...person, orgRole: role, canDirectMessage } : [];
  });
}

export function describeChannel(server: Server, channel: StoredChannel, { clientId }: Member): ChatChannel {
  const { id, name, description, kind, memberIds, updatedAt } = channel;
  const observer = kind === "restricted" && !memberIds.includes(clientId);
  const unread = server.data.chatUnread.find({ channelId: id, clientId });
  const common = {
    id,
    updatedAt,
    observer,
    canWrite: !observer,
    unreadCount: unread?.count ?? 0,
    unreadMentionCount: unread?.mentionCount ?? 0,
    unreadThreadIds: unread?.threadIds ?? [],
  };
  if (kind !== "dm") return { ...common, name, description, visibility: kind };
  const dmPeerClientId = memberIds.find((other) => other !== clientId) ?? "";
  const peerName = findPerson(server, dmPeerClientId)?.fullName ?? "";
  return { ...common, name: peerName, visibility: "restricted", channelType: "dm", dmPeerClientId };
}

/** The liveliest first. */
export function channelsOf(data: Data, member: Member): StoredChannel[] {
  const team = chatTeam(data, member.orgId);
  return [...data.chatChannels.held(member.orgId).values()]
    .filter((channel) => standingIn(channel, member, team))
    .sort((a, b) => b.updatedAt - a.updatedAt);
}

export function describeReactions({ reactions }: StoredMessage, readerId: string): ChatReaction[] {
  return reactions.map(({ emoji, clientIds }) => ({
    emoji,
    count: clientIds.length,
    reactedByMe: clientIds.includes(readerId),
  }));
}

/** For many messages, or many readers: each author is looked up once. */
export function messageDescriber(server: Server): (message: StoredMessage, readerId: string) => ChatMessage {
  const authors = new Map<string, Person | undefined>();
  return (message, readerId) => {
    const { id, channelId, authorClientId, body, mentions, attachments, thread, createdAt, updatedAt } =
      message;
    if (!authors.has(authorClientId)) authors.set(authorClientId, findPerson(server, authorClientId));
    const author = authors.get(authorClientId);
    return {
      id,
      channelId,
      authorClientId,
      authorFullName: author?.fullName,
      authorUsername: author?.username,
      authorEmail: author?.email,
      authorHasAvatar: author?.hasAvatar,
      authorAvatarUpdatedAt: author?.avatarUpdatedAt,
      body,
      mentions,
      attachments,
      reactions: describeReactions(message, readerId),
      threadParentId: message.threadParentId || undefined,
      alsoIn: message.alsoIn,
      threadReplyCount: thread?.replyCount,
      threadLastReplyAt: thread?.lastReplyAt,
      threadReplyAuthorClientIds: thread?.authorClientIds,
      createdAt,
      updatedAt,
    };
  };
}
