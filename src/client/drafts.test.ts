import { beforeEach, expect, test, vi } from "vitest";
import { testStorage } from "#lib/testStorage";
import { clearAuthSession, storeAuthSession } from "./backend/session";
import { beginDrafts, hasDraft, openDraft } from "./drafts";
import { subscribeToasts } from "./ui/toastBus";

const signIn = (clientId: string) =>
  storeAuthSession({
    username: clientId,
    email: `${clientId}@example.com`,
    fullName: clientId,
    clientId,
    serverUrl: "http://127.0.0.1:8787",
    accessToken: `token of ${clientId}`,
    orgId: "clinic",
    groups: [],
    expiresAt: null,
    hasAvatar: false,
    avatarUpdatedAt: null,
  });

const startAgain = (now = Date.now()) => beginDrafts(now);

beforeEach(() => {
  vi.stubGlobal("localStorage", testStorage());
  startAgain();
  signIn("ana");
});

const EMPTY = { notes: "", link: "" };

test("what is typed is there after a crash, for its writer alone, until it is saved or given up", () => {
  const draft = openDraft("interview", EMPTY);
  draft.set({ ...EMPTY, notes: "Bring the laptop." });
  startAgain();
  expect(openDraft("interview", EMPTY).get().notes).toBe("Bring the laptop.");

  clearAuthSession();
  expect(openDraft("interview", EMPTY).get()).toEqual(EMPTY);
  signIn("ben");
  expect(openDraft("interview", EMPTY).get()).toEqual(EMPTY);
  signIn("ana");
  expect(hasDraft("interview")).toBe(true);

  openDraft("interview", EMPTY).end();
  expect(openDraft("interview", EMPTY).get()).toEqual(EMPTY);
  startAgain();
  expect(hasDraft("interview")).toBe(false);
  expect(openDraft("interview", EMPTY).get()).toEqual(EMPTY);
});

test("a draft takes back nothing that others changed meanwhile", () => {
  const seen = { time: "10:00", notes: "", link: "" };
  openDraft("interview", seen).set({ ...seen, notes: "Bring the laptop.", link: "meet.test/me" });
  startAgain();

  const draft = openDraft("interview", { time: "11:00", notes: "", link: "meet.test/them" });
  expect(draft.get()).toEqual({ time: "11:00", notes: "Bring the laptop.", link: "meet.test/me" });
  // Made from the old link, it is asked about when it is saved.
  expect(draft.base()).toEqual({ time: "11:00", notes: "", link: "" });
});

test("after a save, what was typed meanwhile stays, also in a form that was opened again", () => {
  const draft = openDraft("interview", EMPTY);
  const sent = { ...EMPTY, notes: "Bring the laptop." };
  draft.set(sent);
  const opened = openDraft("interview", EMPTY);
  opened.set({ ...sent, link: "meet.test/me" });
  draft.end(sent);
  expect(opened.get()).toEqual({ ...sent, link: "meet.test/me" });
  expect(opened.base()).toEqual(sent);

  const saved = opened.get();
  draft.end(saved);
  expect(opened.get()).toEqual(saved);
  startAgain();
  expect(hasDraft("interview")).toBe(false);
});

test("a draft whose save was never confirmed, or that was given up meanwhile, does not come back over what is stored", () => {
  const draft = openDraft("interview", EMPTY);
  const sent = { ...EMPTY, notes: "Bring the laptop." };
  draft.set(sent);
  openDraft("interview", sent);
  expect(openDraft("interview", { ...sent, notes: "Bring nothing." }).get().notes).toBe("Bring nothing.");

  draft.set(sent);
  draft.end();
  draft.end(sent);
  expect(draft.get()).toEqual(sent);
  expect(hasDraft("interview")).toBe(false);
});

test("what is sent again after a quit is the same thing, but not the next one written over it", () => {
  const draft = openDraft("interview", EMPTY);
  draft.set({ ...EMPTY, notes: "Bring the laptop." });
  expect(draft.sentAs("first")).toBe("first");
  startAgain();
  // What nobody typed may change by itself.
  const again = openDraft("interview", { ...EMPTY, link: "meet.test/me" });
  expect(again.sentAs("second")).toBe("first");

  again.set({ ...EMPTY, notes: "Bring nothing." });
  expect(again.sentAs("second")).toBe("second");
  again.end();
  expect(again.sentAs("third")).toBe("third");
});

test("a form that was only looked at takes no room on the device, nor does one that is as it was", () => {
  const draft = openDraft("interview", EMPTY);
  expect(localStorage.length).toBe(1);
  draft.set({ ...EMPTY, notes: "Bring the laptop." });
  expect(localStorage.length).toBe(2);
  draft.set({ ...EMPTY });
  expect(localStorage.length).toBe(1);
});

test("what nobody has touched for a season is cleared away", () => {
  const day = 24 * 60 * 60 * 1000;
  const now = Date.now();
  const written = { ...EMPTY, notes: "Bring the laptop." };
  openDraft("interview", EMPTY).set(written);
  startAgain(now + 89 * day);
  expect(openDraft("interview", EMPTY).get()).toEqual(written);
  startAgain(now + 181 * day);
  expect(hasDraft("interview")).toBe(false);
});

test("a full device is told of once, and the window still has the text", () => {
  vi.stubGlobal("localStorage", testStorage({}, { isFull: true }));
  const told = vi.fn();
  const stop = subscribeToasts(told);
  const draft = openDraft("interview", EMPTY);
  draft.set({ ...EMPTY, notes: "B" });
  draft.set({ ...EMPTY, notes: "Br" });
  expect(told).toHaveBeenCalledTimes(1);
  expect(openDraft("interview", EMPTY).get().notes).toBe("Br");
  stop();
});
