import type { ChatAttachment, ChatChannelVisibility, ChatPin } from "#lib/records/chat";
import type { Store } from "../../frame/store";

export interface StoredChannel {
  orgId: string;
  id: string;
  name: string;
  description: string;
  /** "dm" is the conversation of two people. */
  kind: ChatChannelVisibility | "dm";
  /** None in a public channel, which is everybody's. */
  memberIds: string[];
  /** The time of its newest message; before the first, that of its making. */
  updatedAt: number;
}

export interface StoredMessage {
  id: string;
  channelId: string;
  /** "" for all but replies. */
  threadParentId: string;
  /** The thread or the channel where it stands a second time. */
  alsoIn?: string;
  authorClientId: string;
  idempotencyKey: string;
  body: string;
  mentions: string[];
  /** Each is the file "chat:" and its asset id. */
  attachments: ChatAttachment[];
  reactions: { emoji: string; clientIds: string[] }[];
  thread?: { replyCount: number; lastReplyAt: number; authorClientIds: string[] };
  /** No two messages of a channel have the same. */
  createdAt: number;
  /** Moved by an edit alone. */
  updatedAt: number;
  /** Moved by reactions and replies too: the sync goes by it. */
  changedAt: number;
}

export type StoredPin = Omit<ChatPin, "message">;

/** What waits for one person in one channel. It is counted along, so that a long history costs nothing. */
export interface Unread {
  channelId: string;
  clientId: string;
  /** Messages after this time are counted. */
  since: number;
  count: number;
  mentionCount: number;
  /** With something for the person that stands nowhere else. */
  threadIds?: string[];
  /** The channel's one entry in the person's inbox, and the message that it tells of. */
  notice?: { id: string; messageId: string };
}

/** Kept for the devices that still have the message. */
export interface DeletedMessage {
  id: string;
  channelId: string;
  deletedAt: number;
}

/** Every channel that a sync has ever brought the person. What they can't read any more, their devices must forget. */
export interface SyncedChannels {
  orgId: string;
  clientId: string;
  channelIds: string[];
}

export function chatTables({ collection }: Store) {
  return {
    chatChannels: collection<StoredChannel, StoredChannel>("chat_channels", {
      key: ["orgId", "id"],
      hold: (channel) => channel,
    }),
    chatMessages: collection<StoredMessage>("chat_messages", {
      key: ["id"],
      indexes: [
        ["channelId", "threadParentId", "createdAt"],
        ["channelId", "threadParentId", "changedAt"],
        ["channelId", "authorClientId", "idempotencyKey"],
      ],
    }),
    chatPins: collection<StoredPin>("chat_pins", { key: ["channelId", "messageId"] }),
    chatUnread: collection<Unread>("chat_unread", { key: ["channelId", "clientId"] }),
    chatDeletions: collection<DeletedMessage>("chat_deletions", {
      key: ["id"],
      indexes: [["channelId", "deletedAt"]],
    }),
    /** The deleted channels whose messages are still being removed. */
    chatPurges: collection<{ channelId: string }>("chat_purges", { key: ["channelId"] }),
    chatSynced: collection<SyncedChannels>("chat_synced", { key: ["orgId", "clientId"] }),
  };
}
