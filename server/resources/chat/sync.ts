/** What a window asks for to be up to date. */
import type { ChatSyncApi } from "../../../src/lib/api/chat";
import { CHAT_PAGE_SIZE, type ChatSyncResult } from "../../../src/lib/records/chat";
import { toCount } from "../../../src/lib/values";
import type { Data, Member } from "../../data";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { channelsOf, describeTeam, messageDescriber } from "./chatRecords";
import type { StoredMessage } from "./chatTables";
import { newestMessages } from "./posting";

/** A change in the very millisecond of the last sync may have come after it, so that one counts too. */
function changedSince(data: Data, channelId: string, since: number): StoredMessage[] {
  const changed = data.chatMessages.list(
    { channelId, threadParentId: "", changedAt: { from: since } },
    { orderBy: "changedAt", limit: CHAT_PAGE_SIZE + 1 },
  );
  return changed.length > CHAT_PAGE_SIZE ? newestMessages(data, channelId) : changed;
}

/** Whatever took them away: a deletion, a removal, another owner, the end of direct messages. */
function lostChannelIds({ data, write }: Server, { orgId, clientId }: Member, readable: string[]): string[] {
  const synced = data.chatSynced.find({ orgId, clientId })?.channelIds ?? [];
  const channelIds = [...new Set([...synced, ...readable])];
  if (channelIds.length > synced.length) write(() => data.chatSynced.put({ orgId, clientId, channelIds }));
  return synced.filter((id) => !readable.includes(id));
}

function peopleFor(server: Server, { orgId, canDirectMessage }: Member) {
  return { members: describeTeam(server, orgId), canDirectMessage };
}

export function chatSync(server: Server, member: Member, since: number): ChatSyncResult {
  const { data, now } = server;
  const channels = channelsOf(server, member);
  const ids = channels.map(({ id }) => id);
  const describe = messageDescriber(server);
  const deleted = (channelId: string) => data.chatDeletions.list({ channelId, deletedAt: { from: since } });
  return {
    serverTime: now(),
    since,
    channels,
    ...peopleFor(server, member),
    messages: ids
      .flatMap((id) => changedSince(data, id, since))
      .map((message) => describe(message, member.clientId)),
    deletedMessageIds: ids.flatMap(deleted).map(({ id }) => id),
    deletedChannelIds: lostChannelIds(server, member, ids),
  };
}

export function syncRoutes(server: Server): void {
  const { routes } = server;

  routes.member<ChatSyncApi>({
    "GET /api/chat/sync": ({ member, query }) => {
      requireRole(member, "chat", "read");
      const { serverTime, ...data } = chatSync(server, member, toCount(query.since));
      return { serverTime, data };
    },

    "GET /api/chat/channels": ({ member }) => {
      requireRole(member, "chat", "read");
      return { data: { channels: channelsOf(server, member) } };
    },

    "GET /api/chat/mentions": ({ member }) => {
      requireRole(member, "chat", "read");
      return { data: peopleFor(server, member) };
    },
  });
}
