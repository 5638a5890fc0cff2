/** The chat's resources on the server, as the signed-in person of the open organisation sees them. */
import { requestBinary, requestJson } from "../backend/request";
import { type Address, type CallOptions, done, listIn, recordIn, toRequest } from "../backend/requests/route";
import { getAuthSession } from "../backend/session";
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
import { asList, isRecord, toCount } from "../values";

type Fields = Record<string, unknown>;

function chatRequest(address: Address, args: readonly unknown[], body?: readonly string[]) {
  const session = getAuthSession();
  if (!session) throw new Error("Sign in to use team chat.");
  const { serverUrl, clientId } = session;
  // The address names the person too, whether or not there is a body that does.
  return toRequest(serverUrl, address, { body, query: { clientId } }, { clientId }, args);
}

/** A request as a function; `read` takes what is wanted from the answer. `body` names the fields that are sent. */
function chatApiRequest<Args extends unknown[], Result>(
  address: Address,
  read: (data: Fields) => Result,
  body?: readonly string[],
): (...args: [...Args, options?: CallOptions]) => Promise<Result> {
  return async (...args) => {
    const { data } = await requestJson<{ data: Fields | null }>(...chatRequest(address, args, body));
    if (data.data == null) throw new Error("Invalid chat API response from sync backend.");
    return read(data.data);
  };
}

// Channels

export function isDirectMessageChannel(channel: ChatChannel | null | undefined): boolean {
  return channel?.channelType === "dm";
}

export const fetchChatChannels = chatApiRequest<[], ChatChannel[]>(
  "GET /api/chat/channels",
  listIn("channels"),
);
export const createChatChannel = chatApiRequest<[channel: NewChatChannel], ChatChannel>(
  "POST /api/chat/channels",
  recordIn("channel", "Channel was not returned by the server.", "id"),
  ["..."],
);
export const deleteChatChannel = chatApiRequest<[channelId: string], void>(
  "DELETE /api/chat/channels/:id",
  done,
);
export const markChatChannelRead = chatApiRequest<[channelId: string], void>(
  "POST /api/chat/channels/:id/read",
  done,
  [],
);
export const setChatTyping = chatApiRequest<[channelId: string, isTyping: boolean], void>(
  "POST /api/chat/channels/:id/typing",
  done,
  ["typing"],
);
/** The one that there is, or a new one. */
export const openDirectMessage = chatApiRequest<[peerClientId: string], ChatChannel>(
  "POST /api/chat/dms",
  recordIn("channel", "Direct message channel was not returned by the server.", "id"),
  ["peerClientId"],
);

// Members. Whoever changes them is told who is in the channel then.

const members = listIn("members")<ChatMember>;

export const fetchChatChannelMembers = chatApiRequest<[channelId: string], ChatMember[]>(
  "GET /api/chat/channels/:id/members",
  members,
);
export const addChatChannelMembers = chatApiRequest<
  [channelId: string, memberClientIds: string[]],
  ChatMember[]
>("POST /api/chat/channels/:id/members", members, ["memberClientIds"]);
export const removeChatChannelMember = chatApiRequest<
  [channelId: string, memberClientId: string],
  ChatMember[]
>("DELETE /api/chat/channels/:id/members/:memberId", members);
export const fetchChatMentionCandidates = chatApiRequest<
  [],
  Pick<ChatSyncResult, "members" | "canDirectMessage">
>("GET /api/chat/mentions", (data) => ({
  members: members(data),
  canDirectMessage: data.canDirectMessage !== false,
}));
export const fetchChatPresence = chatApiRequest<[], string[]>(
  "GET /api/chat/presence",
  listIn("onlineClientIds"),
);

// Messages

interface ChannelMessagesOptions {
  limit?: number;
  /** Two times: only what was written before the one, or from the other on. */
  before?: string | number;
  after?: number;
  /** A message's id, for the page in whose middle it stands. */
  around?: string;
  threadParentId?: string;
}
const getMessages = chatApiRequest<[channelId: string], ChatMessage[]>(
  "GET /api/chat/channels/:id/messages",
  listIn("messages"),
);
export function fetchChannelMessages(
  channelId: string,
  { limit, before, after, around, threadParentId }: ChannelMessagesOptions = {},
): Promise<ChatMessage[]> {
  const given = (value: string | number | undefined) => value || undefined;
  return getMessages(channelId, {
    query: {
      limit: given(limit),
      before: given(before),
      threadParentId: given(threadParentId),
      after: given(after),
      around: given(around),
    },
  });
}
export const createChatMessage = chatApiRequest<[channelId: string, message: NewChatMessage], ChatMessage>(
  "POST /api/chat/channels/:id/messages",
  recordIn("message", "Message was not returned by the server.", "id"),
  ["..."],
);
export const updateChatMessage = chatApiRequest<[messageId: string, body: string], ChatMessage>(
  "PATCH /api/chat/messages/:id",
  recordIn("message", "Updated message was not returned by the server.", "id"),
  ["body"],
);
export const deleteChatMessage = chatApiRequest<[messageId: string], void>(
  "DELETE /api/chat/messages/:id",
  done,
);
/** Gives the reaction or takes it back; answers all that the message has then. */
export const toggleChatReaction = chatApiRequest<
  [messageId: string, emoji: string],
  { reactions?: ChatReaction[] }
>("POST /api/chat/messages/:id/reactions", (data) => data, ["emoji"]);

export const fetchChatPins = chatApiRequest<[channelId: string], ChatPin[]>(
  "GET /api/chat/channels/:id/pins",
  listIn("pins"),
);
export const pinChatMessage = chatApiRequest<[channelId: string, messageId: string], ChatPin>(
  "POST /api/chat/channels/:id/pins/:messageId",
  recordIn("pin", "Pinned message was not returned by the server.", "messageId"),
  [],
);
export const unpinChatMessage = chatApiRequest<[channelId: string, messageId: string], void>(
  "DELETE /api/chat/channels/:id/pins/:messageId",
  done,
);

export async function downloadChatAttachment(assetId: string): Promise<Blob> {
  const request = chatRequest("GET /api/chat/attachments/:assetId", [assetId]);
  const { arrayBuffer, response } = await requestBinary(...request);
  return new Blob([arrayBuffer], {
    type: response.headers.get("Content-Type") || "application/octet-stream",
  });
}

// What has changed since the last time

export async function fetchChatSync(since = 0, now = Date.now()): Promise<ChatSyncResult> {
  const { data: reply } = await requestJson(
    ...chatRequest("GET /api/chat/sync", [{ query: { since: toCount(since) } }]),
  );
  const { data } = reply;
  if (!isRecord(data) || !Array.isArray(data.channels)) {
    throw new Error("Invalid chat sync response from sync backend.");
  }
  const texts = (field: string) => asList(data[field]) as string[];
  return {
    serverTime: Number(reply.serverTime) || Number(data.serverTime) || now,
    since: Number(data.since) || 0,
    channels: data.channels,
    members: members(data),
    canDirectMessage: data.canDirectMessage !== false,
    messages: asList(data.messages) as ChatMessage[],
    deletedMessageIds: texts("deletedMessageIds"),
    deletedChannelIds: texts("deletedChannelIds"),
  };
}
