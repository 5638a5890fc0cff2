import { mkdtemp, readdir, readFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { call, type Json, signUp, startTestServer, type TestWindow } from "../../testing";
import { CALENDAR_SCOPE } from "./door";
import { startTestGoogle, type TestMail } from "./testGoogle";

const GOOGLE = "/api/integrations/google";
const GMAIL = "/api/integrations/gmail";
const WEEK = "timeMin=2026-03-01T08:00:00Z&timeMax=2026-03-08T08:00:00Z";

const mail = (id: string, at: number): TestMail => ({
  id,
  at,
  from: '"Lee, Jana" <jana@tide.test>',
  subject: `About ${id}`,
  labelIds: ["INBOX", "UNREAD"],
});
const event = (id: string, start: string) => ({
  id,
  summary: id,
  start: { dateTime: start },
  end: { dateTime: start },
});

async function start() {
  const google = await startTestGoogle({
    "ann@home.test": {
      events: [
        event("dentist", "2026-03-02T10:00:00+01:00"),
        { ...event("called-off", "2026-03-03T10:00:00Z"), status: "cancelled" },
        {
          ...event("declined", "2026-03-03T11:00:00Z"),
          attendees: [
            { email: "jana@tide.test", responseStatus: "accepted" },
            { email: "ann@home.test", self: true, responseStatus: "declined" },
          ],
        },
        { ...event("Home", "2026-03-03T09:00:00Z"), eventType: "workingLocation" },
        { id: "holiday", start: { date: "2026-03-04" }, end: { date: "2026-03-05" } },
        event("next-week", "2026-03-08T09:00:00Z"),
        { id: 7, start: "nonsense" },
      ],
      mail: [mail("a3", 3000), mail("a2", 2000), mail("a1", 1000)],
    },
    "ann@work.test": { events: [event("standup", "2026-03-02T09:00:00Z")], mail: [mail("w1", 2500)] },
  });
  onTestFinished(google.stop);
  const folder = await mkdtemp(join(tmpdir(), "kestrova-server-"));
  const server = await startTestServer({
    folder,
    google: { ...google.settings, keyFile: join(folder, "google.key") },
  });
  const ann = await signUp(server.url, "Ann Lee");
  const begin = (person: TestWindow) => person.ask(`POST ${GOOGLE}/connect/start`, { addAccount: true });
  const poll = async (state: string) =>
    (await call(server.url, `GET ${GOOGLE}/connect/poll?state=${state}`)).body;
  const link = async (email: string): Promise<string> => {
    await google.consent((await begin(ann)).authUrl, email);
    const { accounts } = await ann.ask(`GET ${GOOGLE}/status`);
    return accounts.find(({ googleEmail }: Json) => googleEmail === email).id;
  };
  return { google, server, ann, begin, poll, link };
}

const idsOf = (items: Json[]) => items.map(({ id }) => id);

test("with nothing set up, connecting says so and nothing is connected", async () => {
  const ann = await signUp((await startTestServer()).url, "Ann Lee");
  expect((await ann.ask(`POST ${GOOGLE}/connect/start`, {})).error).toContain(
    "Google is not set up on this server",
  );
  expect(await ann.ask(`GET ${GOOGLE}/status`)).toEqual({ connected: false, accounts: [] });
  expect(await ann.ask(`GET ${GOOGLE}/calendar/events?${WEEK}`)).toEqual({ events: [] });
});

test("an account is linked once for one person, its token is never readable, and disconnecting revokes it", async () => {
  const { google, server, ann, begin, poll, link } = await start();
  const { authUrl, state } = await begin(ann);
  expect(authUrl).not.toContain(state);
  expect(await poll(state)).toEqual({ status: "pending" });
  expect(await google.consent(authUrl, "ann@home.test")).toContain("ann@home.test is connected");
  expect(await google.consent(authUrl, "ann@work.test")).toContain("has ended");
  expect(await poll(state)).toEqual({ status: "linked", googleEmail: "ann@home.test" });
  expect(await poll(state)).toEqual({ status: "expired" });

  const status = await ann.ask(`GET ${GOOGLE}/status`);
  expect(status.accounts).toMatchObject([{ googleEmail: "ann@home.test", calendarSyncEnabled: true }]);
  const files = (await readdir(server.folder)).map((name) => readFile(join(server.folder, name), "latin1"));
  const [token] = google.refreshTokens.keys();
  expect(
    [JSON.stringify(status), ...server.printed, ...(await Promise.all(files))].some((text) =>
      text.includes(token),
    ),
  ).toBe(false);

  const ofAnn = `integrationId=${status.accounts[0].id}`;
  const bo = await signUp(server.url, "Bo Park");
  expect((await bo.ask(`GET ${GOOGLE}/status`)).accounts).toEqual([]);
  expect((await bo.call(`GET ${GMAIL}/threads?${ofAnn}`)).status).toBe(404);
  expect((await bo.call(`DELETE ${GOOGLE}/disconnect?${ofAnn}`)).status).toBe(404);

  await link("ann@work.test");
  await ann.ask(`DELETE ${GOOGLE}/disconnect?${ofAnn}`);
  expect([...google.refreshTokens.values()]).toEqual(["ann@work.test"]);
  google.stop();
  expect((await ann.call(`DELETE ${GOOGLE}/disconnect`)).body.error).toContain("Google does not answer");
  expect((await ann.ask(`GET ${GOOGLE}/status`)).accounts).toMatchObject([{ googleEmail: "ann@work.test" }]);
});

test("whoever comes back from Google is told whose account will get their mail, before anything is opened", async () => {
  const { google, server, ann, begin, poll } = await start();
  const { authUrl, state } = await begin(ann);
  expect(await google.consent(authUrl, "ann@work.test", null)).toContain("ann.lee@example.com");
  expect([google.refreshTokens.size, (await poll(state)).status]).toEqual([0, "pending"]);

  const second = await begin(ann);
  expect(await google.consent(second.authUrl, "ann@work.test", "no")).toContain("not granted");
  expect((await poll(second.state)).status).toBe("error");
  const third = await begin(ann);
  const page = await google.consent(third.authUrl, "ann@work.test", null);
  const form = new URLSearchParams({ page: /value="(.*?)"/.exec(page)?.[1] ?? "", answer: "yes" });
  const elsewhere = { method: "POST", body: form, headers: { "Sec-Fetch-Site": "cross-site" } };
  expect((await fetch(`${server.url}${GOOGLE}/callback`, elsewhere)).status).toBe(403);
  expect((await ann.ask(`GET ${GOOGLE}/status`)).connected).toBe(false);
});

test("Google is told the address that the server printed, also by a window that says localhost", async () => {
  const { server, ann } = await start();
  const url = server.url.replace("127.0.0.1", "localhost");
  const { body } = await call(url, `POST ${GOOGLE}/connect/start`, {}, ann.headers());
  expect(new URL(body.authUrl).searchParams.get("redirect_uri")).toBe(`${server.url}${GOOGLE}/callback`);
});

test("an attempt that is declined, cancelled or answered with another attempt's code links nothing", async () => {
  const { google, server, ann, begin, poll } = await start();
  const declined = await begin(ann);
  await google.consent(declined.authUrl, null);
  expect(await poll(declined.state)).toMatchObject({
    status: "error",
    error: expect.stringContaining("not granted"),
  });

  const cancelled = await begin(ann);
  await call(server.url, `POST ${GOOGLE}/connect/cancel`, { state: cancelled.state });
  expect(await google.consent(cancelled.authUrl, "ann@home.test")).toContain("has ended");

  const forged = await begin(ann);
  await google.consent(forged.authUrl.replace("code_challenge=", "code_challenge=x"), "ann@home.test");
  expect((await poll(forged.state)).error).toContain("did not confirm");
  expect((await ann.ask(`GET ${GOOGLE}/status`)).connected).toBe(false);
});

test("the events of all accounts come together, and one that fails hides no other", async () => {
  const { google, ann, link } = await start();
  const [home] = [await link("ann@home.test"), await link("ann@work.test")];
  const events = async () => (await ann.ask(`GET ${GOOGLE}/calendar/events?${WEEK}`)).events;
  expect(await events()).toMatchObject([
    { id: "dentist", integrationId: home, startIso: "2026-03-02T09:00:00.000Z", allDay: false },
    { id: "holiday", startIso: "2026-03-04T00:00:00.000Z", allDay: true },
    { id: "standup", googleEmail: "ann@work.test" },
  ]);

  // The person takes the access back at Google; the other account's token merely runs out.
  google.refreshTokens.delete([...google.refreshTokens.keys()][0]);
  google.accessTokens.clear();
  const problems = async () =>
    (await ann.ask(`GET ${GOOGLE}/status`)).accounts.map(({ error }: Json) => error);
  expect(await problems()).toEqual([expect.stringContaining("Connect this account again"), ""]);
  expect(idsOf(await events())).toEqual(["standup"]);
  const refusal = await ann.call(`GET ${GMAIL}/unread-count?integrationId=${home}`);
  expect(refusal).toMatchObject({
    status: 403,
    body: { error: expect.stringContaining("Connect this account again") },
  });
  expect(await problems()).toEqual([refusal.body.error, ""]);
  expect(await link("ann@home.test")).toBe(home);
  expect(await problems()).toEqual(["", ""]);
  google.accounts["ann@work.test"].isDown = true;
  expect(idsOf(await events())).toEqual(["dentist", "holiday"]);

  google.accounts["ann@work.test"] = { events: [], mail: [], withheld: CALENDAR_SCOPE };
  await link("ann@work.test");
  expect(await problems()).toEqual([
    "",
    expect.stringContaining("calendar of ann@work.test was not granted"),
  ]);
});

test("what only the server's owner can put right is told apart", async () => {
  const { google, ann, begin, poll, link } = await start();
  await link("ann@home.test");
  const refusal = async () => (await ann.call(`GET ${GMAIL}/unread-count`)).body.error;
  google.accounts["ann@home.test"].refusal = "accessNotConfigured";
  expect(await refusal()).toContain("must enable the Gmail");
  google.accounts["ann@home.test"].refusal = "userRateLimitExceeded";
  expect(await refusal()).toContain("used up");
  google.client.clientSecret = "another one since";
  google.accessTokens.clear();
  expect(await refusal()).toContain("client id and secret");
  const { authUrl, state } = await begin(ann);
  await google.consent(authUrl, "ann@work.test");
  expect((await poll(state)).error).toContain("client id and secret");
});

test("unread mail is listed page by page, read and thrown away, each thread in its own mailbox", async () => {
  const { ann, link } = await start();
  const ofHome = `integrationId=${await link("ann@home.test")}`;
  await link("ann@work.test");
  const threads = (query: string) => ann.ask(`GET ${GMAIL}/threads?labelId=UNREAD&${query}`);

  const first = await threads(`maxResults=2&${ofHome}`);
  expect(first).toMatchObject({ unreadThreadsTotal: 3, threads: [{ id: "a3" }, { id: "a2" }] });
  expect(first.threads[0]).toMatchObject({
    fromName: "Lee, Jana",
    fromEmail: "jana@tide.test",
    subject: "About a3",
  });
  expect(idsOf((await threads(`maxResults=2&${ofHome}&pageToken=${first.nextPageToken}`)).threads)).toEqual([
    "a1",
  ]);

  await ann.ask(`POST ${GMAIL}/threads/a3/mark-read?${ofHome}`);
  await ann.ask(`POST ${GMAIL}/threads/a1/trash?${ofHome}`);
  expect((await ann.call(`POST ${GMAIL}/threads/a2/trash`)).status).toBe(400);
  expect((await ann.call(`POST ${GMAIL}/threads/..%2Fthreads%2Fa2/trash?${ofHome}`)).status).toBe(404);
  expect((await threads("maxResults=20")).threads).toMatchObject([
    { id: "w1", googleEmail: "ann@work.test" },
    { id: "a2", googleEmail: "ann@home.test" },
  ]);
  expect(await ann.ask(`GET ${GMAIL}/unread-count`)).toEqual({ threadsUnread: 2, messagesUnread: 2 });
});
