/** What a window asks for to be up to date. */
import type { ChatSyncApi } from "#lib/api/chat";
import { CHAT_PAGE_SIZE, type ChatSyncResult } from "#lib/records/chat";
import { toCount } from "#lib/values";
import type { Data, Member } from "../../data";
import { type Entries, eachOf } from "../../frame/entries";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { channelsOf, describeChannel, describeTeam, messageDescriber } from "./chatRecords";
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

export function chatSync(server: Server, member: Member, since: number): Entries<ChatSyncResult> {
  const { data, now } = server;
  const channels = channelsOf(data, member);
  const ids = channels.map(({ id }) => id);
  const describe = messageDescriber(server);
  const deleted = (channelId: string) =>
    data.chatDeletions.list({ channelId, deletedAt: { from: since } }).map(({ id }) => id);
  return {
    serverTime: now(),
    since,
    channels: eachOf(channels, (channel) => describeChannel(server, channel, member)),
    ...peopleFor(server, member),
    messages: eachOf(ids, (id) =>
      changedSince(data, id, since).map((message) => describe(message, member.clientId)),
    ),
    deletedMessageIds: eachOf(ids, deleted),
    deletedChannelIds: lostChannelIds(server, member, ids),
  };
}

export function syncRoutes(server: Server): void {
  const { routes } = server;

  routes.member<ChatSyncApi>(
    {
      "GET /api/chat/sync": ({ member, query }) => {
        requireRole(member, "chat", "read");
        const { serverTime, ...data } = chatSync(server, member, toCount(query.since));
        return { serverTime, data };
      },

      "GET /api/chat/channels": ({ member }) => {
        requireRole(member, "chat", "read");
        const channels = channelsOf(server.data, member);
        return {
          data: { channels: eachOf(channels, (channel) => describeChannel(server, channel, member)) },
        };
      },

      "GET /api/chat/mentions": ({ member }) => {
        requireRole(member, "chat", "read");
        return { data: peopleFor(server, member) };
      },
    },
    { "GET /api/chat/sync": { inTurn: true } },
  );
}
