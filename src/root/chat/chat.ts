import { chatUnreadStore, getTotalUnread } from "#client/chat/liveState";
import { derive, onChange, together } from "#lib/store";
import { releasePreviews, type Written } from "../../chat/page/written";
import { type ChatBackgroundSync, startChatBackgroundSync } from "../../chat/sync/background";
import type { ViewBadge } from "../navigation/views";
import { access } from "../session/access";
import { session } from "../session/session";
import { personStore, windowStore } from "../stores";

/** Null for whoever has no chat here. */
export const chatSync = windowStore<ChatBackgroundSync | null>(() => null);

/** A person's own, in all their groups. */
export const writtenInChat = personStore<Written>(() => ({}));

const chatter = derive([session, access], (current, { canAccessChat }) =>
  current?.orgId && canAccessChat
    ? { serverUrl: current.serverUrl, clientId: current.clientId, orgId: current.orgId }
    : null,
);

/** Another person, or another group, begins with nothing of the one before. */
export function followChat(): () => void {
  const begin = () => {
    const person = chatter.get();
    chatSync.get()?.stop();
    chatSync.set(person && startChatBackgroundSync(person));
  };
  begin();
  return together(onChange(chatter, begin), onChange(writtenInChat, releasePreviews), () =>
    chatSync.get()?.stop(),
  );
}

export const chatBadge = derive([chatSync, chatUnreadStore], (sync): ViewBadge | null => {
  const unread = sync ? getTotalUnread(sync.orgId) : 0;
  const label = unread > 99 ? "99+" : String(unread);
  return unread > 0 ? { tone: "danger", label, title: "Unread messages" } : null;
});
