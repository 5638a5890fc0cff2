/** A person as the chat knows them. */
export interface ChatPerson {
  clientId: string;
  fullName?: string;
  email?: string;
  username?: string;
  hasAvatar?: boolean;
  avatarUpdatedAt?: number | null;
}

/** Who can be mentioned; of some no more than the name is known. */
export type MentionCandidate = ChatPerson;

export interface ChatMember extends ChatPerson {
  orgRole?: string;
  /** False when nobody may write to them alone. */
  canDirectMessage?: boolean;
}

/** "global" is open to the whole group, "restricted" to those who were invited. */
export type ChatChannelVisibility = "global" | "restricted";

export interface ChatChannel {
  id: string;
  /** Of a direct message: the other person, where nothing else is known of them. */
  name: string;
  description?: string;
  visibility: ChatChannelVisibility;
  /** "dm" for a direct message. */
  channelType?: string;
  dmPeerClientId?: string;
  /** The group's owner reads along without being a member. */
  observer?: boolean;
  canWrite?: boolean;
  unreadCount: number;
  unreadMentionCount: number;
  /** Where there is something unread that is meant for the person, by the messages that began the threads. */
  unreadThreadIds?: string[];
  updatedAt?: number;
}

export interface ChatAttachment {
  id: string;
  /** By which its file is fetched. */
  assetId: string;
  fileName: string;
  mimeType: string;
  byteSize: number;
}

export interface ChatReaction {
  emoji: string;
  count: number;
  reactedByMe: boolean;
}

export interface ChatMessage {
  id: string;
  channelId: string;
  authorClientId: string;
  authorFullName?: string;
  authorUsername?: string;
  authorEmail?: string;
  authorHasAvatar?: boolean;
  authorAvatarUpdatedAt?: number | null;
  body: string;
  /** Who was told of it. */
  mentions?: string[];
  attachments?: ChatAttachment[];
  reactions?: ChatReaction[];
  /** Of a reply: the message that opened the thread. */
  threadParentId?: string;
  /** Of a reply that was sent to the channel too, and of that copy: where the other is, by the channel or the thread. */
  alsoIn?: string;
  threadReplyCount?: number;
  threadLastReplyAt?: number;
  /** Three at most. */
  threadReplyAuthorClientIds?: string[];
  createdAt: number;
  /** Later than `createdAt` once the message was edited. */
  updatedAt?: number;
}

export interface ChatPin {
  messageId: string;
  channelId: string;
  pinnedByClientId: string;
  pinnedAt: number;
  message: ChatMessage;
}

export interface NewChatChannel {
  name: string;
  description: string;
  visibility: ChatChannelVisibility;
  /** Who is invited to a restricted channel. */
  memberClientIds?: string[];
}

export interface NewChatAttachment {
  fileName: string;
  mimeType: string;
  dataBase64: string;
}

export interface NewChatMessage {
  body: string;
  attachments: NewChatAttachment[];
  threadParentId?: string;
  alsoIn?: string;
  /** Sent again with the same key, it is the same message: the first answer may have been lost. */
  idempotencyKey?: string;
}

/** A file that was chosen and not sent yet. */
export interface PendingChatAttachment extends NewChatAttachment {
  /** Of a picture. Whoever drops the attachment revokes it. */
  previewUrl?: string;
}

export const CHAT_MAX_MESSAGE_CHARS = 12_000;
export const CHAT_MAX_CHANNEL_NAME_CHARS = 80;
export const CHAT_MAX_DESCRIPTION_CHARS = 500;
/** The newest of a channel or a thread: so many are read at once, brought by a sync and kept on the device. */
export const CHAT_PAGE_SIZE = 80;
/** How long the device keeps a message. */
export const CHAT_MESSAGE_RETENTION_MS = 720 * 60 * 60 * 1000;
/** Whose faces a thread's summary shows. */
export const CHAT_THREAD_AUTHORS = 3;
export const CHAT_MAX_ATTACHMENTS = 4;
export const CHAT_ATTACHMENT_MAX_BYTES = 15 * 1024 * 1024;

/** What has changed since the last time; the channels and the members come whole. */
export interface ChatSyncResult {
  serverTime: number;
  since: number;
  channels: ChatChannel[];
  members: ChatMember[];
  canDirectMessage: boolean;
  messages: ChatMessage[];
  deletedMessageIds: string[];
  deletedChannelIds: string[];
}
