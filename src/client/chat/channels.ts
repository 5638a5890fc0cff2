import type { ChatChannel } from "#lib/records/chat";

export function isDirectMessageChannel(channel: ChatChannel | null | undefined): boolean {
  return channel?.channelType === "dm";
}
