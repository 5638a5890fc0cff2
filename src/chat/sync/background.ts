/**
 * What the chat does in whichever view: it keeps the channels and their unread counts right, and knows who is there and
 * who types. All of it that the chat's page shows comes from here, so there is one sync at a time.
 */
import { type Ask, callServer, type ServerTarget } from "#client/backend/callServer";
import { onWindowEvent } from "#client/backend/environment";
import { subscribeWorkspaceSync, type WorkspaceSyncPatch } from "#client/backend/workspaceSync";
import { isDirectMessageChannel } from "#client/chat/channels";
import { dataIn } from "#client/chat/envelope";
import {
  bumpChannelUnread,
  chatUnreadStore,
  clearChannelUnread,
  getActiveChatChannel,
  getChannelUnreadCounts,
  getChatLists,
  isSeen,
  resetChatStores,
  type Said,
  setChannelTypists,
  setChannelUnreadCounts,
  setOnlineClientIds,
  signalServerAnswers,
  subscribeChatRefresh,
} from "#client/chat/liveState";
import type { ChatChannel, ChatMessage } from "#lib/records/chat";
import { createStore, derive, onChange, patchStore, type Readable, together } from "#lib/store";
import { ownEntry } from "#lib/values";
import { type ChatSnapshot, openChatSnapshot, type SnapshotChange } from "../device/snapshot";
import { loadChatSyncWithFallback, mergeChatSyncIntoSnapshot } from "./delta";

const PRESENCE_POLL_MS = 30_000;
/** Where there is no end of talk, an answer that is a little behind is better than none. */
const MOST_DISCARDS = 2;

export type ChatDirectory = Pick<ChatSnapshot, "channels" | "mentionCandidates" | "canDirectMessage">;

/** Whose chat it is, and where. */
export interface ChatPerson extends Required<ServerTarget> {}

export interface ChatBackgroundSync extends ChatPerson {
  ask: Ask;
  directory: Readable<ChatDirectory>;
  /** Asks the server what has changed. */
  resync(): Promise<void>;
  /** For what the person has just done to the list. */
  changeChannels(change: (channels: readonly ChatChannel[]) => readonly ChatChannel[]): void;
  markRead(channelId: string): void;
  /** What the device keeps. */
  chatSnapshot(): ChatSnapshot;
  /** Changes what the device keeps of a channel, unless the person has lost it meanwhile. */
  keep(channelId: string, change: SnapshotChange): void;
  /** Until the returned function is called the view is shown: messages and people are synced too. */
  hydrate(): () => void;
  stop(): void;
}

