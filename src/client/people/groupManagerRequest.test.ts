/*
 * Exercises the mark for seen answers to join requests, and the single pending request to open the
 * group manager. The mark lives in a storage that the first two tests each create for themselves,
 * while the pending request is module state that outlives a test. The last test therefore ends by
 * clearing it.
 */
import { expect, test } from "vitest";
import { testStorage } from "#lib/testStorage";
import {
  clearGroupManagerOpenRequest,
  hasUnseenGroupInvitations,
  markGroupInvitationsSeen,
  pendingGroupManagerOrgId,
  requestGroupManagerOpen,
  subscribeGroupManagerOpenRequest,
} from "./groupManagerRequest";

test("an answer to a request to join is new until it was seen", () => {
  const storage = testStorage();
  const pending = { id: "i1", status: "pending", resolvedAt: null } as const;
  const approved = { id: "i1", status: "approved", resolvedAt: 5 } as const;
  expect(hasUnseenGroupInvitations([pending], storage)).toBe(false);
  expect(hasUnseenGroupInvitations([approved], storage)).toBe(true);
  markGroupInvitationsSeen([approved], storage);
  expect(hasUnseenGroupInvitations([approved], storage)).toBe(false);
  // Signatures are compared whole: the mark "i1:approved:5" differs from
  // "i1:approved:5|i1:pending:0", so even an added pending entry counts as unseen.
  expect(hasUnseenGroupInvitations([approved, pending], storage)).toBe(true);
  expect(hasUnseenGroupInvitations([], storage)).toBe(false);
});

test("a full storage loses the mark and nothing else", () => {
  const storage = testStorage({}, { isFull: true });
  const approved = { id: "i1", status: "approved", resolvedAt: 5 } as const;
  markGroupInvitationsSeen([approved], storage);
  expect(hasUnseenGroupInvitations([approved], storage)).toBe(true);
});

test("the request to open the group manager waits for whoever takes it", () => {
  const taken: (string | null)[] = [];
  // Subscribed first, so a throwing listener must neither keep the next from being told nor fail
  // the request.
  const endFailing = subscribeGroupManagerOpenRequest(() => {
    throw new Error("broken view");
  });
  const end = subscribeGroupManagerOpenRequest(() => {
    const orgId = pendingGroupManagerOrgId();
    // Clearing publishes too, so this listener is told again with nothing pending; the check below
    // keeps that null out.
    clearGroupManagerOpenRequest();
    if (orgId) taken.push(orgId);
  });
  requestGroupManagerOpen(" org-1 ");
  requestGroupManagerOpen(" ");
  end();
  endFailing();
  requestGroupManagerOpen("org-2");
  expect(taken).toEqual(["org-1"]);
  expect(pendingGroupManagerOrgId()).toBe("org-2");
  clearGroupManagerOpenRequest();
});
