import { cp } from "node:fs/promises";
import { expect, test } from "vitest";
import type { Server } from "../../frame/server";
import { joinGroup, openWindow, shareProfile, signUp, startTestServer, type TestWindow } from "../../testing";

/** Ann owns the group; Bo has asked to join it and was let in. */
async function startGroup() {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  const group = `/api/groups/${ann.orgId}` as const;
  return { url, ann, bo, group, member: `${group}/members/${bo.clientId}` as const };
}

test("somebody asks to join a group, is let in, and finds it beside their own", async () => {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  const find = async () =>
    (await bo.ask("GET /api/groups")).groups.find(({ id }: { id: string }) => id === ann.orgId);
  expect(await find()).toMatchObject({
    isMember: false,
    hasPendingRequest: false,
    managerClientId: ann.clientId,
    memberPreview: [{ fullName: "Ann Lee", email: "" }],
  });

  const requests = `/api/groups/${ann.orgId}/join-requests` as const;
  await bo.ask(`POST ${requests}`, {});
  expect((await bo.call(`POST ${requests}`, {})).status).toBe(409);
  expect(await find()).toMatchObject({ hasPendingRequest: true });
  expect((await bo.call(`GET ${requests}`)).status).toBe(403);
  expect((await bo.call("POST /api/auth/switch-organization", { orgId: ann.orgId })).status).toBe(403);

  const [request] = (await ann.ask(`GET ${requests}`)).requests;
  expect(request).toMatchObject({ clientId: bo.clientId, requesterFullName: "Bo Park", status: "pending" });
  await ann.ask(`POST ${requests}/${request.id}/resolve`, { approve: true });
  const { invitations } = await bo.ask("GET /api/groups/my-invitations");
  expect(invitations).toMatchObject([
    { orgId: ann.orgId, groupName: "Ann Lee's workspace", status: "approved" },
  ]);

  await bo.enter(ann.orgId);
  const { groups } = await bo.ask("GET /api/groups/mine");
  expect(groups).toMatchObject([{ role: "owner" }, { role: "application_support", memberCount: 2 }]);
});

test("at most three requests wait at a time", async () => {
  const { url } = await startTestServer();
  const bo = await signUp(url, "Bo Park");
  const owners = [];
  for (const name of ["Ann Lee", "Cy Moss", "Di Hart", "Eli Ford"]) owners.push(await signUp(url, name));
  const answers = [];
  for (const { orgId } of owners) answers.push(await bo.call(`POST /api/groups/${orgId}/join-requests`));
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200, 409]);
});

test("only the owner runs a group, within its limits", async () => {
  const { ann, bo, group, member } = await startGroup();
  const refused: [TestWindow, Parameters<TestWindow["call"]>[0], object, string][] = [
    [bo, `PATCH ${group}`, { name: "Bo's" }, "ORG_FEATURE_FORBIDDEN"],
    [bo, `PATCH ${member}`, { role: "owner" }, "ORG_FEATURE_FORBIDDEN"],
    [bo, `POST ${member}/credits/grant`, { amount: 5 }, "ORG_FEATURE_FORBIDDEN"],
    [ann, `PATCH ${member}/allocations`, { profileQuota: 1 }, "ORG_ROLE_PROFILE_FORBIDDEN"],
    [ann, `PATCH ${member}/allocations`, { dailyCreditQuota: 161 }, "ORG_CREDIT_CAP_EXCEEDED"],
    [ann, `PATCH ${group}`, { maxProfileSlots: 9 }, "ORG_PROFILE_CAP_TOO_LOW"],
    [ann, `PATCH ${group}`, { maxDailyCredits: 79 }, "ORG_CREDIT_CAP_TOO_LOW"],
  ];
  for (const [person, address, body, code] of refused) {
    expect((await person.call(address, body)).body, address).toMatchObject({ code });
  }
  const { caps } = await ann.ask(`GET ${group}/management`);
  expect(caps).toMatchObject({ allocatedCredits: 80, maxDailyCredits: 200, maxProfileSlots: 50 });
});

test("a notice leads members to the group's page, which keeps what is not theirs to see", async () => {
  const { url, ann, bo, group } = await startGroup();
  for (const id of ["p1", "p2"])
    await ann.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  await shareProfile(ann, "p1", bo, "canView");
  await (await signUp(url, "Cy Moss")).ask(`POST ${group}/join-requests`, {});

  const pageOf = async (person: TestWindow) => {
    const { members } = await person.ask(`GET ${group}/management`);
    const { requests } = await person.ask(`GET ${group}/join-requests`);
    const { profiles } = await person.ask(`GET ${group}/profiles`);
    return [members.length, requests.length, profiles.map(({ id }: { id: string }) => id)];
  };
  expect(await pageOf(ann)).toEqual([2, 2, ["p1", "p2"]]);
  expect(await pageOf(bo)).toEqual([2, 0, ["p1"]]);
});

