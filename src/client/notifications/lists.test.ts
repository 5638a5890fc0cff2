/*
 * Checks to whom notifications belong, how lists are joined and what counts as unread, on small
 * made-up entries. The helper gives each entry a new id unless a case sets one, so entries meet in
 * a merge just where a test wants them to. Some checks compare by identity, to show that an entry
 * was passed on and not copied.
 */
import { expect, it } from "vitest";
import type { Group } from "#lib/records/groups";
import type { InboxNotification } from "#lib/records/notifications";
import * as lists from "./lists";

let count = 0;
const notification = (fields: Partial<InboxNotification>): InboxNotification => ({
  id: `n${++count}`,
  type: "chat_mention",
  ...fields,
});

// The entry's own orgId wins over the payload's, a blank one falls through to the interview, and a
// payload that is an array tells nothing. A global entry belongs to g1 even while it names g2.
it.each<[fields: Partial<InboxNotification>, orgId: string, isInG1: boolean]>([
  [{ orgId: " g1 ", payload: { orgId: "g2" } }, "g1", true],
  [{ orgId: " ", payload: { interview: { org_id: "g1" } } }, "g1", true],
  [{ payload: [{ orgId: "g1" }] }, "", false],
  [{ payload: { orgId: "g2" }, scope: "global" }, "g2", true],
  [{ recipientClientId: " __global__" }, "", true],
])("%j belongs to %j", (fields, orgId, isInG1) => {
  const one = notification(fields);
  expect(lists.notificationOrgId(one)).toBe(orgId);
  expect(lists.notificationBelongsToOrg(one, "g1 ")).toBe(isInG1);
  // A blank organisation holds nothing, not even what is meant for everybody.
  expect(lists.notificationBelongsToOrg(one, " ")).toBe(false);
});

it("joins lists, the newest first and each notification once", () => {
  const at = (id: string, visibleAt: number | undefined, createdAt: number) =>
    notification({ id, visibleAt, createdAt });
  const known = [at("a", 9, 1), at("b", 5, 1), at("c", 5, 3)];
  const read = { ...at("b", 7, 1), readAt: 8 };
  const merged = lists.mergeNotificationLists(known, [at("d", 5, 3), read, at("e", 5, 4)]);
  // The incoming b has 7 and moves ahead of the fives. Among those, e was created at 4, while c
  // and d tie at 3 and keep their order, known before incoming.
  expect(merged.map(({ id }) => id)).toEqual(["a", "b", "e", "c", "d"]);
  expect(merged[1]).toBe(read);
});

it("counts what waits in the inbox, and nothing that passes by", () => {
  const list = [
    notification({ orgId: "g1" }),
    notification({ orgId: "g1", readAt: 5 }),
    notification({ orgId: "g1", type: "job_submitted" }),
    notification({ orgId: "g1", tier: "light" }),
    notification({ orgId: "g2", type: "job_submitted", tier: " heavy" }),
    notification({ scope: "global" }),
  ];
  // Of g1's four, the read one, the light one and the job_submitted without a tier drop out. The
  // global entry names no organisation, so it is missing here but makes the 2 for g1 below.
  expect(lists.countUnreadByOrg(list)).toEqual({ g1: 1, g2: 1 });
  expect(lists.countUnreadForOrg(list, "g1")).toBe(2);
  const [harbour, ...others] = lists.decorateNotificationsWithOrg(list, [
    { id: "g1", name: "Harbour", avatarUrl: null } as Group,
  ]);
  expect(harbour).toEqual({ ...list[0], orgName: "Harbour" });
  expect(others.at(-1)).toBe(list.at(-1));
});
