import { expect, test, vi } from "vitest";
import { callServer } from "#client/backend/callServer";
import { windowEvents } from "#client/backend/environment";
import { requestJsonData } from "#client/backend/request";
import { clearAuthSession, patchAuthSession } from "#client/backend/session";
import { startOddServer } from "#client/backend/testWindow";
import { toggleColumnHidden } from "#lib/jobs/list/columns";
import { normalizeJobFeeds } from "#lib/jobs/list/feeds";
import { patchStore } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import { joinGroup, PASSWORD, startTestServer } from "../../../server/testing";
import { refreshOwnGroups } from "../groups/groups";
import { jobColumns } from "../jobs/list/columns";
import { jobFeeds } from "../jobs/list/feeds";
import { jobList } from "../jobs/list/jobList";
import { rows } from "../jobs/records/workingCopies";
import { appearance, setAppearanceMode } from "../navigation/appearance";
import { navigation, shownView } from "../navigation/navigation";
import { feed } from "../notifications/feed";
import { profileSelection, profiles } from "../profiles/profiles";
import { prompts } from "../prompts/prompts";
import { askPerson } from "../question";
import {
  applyServerUrl,
  connection,
  inWorkspace,
  offeredServerUrl,
  syncState,
  watchConnection,
} from "../session/connection";
import { session } from "../session/session";
import { signOut, switchOrganization } from "../session/signIn";
import { openRoot, until } from "../testing";
import { toast } from "../toast";
import { enterWorkspace, leaveWorkspace } from "./load";
import { appDataHydrated, workspacePhase } from "./phase";

const bySalary = { key: "salary", dir: "asc" } as const;
const callNobody = () =>
  watchConnection(() => callServer({ serverUrl: "http://127.0.0.1:1" }, "GET /api/workspace/profiles"));
const serverError = () => Response.json({ error: "Internal server error" }, { status: 500 });

test("the way somebody works follows them to another device", async () => {
  const { signUp, signIn, enter, openElsewhere, reload } = await openRoot();
  const mara = await signUp("Mara Lind");
  signIn(mara);
  await enter();
  patchStore(jobList, { sort: bySalary, pageSize: 20 });
  patchStore(navigation, { activeTab: "analytics" });
  setAppearanceMode("light");
  await signOut();
  expect(session.get()).toBeNull();
  expect(reload).toHaveBeenCalled();

  openElsewhere();
  expect(appearance.get().mode).toBe("dark");
  const login = { email: "mara.lind@example.com", password: PASSWORD };
  signIn({ ...mara, token: (await mara.ask("POST /api/auth/login", login)).token });
  expect(workspacePhase.get().workspaceEntered).toBe(false);
  await enter();
  expect(jobList.get()).toMatchObject({ sort: bySalary, pageSize: 20 });
  expect(navigation.get().activeTab).toBe("analytics");
  expect(appearance.get().mode).toBe("light");
});

test.each(["signs out", "has to sign in again"])(
  "nobody else gets the ways or the open question of a person who %s",
  async (end) => {
    const { signUp, signIn, enter, openElsewhere: openAgain } = await openRoot({ storage: testStorage() });
    const mara = await signUp("Mara Lind");
    signIn(mara);
    await enter();
    const seen = () => [jobFeeds.get(), jobColumns.get().layout];
    const defaults = seen();
    jobFeeds.set(normalizeJobFeeds([{ name: "Remote" }], 0));
    patchStore(jobColumns, { layout: toggleColumnHidden(jobColumns.get().layout, "salary") });
    const own = seen();
    const answer = askPerson({ title: "Delete the job?", text: "", confirmLabel: "Delete" });
    if (end === "signs out") {
      await signOut();
      openAgain();
    } else {
      clearAuthSession();
      signIn(mara);
      expect(seen()).toEqual(own);
      clearAuthSession();
    }
    expect(await answer).toBe(false);
    signIn(await signUp("Theo Almeida"));
    await enter();
    expect(seen()).toEqual(defaults);
  },
);

