import type {
  ChatChannel,
  ChatMember,
  ChatMessage,
  ChatPin,
  ChatReaction,
  ChatSyncResult,
  NewChatChannel,
  NewChatMessage,
} from "../records/chat";
import type { Based, Data, FileReply, Nothing } from "./kinds";

type OneChannel = Data<{ channel: ChatChannel }>;
type OneMessage = Data<{ message: ChatMessage }>;
/** Whoever changes the members is told who is in the channel then. */
type Members = Data<{ members: ChatMember[] }>;

export interface ChatSyncApi {
  "GET /api/chat/sync": {
    /** The server's time of the last answer. */
    query: { since: number };
    reply: { serverTime: number } & Data<Omit<ChatSyncResult, "serverTime">>;
  };
  "GET /api/chat/channels": { reply: Data<{ channels: ChatChannel[] }> };
  "GET /api/chat/mentions": { reply: Data<Pick<ChatSyncResult, "members" | "canDirectMessage">> };
}

export interface ChatChannelApi {
  "POST /api/chat/channels": { body: NewChatChannel; reply: OneChannel };
  "DELETE /api/chat/channels/:id": { reply: Data };
  "POST /api/chat/channels/:id/read": { body: Nothing; reply: Data };
  /** The conversation that there is, or a new one. */
  "POST /api/chat/dms": { body: { peerClientId: string }; reply: OneChannel };
  "GET /api/chat/channels/:id/members": { reply: Members };
  "POST /api/chat/channels/:id/members": { body: { memberClientIds: string[] }; reply: Members };
  "DELETE /api/chat/channels/:id/members/:memberId": { reply: Members };
}

export interface ChatMessageApi {
  /** The newest, oldest first; or those on one side of a time, or around a message. */
  "GET /api/chat/channels/:id/messages": {
    query: { limit?: number; before?: number; threadParentId?: string; after?: number; around?: string };
    reply: Data<{ messages: ChatMessage[] }>;
  };
  /** A reply may say that its copy in the channel is there, with its files. */
  "POST /api/chat/channels/:id/messages": {
    body: NewChatMessage;
    reply: Data<{ message: ChatMessage; isCopied?: boolean }>;
  };
  "PATCH /api/chat/messages/:id": { body: { body: string } & Based<{ body: string }>; reply: OneMessage };
  "DELETE /api/chat/messages/:id": { reply: Data };
  /** Gives the reaction or takes it back; answers all that the message has then. */
  "POST /api/chat/messages/:id/reactions": {
    body: { emoji: string };
    reply: Data<{ reactions: ChatReaction[] }>;
  };
  "GET /api/chat/attachments/:assetId": { reply: FileReply };
}

export interface ChatPinApi {
  "GET /api/chat/channels/:id/pins": { reply: Data<{ pins: ChatPin[] }> };
  "POST /api/chat/channels/:id/pins/:messageId": { body: Nothing; reply: Data<{ pin: ChatPin }> };
  "DELETE /api/chat/channels/:id/pins/:messageId": { reply: Data };
}

/** Who is there, and who types. */
export interface ChatPresenceApi {
  "GET /api/chat/presence": { reply: Data<{ onlineClientIds: string[] }> };
  "POST /api/chat/channels/:id/typing": { body: { typing: boolean }; reply: Data };
}

export interface ChatApi extends ChatSyncApi, ChatChannelApi, ChatMessageApi, ChatPinApi, ChatPresenceApi {}
