/** Who may read and write in a channel, as things stand now. Messages, files, pins and events all follow it. */
import { roleCanReadChat } from "#lib/people/groupRoles";
import type { Data, Member } from "../../data";
import { refuse } from "../../frame/refusals";
import { requireRole } from "../../frame/rights";
import type { StoredChannel, StoredMessage } from "./chatTables";

/** The group's owner observes the private channels of others: without writing, counts or notices. */
export type Standing = "member" | "observer";

/** Everybody in the group whose role has the chat. */
export function chatTeam(data: Data, orgId: string): Member[] {
  return data.members.list({ orgId }).filter(({ role }) => roleCanReadChat(role));
}

export function standingIn(channel: StoredChannel, member: Member, team: Member[]): Standing | undefined {
  const isInvited = channel.memberIds.includes(member.clientId);
  if (channel.kind === "dm") {
    const allowed = team.filter(
      (other) => other.canDirectMessage && channel.memberIds.includes(other.clientId),
    );
    return isInvited && allowed.length === 2 ? "member" : undefined;
  }
  if (channel.kind === "global" || isInvited) return "member";
  return member.role === "owner" ? "observer" : undefined;
}

function idsOf(data: Data, channel: StoredChannel, counts: (standing?: Standing) => boolean): string[] {
  const team = chatTeam(data, channel.orgId);
  return team.filter((member) => counts(standingIn(channel, member, team))).map(({ clientId }) => clientId);
}

export const readerIds = (data: Data, channel: StoredChannel) => idsOf(data, channel, Boolean);
export const memberIds = (data: Data, channel: StoredChannel) =>
  idsOf(data, channel, (standing) => standing === "member");

type Need = "read" | "write";

/** What somebody may not read is not there for them. */
export function requireChannel(data: Data, member: Member, id: string, need: Need): StoredChannel {
  requireRole(member, "chat", "read");
  const channel = data.chatChannels.held(member.orgId).get(id);
  const standing = channel && standingIn(channel, member, chatTeam(data, member.orgId));
  if (!channel || !standing) throw refuse(404, "Channel not found.");
  if (need === "write" && standing !== "member")
    throw refuse(403, "You have read-only access in this channel.");
  return channel;
}

export function requireMessage(
  data: Data,
  member: Member,
  id: string,
  need: Need,
): { message: StoredMessage; channel: StoredChannel } {
  const message = data.chatMessages.find({ id });
  if (!message) throw refuse(404, "Message not found.");
  return { message, channel: requireChannel(data, member, message.channelId, need) };
}