test("allowances, credits for today and roles reach the member at once", async () => {
  const { ann, bo, group, member } = await startGroup();
  const feed = await bo.openFeed();
  expect((await feed.next("snapshot")).creditsState).toMatchObject({ remaining: 40, limit: 40 });

  expect(await ann.ask(`POST ${member}/credits/grant`, { amount: 5 })).toEqual({
    remaining: 45,
    limit: 45,
    granted: 5,
  });
  expect(await feed.next("credits")).toMatchObject({ remaining: 45 });
  const { notifications } = await feed.next("batch");
  expect(notifications).toMatchObject([
    { type: "credits_granted", payload: { actorClientId: ann.clientId } },
  ]);
  expect((await feed.next("activity")).activity).toMatchObject({ notificationId: notifications[0].id });

  const consume = (count: number, idempotencyKey: string) =>
    bo.ask("POST /api/tailor-credits/consume", { count, idempotencyKey });
  expect(await consume(44, "a")).toMatchObject({ ok: true, remaining: 1 });
  expect(await consume(44, "a")).toMatchObject({ ok: true, remaining: 1 });
  expect(await consume(2, "b")).toMatchObject({ ok: false, remaining: 1 });
  expect(await ann.ask(`POST ${member}/credits/revoke`, { amount: 9 })).toMatchObject({
    remaining: 0,
    revoked: 1,
  });

  await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
  await feed.next("app-state.reload");
  await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 2, canDirectMessage: false });
  // The window counts the slots that it knows of.
  await feed.next("app-state.reload");
  for (const id of ["p1", "p2"]) await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  expect((await bo.call("PUT /api/workspace/profiles/p3", { profile: {} })).body.error).toContain("(2/2)");
  expect(await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 1 })).toEqual({ trim: { removed: 1 } });
  const { members } = await ann.ask(`GET ${group}/members`);
  expect(members[1]).toMatchObject({ role: "profile_manager", profileCount: 1, canDirectMessage: false });
});

test("a group's new name reaches its members' open windows", async () => {
  const { ann, bo, group } = await startGroup();
  const feed = await bo.openFeed();
  await ann.ask(`PATCH ${group}`, { name: "Harbour" });
  await feed.next("app-state.reload");
  expect((await bo.ask("GET /api/groups/mine")).groups).toMatchObject([{}, { name: "Harbour" }]);
});

test("no more profiles go than the owner agreed to lose", async () => {
  const { ann, bo, member } = await startGroup();
  await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
  await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 3 });
  for (const id of ["p1", "p2", "p3"])
    await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });

  const lower = (profilesToRemove: number) =>
    ann.call(`PATCH ${member}/allocations`, { profileQuota: 1, dailyCreditQuota: 5, profilesToRemove });
  expect((await lower(1)).body).toMatchObject({ code: "ORG_PROFILES_NOT_AGREED" });
  const { members } = await ann.ask(`GET /api/groups/${ann.orgId}/members`);
  expect(members[1]).toMatchObject({ profileCount: 3, profileQuota: 3, dailyCreditQuota: 40 });
  expect((await lower(2)).body).toEqual({ trim: { removed: 2 } });
});

test("a role gives back what it took: a newcomer's credits, and slots for the profiles that stayed", async () => {
  const { ann, bo, group, member } = await startGroup();
  const readBo = async () => (await ann.ask(`GET ${group}/members`)).members[1];
  await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
  await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 4, dailyCreditQuota: 60 });
  for (const id of ["p1", "p2"]) await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });

  await ann.ask(`PATCH ${member}`, { role: "job_search_specialist" });
  expect(await readBo()).toMatchObject({ profileQuota: 0, dailyCreditQuota: 0, profileCount: 2 });
  await ann.ask(`PATCH ${group}`, { maxDailyCredits: 70 });
  await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
  expect(await readBo()).toMatchObject({ profileQuota: 2, dailyCreditQuota: 30 });

  await ann.ask(`PATCH ${member}`, { role: "job_search_specialist" });
  await ann.ask(`PATCH ${member}`, { role: "owner" });
  expect(await readBo()).toMatchObject({ profileQuota: 10, dailyCreditQuota: 30 });
});

test("credits that are granted can be spent, also when more were used than are allowed now", async () => {
  const { ann, bo, member } = await startGroup();
  await bo.ask("POST /api/tailor-credits/consume", { count: 30 });
  await ann.ask(`PATCH ${member}/allocations`, { dailyCreditQuota: 10 });
  expect(await ann.ask(`POST ${member}/credits/grant`, { amount: 5 })).toMatchObject({ remaining: 5 });
  expect(await bo.ask("POST /api/tailor-credits/consume", { count: 5 })).toMatchObject({ ok: true });
});

