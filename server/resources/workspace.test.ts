/*
 * Signs up two people, Ann and Bo, puts them in one group and checks over HTTP what each of them
 * sees of settings, prompts and notifications. Each test begins with startWorkspace, which leaves
 * Ann with profile p1 and Bo without a share of it. The tests then act through the windows of
 * both: "ask" where the answer itself is wanted, "call" where a status or an error code is
 * checked. Within a test the steps build on each other, so their order matters.
 */
import { expect, test } from "vitest";
import type { PromptPreset } from "#lib/records/prompts";
import {
  call,
  joinGroup,
  openWindow,
  shareProfile,
  signUp,
  signUpForm,
  startTestServer,
  type TestWindow,
} from "../testing";

/**
 * Bo is in the group but has no right to p1 yet. Tests that need one call shareProfile themselves,
 * so the refusal before it can be checked, too.
 */
async function startWorkspace() {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend" } });
  return { url, ann, bo };
}

test("a workspace is found as each person left it", async () => {
  const { ann, bo } = await startWorkspace();
  // Two values are wrong on purpose: a number as sortKey and an unknown navLayout. The one has to
  // be dropped and the other to come back as "left", while the good fields of the same request are
  // kept.
  const state = {
    selectedProfileId: "p1",
    selectedProfileIds: ["p1"],
    pageSize: 20,
    sortKey: 7,
    navLayout: "top",
  };
  await ann.ask("PUT /api/app-state?response=minimal", { state });
  expect((await ann.ask("GET /api/app-state/settings")).state).toMatchObject({
    selectedProfileId: "p1",
    pageSize: 20,
    navLayout: "left",
    promptLibraryIncluded: false,
  });
  expect((await ann.ask("GET /api/app-state/settings")).state).not.toHaveProperty("sortKey");
  expect((await ann.ask("GET /api/workspace/profiles")).state.selectedProfileIds).toEqual(["p1"]);
  expect((await bo.ask("GET /api/app-state/settings")).state).not.toHaveProperty("pageSize");
});

test("prompts belong to the profile: teammates use them, and star their own choice", async () => {
  const { ann, bo } = await startWorkspace();
  // Without a share the answer is "not found" rather than "forbidden".
  expect((await bo.call("GET /api/prompts/profiles/p1")).body.code).toBe("PROFILES_NOT_FOUND");
  await shareProfile(ann, "p1", bo, "canView");

  const listed = async (person: TestWindow): Promise<PromptPreset[]> =>
    (await person.ask("GET /api/prompts/profiles/p1?includePromptBodies=0")).state.gptPromptPresets;
  // Nothing has been saved for p1 so far, so the list holds just the catch-all prompt made from
  // the default text.
  const [catchAll] = await listed(ann);
  expect(catchAll).toMatchObject({ isCatchAll: true, text: "", textLoaded: false });
  const text = (await ann.ask(`GET /api/prompts/${catchAll.id}`)).prompt.text;
  expect(text).toContain("<<PASTE JD HERE>>");

  const mobile = {
    id: "m",
    title: "Mobile",
    text: "Write for phones.",
    segments: ["Mobile"],
    isCatchAll: false,
  };
  // No base is sent, so the given list counts as the whole library, and a prompt that is left out
  // of it is deleted.
  const save = (person: TestWindow, gptPromptPresets: object[], starred = "") => {
    const state = { gptPromptPresets, gptPromptActivePresetIdByProfileId: { p1: starred } };
    return person.call("PUT /api/prompts/profiles/p1", { state });
  };
  await save(ann, [catchAll, mobile]);
  // The titles alone were loaded, and the text is still there.
  expect((await ann.ask(`GET /api/prompts/${catchAll.id}`)).prompt.text).toBe(text);

  // Bo may only view. His list equals what is stored, so the right to edit is not asked for and
  // his star is saved.
  expect((await save(bo, await listed(bo), "m")).status).toBe(200);
  // An empty list would delete both prompts. The refusal comes before the choices are saved, so
  // the empty star sent here does not replace "m".
  expect((await save(bo, [])).body.code).toBe("PROFILES_SHARE_EDIT_FORBIDDEN");
  const { state } = await bo.ask("GET /api/app-state/settings?includePrompts=1");
  expect(state).toMatchObject({
    promptLibraryIncluded: true,
    gptPromptActivePresetIdByProfileId: { p1: "m" },
    gptPromptPresets: [{ text }, { text: "Write for phones." }],
  });
  expect((await ann.ask("GET /api/app-state/settings")).state.gptPromptActivePresetIdByProfileId).toEqual({});
});

test("what happened while a window was closed waits in the inbox, and is read on every device at once", async () => {
  const { url, ann, bo } = await startWorkspace();
  await shareProfile(ann, "p1", bo, "canView");
  const phone = await openWindow(url, (await call(url, "POST /api/auth/login", signUpForm("Bo Park"))).body);
  const feed = await phone.openFeed();
  const { notifications, unreadCountByOrgId } = await feed.next("snapshot");
  expect(notifications).toMatchObject([{ type: "profile_share_granted", readAt: null }]);
  expect(unreadCountByOrgId).toEqual({ [ann.orgId]: 1 });

  const [{ id: notificationId }] = notifications;
  // Ann shares the group with Bo, but the notification is his, so for her it does not exist.
  expect((await ann.call("PATCH /api/notifications/read", { notificationId })).status).toBe(404);
  await bo.ask("PATCH /api/notifications/read-all");
  expect((await feed.next("batch")).notifications).toMatchObject([
    { id: notificationId, readAt: expect.any(Number) },
  ]);
  const { notifications: listed } = await bo.ask("GET /api/notifications?limit=50&allOrgs=1");
  expect(listed).toMatchObject([{ id: notificationId, readAt: expect.any(Number) }]);
});

test("what waits in the inbox is not pushed out by what was read", async () => {
  const { ann, bo } = await startWorkspace();
  await shareProfile(ann, "p1", bo, "canView");
  const inbox = async () => (await bo.ask("GET /api/notifications")).notifications;
  for (let count = 0; count < 50; count += 1) {
    await ann.ask(`POST /api/groups/${ann.orgId}/members/${bo.clientId}/credits/grant`, { amount: 1 });
  }
  // The inbox is fetched once, before the loop. The share is still unread afterwards, so it was
  // not in that list and has moved up since.
  for (const { id } of await inbox()) await bo.ask("PATCH /api/notifications/read", { notificationId: id });
  expect((await inbox())[0]).toMatchObject({ type: "profile_share_granted", readAt: null });
});
