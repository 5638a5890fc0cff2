import { createRoot } from "react-dom/client";
import { publishActivityEvent } from "#client/notifications/activity";
import { applyAppearanceToDocument } from "#client/ui/appearance";
import { GlobalOverlayProvider } from "#kit";
import { NOTIFICATION_CATEGORIES } from "#lib/notifications/types";
import type { ActivityEvent, InboxNotification } from "#lib/records/notifications";
import { createStore } from "#lib/store";
import { ActivityToastStack } from "../ActivityToastStack";
import { NotificationInboxButton } from "../inbox/NotificationInboxButton";
import { NotificationPanel } from "../inbox/NotificationPanel";
import type { NotificationInbox, NotificationInboxState } from "../notificationsInputs";
import { DesktopNotificationSettings } from "../settings/DesktopNotificationSettings";
import "../../kit/theme.css";

/** Everything of this room in sight. `?mode=light` shows it in the light. */
const now = Date.now();
const people = [
  { actorClientId: "c_maya", actorUsername: "Maya Ruiz", actorEmail: "maya@example.com" },
  { actorClientId: "system", actorUsername: "" },
  {
    actorClientId: "c_bartholomew",
    actorUsername: "Bartholomew Fitzgerald-Montgomery",
    actorEmail: "bartholomew.fitzgerald-montgomery@recruiting.harbour-careers.example.com",
  },
];

const notifications: InboxNotification[] = NOTIFICATION_CATEGORIES.flatMap(({ types }) => types).map(
  ({ id: type, label }, index) => ({
    id: type,
    type,
    title: index % 5 === 3 ? `${label}: Senior Platform Engineer, Payments and Infrastructure` : label,
    body: "Backend, platform roles is shared with you: you can see it, apply with it and use its presets.",
    payload: people[index % people.length],
    orgId: "g_1",
    orgName: "Bluebird Talent",
    createdAt: now - index * 5_000_000,
    visibleAt: now - index * 5_000_000,
  }),
);

function inboxOf(state: Partial<NotificationInboxState>): NotificationInbox {
  const store = createStore<NotificationInboxState>({
    notifications,
    unreadCount: 15,
    load: "done",
    ...state,
  });
  const markRead = (id: string) =>
    store.set(({ notifications, unreadCount, load }) => ({
      notifications: notifications.filter((item) => item.id !== id),
      unreadCount: unreadCount - 1,
      load,
    }));
  const markAllRead = () => store.set({ notifications: [], unreadCount: 0, load: "done" });
  return { ...store, refresh() {}, markRead, markAllRead, open() {} };
}

const none = { notifications: [], unreadCount: 0 };
const inboxes = [
  inboxOf({}),
  inboxOf(none),
  inboxOf({ ...none, load: "waiting" }),
  inboxOf({ ...none, load: "failed" }),
];

const events: Pick<ActivityEvent, "type" | "message">[] = [
  { type: "job_submitted", message: "Staff Platform Engineer at Northwind Health" },
  { type: "interview_reminder", message: "Lumen Pay starts in 10 minutes." },
  {
    type: "profile_share_granted",
    message:
      "Backend, platform roles is shared with you: you can see it, apply with it, use its presets and join its interviews.",
  },
  { type: "credits_refreshed", message: "You have 40 tailor credits for today." },
];

function Gallery() {
  return (
    <main className="flex min-h-full items-start gap-6 p-6">
      <div className="flex flex-col gap-6">
        {inboxes.map((inbox, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they stay as they are
          <div key={index} className="w-96 overflow-hidden rounded-[12px] bg-raised shadow-float">
            <NotificationPanel inbox={inbox} onClose={() => {}} />
          </div>
        ))}
      </div>
      <DesktopNotificationSettings className="w-120 rounded-l bg-panel p-5" />
      <ActivityToastStack onOpenNotification={() => {}} />
      <NotificationInboxButton inbox={inboxes[0]} />
    </main>
  );
}

const mode = new URLSearchParams(location.search).get("mode") === "light" ? "light" : "dark";
applyAppearanceToDocument({ mode, colorTheme: "cyan" }, true, document.documentElement);
const container = document.getElementById("root");
if (container) {
  createRoot(container).render(
    <GlobalOverlayProvider>
      <Gallery />
    </GlobalOverlayProvider>,
  );
  setTimeout(() => {
    for (const [index, event] of events.entries()) {
      const actor = people[index % people.length];
      publishActivityEvent({
        ...event,
        ...actor,
        id: event.type,
        actorDisplayName: actor.actorUsername || "Kestrova",
        createdAt: now,
      });
    }
  }, 300);
}
