/*
 * Tests how the group picker loads its lists, sends join requests and opens groups, with several
 * people on one test root. Each test begins with openPicker, which leaves Ann signed in with her
 * groups loaded. The tests then act through the functions of the picker and read the results from
 * the stores, using until where a change arrives without being awaited.
 */
import { expect, test } from "vitest";
import { feed } from "../notifications/feed";
import { session } from "../session/session";
import { openRoot, until } from "../testing";
import { workspacePhase } from "../workspace/phase";
import { askToJoin, groupPicker, loadGroups, openGroup } from "./groups";

/** Ann is signed in; Bo runs another group. */
async function openPicker() {
  const root = await openRoot();
  // The order of signing up matters: later checks expect Ann's group first and Bo's second.
  const [ann, bo] = [await root.signUp("Ann Lee"), await root.signUp("Bo Park")];
  // Signing in must come before loading, because the group requests carry the id of the current
  // person.
  root.signIn(ann);
  await loadGroups();
  return { ...root, ann, bo };
}

const ownGroups = () => session.get()?.groups.map(({ name }) => name);
const foundGroups = () => groupPicker.get().discoverable.map(({ name }) => name);

test("a list that cannot be loaded says so, and takes nothing else away", async () => {
  const { network } = await openPicker();
  // Ann's own group is among the discoverable ones too, so the first list holds one name and the
  // second holds both.
  const both = ["Ann Lee's workspace", "Bo Park's workspace"];
  expect([ownGroups(), foundGroups()]).toEqual([both.slice(0, 1), both]);

  // Without the person's own list, loadGroups changes neither list, even though the other request
  // went through.
  network.fail((address) => (address === "GET /api/groups/mine" ? "cut" : undefined));
  await loadGroups();
  expect([ownGroups(), foundGroups()]).toEqual([both.slice(0, 1), both]);
  expect(groupPicker.get()).toMatchObject({ error: expect.any(String), isBusy: false });

  // Now the own list arrives and the other fails: the discoverable groups are emptied, not left as
  // they were.
  network.fail((address) => (address === "GET /api/groups" ? "cut" : undefined));
  await loadGroups();
  expect([ownGroups(), foundGroups()]).toEqual([both.slice(0, 1), []]);
  expect(groupPicker.get().error).toEqual(expect.any(String));

  network.mend();
  await loadGroups();
  expect(groupPicker.get()).toMatchObject({ error: null, hasLoaded: true });
});

test("both sides learn at once what waits for them: who asks to come in, and how one's own request was answered", async () => {
  const { ann, bo, signIn, signUp } = await openPicker();
  // Awaited for Ann, and again once Bo is signed in, before the event that each of them should
  // hear of.
  const isHeard = () => until(feed, ({ load }) => load === "done");
  await isHeard();
  await askToJoin(bo.orgId);
  expect(groupPicker.get().discoverable[1]).toMatchObject({ hasPendingRequest: true });
  // askToJoin marks the invitations as seen before it reloads, so a person's own request is no
  // news to them.
  expect(groupPicker.get().hasInvitationNews).toBe(false);
  await askToJoin(bo.orgId);
  expect(groupPicker.get().error).toBe("You have asked to join this group already.");

  // The const assertion keeps the literal type of the path, so the addresses built from it below
  // stay typed as well.
  const requests = `/api/groups/${bo.orgId}/join-requests` as const;
  const [request] = (await bo.ask(`GET ${requests}`)).requests;
  await bo.ask(`POST ${requests}/${request.id}/resolve`, { approve: true });
  // Nothing here calls loadGroups: the answer has to reach Ann's picker by itself.
  await until(groupPicker, ({ hasInvitationNews }) => hasInvitationNews);
  expect(session.get()?.groups.map(({ id }) => id)).toEqual([ann.orgId, bo.orgId]);

  signIn(bo);
  await isHeard();
  // A third person asks while Bo is signed in, and his waiting count has to rise to 1 without a
  // load being called.
  await (await signUp("Cy Moss")).ask(`POST ${requests}`);
  await until(groupPicker, ({ waitingByGroupId }) => waitingByGroupId[bo.orgId] === 1);
});

test("a group that is closed to the person stays shut, and the last one opens without a switch", async () => {
  const { ann, bo, network } = await openPicker();
  // openGroup resolves even when it is refused, since the failure goes into the store; that is why
  // the error is read there and no rejection is expected.
  await openGroup(bo.orgId);
  expect(groupPicker.get().error).toBeTruthy();
  expect(session.get()?.orgId).toBe(ann.orgId);
  expect(workspacePhase.get().workspaceEntered).toBe(false);

  // Clears the record of requests, so that the count below covers only the opening of Ann's own
  // group, which the session already has open.
  network.forget();
  await openGroup(ann.orgId);
  expect(workspacePhase.get().workspaceEntered).toBe(true);
  expect(network.count("POST /api/auth/switch-organization")).toBe(0);
});
