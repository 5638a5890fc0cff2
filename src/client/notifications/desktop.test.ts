/*
 * Sends notices through two kinds of window: one with a bridge that records what it is asked to
 * show, and one whose page has a Notification class of its own. Each test opens its window first,
 * then sends notices directly, from the inbox or as an activity event. Showing is asynchronous, so
 * the tests wait for a call, or let pending work run before they check that nothing came.
 */
import { expect, it, vi } from "vitest";
import type { KestrovaBridge } from "#bridge";
import { openTestWindow } from "#client/backend/testWindow";
import { publishActivityEvent } from "./activity";
import { deliverSystemNotification } from "./desktop";
import { notifyInboxItem } from "./notices";

/**
 * The title repeats the key, so the titles shown tell which requests came through and in what
 * order.
 */
const request = (dedupeKey: string, onClick?: () => void) => ({
  dedupeKey,
  title: dedupeKey,
  body: "",
  onClick,
});

function openDesktop({ supported = true, show = vi.fn(async () => ({ ok: true })) } = {}) {
  const clicks: Parameters<KestrovaBridge["onSystemNotificationClick"]>[0][] = [];
  const bridge: Partial<KestrovaBridge> = {
    getNotificationSupport: async () => ({ supported, permission: supported ? "granted" : "denied" }),
    showSystemNotification: show,
    onSystemNotificationClick(listener) {
      clicks.push(listener);
      return () => {};
    },
  };
  openTestWindow({ bridge });
  const shown = () =>
    show.mock.calls.map(([notice]: unknown[]) => notice as { title: string; clickToken: string });
  // There is a listener to call only once the code under test has registered one, so click after a
  // notice was shown.
  return { show, shown, click: (clickToken: string) => clicks[0]({ clickToken }) };
}

/** A page with notifications of its own, where the person answers the question for permission. */
function openBrowser(permission: NotificationPermission = "default") {
  openTestWindow();
  const shown: string[] = [];
  const answers: ((answer: NotificationPermission) => void)[] = [];
  class PageNotification {
    static permission = permission;
    static requestPermission = () =>
      new Promise((resolve) => {
        // Keeps the question open until the test answers it; the permission is set before the
        // promise resolves, so both agree.
        answers.push((answer) => {
          PageNotification.permission = answer;
          resolve(answer);
        });
      });
    constructor(title: string) {
      shown.push(title);
    }
  }
  vi.stubGlobal("Notification", PageNotification);
  return { shown, answers };
}

it("tells an event and its entry in the inbox once, and leads from its click", async () => {
  const { shown, click } = openDesktop();
  const open = vi.fn();
  notifyInboxItem({ id: "n1", type: "chat_mention", title: "Entry" }, open);
  const event = { id: "a1", type: "chat_mention", message: "Event", actorClientId: "c1", createdAt: 0 };
  // The notificationId ties this event to the inbox entry n1, which came first and so gives the
  // notice its title.
  publishActivityEvent({ ...event, notificationId: "n1" });
  await vi.waitFor(() => expect(shown()).toHaveLength(1));
  const [{ title, clickToken }] = shown();
  expect(title).toBe("Entry");
  // An unknown token must open nothing, and neither must the second click on the same notice.
  click("unknown");
  click(clickToken);
  click(clickToken);
  expect(open).toHaveBeenCalledTimes(1);
  // With this one there are two notices in all, so the event added none of its own.
  notifyInboxItem({ id: "n2", type: "chat_mention", title: "Next" });
  await vi.waitFor(() => expect(shown()).toHaveLength(2));
});

it("tells again what nobody could be shown", async () => {
  const show = vi.fn(async () => ({ ok: true })).mockRejectedValueOnce(new Error("No service"));
  openDesktop({ show });
  deliverSystemNotification(request("late"));
  await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(1));
  // Lets the rejection be dealt with before the same key is sent again.
  await new Promise(setImmediate);
  deliverSystemNotification(request("late"));
  await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(2));
});

it("asks once for permission, and shows what waited for it in its order", async () => {
  const { shown, answers } = openBrowser();
  for (const key of ["a", "b", "a", "c"]) deliverSystemNotification(request(`page ${key}`));
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  // "default" decides nothing: the waiting notices are kept, and the next request asks again.
  answers[0]("default");
  await new Promise(setImmediate);
  expect(shown).toEqual([]);
  deliverSystemNotification(request("page d"));
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]("granted");
  await vi.waitFor(() => expect(shown).toEqual(["page a", "page b", "page c", "page d"]));
});

it("is silent where the person said no", async () => {
  const { shown, answers } = openBrowser("denied");
  deliverSystemNotification(request("unwanted"));
  await new Promise(setImmediate);
  expect([shown, answers]).toEqual([[], []]);
});
