import { expect, onTestFinished, test } from "vitest";
import { askGroups } from "#client/backend/askGroups";
import { clearAuthSession, storeAuthSession } from "#client/backend/session";
import {
  type GroupMemberAllowance,
  groupActionErrorText,
  memberAllowanceDraft,
} from "#client/people/groupMembers";
import type { Group, GroupMember } from "#lib/records/groups";
import { joinGroup, signUp, startTestServer } from "../../../../server/testing";
import {
  type GroupAction,
  grantCredits,
  readWhole,
  removeMember,
  saveAllowances,
  saveGroupCapacity,
} from "./managerActions";

test("figures are read as the whole numbers that they mean", () => {
  const cases: [text: string, read: number][] = [
    ["", 10],
    ["0", 10],
    ["many", 10],
    ["600", 500],
    ["-3", 1],
    ["2.6", 3],
    [" 42 ", 42],
    ["６０", 60],
    ["٢٥", 25],
    ["४०", 40],
    ["𝟗", 9],
    ["1,000", 500],
    ["1.200", 500],
    ["1 000", 500],
    ["0,000", 10],
    ["2,6", 3],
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

/** Nobody else has changed anything. */
const run = (action: GroupAction) => action.run((send) => send());

/** As the form of the member's row does it. */
function changeAllowances(group: Group, member: GroupMember, changes: Partial<GroupMemberAllowance>) {
  const base = memberAllowanceDraft(member);
  const edits = { base, edited: { ...base, ...changes } };
  return saveAllowances(group, member, edits);
}

test("a member gets only the allowances that the role can use", async () => {
  const kept: [role: string, allowances: Partial<GroupMember>][] = [
    ["profile_manager", { profileQuota: 3, dailyCreditQuota: 25 }],
    ["application_support", { profileQuota: 0, dailyCreditQuota: 25 }],
    ["job_search_specialist", { profileQuota: 0, dailyCreditQuota: 0 }],
  ];
  for (const [role, allowances] of kept) {
    const { group, readBo } = await openGroup(role);
    expect(await run(changeAllowances(group, await readBo(), draft))).toBe("Member allowances saved.");
    expect(await readBo(), role).toMatchObject({ ...allowances, canDirectMessage: false });
  }
});

test("whoever takes profiles away is asked before and told after", async () => {
  const { group, bo, readBo } = await openGroup("profile_manager");
  await run(changeAllowances(group, await readBo(), draft));
  for (const id of ["p1", "p2"]) await bo.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: id } });
  const known = await readBo();
  const question = { title: "Reducing Bo Park to 1 profile slot(s) will remove 1 newest profile(s)." };
  const reduction = changeAllowances(group, known, { profileQuota: "1" });
  expect(reduction.question).toMatchObject(question);

  // Bo makes another one while the page is open.
  await bo.ask("PUT /api/workspace/profiles/p3", { profile: { name: "p3" } });
  const again = (await run(reduction)) as GroupAction;
  expect(again.question).toMatchObject({ title: question.title.replace("1 newest", "2 newest") });
  expect(await readBo()).toMatchObject({ profileCount: 3, profileQuota: 3 });
  expect(await run(again)).toBe("Allowances saved. Removed 2 profile(s) over the new limit.");

  // With a colleague's, taken over.
  const overQuota = { ...(await readBo()), profileCount: 4 };
  expect(changeAllowances(group, overQuota, { profileQuota: "3" }).question).toBe(false);

  const removal = removeMember(group.id, await readBo(), 1);
  expect(removal.question).toMatchObject({
    detail: "Their 1 profile(s) will be transferred to the group owner.",
  });
  expect(await run(removal)).toBe("Member removed. Transferred 1 profile(s) to the group owner.");
});

test("nothing is sent for an amount of nothing, and a refusal keeps the server's reason", async () => {
  const { group, readBo } = await openGroup("application_support");
  const bo = await readBo();
  await expect(run(grantCredits(group.id, bo, "0.4"))).rejects.toThrow("Enter a credit amount to grant");
  expect(await run(grantCredits(group.id, bo, "5"))).toBe(
    "Granted 5 credit(s) to Bo Park for today (45 available).",
  );
  const capacity = { maxSlots: "10", maxProfileSlots: "50", maxDailyCredits: "200" };
  const lower = { base: capacity, edited: { ...capacity, maxProfileSlots: "5" } };
  const refusal = await run(saveGroupCapacity(group, lower)).catch((error) => error);
  expect(groupActionErrorText(refusal, "")).toBe(
    "The group profile cap cannot be set below the total already allocated to members. [ORG_PROFILE_CAP_TOO_LOW]",
  );
});

test("what the owner's laptop has changed stays when another figure is saved at the desk", async () => {
  const { group, readBo } = await openGroup("profile_manager");
  const known = await readBo();
  await run(changeAllowances(group, known, { profileQuota: "4" }));
  await run(changeAllowances(group, known, { dailyCreditQuota: "25" }));
  expect(await readBo()).toMatchObject({ profileQuota: 4, dailyCreditQuota: 25 });
  await expect(run(changeAllowances(group, known, { profileQuota: "2" }))).rejects.toMatchObject({
    code: "CHANGED_MEANWHILE",
  });

  const capacity = { maxSlots: "10", maxProfileSlots: "50", maxDailyCredits: "200" };
  const save = (changes: Partial<typeof capacity>) =>
    run(saveGroupCapacity(group, { base: capacity, edited: { ...capacity, ...changes } }));
  await save({ maxSlots: "20" });
  await save({ maxDailyCredits: "300" });
  const { groups } = await askGroups("GET /api/groups/mine");
  expect(groups).toMatchObject([{ maxSlots: 20, maxProfileSlots: 50, maxDailyCredits: 300 }]);
});
