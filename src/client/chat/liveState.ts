/**
 * What the whole window knows of the chat right now, by organisation: what waits to be read, who is there, who types,
 * and the channel that somebody asked for. Nothing of it outlives the window.
 */

import { createHub } from "#client/hub";
import { isolated } from "#lib/isolated";
import type { ChatChannel } from "#lib/records/chat";
import { type Readable, sameShallow } from "#lib/store";
import { ownEntry, toCount } from "#lib/values";

export interface ChatUnreadCounts {
  unreadCount: number;
  unreadMentionCount: number;
}

/** A message to show once its channel is open. */
export interface ChatPendingOpenMessage {
  channelId: string;
  messageId: string;
  /** With its thread, where somebody has replied to it. */
  withThread: boolean;
}

/** How the active channel and its thread stand before the person. */
export interface ChatLists {
  /** By the message that began it. */
  openThread: string | null;
  isChannelAtEnd: boolean;
  isThreadAtEnd: boolean;
}

interface ChatState {
  /** By channel. */
  unread: Readonly<Record<string, ChatUnreadCounts>>;
  onlineClientIds: readonly string[];
  /** By channel; one where nobody types is missing. */
  typists: Readonly<Record<string, readonly string[]>>;
  /** The channel that the person is reading. */
  activeChannel: string | null;
  lists: ChatLists;
  pendingChannel: string | null;
  pendingMessage: ChatPendingOpenMessage | null;
}

const NOBODY: readonly string[] = [];
const QUIET: ChatState = {
  unread: {},
  onlineClientIds: NOBODY,
  typists: {},
  activeChannel: null,
  lists: { openThread: null, isChannelAtEnd: true, isThreadAtEnd: true },
  pendingChannel: null,
  pendingMessage: null,
};

type ChatStates = Readonly<Record<string, ChatState>>;
let states: ChatStates = {};
const changes = createHub<void>();

export const subscribeChatStore = changes.subscribe;
/** Holds what the functions below answer, for components to follow. */
export const chatUnreadStore: Readable<ChatStates> = { get: () => states, subscribe: changes.subscribe };

const stateOf = (orgId: string) => ownEntry(states, orgId) ?? QUIET;

function change(orgId: string, fields: Partial<ChatState>): void {
  states = { ...states, [orgId]: { ...stateOf(orgId), ...fields } };
  changes.publish();
}

export function resetChatStores(orgId: string): void {
  if (!ownEntry(states, orgId)) return;
  const { [orgId]: _, ...others } = states;
  states = others;
  changes.publish();
}

// What waits to be read

export const getChannelUnreadCounts = (orgId: string) => stateOf(orgId).unread;

export function getTotalUnread(orgId: string): number {
  return Object.values(getChannelUnreadCounts(orgId)).reduce((sum, { unreadCount }) => sum + unreadCount, 0);
}

export function setChannelUnreadCounts(orgId: string, channels: readonly ChatChannel[]): void {
  const unread: Record<string, ChatUnreadCounts> = Object.fromEntries(
    channels.map(({ id, unreadCount, unreadMentionCount }) => [
      id,
      { unreadCount: toCount(unreadCount), unreadMentionCount: toCount(unreadMentionCount) },
    ]),
  );
  const known = getChannelUnreadCounts(orgId);
  const ids = Object.keys(unread);
  const isSame =
    ids.length === Object.keys(known).length && ids.every((id) => sameShallow(unread[id], known[id]));
  if (!isSame) change(orgId, { unread });
}

function setChannelUnread(orgId: string, channelId: string, counts: ChatUnreadCounts): void {
  change(orgId, { unread: { ...getChannelUnreadCounts(orgId), [channelId]: counts } });
}

const NONE_UNREAD: ChatUnreadCounts = { unreadCount: 0, unreadMentionCount: 0 };

export function clearChannelUnread(orgId: string, channelId: string): void {
  const known = ownEntry(getChannelUnreadCounts(orgId), channelId);
  if (known && !sameShallow(known, NONE_UNREAD)) setChannelUnread(orgId, channelId, NONE_UNREAD);
}

export function bumpChannelUnread(orgId: string, channelId: string, isMention: boolean): void {
  const { unreadCount, unreadMentionCount } =
    ownEntry(getChannelUnreadCounts(orgId), channelId) ?? NONE_UNREAD;
  setChannelUnread(orgId, channelId, {
    unreadCount: unreadCount + 1,
    unreadMentionCount: unreadMentionCount + (isMention ? 1 : 0),
  });
}

