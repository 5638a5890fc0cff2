import type { ChatChannelApi } from "#lib/api/chat";
import type { Unchecked } from "#lib/api/kinds";
import { createId } from "#lib/ids";
import { isolated } from "#lib/isolated";
import {
  CHAT_MAX_CHANNEL_NAME_CHARS,
  CHAT_MAX_DESCRIPTION_CHARS,
  type NewChatChannel,
} from "#lib/records/chat";
import { distinctTexts, singleSpaced, trimmedText } from "#lib/values";
import type { Member } from "../../data";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { Server } from "../../frame/server";
import { notify } from "../notifications";
import { chatTeam, memberIds, readerIds, requireChannel } from "./access";
import { describeChannel, describeTeam } from "./chatRecords";
import type { StoredChannel } from "./chatTables";
import { announceChannels, isOneOf } from "./events";
import { openPurging } from "./purging";
import { forgetUnread, markRead } from "./unread";

function readNewChannel(
  body: Unchecked<NewChatChannel>,
): Pick<StoredChannel, "name" | "description" | "kind"> {
  const name = singleSpaced(trimmedText(body.name));
  const description = trimmedText(body.description);
  const { visibility: kind } = body;
  if (!name) throw refuse(400, "Enter a name for the channel.");
  if (name.length > CHAT_MAX_CHANNEL_NAME_CHARS) {
    throw refuse(400, `A channel's name holds at most ${CHAT_MAX_CHANNEL_NAME_CHARS} characters.`);
  }
  if (description.length > CHAT_MAX_DESCRIPTION_CHARS) {
    throw refuse(400, `A subtitle holds at most ${CHAT_MAX_DESCRIPTION_CHARS} characters.`);
  }
  if (kind !== "global" && kind !== "restricted") throw refuse(400, "Choose who may see the channel.");
  return { name, description, kind };
}

/** Somebody who was removed from the group does not get their private channels back by joining it again. */
export function leaveChat(server: Server, orgId: string, clientId: string): void {
  const { data } = server;
  for (const channel of data.chatChannels.list({ orgId })) {
    forgetUnread(server, { channelId: channel.id, clientId });
    if (channel.kind !== "restricted") continue;
    data.chatChannels.put({ ...channel, memberIds: channel.memberIds.filter((id) => id !== clientId) });
  }
  announceChannels(server, orgId);
}