export function startChatBackgroundSync(person: ChatPerson): ChatBackgroundSync {
  const { clientId, orgId } = person;
  const ask: Ask = (address, ...sent) => callServer(person, address, ...sent);
  const { chatSnapshot, updateChatSnapshot, close } = openChatSnapshot(clientId, orgId);
  const directory = createStore<ChatDirectory>({
    channels: [],
    mentionCandidates: [],
    canDirectMessage: true,
  });
  /** By channel, the time of the newest message that the server's counts include. */
  let countedUntil = new Map<string, number>();
  /** What has come into the active channel and was not seen there. */
  let unseen: readonly Said[] = [];
  let running: Promise<void> | undefined;
  /** Something has happened that the answer under way may not know. */
  let isOvertaken = false;
  let isHydrating = false;
  let isStopped = false;

  const findChannel = (channelId: string) => directory.get().channels.find(({ id }) => id === channelId);
  const hasUnread = (channelId: string) => !!ownEntry(getChannelUnreadCounts(orgId), channelId)?.unreadCount;

  function take({ channels: all, mentionCandidates, canDirectMessage }: ChatSnapshot): void {
    const channels = all.filter(({ id }) => id);
    countedUntil = new Map(channels.map(({ id, updatedAt = 0 }) => [id, updatedAt]));
    const active = channels.find(({ id }) => id === getActiveChatChannel(orgId));
    if (!active?.unreadCount) unseen = [];
    // The server also counts what was seen since, as long as something else was not.
    const counts = unseen.length > 0 && ownEntry(getChannelUnreadCounts(orgId), active?.id ?? "");
    setChannelUnreadCounts(
      orgId,
      channels.map((channel) => (channel === active ? { ...channel, ...counts } : channel)),
    );
    if (active?.unreadCount) unseen = [...unseen, ...missedIn(active)];
    directory.set({ channels, mentionCandidates, canDirectMessage });
    look();
  }

  /** What came into the active channel while nobody told of it. */
  function missedIn({ id: channelId, unreadThreadIds = [] }: ChatChannel): Said[] {
    const isKnown = (threadId: string) => unseen.some((said) => said.threadId === threadId);
    const threads = unreadThreadIds.filter((id) => !isKnown(id));
    return [
      ...(unseen.length === 0 ? [{ orgId, channelId, isForPerson: false }] : []),
      ...threads.map((threadId) => ({ orgId, channelId, threadId, isForPerson: true })),
    ];
  }

  /** The server has one mark for the whole channel, which is set once nothing is left to be seen there. */
  function look(): void {
    const active = getActiveChatChannel(orgId);
    if (!active || unseen.length === 0) return;
    unseen = unseen.filter((said) => !isSeen(said));
    if (unseen.length === 0) markRead(active);
  }

  /** For the badge the channels are enough. */
  async function findChange(): Promise<SnapshotChange> {
    if (!isHydrating) {
      const { channels = [] } = await dataIn(ask("GET /api/chat/channels"));
      return (snapshot) => ({ ...snapshot, channels });
    }
    const { sync } = await loadChatSyncWithFallback(ask, chatSnapshot().lastSyncAt);
    return (snapshot) => mergeChatSyncIntoSnapshot(snapshot, sync);
  }

  async function catchUp(): Promise<void> {
    try {
      for (let discards = 0; ; discards++) {
        isOvertaken = false;
        const change = await findChange();
        if (isStopped) return;
        const isCurrent = !isOvertaken;
        if (isCurrent || discards >= MOST_DISCARDS) take(updateChatSnapshot(change));
        if (isCurrent) return;
      }
    } finally {
      running = undefined;
    }
  }

  function resync(): Promise<void> {
    isOvertaken = true;
    running ??= catchUp();
    return running;
  }

  /** What is known stays shown; the stream's return, or the focus, tries again. */
  const resyncQuietly = () => void resync().catch(() => {});

  const keep: ChatBackgroundSync["keep"] = (channelId, change) => {
    if (!isStopped && findChannel(channelId)) updateChatSnapshot(change);
  };

  function markRead(channelId: string): void {
    unseen = [];
    clearChannelUnread(orgId, channelId);
    if (findChannel(channelId)?.unreadCount) {
      // Or the next start would begin with the old counts.
      const read = (channels: readonly ChatChannel[]) =>
        channels.map((channel) =>
          channel.id === channelId ? { ...channel, unreadCount: 0, unreadMentionCount: 0 } : channel,
        );
      keep(channelId, (snapshot) => ({ ...snapshot, channels: read(snapshot.channels) }));
      patchStore(directory, { channels: read(directory.get().channels) });
    }
    ask("POST /api/chat/channels/:id/read", { id: channelId, body: {} }).then(
      () => !isStopped && (running || hasUnread(channelId)) && resyncQuietly(),
      // The next sync finds it unread and, if it is still open, marks it again.
      () => {},
    );
  }

  function count({ channelId, authorClientId, mentions, createdAt, ...message }: ChatMessage): void {
    const { threadParentId: threadId, alsoIn } = message;
    // Of a reply that was sent to the channel too, the reply counts.
    if (authorClientId === clientId || (alsoIn && !threadId)) return;
    const channel = findChannel(channelId);
    if (!channel || running) resyncQuietly();
    if (channel?.observer || createdAt <= (countedUntil.get(channelId) ?? 0)) return;
    const isMention = mentions?.includes(clientId) ?? false;
    const isForPerson = isMention || isDirectMessageChannel(channel);
    const said = { orgId, channelId, threadId, alsoIn, isForPerson };
    if (!isSeen(said)) {
      if (getActiveChatChannel(orgId) === channelId) unseen = [...unseen, said];
      bumpChannelUnread(orgId, channelId, isMention);
    } else if (unseen.length === 0) {
      markRead(channelId);
    }
  }

  function follow(change: WorkspaceSyncPatch): void {
    if (!("orgId" in change) || change.orgId !== orgId) return;
    if (change.op === "presence.updated") setOnlineClientIds(orgId, change.onlineClientIds);
    if (change.op === "chat.typing") setChannelTypists(orgId, change.channelId, change.typistClientIds);
    if (change.op === "chat.message") count(change.message as unknown as ChatMessage);
    if (change.op === "chat.channels.changed") resyncQuietly();
  }

  /** When that fails, who was there last stays shown; the next change of presence tells more. */
  const refreshPresence = () =>
    dataIn(ask("GET /api/chat/presence")).then(
      ({ onlineClientIds = [] }) => {
        if (!isStopped) setOnlineClientIds(orgId, onlineClientIds);
        return true;
      },
      () => false,
    );
  function refresh(): void {
    resyncQuietly();
    if (isHydrating) void refreshPresence();
  }

  function afterStreamOpened(): void {
    // Of those who stopped typing while the stream was away, nothing is told.
    for (const { id } of directory.get().channels) setChannelTypists(orgId, id, []);
    refresh();
  }

  take(chatSnapshot());
  return {
    ...person,
    ask,
    directory,
    chatSnapshot,
    resync,
    markRead,
    keep,
    changeChannels(change) {
      isOvertaken = true;
      patchStore(directory, { channels: change(directory.get().channels) });
    },
    hydrate() {
      isHydrating = true;
      void refreshPresence();
      const poll = setInterval(async () => {
        if (await refreshPresence()) signalServerAnswers();
      }, PRESENCE_POLL_MS);
      const turnTo = () => {
        look();
        refresh();
      };
      const lists = derive([chatUnreadStore], () => getChatLists(orgId));
      return together(onWindowEvent("focus", turnTo), onChange(lists, look), () => {
        isHydrating = false;
        clearInterval(poll);
      });
    },
    stop: together(close, subscribeWorkspaceSync(follow), subscribeChatRefresh(afterStreamOpened), () => {
      isStopped = true;
      resetChatStores(orgId);
    }),
  };
}
