import { setActivityClickHandler, setActivityEventFilter } from "../../lib/notifications/activity";
import { ensureNotificationPermission } from "../../lib/notifications/desktop";
import { decorateNotificationsWithOrg, isUnread } from "../../lib/notifications/lists";
import { notifyInboxItem } from "../../lib/notifications/notices";
import { isHeavyNotification } from "../../lib/notifications/types";
import type { ActivityEvent } from "../../lib/records/notifications";
import { onChange, together } from "../../lib/store";
import { asRecord } from "../../lib/values";
import { clientId, session } from "../session/session";
import { feed } from "./feed";
import { openActivityEvent, openNotification } from "./inbox";

/** What was done in this very window is no news to the person. */
function isNews({ type, payload }: ActivityEvent): boolean {
  return type !== "interview_registered" || asRecord(payload).registeredByClientId !== clientId.get();
}

/** Shows on the desktop what comes into the inbox, and leads from there to the thing itself. */
export function followNotices(): () => void {
  /** Null until the first list is there: what waited before the sign-in is no news. */
  let known: Set<string> | null = null;
  const look = () => {
    const { notifications, load } = feed.get();
    if (load !== "done") {
      known = null;
      return;
    }
    const isFirst = known === null;
    const seen = known ?? new Set();
    known = seen;
    const added = notifications.filter(({ id }) => !seen.has(id));
    for (const { id } of added) seen.add(id);
    if (isFirst) return;
    const news = added.filter((notification) => isUnread(notification) && isHeavyNotification(notification));
    for (const notification of decorateNotificationsWithOrg(news, session.get()?.groups ?? [])) {
      notifyInboxItem(notification, () => void openNotification(notification));
    }
  };
  const askPermission = (person: string) => person && void ensureNotificationPermission();

  look();
  askPermission(clientId.get());
  setActivityEventFilter(isNews);
  setActivityClickHandler(openActivityEvent);
  return together(
    onChange(feed, look),
    onChange(clientId, askPermission),
    () => setActivityEventFilter(null),
    () => setActivityClickHandler(null),
  );
}
