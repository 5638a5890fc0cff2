/*
 * Draws the opened inbox: a heading with its buttons, and below it a spinner, an error or the
 * list, depending on `load`. State comes from the `inbox` store, and each button calls a method of
 * that same store, so the panel keeps nothing of its own. A click on a row comes back from the
 * list through `open`.
 */
import { Bell, RotateCw } from "lucide-react";
import { Badge, Button, ErrorState, Spinner, useStore } from "#kit";
import type { InboxNotification } from "#lib/records/notifications";
import type { NotificationInbox } from "../notificationsInputs";
import { NotificationList } from "./NotificationList";

interface NotificationPanelProps {
  inbox: NotificationInbox;
  onClose: () => void;
}

export function NotificationPanel({ inbox, onClose }: NotificationPanelProps) {
  // Takes the state without a selector, as the panel needs the list, the count and the stage of
  // loading together.
  const { notifications, unreadCount, load } = useStore(inbox);
  const open = (notification: InboxNotification) => {
    // The panel is told to close before the notification is opened, so it does not stay over what
    // comes up.
    onClose();
    inbox.open(notification);
  };
  return (
    <div className="flex max-h-[min(34rem,calc(100vh-8rem))] flex-col">
      <div className="flex items-center gap-2 border-line border-b py-2 pr-2 pl-4">
        <Bell className="text-muted" />
        <h2 className="font-semibold">Notifications</h2>
        <Badge count={unreadCount} label="unread" />
        <span className="flex-1" />
        <Button kind="quiet" size="s" icon={<RotateCw />} onClick={inbox.refresh}>
          Refresh
        </Button>
        <Button kind="quiet" size="s" disabled={unreadCount === 0} onClick={inbox.markAllRead}>
          Clear all
        </Button>
      </div>
      <div className="min-h-0 overflow-y-auto overflow-x-hidden">
        {load === "waiting" && (
          <p role="status" className="flex items-center justify-center gap-2 py-12 text-muted">
            <Spinner /> Loading…
          </p>
        )}
        {load === "failed" && (
          <ErrorState title="Notifications could not be loaded." onRetry={inbox.refresh} className="-my-3" />
        )}
        {load === "done" && (
          <NotificationList
            notifications={notifications}
            onMarkRead={inbox.markRead}
            onOpenNotification={open}
          />
        )}
      </div>
    </div>
  );
}
