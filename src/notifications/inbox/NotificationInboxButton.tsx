import { Bell } from "lucide-react";
import { createPortal } from "react-dom";
import { classNames, LAYER, Popover, useStore } from "#kit";
import type { NotificationInbox } from "../notificationsInputs";
import { NotificationPanel } from "./NotificationPanel";
import { useButtonPosition } from "./useButtonPosition";

/** Floats over the workspace, where the person wants it, and says how much waits to be read. */
export function NotificationInboxButton({ inbox }: { inbox: NotificationInbox }) {
  const unreadCount = useStore(inbox, (state) => state.unreadCount);
  const { position, dragHandlers } = useButtonPosition();
  const label = unreadCount > 0 ? `Notifications, ${unreadCount} unread` : "Notifications";

  return createPortal(
    <span
      className={classNames("inbox-button fixed", LAYER.corner)}
      style={{ left: position.x, top: position.y }}
    >
      <Popover
        label="Notifications"
        placement="top-end"
        className="mb-1 w-[min(24rem,calc(100vw-2rem))]"
        trigger={
          // What is pulled in the inbox must not pull the button: React takes the inbox for a part of what is around it.
          <button
            {...dragHandlers}
            type="button"
            aria-label={label}
            data-tooltip="Notifications"
            className="relative grid size-12 touch-none place-items-center rounded-full bg-raised text-muted shadow-float transition-colors hover:text-text aria-expanded:text-accent-strong"
          >
            <Bell className="size-5!" />
            {unreadCount > 0 && (
              <span
                aria-hidden
                className="absolute -top-0.5 -right-0.5 h-5 min-w-5 rounded-full bg-danger px-1.25 text-center font-bold text-[11px] text-panel leading-5 tabular-nums"
              >
                {unreadCount > 9 ? "9+" : unreadCount}
              </span>
            )}
          </button>
        }
      >
        {(close) => <NotificationPanel inbox={inbox} onClose={close} />}
      </Popover>
    </span>,
    document.body,
  );
}