test("the feeds of one group stay there", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const [theo, mara] = [await signUp("Theo Almeida"), await signUp("Mara Lind")];
  const ownGroup = mara.orgId;
  await joinGroup(theo, mara);
  signIn(mara, { groups: (await mara.ask("GET /api/groups/mine")).groups });
  await enter();
  jobFeeds.set(normalizeJobFeeds([{ name: "Remote" }], 0));
  await switchOrganization(ownGroup);
  await until(appDataHydrated, (isOpen) => isOpen);
  expect(jobFeeds.get()).toEqual([]);
});

test("changes are saved together, and what the server sent is not sent back", async () => {
  const { signUp, signIn, enter, network, clock } = await openRoot();
  const mara = await signUp("Mara Lind");
  signIn(mara);
  // Nothing is saved while the profiles are shown.
  patchStore(navigation, { activeTab: "jobs" });
  await enter();
  clock.pass(10_000);
  expect(network.count("PUT /api/app-state")).toBe(0);
  for (const pageSize of [5, 20, 100]) {
    patchStore(jobList, { pageSize });
    clock.pass(1999);
  }
  expect(network.count("PUT /api/app-state")).toBe(0);
  clock.pass(1);
  const stored = async () => (await mara.ask("GET /api/app-state/settings")).state;
  await expect.poll(async () => (await stored()).pageSize).toBe(100);
  expect(network.count("PUT /api/app-state")).toBe(1);

  patchStore(jobList, { pageSize: 5 });
  leaveWorkspace();
  await expect.poll(async () => (await stored()).pageSize).toBe(5);
});

test("what could not be loaded is not replaced, and is shown once the server is back", async () => {
  const { signUp, signIn, enter, network, clock } = await openRoot();
  const mara = await signUp("Mara Lind");
  await mara.ask("PUT /api/app-state", { state: { pageSize: 100, activeTab: "jobs" } });
  signIn(mara);
  network.forget();
  network.fail();
  await enter();
  expect(workspacePhase.get().load).toBe("failed");
  expect(toast.get()?.variant).toBe("error");
  await until(connection, ({ isLost, connectionRetrying }) => isLost && !connectionRetrying);

  patchStore(jobList, { sort: bySalary });
  clock.pass(4999);
  expect(network.count("GET /health")).toBe(1);
  expect(network.count("PUT /api/app-state")).toBe(0);
  network.mend();
  clock.pass(1);
  await until(workspacePhase, ({ load }) => load === "done");
  expect(jobList.get()).toMatchObject({ pageSize: 100, sort: { key: "createdAt" } });
  expect(connection.get().isLost).toBe(false);
});

test("a server that stops answering while a workspace is entered is told of, and asked anew when it is back", async () => {
  const { signUp, signIn, network, clock } = await openRoot();
  signIn(await signUp("Mara Lind"));
  const held = network.hold("GET /api/workspace/profiles");
  enterWorkspace();
  const letGo = await held;
  network.fail((address) => (address === "GET /health" ? "cut" : undefined));
  clock.pass(10_000);
  await until(connection, ({ connectionRetrying }) => connectionRetrying);
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  expect(connection.get().isLost).toBe(true);
  network.mend();
  clock.pass(5000);
  await until(workspacePhase, ({ load }) => load === "done");
  letGo();
});

test("a server that fails at the workspace alone locks nobody out, and is not asked without a pause", async () => {
  const { signUp, signIn, enter, network, clock } = await openRoot();
  signIn(await signUp("Mara Lind"));
  network.fail((address) => (address.endsWith("/workspace/profiles") ? serverError() : undefined));
  network.forget();
  await enter();
  await until(connection, ({ isLost }) => !isLost);
  await until(workspacePhase, ({ load }) => load === "failed");
  expect(connection.get().isLost).toBe(false);

  await expect(callNobody()).rejects.toThrow();
  expect(connection.get()).toMatchObject({ isLost: true, connectionRetrying: false });
  expect(network.count("GET /health")).toBe(1);
  clock.pass(5000);
  await until(connection, ({ isLost }) => !isLost);
});

