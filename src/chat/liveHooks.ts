import { useStore } from "../kit/useStore";
import {
  chatStates,
  getChannelTypists,
  getChannelUnreadCounts,
  getOnlineClientIds,
} from "../lib/chat/liveState";

export function useChannelUnreadCounts(orgId: string) {
  return useStore(chatStates, () => getChannelUnreadCounts(orgId));
}

export function useChatPresence(orgId: string) {
  const onlineClientIds = useStore(chatStates, () => getOnlineClientIds(orgId));
  return { onlineClientIds, isOnline: (clientId: string) => onlineClientIds.includes(clientId) };
}

export function useChannelTypists(orgId: string, channelId: string | null) {
  return useStore(chatStates, () => getChannelTypists(orgId, channelId ?? ""));
}