test("a removed member leaves profiles and jobs to the owner and hears nothing more", async () => {
  const { ann, bo, group, member } = await startGroup();
  await ann.ask(`PATCH ${member}`, { role: "profile_manager" });
  await ann.ask(`PATCH ${member}/allocations`, { profileQuota: 2 });
  for (const id of ["p1", "p2"]) await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  await bo.ask("POST /api/jobs", { job: { id: "j1" } });
  const own = `PATCH ${group}/members/${ann.clientId}/allocations` as const;
  await ann.ask(own, { profileQuota: 0 });
  const feed = await bo.openFeed();

  expect(await ann.ask(`DELETE ${member}`)).toEqual({
    transferred: 2,
    transferredTo: ann.clientId,
    profileIds: ["p1", "p2"],
  });
  await feed.ended;
  expect((await bo.call("GET /api/workspace/profiles")).status).toBe(403);
  expect((await (await bo.openFeed()).next("snapshot")).creditsState).toBeUndefined();
  // More slots than before cost none of them, though they are fewer than the profiles.
  expect(await ann.ask(own, { profileQuota: 1 })).toEqual({ trim: { removed: 0 } });
  expect((await ann.ask(`GET ${group}/profiles`)).profiles).toMatchObject([
    { id: "p1", ownerId: ann.clientId },
    { id: "p2", ownerId: ann.clientId },
  ]);
  expect((await ann.ask("GET /api/jobs")).jobs).toMatchObject([{ id: "j1", ownerClientId: ann.clientId }]);
});

test("ownership moves with its profile slots", async () => {
  const { ann, bo, group, member } = await startGroup();
  expect((await ann.call(`PATCH ${group}/members/${ann.clientId}`, { role: "profile_manager" })).status).toBe(
    409,
  );
  await ann.ask(`PATCH ${member}`, { role: "owner" });
  const { members } = await bo.ask(`GET ${group}/management`);
  expect(members).toMatchObject([
    { fullName: "Ann Lee", role: "application_support", profileQuota: 0 },
    { fullName: "Bo Park", role: "owner", profileQuota: 10 },
  ]);
  expect((await ann.call(`PATCH ${group}`, { name: "Mine" })).status).toBe(403);
});

test("the credits of a new day reach those who are there, and its word takes the place of the last", async () => {
  let now = Date.parse("2026-03-02T08:59:59.500Z");
  const first = await startTestServer({ now: () => now });
  const ann = await signUp(first.url, "Ann Lee");
  await ann.ask("POST /api/tailor-credits/consume", { count: 40 });
  const feed = await ann.openFeed();
  expect((await feed.next("snapshot")).creditsState).toMatchObject({ remaining: 0, dateKey: "2026-03-01" });

  now += 500;
  expect(await feed.next("credits")).toEqual({
    remaining: 40,
    limit: 40,
    dateKey: "2026-03-02",
    nextRefreshAt: Date.parse("2026-03-03T09:00:00Z"),
  });
  expect((await feed.next("activity")).activity).toMatchObject({ type: "credits_refreshed" });
  const [{ id }] = (await feed.next("batch")).notifications;
  await first.stop();

  now += 24 * 60 * 60 * 1000 - 500;
  // The data stay locked for as long as the process that had them open lives.
  const folder = `${first.folder}-again`;
  await cp(first.folder, folder, { recursive: true });
  const second = await startTestServer({ folder, now: () => now });
  const next = await openWindow(second.url, ann).openFeed();
  now += 500;
  expect((await next.next("batch")).notifications).toMatchObject([{ id, readAt: now }]);
});

test("whoever becomes the owner while they are being removed stays", async () => {
  let server = {} as Server;
  const { url } = await startTestServer({
    async fill(opened) {
      server = opened;
    },
  });
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  const { orgId } = ann;
  const { job } = await ann.ask("POST /api/jobs", { job: {} });
  server.write(() => {
    for (let index = 0; index < 5000; index++)
      server.data.jobs.put({
        orgId,
        id: `j${index}`,
        row: { ...job, id: `j${index}`, ownerClientId: bo.clientId },
      });
  });
  const member = `/api/groups/${orgId}/members/${bo.clientId}` as const;
  const removal = ann.call(`DELETE ${member}`);
  const ownerOfFirst = () => server.data.jobs.held(orgId).get("j0")?.ownerClientId;
  await expect.poll(ownerOfFirst, { interval: 1 }).toBe(ann.clientId);
  await ann.ask(`PATCH ${member}`, { role: "owner" });
  expect((await removal).status).toBe(403);
  expect(server.data.members.find({ orgId, role: "owner" })?.clientId).toBe(bo.clientId);
});
