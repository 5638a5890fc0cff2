/*
 * Follows a session from sign-in through restart, expiry and sign-out, and checks which server and
 * client are used along the way. Each test first opens a window of its own, whose storage,
 * credentials and bridge it may replace, since the session code reads and writes there. A restart
 * is played by loading the modules anew while that window stays. After it, a test has to use the
 * functions that reopenWindow returns, because those imported at the top belong to the old copy
 * with its old memory.
 */
import { expect, it, vi } from "vitest";
import { testStorage } from "#lib/testStorage";
import {
  AUTH_SESSION_KEY,
  clearAuthSession,
  endExpiredSession,
  getAccessToken,
  getAuthSession,
  getCurrentSessionGroup,
  getCurrentSessionRoleLabel,
  patchAuthSession,
  rememberedEmail,
  restoreAuthSession,
  sessionEndText,
  storeAuthSession,
  subscribeAuthSession,
} from "./session";
import {
  BACKEND_CONFIG_KEY,
  getActiveSyncTarget,
  resolveSyncConfig,
  saveSyncConfig,
  setSyncConfigOverride,
} from "./syncConfig";
import { openTestWindow, testCredentials, testSession } from "./testWindow";

/** The page's code starts anew with what outlived the window. */
async function reopenWindow() {
  // Without this the import would hand back the loaded module, and the session would be found in
  // memory instead of being restored.
  vi.resetModules();
  const session = await import("./session");
  await session.restoreAuthSession();
  return session;
}

it("stays signed in over a restart, without the token in the page's storage", async () => {
  const { storage } = openTestWindow();
  storeAuthSession(testSession({ username: "", email: " ann@example.com ", serverUrl: " http://server// " }));
  expect(storage.getItem(AUTH_SESSION_KEY)).not.toContain("token-1");

  const { getAuthSession } = await reopenWindow();
  expect(getAuthSession()).toEqual(
    testSession({ username: "ann@example.com", email: "ann@example.com", serverUrl: "http://server" }),
  );
});

it("stays signed in on this machine's server when that had to take another port for the day", async () => {
  const usual = "http://127.0.0.1:8787";
  const bridge = {
    bootstrapSyncConfig: { clientId: "", serverUrl: usual, localServerUrl: undefined as string | undefined },
  };
  const { storage } = openTestWindow({ bridge });
  storeAuthSession(testSession({ serverUrl: usual }));
  // Two different ports in turn, then the usual one. Had the first day's port been stored,
  // fromStoredServerUrl would not recognise it on the second day and the session would point to a
  // dead address.
  for (const localServerUrl of ["http://127.0.0.1:50001", "http://127.0.0.1:50002", undefined]) {
    bridge.bootstrapSyncConfig.localServerUrl = localServerUrl;
    const { getAuthSession, patchAuthSession } = await reopenWindow();
    expect(getAuthSession()?.serverUrl).toBe(localServerUrl ?? usual);
    // Any change writes the record again, now from a session that holds the day's address, so it
    // has to be translated back.
    patchAuthSession({ fullName: "Ann" });
    expect(storage.getItem(AUTH_SESSION_KEY)).toContain(usual);
  }
});

it("never gives a token to another sign-in than its own", async () => {
  const credentials = testCredentials();
  const { storage } = openTestWindow({ credentials });
  storeAuthSession(testSession({ serverUrl: "http://old" }));
  const oldRecord = storage.getItem(AUTH_SESSION_KEY)!;
  storeAuthSession(testSession({ serverUrl: "http://new", accessToken: "token-2" }));
  // The application crashed before the page's storage was written to disk.
  storage.setItem(AUTH_SESSION_KEY, oldRecord);
  expect((await reopenWindow()).getAuthSession()).toBeNull();
});

it("takes the token out of a record that still holds one", async () => {
  const storage = testStorage({ [AUTH_SESSION_KEY]: testSession() });
  openTestWindow({ storage });
  await restoreAuthSession();
  expect(getAccessToken()).toBe("token-1");
  expect(storage.getItem(AUTH_SESSION_KEY)).not.toContain("token-1");
});

it("signs in also where nothing can be written", () => {
  // Both places refuse the write, so the session must live on in memory and the rejected promise
  // must not surface.
  openTestWindow({
    storage: testStorage({}, { isFull: true }),
    credentials: { ...testCredentials(), setAccessToken: () => Promise.reject(new Error("No keyring")) },
  });
  storeAuthSession(testSession());
  expect(getAccessToken()).toBe("token-1");
});

