import { expect, onTestFinished, test, vi } from "vitest";
import { windowEvents } from "#client/backend/environment";
import { subscribeActivityEvents } from "#client/notifications/activity";
import { patchStore } from "#lib/store";
import { joinGroup, type TestWindow } from "../../../server/testing";
import { askToJoin, groupPicker, refreshOwnGroups } from "../groups/groups";
import { jobsLoad } from "../jobs/list/shown";
import { rows } from "../jobs/records/workingCopies";
import { navigation } from "../navigation/navigation";
import { profileSelection, profiles } from "../profiles/profiles";
import { declineQuestion, openQuestion } from "../question";
import { access } from "../session/access";
import { CONNECTION_RETRY_DELAY_MS, connection } from "../session/connection";
import { session } from "../session/session";
import { switchOrganization } from "../session/signIn";
import { openRoot, until } from "../testing";
import { beforeLeaving } from "../workspace/leaving";
import { workspacePhase } from "../workspace/phase";
import { feed, markAllNotificationsRead, markNotificationRead, refreshNotifications } from "./feed";
import { notificationInbox, openNotification, railUnreadCountByOrgId } from "./inbox";

/** Theo's group and Mara's own, where Mara is signed in. What she is shown on the desktop is written down. */
async function openWorkspace() {
  const shown: string[] = [];
  class PageNotification {
    static permission = "granted";
    constructor(_: string, { body = "" }: NotificationOptions) {
      shown.push(body);
    }
  }
  vi.stubGlobal("Notification", PageNotification);
  const root = await openRoot();
  const theo = await root.signUp("Theo Almeida");
  const mara = await root.signUp("Mara Lind");
  const ownGroup = mara.orgId;
  await joinGroup(theo, mara);
  return { ...root, theo, mara, ownGroup, shown };
}

const everything = { canView: true, canApply: true };

async function share(owner: TestWindow, person: TestWindow, id: string): Promise<void> {
  await owner.ask(`PUT /api/workspace/profiles/${id}`, {
    profile: { id, name: id },
    profileShareSync: { profileId: id, shares: [{ collaboratorClientId: person.clientId, ...everything }] },
  });
}

/** As after sleep. */
const openStream = () => windowEvents().dispatchEvent(new Event("online"));

const isListed = (count: number) =>
  until(notificationInbox, ({ notifications }) => notifications.length === count);

test("what comes is told once; what waited before the sign-in is only counted", async () => {
  const { theo, mara, signIn, enter, shown } = await openWorkspace();
  const toasts: string[] = [];
  const end = subscribeActivityEvents(({ message }) => toasts.push(message));
  await share(theo, mara, "early");
  signIn(mara);
  await enter();
  await isListed(1);

  await share(theo, mara, "late");
  await until(profiles, (known) => known.length === 2);
  await vi.waitFor(() => expect(toasts).toHaveLength(1));
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  expect(toasts).toEqual([expect.stringContaining("You can use the profile “late” now.")]);
  expect(shown[0]).toContain("“late”");
  expect(notificationInbox.get()).toMatchObject({ unreadCount: 2, load: "done" });
  end();
});

test("the counts of every group stay right through reading and switching", async () => {
  const { theo, mara, ownGroup, signIn, enter, shown } = await openWorkspace();
  signIn(mara);
  await enter();
  for (const id of ["one", "two", "three"]) await share(theo, mara, id);
  const { notifications } = await isListed(3);
  expect(railUnreadCountByOrgId.get()).toEqual({ [theo.orgId]: 3 });

  await markNotificationRead(notifications[0].id);
  expect(railUnreadCountByOrgId.get()).toEqual({ [theo.orgId]: 2 });
  await switchOrganization(ownGroup);
  expect(notificationInbox.get()).toMatchObject({ notifications: [], unreadCount: 0 });
  await markAllNotificationsRead();
  expect(railUnreadCountByOrgId.get()).toEqual({ [theo.orgId]: 2 });

  await share(theo, mara, "four");
  await until(railUnreadCountByOrgId, (counts) => counts[theo.orgId] === 3);
  await vi.waitFor(() => expect(shown).toHaveLength(4));
  await switchOrganization(theo.orgId);
  await markAllNotificationsRead();
  expect(railUnreadCountByOrgId.get()).toEqual({});
});

test("a notification leads to its group and its profile, and is read then", async () => {
  const { theo, mara, ownGroup, signIn, enter } = await openWorkspace();
  await share(theo, mara, "first");
  await share(theo, mara, "second");
  signIn(mara);
  await enter();
  const { notifications } = await isListed(2);
  const second = notifications.find(
    ({ payload }) => (payload as { profileId: string }).profileId === "second",
  );
  await switchOrganization(ownGroup);
  await openNotification(second!);
  expect(session.get()?.orgId).toBe(theo.orgId);
  expect(navigation.get().activeTab).toBe("profiles");
  await until(profiles, (known) => known.length === 2);
  await until(profileSelection, ({ selectedProfileId }) => selectedProfileId === "second");
  await until(notificationInbox, ({ unreadCount }) => unreadCount === 1);
});

test("a notice that somebody declines to follow stays unread, wherever it leads", async () => {
  const { theo, mara, ownGroup, signIn, enter } = await openWorkspace();
  await share(theo, mara, "offered");
  signIn(mara);
  await enter();
  const { notifications } = await isListed(1);
  await switchOrganization(ownGroup);
  const isLive = { title: "Leave the call?", text: "", confirmLabel: "Leave" };
  onTestFinished(
    beforeLeaving(
      () => null,
      () => isLive,
    ),
  );
  for (const type of ["profile_share_granted", "org_caps_changed"]) {
    const opening = openNotification({ ...notifications[0], type });
    await until(openQuestion, Boolean);
    declineQuestion();
    await opening;
  }
  expect(railUnreadCountByOrgId.get()).toEqual({ [theo.orgId]: 1 });
});

