import { expect, onTestFinished, test } from "vitest";
import { joinGroup, signUp, startTestServer } from "../../../../server/testing";
import { clearAuthSession, storeAuthSession } from "../../../lib/backend/session";
import type { Group, GroupMember } from "../../../lib/records/groups";
import { grantCredits, readWhole, removeMember, saveAllowances, saveGroupCapacity } from "./actions";

test("figures are read as the whole numbers that they mean", () => {
  const cases: [text: string, read: number][] = [
    ["", 10],
    ["0", 10],
    ["many", 10],
    ["600", 500],
    ["-3", 1],
    ["2.6", 3],
    [" 42 ", 42],
  ];
  expect(cases.map(([text]) => readWhole(text, 10, 1, 500))).toEqual(cases.map(([, read]) => read));
});

/** Ann runs the group; Bo is in it with the given role. */
async function openGroup(role: string) {
  const { url } = await startTestServer();
  const [ann, bo] = [await signUp(url, "Ann Lee"), await signUp(url, "Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bo.clientId}`, { role });
  storeAuthSession({
    username: "ann",
    email: "",
    fullName: "Ann Lee",
    clientId: ann.clientId,
    serverUrl: url,
    accessToken: ann.token,
    orgId: ann.orgId,
    groups: ann.groups,
    expiresAt: null,
    hasAvatar: false,
    avatarUpdatedAt: null,
  });
  onTestFinished(clearAuthSession);
  const readBo = async (): Promise<GroupMember> =>
    (await ann.ask(`GET /api/groups/${ann.orgId}/members`)).members.at(-1);
  return { group: ann.groups[0] as Group, bo, readBo };
}

const draft = { profileQuota: "3", dailyCreditQuota: "25", canDirectMessage: false };

test("a member gets only the allowances that the role can use", async () => {
  const kept: [role: string, allowances: Partial<GroupMember>][] = [
    ["profile_manager", { profileQuota: 3, dailyCreditQuota: 25 }],
    ["application_support", { profileQuota: 0, dailyCreditQuota: 25 }],
    ["job_search_specialist", { profileQuota: 0, dailyCreditQuota: 0 }],
  ];
  for (const [role, allowances] of kept) {
    const { group, readBo } = await openGroup(role);
    const text = await saveAllowances(group, await readBo(), draft).run();
    expect(text).toBe("Member allowances saved.");
    expect(await readBo(), role).toMatchObject({ ...allowances, canDirectMessage: false });
  }
});

test("whoever takes profiles away is asked before and told after", async () => {
  const { group, bo, readBo } = await openGroup("profile_manager");
  await saveAllowances(group, await readBo(), draft).run();
  for (const id of ["p1", "p2"]) await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });

  const reduction = saveAllowances(group, await readBo(), { ...draft, profileQuota: "1" });
  expect(reduction.question).toMatchObject({
    title: "Reducing Bo Park to 1 profile slot(s) will remove 1 newest profile(s).",
  });
  expect(await reduction.run()).toBe("Allowances saved. Removed 1 profile(s) over the new limit.");

  // Bo makes another one while the page is open.
  await saveAllowances(group, await readBo(), { profileQuota: "2" }).run();
  const known = await readBo();
  await bo.ask("PUT /api/workspace/profiles/p3", { profile: { name: "p3" } });
  const other = saveAllowances(group, known, { profileQuota: "1" });
  expect(other.question).toBe(false);
  expect(await other.run()).toMatchObject({
    question: { title: "Reducing Bo Park to 1 profile slot(s) will remove 1 newest profile(s)." },
  });
  expect(await readBo()).toMatchObject({ profileCount: 2 });

  const removal = removeMember(group.id, await readBo(), 2);
  expect(removal.question).toMatchObject({
    detail: "Their 2 profile(s) will be transferred to the group owner.",
  });
  expect(await removal.run()).toBe("Member removed. Transferred 2 profile(s) to the group owner.");
});

test("nothing is sent for an amount of nothing, and a refusal keeps the server's reason", async () => {
  const { group, readBo } = await openGroup("application_support");
  const bo = await readBo();
  await expect(grantCredits(group.id, bo, "0.4").run()).rejects.toThrow("Enter a credit amount to grant");
  expect(await grantCredits(group.id, bo, "5").run()).toBe(
    "Granted 5 credit(s) to Bo Park for today (45 available).",
  );
  const capacity = { maxSlots: "", maxProfileSlots: "5", maxDailyCredits: "" };
  await expect(saveGroupCapacity(group, capacity).run()).rejects.toThrow(
    "The group profile cap cannot be set below the total already allocated to members.",
  );
});
