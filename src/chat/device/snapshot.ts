/** The copy of the chat on this device: something to show before the server answers, and the start of the next sync. */
import { onWindowEvent } from "#client/backend/environment";
import {
  CHAT_MESSAGE_RETENTION_MS,
  CHAT_PAGE_SIZE,
  type ChatChannel,
  type ChatMember,
  type ChatMessage,
  type ChatPin,
} from "#lib/records/chat";
import { deviceStorage, readStoredJson, scopedStorageKey, writeStoredJson } from "#lib/storage";
import { together } from "#lib/store";
import { asList, asRecord, hasTexts } from "#lib/values";

const CHAT_SNAPSHOT_VERSION = 1;

type ByChannel<Item> = Readonly<Record<string, readonly Item[]>>;

export interface ChatSnapshot {
  version: typeof CHAT_SNAPSHOT_VERSION;
  clientId: string;
  orgId: string;
  /** The server's time; 0 before the first sync. */
  lastSyncAt: number;
  channels: readonly ChatChannel[];
  mentionCandidates: readonly ChatMember[];
  canDirectMessage: boolean;
  /** Oldest first. */
  messagesByChannelId: ByChannel<ChatMessage>;
  membersByChannelId: ByChannel<ChatMember>;
  pinsByChannelId: ByChannel<ChatPin>;
}

export const chatSnapshotKey = (clientId: string, orgId: string) =>
  scopedStorageKey("kestrova.chat.snapshot.v1", clientId, orgId);

function isChatSnapshot(value: unknown): value is ChatSnapshot {
  return (
    hasTexts(value, "clientId", "orgId") &&
    value.version === CHAT_SNAPSHOT_VERSION &&
    typeof value.lastSyncAt === "number" &&
    Array.isArray(value.channels)
  );
}

export function emptyChatSnapshot(clientId: string, orgId: string): ChatSnapshot {
  return {
    version: CHAT_SNAPSHOT_VERSION,
    clientId: clientId.trim(),
    orgId: orgId.trim(),
    lastSyncAt: 0,
    channels: [],
    mentionCandidates: [],
    canDirectMessage: true,
    messagesByChannelId: {},
    membersByChannelId: {},
    pinsByChannelId: {},
  };
}

function messageActivityTime({ createdAt, updatedAt }: ChatMessage): number {
  return Math.max(Number(createdAt) || 0, Number(updatedAt) || 0);
}

/** A page at most: the storage is small, and it also holds the edits that the server still lacks. */
function retainRecentMessages(messages: readonly ChatMessage[], now = Date.now()): ChatMessage[] {
  return messages
    .filter((message) => messageActivityTime(message) >= now - CHAT_MESSAGE_RETENTION_MS)
    .sort((a, b) => a.createdAt - b.createdAt)
    .slice(-CHAT_PAGE_SIZE);
}

export function upsertSnapshotMessages(
  stored: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): ChatMessage[] {
  const byId = new Map(
    [...stored, ...incoming.filter(({ id }) => id)].map((message) => [message.id, message]),
  );
  return retainRecentMessages([...byId.values()]);
}

/** A channel that is left without messages has no entry. */
function changeLists<Item>(
  lists: Readonly<Record<string, Item>>,
  change: (list: Item) => readonly ChatMessage[],
): ByChannel<ChatMessage> {
  const changed = Object.entries(lists).map(([channelId, list]) => [channelId, change(list)] as const);
  return Object.fromEntries(changed.filter(([, list]) => list.length > 0));
}

export function dropDeletedMessages(
  lists: ByChannel<ChatMessage>,
  deletedIds: readonly string[],
): ByChannel<ChatMessage> {
  const deleted = new Set(deletedIds);
  return deleted.size === 0 ? lists : changeLists(lists, (list) => list.filter(({ id }) => !deleted.has(id)));
}

export function loadChatSnapshot(clientId: string, orgId: string): ChatSnapshot | null {
  const empty = emptyChatSnapshot(clientId, orgId);
  if (!empty.clientId || !empty.orgId) return null;
  const stored = readStoredJson(chatSnapshotKey(clientId, orgId), deviceStorage());
  if (!isChatSnapshot(stored) || stored.clientId !== empty.clientId || stored.orgId !== empty.orgId)
    return null;
  const messagesByChannelId = changeLists(asRecord(stored.messagesByChannelId), (list) =>
    retainRecentMessages(
      asList(list).filter((message) => hasTexts(message, "id")) as unknown as ChatMessage[],
    ),
  );
  return { ...empty, ...stored, messagesByChannelId };
}

/** Where it does not fit, the chat works from the server's answers. */
export function saveChatSnapshot(snapshot: ChatSnapshot): void {
  const { clientId, orgId } = snapshot;
  if (clientId.trim() && orgId.trim())
    writeStoredJson(chatSnapshotKey(clientId, orgId), snapshot, deviceStorage());
}

export type SnapshotChange = (snapshot: ChatSnapshot) => ChatSnapshot;

const WRITE_DELAY_MS = 10_000;

/**
 * Holds the copy for as long as the person is there. Opening a channel changes it five times, and writing it stops the window
 * for as long as a press takes: the device has it once they turn away, or soon after.
 */
export function openChatSnapshot(clientId: string, orgId: string) {
  let snapshot = loadChatSnapshot(clientId, orgId) ?? emptyChatSnapshot(clientId, orgId);
  let writing: ReturnType<typeof setTimeout> | undefined;

  function write(): void {
    if (writing === undefined) return;
    clearTimeout(writing);
    writing = undefined;
    saveChatSnapshot(snapshot);
  }

  return {
    chatSnapshot: () => snapshot,
    updateChatSnapshot(change: SnapshotChange): ChatSnapshot {
      snapshot = change(snapshot);
      writing ??= setTimeout(write, WRITE_DELAY_MS);
      return snapshot;
    },
    close: together(onWindowEvent("blur", write), onWindowEvent("pagehide", write), write),
  };
}

function withList<Field extends "messagesByChannelId" | "membersByChannelId" | "pinsByChannelId">(
  field: Field,
) {
  return (snapshot: ChatSnapshot, channelId: string, list: ChatSnapshot[Field][string]): ChatSnapshot =>
    channelId ? { ...snapshot, [field]: { ...snapshot[field], [channelId]: list } } : snapshot;
}

export const withChannelMembers = withList("membersByChannelId");
export const withChannelPins = withList("pinsByChannelId");
export function withChannelMessages(
  snapshot: ChatSnapshot,
  channelId: string,
  messages: readonly ChatMessage[],
) {
  return withList("messagesByChannelId")(snapshot, channelId, retainRecentMessages(messages));
}
