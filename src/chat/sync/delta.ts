/** Brings the copy on the device up to date. */
import { fetchChatChannels, fetchChatMentionCandidates, fetchChatSync } from "../../lib/chat/client";
import type { ChatSyncResult } from "../../lib/records/chat";
import { ownEntry, toCount } from "../../lib/values";
import { type ChatSnapshot, dropDeletedMessages, upsertSnapshotMessages } from "../device/snapshot";

/** Without the sync there are still the channels and the people; the messages come when a channel is opened. */
export async function loadChatSyncWithFallback(
  since = 0,
): Promise<{ sync: ChatSyncResult; usedFallback: boolean }> {
  try {
    return { sync: await fetchChatSync(since), usedFallback: false };
  } catch {
    const [channels, people] = await Promise.all([fetchChatChannels(), fetchChatMentionCandidates()]);
    const unchanged = { messages: [], deletedMessageIds: [], deletedChannelIds: [] };
    const sync = { serverTime: Date.now(), since: toCount(since), channels, ...people, ...unchanged };
    return { sync, usedFallback: true };
  }
}

export function mergeChatSyncIntoSnapshot(snapshot: ChatSnapshot, sync: ChatSyncResult): ChatSnapshot {
  const messages = { ...dropDeletedMessages(snapshot.messagesByChannelId, sync.deletedMessageIds) };
  for (const channelId of new Set(sync.messages.map((message) => message.channelId).filter(Boolean))) {
    const incoming = sync.messages.filter((message) => message.channelId === channelId);
    messages[channelId] = upsertSnapshotMessages(ownEntry(messages, channelId) ?? [], incoming);
    if (messages[channelId].length === 0) delete messages[channelId];
  }
  const isKept = (channelId: string) => !sync.deletedChannelIds.includes(channelId);
  const kept = <List>(lists: Readonly<Record<string, List>>) =>
    Object.fromEntries(Object.entries(lists).filter(([channelId]) => isKept(channelId)));
  return {
    ...snapshot,
    lastSyncAt: sync.serverTime,
    channels: sync.channels.filter(({ id }) => isKept(id)),
    mentionCandidates: sync.members,
    canDirectMessage: sync.canDirectMessage,
    messagesByChannelId: kept(messages),
    membersByChannelId: kept(snapshot.membersByChannelId),
    pinsByChannelId: kept(snapshot.pinsByChannelId),
  };
}
