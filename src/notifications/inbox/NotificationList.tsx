/*
 * Shows the unread notifications that count as heavy, each in a row that opens when clicked and is
 * marked read when swiped away. Nothing is removed here: a row goes once its notification arrives
 * as read in `notifications`.
 */
import { isUnread } from "#client/notifications/lists";
import { isHeavyNotification } from "#lib/notifications/types";
import type { InboxNotification } from "#lib/records/notifications";
import { NotificationRow } from "./NotificationRow";
import { SwipeToDismiss } from "./SwipeToDismiss";

interface NotificationListProps {
  notifications: readonly InboxNotification[];
  onMarkRead: (notificationId: string) => void;
  onOpenNotification: (notification: InboxNotification) => void;
}

/** What waits to be read. */
export function NotificationList({ notifications, onMarkRead, onOpenNotification }: NotificationListProps) {
  // Both tests must hold, so the line for an empty list also appears when all that is unread is
  // not heavy.
  const waiting = notifications.filter((item) => isHeavyNotification(item) && isUnread(item));
  return (
    <>
      <p className="px-4 pt-3 pb-2 text-faint text-xs">Swipe left or right to dismiss.</p>
      {waiting.length === 0 && (
        <p className="px-4 pt-6 pb-12 text-center text-muted">No notifications yet.</p>
      )}
      <ul className="pb-1.5">
        {waiting.map((item) => (
          <li key={item.id}>
            <SwipeToDismiss onDismiss={() => onMarkRead(item.id)}>
              <NotificationRow item={item} onOpen={() => onOpenNotification(item)} />
            </SwipeToDismiss>
          </li>
        ))}
      </ul>
    </>
  );
}
