import { expect, test } from "vitest";
import { joinGroup, shareProfile, signUp, startTestServer, type TestWindow } from "../../testing";

/** Ann owns a group with the profile p1; Bo is one of its profile managers. */
async function startWorkspace() {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  const group = `/api/groups/${ann.orgId}` as const;
  await joinGroup(ann, bo);
  await ann.ask(`PATCH ${group}/members/${bo.clientId}`, { role: "profile_manager" });
  await ann.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend", fullName: "Ann Lee" } });
  return { ann, bo, group };
}

const profilesOf = async (person: TestWindow) =>
  (await person.ask("GET /api/workspace/profiles")).state.profiles;

test("two people see a profile shared, changed and taken back while they work", async () => {
  const { ann, bo } = await startWorkspace();
  const [annFeed, boFeed] = [await ann.openFeed(), await bo.openFeed()];
  expect(await profilesOf(bo)).toEqual([]);

  await shareProfile(ann, "p1", bo, "canView", "canEdit");
  expect((await boFeed.next("app-state.reload")).patch.sections).toEqual(["profiles", "interviews"]);
  expect((await boFeed.next("batch")).notifications).toMatchObject([
    {
      type: "profile_share_granted",
      orgId: ann.orgId,
      payload: { profileId: "p1", actorUsername: "ann.lee" },
    },
  ]);
  expect(await profilesOf(bo)).toMatchObject([
    { id: "p1", profileAccess: "collaborator", sharePermissions: { canEdit: true, canApply: false } },
  ]);

  await bo.ask("PUT /api/workspace/profiles/p1", { profile: { name: "Backend", bio: "Sails." } });
  // Who sees what has not changed, so the interviews need not be read again.
  expect((await annFeed.next("app-state.reload")).patch.sections).toEqual(["profiles"]);
  expect(await profilesOf(ann)).toMatchObject([{ bio: "Sails.", profileAccess: "owner" }]);

  await shareProfile(ann, "p1", bo);
  await boFeed.next("app-state.reload");
  expect(await profilesOf(bo)).toEqual([]);
  // Each hears of the other's changes only: Ann saved twice, and nothing came back to her.
  expect(annFeed.received.filter(({ type }) => type === "sync")).toEqual([]);
});

test("a window that lost its feed reads again what it may have missed", async () => {
  const { ann } = await startWorkspace();
  const feed = await ann.openFeed();
  await feed.next("snapshot");
  expect(feed.received).toEqual([]);
  feed.close();
  await feed.ended;
  const reload = await (await ann.openFeed()).next("app-state.reload");
  expect(reload.patch.sections).toContain("profiles");
});

test("shares decide what a teammate may do, and the owner alone gives them", async () => {
  const { ann, bo } = await startWorkspace();
  const save = (person: TestWindow, more = {}) =>
    person.call("PUT /api/workspace/profiles/p1", { profile: { name: "Mine now" }, ...more });
  expect((await save(bo)).body.code).toBe("PROFILE_OWNED_BY_OTHER");
  expect((await bo.call("GET /api/profiles/p1/shares")).body.error).toBe("Profile not found.");

  await shareProfile(ann, "p1", bo, "canView");
  expect((await save(bo)).body.code).toBe("PROFILES_SHARE_EDIT_FORBIDDEN");
  await shareProfile(ann, "p1", bo, "canView", "canEdit");
  const sync = { profileId: "p1", shares: [] };
  expect((await save(bo, { profileShareSync: sync })).body.code).toBe("PROFILE_OWNED_BY_OTHER");
  expect((await bo.call("DELETE /api/workspace/profiles/p1")).body.code).toBe("PROFILE_OWNED_BY_OTHER");
  expect((await save(ann, { profileShareSync: { ...sync, profileId: "p2" } })).status).toBe(400);

  const others = `PUT /api/workspace/profiles/${bo.clientId}` as const;
  expect((await ann.call(others, { profile: {} })).status).toBe(400);

  // Nothing that was refused left a trace.
  expect(await profilesOf(ann)).toMatchObject([{ name: "Backend" }]);
  const { shares } = await ann.ask("GET /api/profiles/p1/shares");
  expect(shares).toMatchObject([{ collaboratorClientId: bo.clientId, canEdit: true, canInterview: false }]);
});

