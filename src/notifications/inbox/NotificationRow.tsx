/*
 * Draws one notification as a button with a picture, a title, a time and, where there are any, a
 * line about the actor and a body. Each part has its own fallback, so a record with gaps still
 * gives a usable row. The dot at the end does not depend on the item: the row is meant for unread
 * ones, which `NotificationList` picks out.
 */
import { UsersRound } from "lucide-react";
import { notificationActor, notificationActorLine } from "#client/notifications/actors";
import { notificationOrgId } from "#client/notifications/lists";
import { dayKeyInZone, formatDateInZone, formatTimeInZone } from "#client/time/zones";
import { GroupAvatar, UserAvatar, useAppTimeZone } from "#kit";
import type { InboxNotification } from "#lib/records/notifications";
import { isFiniteNumber, trimmedText } from "#lib/values";

/** Today's time, else the date. */
export function notificationTimeLabel(instant: number, timeZone: string, now: number): string {
  // Days are compared in the given zone, not by the hours between. At 00:10, something from 23:30
  // is 40 minutes old and yet shows its date.
  const isToday = dayKeyInZone(instant, timeZone) === dayKeyInZone(now, timeZone);
  return isToday ? formatTimeInZone(instant, timeZone) : formatDateInZone(instant, timeZone);
}

/** Whoever did it, else the group, else a sign for one. */
function NotificationPicture({ item }: { item: InboxNotification }) {
  const orgId = notificationOrgId(item);
  const actor = notificationActor(item.payload);
  // A known actor wins over the group's picture, which in turn needs both an id and an address for
  // the image.
  if (actor) return <UserAvatar {...actor} orgId={orgId} size="sm" shape="rounded" />;
  return (
    <span className="grid size-9 shrink-0 place-items-center overflow-hidden rounded-[0.35rem] bg-accent-soft text-accent-strong">
      {orgId && item.orgAvatarUrl ? (
        <GroupAvatar orgId={orgId} name={item.orgName || "Group"} avatarUrl={item.orgAvatarUrl} />
      ) : (
        <UsersRound />
      )}
    </span>
  );
}

interface NotificationRowProps {
  item: InboxNotification;
  onOpen: () => void;
}

export function NotificationRow({ item, onOpen }: NotificationRowProps) {
  const { timeZone } = useAppTimeZone();
  const actorLine = notificationActorLine(item);
  const body = trimmedText(item.body);
  // `visibleAt` comes first; if it is missing, not finite or 0, `createdAt` is tried by the same
  // test. If neither passes, the row shows no time.
  const shownSince = [item.visibleAt, item.createdAt].find((time) => isFiniteNumber(time) && time !== 0);
  // The body is in the page from the start but folded to no height, and opens on hover or keyboard
  // focus.
  return (
    <button
      type="button"
      onClick={onOpen}
      className="group -outline-offset-2 flex w-full items-start gap-3 px-4 py-2.5 text-left transition-colors hover:bg-hover"
    >
      <NotificationPicture item={item} />
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-3">
          <span className="line-clamp-2 min-w-0 flex-1 break-words font-[560] group-hover:line-clamp-none">
            {trimmedText(item.title) || "Notification"}
          </span>
          {isFiniteNumber(shownSince) && (
            <time className="shrink-0 text-faint text-xs tabular-nums">
              {notificationTimeLabel(shownSince, timeZone, Date.now())}
            </time>
          )}
        </span>
        {actorLine && <span className="block truncate text-muted text-xs">{actorLine}</span>}
        {body && (
          <span className="grid grid-rows-[0fr] transition-[grid-template-rows] duration-200 group-hover:grid-rows-[1fr] group-hover:delay-150 group-focus-visible:grid-rows-[1fr]">
            <span className="overflow-hidden break-words text-muted text-xs">{body}</span>
          </span>
        )}
      </span>
      <span aria-hidden className="mt-1.5 size-2 shrink-0 rounded-full bg-accent" />
    </button>
  );
}