test("what was only left out of the first list is no news when it comes up", async () => {
  const { mara, signIn, shown } = await openWorkspace();
  signIn(mara);
  await until(feed, ({ load }) => load === "done");
  const notice = (createdAt: number) => ({
    id: `n${createdAt}`,
    type: "credits_granted",
    body: `At ${createdAt}`,
    orgId: mara.orgId,
    createdAt,
  });
  feed.set((known) => ({ ...known, load: "waiting", streamNotifications: [] }));
  for (const times of [[20], [20, 10], [30, 20, 10]])
    feed.set((known) => ({ ...known, load: "done", streamNotifications: times.map(notice) }));
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  expect(shown[0]).toContain("At 30");
});

test("a new role holds at once", async () => {
  const { theo, mara, signIn, enter } = await openWorkspace();
  signIn(mara);
  await enter();
  expect(access.get().canCreateProfilesByRole).toBe(false);
  await theo.ask(`PATCH /api/groups/${theo.orgId}/members/${mara.clientId}`, { role: "profile_manager" });
  await until(access, ({ canCreateProfilesByRole }) => canCreateProfilesByRole);
});

test("whoever is taken out of a group finds themselves outside it, with one of their own before them", async () => {
  const { theo, mara, ownGroup, signIn, enter } = await openWorkspace();
  signIn(mara);
  await enter();
  await refreshOwnGroups();
  await until(feed, ({ load }) => load === "done");
  await theo.ask(`DELETE /api/groups/${theo.orgId}/members/${mara.clientId}`);
  await until(workspacePhase, ({ workspaceEntered }) => !workspaceEntered);
  expect(groupPicker.get().lostGroup).toBe("Theo Almeida's workspace");
  await until(session, (current) => current?.orgId === ownGroup);
});

test("whoever loses their only group finds themselves outside, and may ask to come back", async () => {
  const { theo, mara, ownGroup, signIn, enter } = await openWorkspace();
  const theosGroup = theo.orgId;
  await mara.enter(ownGroup);
  await joinGroup(mara, theo);
  await mara.ask(`PATCH /api/groups/${ownGroup}/members/${theo.clientId}`, { role: "owner" });
  await theo.ask(`DELETE /api/groups/${ownGroup}/members/${mara.clientId}`);
  await mara.enter(theosGroup);
  await theo.enter(theosGroup);

  signIn(mara);
  await enter();
  await refreshOwnGroups();
  await until(feed, ({ load }) => load === "done");
  await theo.ask(`DELETE /api/groups/${theosGroup}/members/${mara.clientId}`);
  await until(workspacePhase, ({ workspaceEntered }) => !workspaceEntered);
  expect(session.get()).toMatchObject({ orgId: "", groups: [] });
  await askToJoin(theosGroup);
  expect(groupPicker.get()).toMatchObject({ error: null });
});

test("an answer that is older than the stream's news takes nothing away", async () => {
  const { mara, signIn, network } = await openWorkspace();
  signIn(mara);
  await until(feed, ({ load }) => load === "done");
  network.fail((address) =>
    address === "GET /api/notifications" ? Response.json({ notifications: [] }) : undefined,
  );
  const refresh = refreshNotifications();
  patchStore(feed, { streamNotifications: [{ id: "n1", type: "chat_mention", orgId: mara.orgId }] });
  await refresh;
  expect(notificationInbox.get().unreadCount).toBe(1);
});

test("once the server answers again, the stream does not wait for its own next attempt", async () => {
  const { mara, signIn, enter, network, clock } = await openWorkspace();
  network.fail();
  signIn(mara);
  await enter();
  await until(connection, ({ isLost, connectionRetrying }) => isLost && !connectionRetrying);
  expect(network.count("GET /api/notifications/stream")).toBe(1);
  network.mend();
  clock.pass(CONNECTION_RETRY_DELAY_MS);
  await until(connection, ({ isLost }) => !isLost);
  await expect.poll(() => network.count("GET /api/notifications/stream")).toBe(2);
  await until(feed, ({ load }) => load === "done");
});

test("a stream that broke alone is back as soon as somebody turns to the window", async () => {
  const { mara, signIn, enter, network } = await openWorkspace();
  network.fail((address) => (address.endsWith("/stream") ? "cut" : undefined));
  signIn(mara);
  await enter();
  network.mend();
  expect(feed.get().load).toBe("waiting");
  const turnTo = () => windowEvents().dispatchEvent(new Event("focus"));
  await expect.poll(() => turnTo() && feed.get().load).toBe("done");
});

test("a job that was added while the stream was lost is there once it is back", async () => {
  const { theo, mara, signIn, enter, network } = await openWorkspace();
  signIn(mara);
  await enter();
  await until(feed, ({ load }) => load === "done");
  await until(jobsLoad, ({ remoteBusy }) => !remoteBusy);

  network.fail((address) => (address.endsWith("/stream") ? "cut" : undefined));
  openStream();
  const job = { id: "missed", url: "https://example.com/missed" };
  await theo.ask("POST /api/jobs", { job, analyzeJd: false });
  network.mend();
  openStream();
  await until(rows, ([first]) => first?.id === "missed");
});