test("the session moves to another address only once one of our servers answers there", async () => {
  const { signUp, signIn, enter, network, url } = await openRoot();
  const stranger = await startOddServer((response) => response.end("{}"));
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail((_address, asked) => (asked.startsWith(url) ? "cut" : undefined));
  await expect(callNobody()).rejects.toThrow();
  const look = async (address: string) => {
    await until(connection, ({ connectionRetrying }) => !connectionRetrying);
    applyServerUrl(address);
    await until(connection, ({ connectionRetrying }) => !connectionRetrying);
    return connection.get();
  };
  for (const wrong of ["http://127.0.0.1:1", stranger.url]) {
    expect(await look(wrong)).toMatchObject({
      isLost: true,
      triedUrl: wrong,
      connectionRetryMessage: `No server of Kestrova answers at ${wrong}.`,
    });
    expect(session.get()?.serverUrl).toBe(url);
  }
  expect(stranger.requests.some(({ headers }) => headers.authorization)).toBe(false);

  const elsewhere = url.replace("127.0.0.1", "localhost");
  expect(await look(`${elsewhere.replace("http://", "")}/`)).toMatchObject({ isLost: false });
  expect(session.get()?.serverUrl).toBe(elsewhere);
  await until(workspacePhase, ({ load }) => load === "done");
});

test("another of our servers, which does not know the person, leads to its own sign-in page", async () => {
  vi.stubGlobal("localStorage", testStorage());
  const { signUp, signIn, enter, network, url } = await openRoot();
  const other = await startTestServer();
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail((_address, asked) => (asked.startsWith(url) ? "cut" : undefined));
  await expect(callNobody()).rejects.toThrow();
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  applyServerUrl(other.url);
  await until(session, (current) => current === null);
  expect(syncState.get().serverUrl).toBe(other.url);
});

test("a wrong address locks nobody out of the usual server", async () => {
  const { signUp, signIn, enter, network, url } = await openRoot();
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail();
  await expect(callNobody()).rejects.toThrow();
  await until(connection, ({ connectionRetrying }) => !connectionRetrying);
  network.mend();
  applyServerUrl("http://127.0.0.1:1/");
  await until(connection, ({ isLost }) => !isLost);
  expect(session.get()?.serverUrl).toBe(url);
});

test("whoever is not signed in is told that no server answers, and can name another", async () => {
  const bridge = { bootstrapSyncConfig: { clientId: "", serverUrl: "", namedServerUrl: "http://team" } };
  const { clock, network, openElsewhere, url } = await openRoot({ bridge });
  network.fail((_address, asked) => (asked.startsWith(url) ? undefined : "cut"));
  openElsewhere();
  const waits = () => new Promise((resolve) => setTimeout(resolve, 50));
  for (let second = 0; second < 10 && !connection.get().isLost; second++) {
    await waits();
    clock.pass(1000);
  }
  expect(connection.get().isLost).toBe(true);
  expect(offeredServerUrl()).toBe("http://team");
  // Whoever sees their mistake need not wait until it has failed.
  applyServerUrl("http://taem");
  applyServerUrl(url);
  await until(connection, ({ isLost }) => !isLost);
  expect(syncState.get().serverUrl).toBe(url);
});

test("another group shows nothing of the last one, and a new picture of oneself reloads nothing", async () => {
  const { signUp, signIn, enter, network } = await openRoot();
  const owner = await signUp("Theo Almeida");
  const mara = await signUp("Mara Lind");
  const ownGroup = mara.orgId;
  await joinGroup(owner, mara);
  await mara.enter(ownGroup);
  await mara.ask("PUT /api/workspace/profiles/p-1", { profile: { id: "p-1", name: "Backend" } });
  signIn(mara);
  await enter();
  expect(profileSelection.get().selectedProfileId).toBe("p-1");

  network.forget();
  patchAuthSession({ hasAvatar: true, avatarUpdatedAt: 5 });
  expect(network.count("GET /api/workspace/profiles")).toBe(0);
  expect(workspacePhase.get().load).toBe("done");

  rows.set([
    {
      id: "j-1",
      createdAt: "",
      jobLocations: [],
      url: "",
      jobDescription: "",
      includeInBatch: true,
      exportFormat: "pdf",
    },
  ]);
  patchStore(prompts, { promptLibraryLoaded: true });
  await switchOrganization(owner.orgId);
  expect([rows.get(), profiles.get()]).toEqual([[], []]);
  expect(prompts.get().promptLibraryLoaded).toBe(false);
  expect(workspacePhase.get()).toEqual({ workspaceEntered: true, load: "running" });
  await until(workspacePhase, ({ load }) => load === "done");
  expect(network.count("GET /api/workspace/profiles")).toBe(1);
  expect(profiles.get()).toEqual([]);
});

