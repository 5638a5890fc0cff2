/*
 * Hooks that read unread counts, presence and typists of an organisation. They follow the same
 * store, and each picks its own part through a selector.
 */
import {
  chatUnreadStore,
  getChannelTypists,
  getChannelUnreadCounts,
  getOnlineClientIds,
} from "#client/chat/liveState";
import { useStore } from "../kit/useStore";

export function useChannelUnreadCounts(orgId: string) {
  return useStore(chatUnreadStore, () => getChannelUnreadCounts(orgId));
}

export function useChatPresence(orgId: string) {
  const onlineClientIds = useStore(chatUnreadStore, () => getOnlineClientIds(orgId));
  return { onlineClientIds, isMemberOnline: (clientId: string) => onlineClientIds.includes(clientId) };
}

/**
 * Without a channel the lookup runs with an empty id, so the hook can still be called
 * unconditionally.
 */
export function useChannelTypists(orgId: string, channelId: string | null) {
  return useStore(chatUnreadStore, () => getChannelTypists(orgId, channelId ?? ""));
}