export function channelRoutes(server: Server): void {
  const { routes, data, now } = server;
  const purge = openPurging(server);
  purge();

  const readInvitees = (orgId: string, list: unknown) => {
    const ids = distinctTexts(list);
    const team = chatTeam(data, orgId).map(({ clientId }) => clientId);
    if (!ids.every((id) => team.includes(id))) throw refuse(400, "Only members of the group can be invited.");
    return ids;
  };

  const tellAdded = (channel: StoredChannel, clientIds: string[], actorId: string) => {
    const { orgId, id: channelId, name, kind } = channel;
    const body =
      kind === "global" ? `#${isolated(name)} is open to everyone.` : `You are in #${isolated(name)} now.`;
    const notice = { orgId, actorId, body, type: "chat_channel_created" as const, title: "Added to channel" };
    for (const id of clientIds) if (id !== actorId) notify(server, id, { ...notice, about: { channelId } });
    announceChannels(server, orgId, isOneOf(readerIds(data, channel)));
  };

  /** `channel` is as it was before. */
  const tellRemoved = (channel: StoredChannel, clientIds: string[], actorId: string, body: string) => {
    const { orgId } = channel;
    const notice = { orgId, actorId, body, type: "chat_channel_removed" as const, title: "Channel removed" };
    for (const id of clientIds) if (id !== actorId) notify(server, id, notice);
    announceChannels(server, orgId, isOneOf(readerIds(data, channel)));
  };

  const membersOf = (channel: StoredChannel) => {
    const ids = memberIds(data, channel);
    const members = describeTeam(server, channel.orgId).filter(({ clientId }) => ids.includes(clientId));
    return { data: { members } };
  };

  const channelToManage = (member: Member, id: string) => {
    requireRole(member, "chat", "update");
    const channel = requireChannel(data, member, id, "read");
    if (channel.kind !== "restricted") throw refuse(400, "Only a private channel has members to change.");
    return channel;
  };

  routes.member<ChatChannelApi>({
    "POST /api/chat/channels": ({ member, body }) => {
      requireRole(member, "chat", "create");
      const { orgId, clientId } = member;
      const fields = readNewChannel(body);
      const invited =
        fields.kind === "global" ? [] : [clientId, ...readInvitees(orgId, body.memberClientIds)];
      const channel = {
        ...fields,
        orgId,
        id: createId(),
        memberIds: [...new Set(invited)],
        updatedAt: now(),
      };
      data.chatChannels.put(channel);
      tellAdded(channel, memberIds(data, channel), clientId);
      return { data: { channel: describeChannel(server, channel, member) } };
    },

    "DELETE /api/chat/channels/:id": ({ member, params }) => {
      requireRole(member, "chat", "delete");
      const channel = requireChannel(data, member, params.id, "read");
      if (channel.kind === "dm") throw refuse(400, "A direct conversation cannot be deleted.");
      const where = { channelId: channel.id };
      forgetUnread(server, where);
      data.chatPurges.put(where);
      purge();
      data.chatChannels.remove({ orgId: channel.orgId, id: channel.id });
      tellRemoved(
        channel,
        memberIds(data, channel),
        member.clientId,
        `#${isolated(channel.name)} was deleted.`,
      );
      return { data: {} };
    },

    "POST /api/chat/channels/:id/read": ({ member, session, params }) => {
      markRead(server, requireChannel(data, member, params.id, "read"), member.clientId, session.id);
      return { data: {} };
    },

    "POST /api/chat/dms": ({ member, body }) => {
      requireRole(member, "chat", "read");
      const { orgId, clientId } = member;
      const peer = chatTeam(data, orgId).find((other) => other.clientId === body.peerClientId);
      if (!peer || peer.clientId === clientId) throw refuse(400, "Choose another member of the group.");
      if (!member.canDirectMessage || !peer.canDirectMessage) {
        throw refuse(403, "Direct messages are not enabled for this member.");
      }
      const pair = [clientId, peer.clientId];
      let channel = [...data.chatChannels.held(orgId).values()].find(
        (known) => known.kind === "dm" && pair.every((id) => known.memberIds.includes(id)),
      );
      // It comes last in the list until somebody writes.
      channel ??= data.chatChannels.put({
        orgId,
        id: createId(),
        name: "",
        description: "",
        kind: "dm",
        memberIds: pair,
        updatedAt: 0,
      });
      announceChannels(server, orgId, isOneOf(pair));
      return { data: { channel: describeChannel(server, channel, member) } };
    },

    "GET /api/chat/channels/:id/members": ({ member, params }) =>
      membersOf(requireChannel(data, member, params.id, "read")),

    "POST /api/chat/channels/:id/members": ({ member, params, body }) => {
      const before = channelToManage(member, params.id);
      const added = readInvitees(member.orgId, body.memberClientIds).filter(
        (id) => !before.memberIds.includes(id),
      );
      const channel = data.chatChannels.put({ ...before, memberIds: [...before.memberIds, ...added] });
      tellAdded(channel, added, member.clientId);
      return membersOf(channel);
    },

    "DELETE /api/chat/channels/:id/members/:memberId": ({ member, params: { id, memberId } }) => {
      const before = channelToManage(member, id);
      if (memberId === member.clientId) throw refuse(400, "You cannot remove yourself from the channel.");
      if (!before.memberIds.includes(memberId)) return membersOf(before);
      const staying = before.memberIds.filter((clientId) => clientId !== memberId);
      forgetUnread(server, { channelId: id, clientId: memberId });
      tellRemoved(before, [memberId], member.clientId, `You are no longer in #${before.name}.`);
      return membersOf(data.chatChannels.put({ ...before, memberIds: staying }));
    },
  });
}
