import { getSessionGroups } from "#client/backend/session";
import { setActivityClickHandler, setActivityEventFilter } from "#client/notifications/activity";
import { ensureNotificationPermission } from "#client/notifications/desktop";
import { decorateNotificationsWithOrg, isUnread } from "#client/notifications/lists";
import { notifyInboxItem } from "#client/notifications/notices";
import { isHeavyNotification } from "#lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { onChange, together } from "#lib/store";
import { asRecord, trimmedText } from "#lib/values";
import { removedInterviews } from "../interviews/interviews";
import { clientId, session } from "../session/session";
import { isFilling } from "../tailoring/tailoringState";
import { feed, isSeenInChat } from "./feed";
import { openActivityEvent, openNotification } from "./inbox";

/** What the person has done themselves is no news to them, nor is an interview that is gone again. */
function isNews({ type, payload }: Pick<ActivityEvent, "type" | "payload">): boolean {
  // A batch would raise one for each resume.
  if (type === "resume_generated") return !isFilling.get();
  if (isSeenInChat({ type, payload })) return false;
  if (type !== "interview_registered") return true;
  const { registeredByClientId, interviewId } = asRecord(payload);
  return registeredByClientId !== clientId.get() && !removedInterviews.get().has(trimmedText(interviewId));
}

/** Shows on the desktop what comes into the inbox, and leads from there to the thing itself. */
export function followNotices(): () => void {
  /** Null until the first list is there: what waited before the sign-in is no news. */
  let known: Set<string> | null = null;
  /** When the newest of the first list came. What is older and comes later had no room in it. */
  let newest = 0;
  const timeOf = ({ visibleAt, createdAt }: InboxNotification) => Number(visibleAt ?? createdAt);
  const look = () => {
    const { streamNotifications, load } = feed.get();
    if (load !== "done") {
      known = null;
      return;
    }
    const isFirst = known === null;
    const seen = known ?? new Set();
    known = seen;
    const added = streamNotifications.filter(({ id }) => !seen.has(id));
    for (const { id } of added) seen.add(id);
    if (isFirst) {
      newest = Math.max(0, ...added.map(timeOf));
      return;
    }
    const news = added.filter(
      (notification) =>
        !(timeOf(notification) <= newest) &&
        isUnread(notification) &&
        isHeavyNotification(notification) &&
        isNews(notification),
    );
    for (const notification of decorateNotificationsWithOrg(news, getSessionGroups(session.get()))) {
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