// The end is exclusive: at 1000 a session that expires at 1000 is over, and one with 1001 still
// counts. Zero means that it has no end.
it.each([
  [{ expiresAt: 1000 }, false],
  [{ expiresAt: 1001 }, true],
  [{ expiresAt: 0 }, true],
  [{ clientId: " " }, false],
  [{ serverUrl: "/" }, false],
  [{ accessToken: "" }, false],
])("a session with %j counts: %s", (fields, counts) => {
  openTestWindow();
  storeAuthSession(testSession(fields));
  expect(getAuthSession(1000) !== null).toBe(counts);
});

it("still knows whose session ended and why, but nothing of whoever signed out", async () => {
  openTestWindow();
  storeAuthSession(testSession({ expiresAt: 1000 }));
  endExpiredSession(1000);
  expect([rememberedEmail(), sessionEndText()]).toEqual([
    "ann@example.com",
    expect.stringMatching("expired"),
  ]);
  // Asked as of time 0, when an end at 1000 still lies ahead, so null shows that the session was
  // removed and not merely found too old.
  expect((await reopenWindow()).getAuthSession(0)).toBeNull();
  storeAuthSession(testSession());
  clearAuthSession();
  expect([rememberedEmail(), sessionEndText()]).toEqual(["", ""]);
});

it("tells the window of every change, and changes nothing when signed out", () => {
  openTestWindow();
  const seen: (string | null)[] = [];
  const stop = subscribeAuthSession(() => seen.push(getAccessToken()));
  expect(patchAuthSession({ orgId: "org-2" })).toBeNull();
  storeAuthSession(testSession());
  expect(patchAuthSession({ accessToken: "token-2" })).toMatchObject({
    accessToken: "token-2",
    orgId: "org-1",
  });
  clearAuthSession();
  stop();
  storeAuthSession(testSession());
  // Three entries only: the patch while signed out tells nobody, and the last sign-in comes after
  // stop.
  expect(seen).toEqual(["token-1", "token-2", null]);
});

it("names the open group and the user's role in it", () => {
  openTestWindow();
  const group = { id: "org-1", name: "Harbour", role: "application_support", managerClientId: "client-1" };
  storeAuthSession(testSession({ groups: [group] as never }));
  expect([getCurrentSessionGroup()?.name, getCurrentSessionRoleLabel()]).toEqual(["Harbour", "Group Owner"]);
  patchAuthSession({ orgId: "" });
  expect([getCurrentSessionGroup(), getCurrentSessionRoleLabel()]).toEqual([undefined, ""]);
});

it("finds the server and the client by their order", () => {
  const save = vi.fn(async () => ({ clientId: "", serverUrl: "" }));
  const bridge = {
    bootstrapSyncConfig: { clientId: "boot", serverUrl: " http://boot/ " },
    saveBootstrapSyncConfig: save,
  };
  const { storage, page } = openTestWindow({ bridge });
  const found = () => {
    const { clientId, serverUrl } = resolveSyncConfig();
    return [clientId, serverUrl];
  };
  expect(found()).toEqual(["boot", "http://boot"]);
  saveSyncConfig({ clientId: "kept", serverUrl: "http://kept/" });
  expect(save).toHaveBeenCalledWith({ clientId: "kept", serverUrl: "http://kept" });
  // The two fields are resolved apart: the bridge's client wins over the saved one, but the saved
  // server wins over the bridge's.
  expect(found()).toEqual(["boot", "http://kept"]);
  storeAuthSession(testSession());
  expect(found()).toEqual(["client-1", "http://127.0.0.1:1"]);

  setSyncConfigOverride({ clientId: "root", serverUrl: "http://root/" });
  expect(getActiveSyncTarget()).toEqual({ clientId: "root", serverUrl: "http://root" });
  // An override without a client is no override, so the session counts again.
  setSyncConfigOverride({ clientId: " ", serverUrl: "http://root" });
  expect(getActiveSyncTarget()).toEqual({ clientId: "client-1", serverUrl: "http://127.0.0.1:1" });

  // Takes away session, saved settings and bridge in turn, which leaves the usual address but no
  // client, and therefore no target.
  clearAuthSession();
  storage.removeItem(BACKEND_CONFIG_KEY);
  page.kestrova = {};
  expect(found()).toEqual(["", "http://127.0.0.1:8787"]);
  expect(getActiveSyncTarget()).toBeNull();
});