test("whoever was led to the jobs by their role stays there when the next role allows more", async () => {
  const { signUp, signIn, enter } = await openRoot();
  const [mara, theo] = [await signUp("Mara Lind"), await signUp("Theo Almeida")];
  await joinGroup(mara, theo);
  const becomes = async (role: string) => {
    await mara.ask(`PATCH /api/groups/${mara.orgId}/members/${theo.clientId}`, { role });
    await refreshOwnGroups();
  };
  signIn(theo);
  await enter();
  await becomes("job_search_specialist");
  expect(shownView.get()).toBe("jobs");
  await becomes("application_support");
  expect(shownView.get()).toBe("jobs");
});

test.each([
  [503, { code: "AI_BUSY" }, "/api/projects/p1/chats", false],
  [503, { code: "SYSTEM_UNHANDLED" }, "/api/ai/chat", false],
  [503, {}, "/api/jobs", true],
  [507, { error: "The disk is full." }, "/api/jobs", false],
])("a %d with %j at %s is a lost connection: %s", async (status, body, path, isLost) => {
  const { signUp, signIn, enter, network } = await openRoot();
  signIn(await signUp("Mara Lind"));
  await enter();
  network.fail((address) => (address.endsWith(path) ? Response.json(body, { status }) : "cut"));
  await expect(inWorkspace(({ serverUrl }) => requestJsonData(serverUrl + path))).rejects.toThrow();
  expect(connection.get().isLost).toBe(isLost);
});

test.each(["crashes", "is signed out by the server", "signs out while the server fails"])(
  "what was changed just before a window %s is saved beside what was changed elsewhere since",
  async (end) => {
    const storage = testStorage();
    const { signUp, signIn, enter, openElsewhere: openAgain, network } = await openRoot({ storage });
    const [mara, theo] = [await signUp("Mara Lind"), await signUp("Theo Almeida")];
    const feed = (name: string) => normalizeJobFeeds([{ id: name, name }], 0);
    const seen = () => [
      jobFeeds
        .get()
        .map(({ name }) => name)
        .toSorted(),
      jobList.get().pageSize,
      appearance.get().mode,
    ];
    signIn(mara);
    await enter();
    jobFeeds.set(feed("Lisbon"));
    setAppearanceMode("light");
    if (end === "is signed out by the server") clearAuthSession();
    if (end === "signs out while the server fails") {
      network.fail();
      await signOut();
      network.mend();
    }

    openAgain();
    signIn(theo);
    await enter();
    expect(seen()).toEqual([[], 10, "dark"]);
    const login = { email: "mara.lind@example.com", password: PASSWORD };
    mara.token = (await mara.ask("POST /api/auth/login", login)).token;
    await mara.ask("PUT /api/app-state", { state: { jobFilterFolders: feed("Porto"), pageSize: 20 } });
    openAgain();
    signIn(mara);
    await enter();
    expect(seen()).toEqual([["Lisbon", "Porto"], 20, "light"]);

    await signOut();
    expect(storage.getItem("kestrova.unsaved.v1")).toBe("{}");
  },
);

test("a setting that was changed without a line arrives when the line is back", async () => {
  const { signUp, signIn, enter, clock, network } = await openRoot();
  const mara = await signUp("Mara Lind");
  signIn(mara);
  await enter();
  await until(feed, ({ load }) => load === "done");
  network.fail();
  setAppearanceMode("light");
  clock.pass(700);
  await expect.poll(() => network.count("PATCH /api/auth/settings")).toBe(1);
  network.mend();
  windowEvents().dispatchEvent(new Event("online"));
  const stored = async () => (await mara.ask("GET /api/auth/settings")).settings.appearanceMode;
  await expect.poll(stored).toBe("light");
});
