import { X } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { subscribeActivityEvents } from "#client/notifications/activity";
import { activityActorNames, SYSTEM_ACTOR } from "#client/notifications/actors";
import { classNames, IconButton, LAYER, UserAvatar } from "#kit";
import type { ActivityEvent } from "#lib/records/notifications";
import { asRecord, trimmedText } from "#lib/values";

const ACTIVITY_TOAST_LIMIT = 4;
const ACTIVITY_TOAST_MS = 6000;
/** Whoever presses sooner has not seen that a toast now lies there, and meant what is under it. */
const UNSEEN_MS = 500;

/** Told by the system, whoever set them off. */
const SYSTEM_TYPES = [
  "credits_refreshed",
  "interview_reminder",
  "org_allocation_changed",
  "org_caps_changed",
];

/** The newest on top, each event once. */
function withToast(toasts: readonly ActivityEvent[], event: ActivityEvent): ActivityEvent[] {
  return [event, ...withoutToast(toasts, event.id)].slice(0, ACTIVITY_TOAST_LIMIT);
}

function withoutToast(toasts: readonly ActivityEvent[], id: string): ActivityEvent[] {
  return toasts.filter((toast) => toast.id !== id);
}

interface ActivityToastStackProps {
  onOpenNotification?: (event: ActivityEvent) => void;
}

/** Shows for a moment what has just been done, and leaves the buttons at the head of a view free. */
export function ActivityToastStack({ onOpenNotification }: ActivityToastStackProps) {
  const [toasts, setToasts] = useState<readonly ActivityEvent[]>([]);
  const list = useRef<HTMLUListElement>(null);
  const dismiss = (id: string) => setToasts((shown) => withoutToast(shown, id));

  useEffect(() => {
    const timers = new Set<ReturnType<typeof setTimeout>>();
    const end = subscribeActivityEvents((event) => {
      setToasts((shown) => withToast(shown, event));
      const timer = setTimeout(() => {
        timers.delete(timer);
        setToasts((shown) => withoutToast(shown, event.id));
      }, ACTIVITY_TOAST_MS);
      timers.add(timer);
    });
    return () => {
      end();
      for (const timer of timers) clearTimeout(timer);
    };
  }, []);

  const newest = toasts[0]?.id;
  useLayoutEffect(() => {
    if (!newest) return;
    for (const toast of list.current?.children ?? [])
      toast.animate({ pointerEvents: ["none", "none"] }, UNSEEN_MS);
  }, [newest]);

  // Also there while it is empty: only what comes into a list that is known is read out.
  return createPortal(
    <ul
      ref={list}
      aria-live="polite"
      aria-label="Activity notifications"
      className={classNames(
        "pointer-events-none fixed top-24 right-4 flex w-[min(360px,calc(100vw-2rem))] flex-col gap-2.5",
        LAYER.notice,
      )}
    >
      {toasts.map((event) => (
        <ActivityToast
          key={event.id}
          event={event}
          onOpen={onOpenNotification && (() => onOpenNotification(event))}
          onDismiss={() => dismiss(event.id)}
        />
      ))}
    </ul>,
    document.body,
  );
}

interface ActivityToastProps {
  event: ActivityEvent;
  onOpen?: () => void;
  onDismiss: () => void;
}

function ActivityToast({ event, onOpen, onDismiss }: ActivityToastProps) {
  const isSystem = event.actorClientId === SYSTEM_ACTOR || SYSTEM_TYPES.includes(event.type);
  const { name, email } = activityActorNames(event);
  const Body = onOpen ? "button" : "div";
  return (
    <li className="pointer-events-auto flex animate-enter-right items-start gap-1 rounded-[12px] bg-raised pr-2 shadow-float">
      <Body
        onClick={onOpen}
        className="flex min-w-0 flex-1 items-start gap-3 rounded-[12px] py-3 pl-3.5 text-left"
      >
        {isSystem ? <SystemPicture /> : <ActorPicture {...event} />}
        <span className="min-w-0 flex-1">
          <span className="block truncate font-[560]">{name}</span>
          {email && !isSystem && <span className="block truncate text-faint text-xs">{email}</span>}
          <span className="mt-0.5 block break-words text-muted">{event.message}</span>
        </span>
      </Body>
      <IconButton label="Dismiss" icon={<X />} size="s" className="mt-2" onClick={onDismiss} />
    </li>
  );
}

function SystemPicture() {
  return (
    <span
      aria-hidden
      className="grid size-10 shrink-0 place-items-center rounded-full bg-accent font-bold text-on-accent text-xs"
    >
      KV
    </span>
  );
}

function ActorPicture({ actorClientId, actorDisplayName, payload, ...actor }: ActivityEvent) {
  return (
    <UserAvatar
      size="md"
      clientId={actorClientId}
      orgId={trimmedText(asRecord(payload).orgId)}
      fullName={actorDisplayName}
      email={actor.actorEmail}
      username={actor.actorUsername}
      hasAvatar={actor.actorHasAvatar}
      avatarUpdatedAt={actor.actorAvatarUpdatedAt}
    />
  );
}
