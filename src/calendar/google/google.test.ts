import { afterEach, expect, test, vi } from "vitest";
import { createStore } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import { createGoogleAccounts } from "./accounts";
import { readGmailThread, readGoogleEvent, readGoogleStatus } from "./client";
import { createInbox } from "./inbox";
import { formatMailDate, gmailPagingSummary, gmailThreadWebUrl } from "./mail";
import { readGoogleStatusCache, writeGoogleStatusCache } from "./memory";
import { startGmailUnreadNotifier } from "./notifier";

const ANN = { serverUrl: "http://sync.test", clientId: "ann" };

/** A window whose server answers as told, and whose clock moves when it is told to. */
function openWindow(answer: (address: URL) => object) {
  const desktop = { openExternal: vi.fn(), showSystemNotification: vi.fn() };
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval", "clearTimeout", "clearInterval"] });
  vi.stubGlobal("window", Object.assign(new EventTarget(), { kestrova: desktop }));
  vi.stubGlobal("sessionStorage", testStorage());
  vi.stubGlobal("fetch", async (url: string) => Response.json(answer(new URL(url))));
  return desktop;
}

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("what an answer lacks gets its default, and what cannot be told apart is dropped", () => {
  expect(readGoogleStatus({ connected: true, googleEmail: " Ann@Home.test " }).accounts).toMatchObject([
    { id: "legacy:ann@home.test", googleEmail: "Ann@Home.test" },
  ]);
  expect(readGoogleStatus({ accounts: [{ id: "a" }, null] })).toEqual({ connected: false, accounts: [] });
  expect(readGoogleEvent({ id: "e", startIso: "2026", googleEmail: "A@b" })).toMatchObject([
    { summary: "(No title)", integrationId: "legacy:a@b" },
  ]);
  expect(readGoogleEvent({ id: "e", startIso: "2026" })).toEqual([]);
  expect(readGmailThread({ id: "t", labelIds: ["UNREAD", " ", 7] })).toMatchObject([
    {
      unread: true,
      labelIds: ["UNREAD"],
      fromName: "Unknown sender",
      subject: "(No subject)",
      messageCount: 1,
    },
  ]);
});

test("the next person at this window sees no foreign address, and a mail opens in its own account", () => {
  openWindow(() => ({}));
  writeGoogleStatusCache(ANN, readGoogleStatus({ accounts: [{ id: "a", googleEmail: "ann@home.test" }] }));
  expect(readGoogleStatusCache({ ...ANN, serverUrl: " HTTP://sync.test" })?.accounts).toHaveLength(1);
  expect(readGoogleStatusCache({ ...ANN, clientId: "bo" })).toBeNull();
  expect(gmailThreadWebUrl({ id: "t/1", googleEmail: "ann@work.test" })).toContain(
    "?authuser=ann%40work.test#inbox/t%2F1",
  );
});

test("a connection that nobody answers is given up after three minutes", async () => {
  const polls = vi.fn(() => ({ status: "expired" }));
  const desktop = openWindow(({ pathname }) =>
    pathname.endsWith("/start") ? { ok: true, authUrl: "https://consent.test", state: "s" } : polls(),
  );
  const accounts = createGoogleAccounts(createStore(ANN));
  await accounts.connect();
  expect(desktop.openExternal).toHaveBeenCalledWith("https://consent.test");
  await vi.advanceTimersByTimeAsync(179_000);
  expect(accounts.card.get()).toMatchObject({ work: "connecting", error: null });
  await vi.advanceTimersByTimeAsync(1000);
  expect(accounts.card.get()).toMatchObject({ work: null, error: "Google connect timed out. Try again." });
  polls.mockClear();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(polls).not.toHaveBeenCalled();
});

test("only mail that arrives while the calendar is open is announced, and once", async () => {
  const threads = [{ id: "old", fromName: "Jana", subject: "Before", date: "" }];
  const desktop = openWindow(() => ({ threads }));
  const stop = startGmailUnreadNotifier(ANN);
  await vi.waitFor(() =>
    expect(sessionStorage.getItem("kestrova.gmail-unread-seen.v1:http://sync.test:ann")).toContain("old"),
  );
  threads.push(
    { id: "moved-up", fromName: "Theo", subject: "Unread for years", date: "2020-03-05T09:00:00Z" },
    { id: "new", fromName: "Jana", subject: "Your offer", date: new Date().toISOString() },
  );
  await vi.advanceTimersByTimeAsync(180_000);
  await vi.waitFor(() => expect(desktop.showSystemNotification).toHaveBeenCalled());
  stop();
  expect(desktop.showSystemNotification.mock.calls).toMatchObject([
    [{ title: "New unread email", body: "Jana: Your offer" }],
  ]);
});

test("a page of mail that has become empty gives way to the one before", async () => {
  openWindow(({ searchParams }) =>
    searchParams.get("pageToken") ? { threads: [] } : { threads: [{ id: "t1" }], nextPageToken: "2" },
  );
  const inbox = createInbox(ANN.serverUrl, "a", null);
  await inbox.loadPage(0);
  await inbox.loadPage(1);
  expect(inbox.state.get()).toMatchObject({ pageIndex: 0, threads: [{ id: "t1" }], isLoading: false });
});

test("a page of the inbox that is worked through gives way to the mail that is left", async () => {
  let unread = ["t1", "t2"];
  openWindow(({ pathname }) => {
    if (pathname.endsWith("/trash")) unread = unread.slice(1);
    return { threads: unread.slice(0, 1).map((id) => ({ id })), threadsUnread: unread.length };
  });
  const inbox = createInbox(ANN.serverUrl, "a", null);
  await inbox.loadPage(0);
  await inbox.trash("t1");
  expect(inbox.state.get()).toMatchObject({ threads: [{ id: "t2" }], threadsUnread: 1 });
  await inbox.trash("t2");
  expect(inbox.state.get().threads).toEqual([]);
});

test.each([
  [
    { totalUnreadThreads: 25, pageIndex: 2, threadsOnPage: 5, hasNextPage: false },
    { rangeStart: 21, rangeEnd: 25, totalPages: 3 },
  ],
  [
    { totalUnreadThreads: 0, pageIndex: 0, threadsOnPage: 10, hasNextPage: true },
    { threadTotal: 11, totalPages: 2 },
  ],
  [
    { totalUnreadThreads: 0, pageIndex: 1, threadsOnPage: 0, hasNextPage: false },
    { threadTotal: 0, hasRange: false },
  ],
])("the inbox counts %j as %j", (page, summary) => {
  expect(gmailPagingSummary({ ...page, pageSize: 10 })).toMatchObject(summary);
});

test("a mail has the day and the hour that the calendar shows", () => {
  const now = new Date("2026-03-02T09:00Z");
  const tell = (timeZone: string) => formatMailDate("2026-03-01T16:30Z", now, timeZone);
  expect([tell("Asia/Tokyo"), tell("Europe/Berlin")]).toEqual([
    expect.stringContaining("1:30"),
    expect.not.stringContaining(":"),
  ]);
});