// Who is there, and who types

const sortedIds = (ids: readonly string[]) => [...new Set(ids.filter(Boolean))].sort();

export const getOnlineClientIds = (orgId: string) => stateOf(orgId).onlineClientIds;

export function setOnlineClientIds(orgId: string, clientIds: readonly string[]): void {
  const onlineClientIds = sortedIds(clientIds);
  if (!sameShallow(onlineClientIds, getOnlineClientIds(orgId))) change(orgId, { onlineClientIds });
}

export function getChannelTypists(orgId: string, channelId: string): readonly string[] {
  return ownEntry(stateOf(orgId.trim()).typists, channelId.trim()) ?? NOBODY;
}

export function setChannelTypists(orgId: string, channelId: string, clientIds: readonly string[]): void {
  const [organization, channel] = [orgId.trim(), channelId.trim()];
  const typing = sortedIds(clientIds);
  if (!organization || !channel || sameShallow(typing, getChannelTypists(organization, channel))) return;
  const { [channel]: _, ...others } = stateOf(organization).typists;
  change(organization, { typists: typing.length > 0 ? { ...others, [channel]: typing } : others });
}

export function typingIndicatorText(names: readonly string[]): string {
  const [first, second, ...more] = names.map((name) => isolated(name.trim())).filter(Boolean);
  if (!first) return "";
  if (!second) return `${first} is typing…`;
  const others = more.length > 0 ? `${more.length + 1} other people` : second;
  return `${first} and ${others} are typing…`;
}

// Which channel is open, and which shall be

export const getActiveChatChannel = (orgId: string) => stateOf(orgId).activeChannel;

export function setActiveChatChannel(orgId: string, activeChannel: string | null): void {
  if (activeChannel !== getActiveChatChannel(orgId)) change(orgId, { activeChannel });
}

export const getChatLists = (orgId: string) => stateOf(orgId).lists;
export const setChatLists = (orgId: string, lists: ChatLists) => change(orgId, { lists });

/** What was said, as its message or its notification tells of it. */
export interface Said {
  orgId: string;
  channelId: string;
  /** Of a reply. */
  threadId?: string;
  /** The other list that it was sent to. */
  alsoIn?: string;
  /** It mentions the person, or is said to them alone. */
  isForPerson: boolean;
}

/**
 * Whether the person has it before them. Notices, the bell, counts and marks all go by this. The replies in a closed
 * thread count with their channel, but for those that are meant for the person.
 */
export function isSeen({ orgId, channelId, threadId, alsoIn, isForPerson }: Said): boolean {
  const { activeChannel, lists } = stateOf(orgId);
  const isAtEnd = (list: string | undefined) =>
    (list === channelId && lists.isChannelAtEnd) || (list === lists.openThread && lists.isThreadAtEnd);
  const place = threadId && (isForPerson || threadId === lists.openThread) ? threadId : channelId;
  return channelId === activeChannel && document.hasFocus() && (isAtEnd(place) || isAtEnd(alsoIn));
}

/** The chat page takes it up when it can. Asking once more makes it look once more. */
export function requestOpenChatChannel(
  orgId: string,
  channelId: string,
  messageId = "",
  withThread = false,
): void {
  const [organization, channel, message] = [orgId.trim(), channelId.trim(), messageId.trim()];
  if (!organization || !channel) return;
  change(organization, {
    pendingChannel: channel,
    pendingMessage: message ? { channelId: channel, messageId: message, withThread } : null,
  });
}

export const getPendingOpenChannel = (orgId: string) => stateOf(orgId.trim()).pendingChannel;
export const getPendingOpenMessage = (orgId: string) => stateOf(orgId.trim()).pendingMessage;

export function clearPendingOpenChannel(orgId: string): void {
  if (!getPendingOpenChannel(orgId) && !getPendingOpenMessage(orgId)) return;
  change(orgId.trim(), { pendingChannel: null, pendingMessage: null });
}

// Word that the server has just told all it knows, so that the chat asks for the rest

const refreshes = createHub<void>();
export const signalChatRefresh = refreshes.publish;
export const subscribeChatRefresh = refreshes.subscribe;

// Word of the chat that the server answers, for a stream that waits after a loss: whoever is talking waits for a reply

const answers = createHub<void>();
export const signalServerAnswers = answers.publish;
export const subscribeServerAnswers = answers.subscribe;
