/** How the chat's screens name people and conversations, and whom they offer. */

import { isDirectMessageChannel } from "#client/chat/channels";
import type { Presence } from "#kit";
import { chatDisplayName } from "#lib/people/displayNames";
import { memberRoleLabel } from "#lib/people/groupRoles";
import type { ChatChannel, ChatMember, ChatMessage, MentionCandidate } from "#lib/records/chat";
import { trimmedText } from "#lib/values";

export function toMentionCandidate(member: ChatMember): MentionCandidate {
  const { clientId, fullName, email, username, hasAvatar, avatarUpdatedAt } = member;
  return { clientId, fullName, email, username, hasAvatar, avatarUpdatedAt };
}

/** What the message says of its author, else what is known of them. */
export function authorOf(message: ChatMessage, known?: MentionCandidate): MentionCandidate {
  return {
    clientId: message.authorClientId,
    fullName: message.authorFullName || known?.fullName,
    username: message.authorUsername || known?.username,
    email: message.authorEmail || known?.email,
    hasAvatar: message.authorHasAvatar ?? known?.hasAvatar,
    avatarUpdatedAt: message.authorAvatarUpdatedAt ?? known?.avatarUpdatedAt,
  };
}

export function memberSubtitle(member: ChatMember, managerClientId: string): string {
  const role = trimmedText(member.orgRole);
  return role ? memberRoleLabel(role, member.clientId, managerClientId) : chatDisplayName(member);
}

/** Names that begin with "__" are the system's own. */
export function isInvitableMember(member: ChatMember, ownClientId: string): boolean {
  const { clientId, username } = member;
  if (!clientId || clientId === ownClientId || trimmedText(username) === "__global__") return false;
  return !clientId.startsWith("__") && !chatDisplayName(member).startsWith("__");
}

export const presenceStatus = (isOnline: boolean): Presence => (isOnline ? "online" : "offline");

export const channelDescription = (channel: ChatChannel) => trimmedText(channel.description);

export function conversationLabel(channels: readonly ChatChannel[], channelId: string): string {
  const channel = channels.find(({ id }) => id === channelId);
  if (!channel) return "Unknown conversation";
  return isDirectMessageChannel(channel) ? channel.name : `#${channel.name}`;
}

/** Whether it has people of its own; the others belong to everybody in the group. */
export function hasOwnMembers(channel: ChatChannel | undefined): boolean {
  return isDirectMessageChannel(channel) || channel?.visibility === "restricted";
}

/** Of a direct message. Somebody who is not known otherwise has the conversation's name. */
export function peerOf(channel: ChatChannel, everybody: readonly ChatMember[]): MentionCandidate {
  const clientId = trimmedText(channel.dmPeerClientId);
  return everybody.find((person) => person.clientId === clientId) ?? { clientId, fullName: channel.name };
}

/** Whom the composer offers after an "@". */
export function resolveComposerMentionCandidates(
  channel: ChatChannel | undefined,
  ownClientId: string,
  members: readonly ChatMember[],
  everybody: readonly ChatMember[],
): MentionCandidate[] {
  const others = (people: readonly ChatMember[]) =>
    people.filter(({ clientId }) => clientId && clientId !== ownClientId).map(toMentionCandidate);
  if (channel && isDirectMessageChannel(channel) && others(members).length === 0) {
    return others([peerOf(channel, everybody)]);
  }
  return others(hasOwnMembers(channel) ? members : everybody);
}

/** The person themselves first, then everybody by name. */
export function searchPeople(
  people: readonly ChatMember[],
  search: string,
  ownClientId: string,
): ChatMember[] {
  const wanted = search.trim().toLowerCase();
  const isOwn = ({ clientId }: ChatMember) => Number(clientId === ownClientId);
  return people
    .filter(({ clientId }) => clientId)
    .filter((person) =>
      [chatDisplayName(person), person.email, person.orgRole, person.orgRole?.replaceAll("_", " ")].some(
        (text) => text?.toLowerCase().includes(wanted),
      ),
    )
    .sort(
      (a, b) =>
        isOwn(b) - isOwn(a) ||
        chatDisplayName(a).localeCompare(chatDisplayName(b), undefined, { sensitivity: "base" }),
    );
}