test("where one window takes a teammate's access away and another widens it, the later one asks", async () => {
  const { ann, bo } = await startWorkspace();
  const withAccess = (permissions: object) => ({
    profileShareSync: { profileId: "p1", shares: [{ collaboratorClientId: bo.clientId, ...permissions }] },
  });
  const save = (permissions: object, more: object = {}) =>
    ann.call("PUT /api/workspace/profiles/p1", { profile: {}, ...withAccess(permissions), ...more });
  const readAccess = async () => (await ann.ask("GET /api/profiles/p1/shares")).shares[0];
  const none = { canView: false, canApply: false, canUsePresets: false };
  const wider = { canView: true, canApply: true, canUsePresets: true };

  for (const [there, here] of [
    [none, wider],
    [wider, none],
  ] as const) {
    const base = withAccess({ canView: true });
    await save(there);
    const { body } = await save(here, { base });
    expect(body).toMatchObject({
      code: "CHANGED_MEANWHILE",
      details: { lost: [{ field: bo.clientId, theirs: there }] },
    });
    expect(await readAccess()).toMatchObject(there);
    await save(here, { base, replace: [body.details.digest] });
    expect(await readAccess()).toMatchObject(here);
  }
});

test("whoever uses a profile is told what they may do with it, and that it was deleted", async () => {
  const { ann, bo } = await startWorkspace();
  const feed = await bo.openFeed();
  const hear = async () => (await feed.next("batch")).notifications[0].body;
  await shareProfile(ann, "p1", bo, "canView", "canApply");
  expect(await hear()).toContain("You may see it, apply with it.");
  await shareProfile(ann, "p1", bo, "canView", "canInterview");
  expect(await hear()).toContain("You may see it, register interviews.");
  await ann.ask("DELETE /api/workspace/profiles/p1");
  expect(await hear()).toContain("“Ann Lee (Backend)” was deleted");
});

test("a role that may do less holds less of a share, and gets it back", async () => {
  const { ann, bo, group } = await startWorkspace();
  await shareProfile(ann, "p1", bo, "canView", "canEdit", "canApply");
  const permissionsAs = async (role: string) => {
    await ann.ask(`PATCH ${group}/members/${bo.clientId}`, { role });
    const [profile] = await profilesOf(bo);
    return profile?.sharePermissions;
  };
  expect(await permissionsAs("application_support")).toMatchObject({ canEdit: false, canApply: true });
  expect(await permissionsAs("job_search_specialist")).toBeUndefined();
  expect(await permissionsAs("profile_manager")).toMatchObject({ canEdit: true, canApply: true });
});

test("a profile moves to a teammate who has room for it", async () => {
  const { ann, bo, group } = await startWorkspace();
  const transfer = (targetClientId: string) => ann.call("POST /api/profiles/p1/transfer", { targetClientId });
  expect((await transfer(ann.clientId)).body.code).toBe("PROFILE_TRANSFER_INVALID");
  expect((await transfer(bo.clientId)).body.error).toContain("no free profile slot");
  await ann.ask(`PATCH ${group}/members/${bo.clientId}/allocations`, { profileQuota: 1 });

  const { users } = await ann.ask("GET /api/profiles/p1/shareable-users?q=PARK&forTransfer=true&limit=100");
  expect(users).toMatchObject([{ clientId: bo.clientId, orgRole: "profile_manager" }]);
  expect((await transfer(bo.clientId)).body).toEqual({ transferred: true });
  expect(await profilesOf(ann)).toEqual([]);
  expect(await profilesOf(bo)).toMatchObject([{ id: "p1", profileAccess: "owner" }]);
});
