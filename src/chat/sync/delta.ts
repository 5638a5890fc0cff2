/** Brings the copy on the device up to date. */
import type { Ask } from "#client/backend/callServer";
import { dataIn } from "#client/chat/envelope";
import type { ChatSyncResult } from "#lib/records/chat";
import { ownEntry, toCount } from "#lib/values";
import { type ChatSnapshot, dropDeletedMessages, upsertSnapshotMessages } from "../device/snapshot";

/** What has changed since the last time. */
async function fetchChatSync(ask: Ask, since: number): Promise<ChatSyncResult> {
  // The time sent is the serverTime that the last merge stored as lastSyncAt.
  const reply = await ask("GET /api/chat/sync", { query: { since: toCount(since) } });
  const data: Partial<ChatSyncResult> = reply.data ?? {};
  // The merge replaces the whole channel list, so a default of [] would wipe it. Throwing leads to
  // the fallback instead.
  if (!Array.isArray(data.channels)) throw new Error("Invalid chat sync response from sync backend.");
  // serverTime is the first usable number of the envelope's, the data's and the device's clock: 0
  // or text that is no number is passed over. Direct messages count as allowed unless the answer
  // is exactly false.
  return {
    serverTime: Number(reply.serverTime) || Number(data.serverTime) || Date.now(),
    since: Number(data.since) || 0,
    channels: data.channels,
    members: data.members ?? [],
    canDirectMessage: data.canDirectMessage !== false,
    messages: data.messages ?? [],
    deletedMessageIds: data.deletedMessageIds ?? [],
    deletedChannelIds: data.deletedChannelIds ?? [],
  };
}

/** Without the sync there are still the channels and the people; the messages come when a channel is opened. */
export async function loadChatSyncWithFallback(
  ask: Ask,
  since = 0,
): Promise<{ sync: ChatSyncResult; usedFallback: boolean }> {
  // A failed request and an invalid answer both end in the fallback. If either of its two requests
  // fails as well, the caller gets that error.
  try {
    return { sync: await fetchChatSync(ask, since), usedFallback: false };
  } catch {
    const [{ channels = [] }, { members = [], canDirectMessage }] = await Promise.all([
      dataIn(ask("GET /api/chat/channels")),
      dataIn(ask("GET /api/chat/mentions")),
    ]);
    const people = { members, canDirectMessage: canDirectMessage !== false };
    // Empty lists let the merge replace channels and people without adding messages or dropping a
    // channel's stored data.
    const unchanged = { messages: [], deletedMessageIds: [], deletedChannelIds: [] };
    const sync = { serverTime: Date.now(), since: toCount(since), channels, ...people, ...unchanged };
    return { sync, usedFallback: true };
  }
}

/**
 * Channels and people are replaced, messages are merged by channel. Deleted channels are filtered
 * out last, so a message that arrives for a channel in deletedChannelIds goes with it.
 */
export function mergeChatSyncIntoSnapshot(snapshot: ChatSnapshot, sync: ChatSyncResult): ChatSnapshot {
  // Copied, because the loop below adds and deletes keys and the given snapshot must stay as it
  // is.
  const messages = { ...dropDeletedMessages(snapshot.messagesByChannelId, sync.deletedMessageIds) };
  for (const channelId of new Set(sync.messages.map((message) => message.channelId).filter(Boolean))) {
    const incoming = sync.messages.filter((message) => message.channelId === channelId);
    messages[channelId] = upsertSnapshotMessages(ownEntry(messages, channelId) ?? [], incoming);
    // A channel left without messages by the upsert loses its key.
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
