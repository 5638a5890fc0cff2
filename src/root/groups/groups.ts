/** The groups to choose from: the person's own, which the session keeps, and those that they may ask to join. */
import { askGroups } from "#client/backend/askGroups";
import { patchAuthSession } from "#client/backend/session";
import { hasUnseenGroupInvitations, markGroupInvitationsSeen } from "#client/people/groupManagerRequest";
import { userFacingError } from "#lib/backend/errors";
import type { Group, GroupInvitation } from "#lib/records/groups";
import { patchStore } from "#lib/store";
import { outside } from "../outside";
import { clientId } from "../session/session";
import { switchOrganization } from "../session/signIn";
import { personStore } from "../stores";
import { enterWorkspace } from "../workspace/load";

interface GroupPicker {
  discoverable: readonly Group[];
  hasLoaded: boolean;
  isBusy: boolean;
  error: string | null;
  /** How many people wait to be let in, by the id of a group that this person manages. */
  waitingByGroupId: Readonly<Record<string, number>>;
  /** One of the person's own requests was answered, and they have not seen it yet. */
  hasInvitationNews: boolean;
  /** The name of the group that the person was taken out of while they were in it. */
  lostGroup: string;
}

export const groupPicker = personStore<GroupPicker>(() => ({
  discoverable: [],
  hasLoaded: false,
  isBusy: false,
  error: null,
  waitingByGroupId: {},
  hasInvitationNews: false,
  lostGroup: "",
}));

const change = (patch: Partial<GroupPicker>) => patchStore(groupPicker, patch);

const fail = (error: unknown, fallback: string) => change({ error: userFacingError(error, fallback) });

async function fetchGroups(whose: "GET /api/groups" | "GET /api/groups/mine"): Promise<Group[]> {
  return (await askGroups(whose, { query: { clientId: clientId.get() } })).groups ?? [];
}

async function fetchInvitations(): Promise<GroupInvitation[]> {
  return (await askGroups("GET /api/groups/my-invitations")).invitations ?? [];
}

/** Keeps the rail in step. Without an answer it goes on showing what the session knows. */
export async function refreshOwnGroups(): Promise<void> {
  const person = clientId.get();
  try {
    const groups = await fetchGroups("GET /api/groups/mine");
    if (person === clientId.get()) patchAuthSession({ groups });
  } catch {
    // It is asked again with the next entry.
  }
}

export async function loadGroups(): Promise<void> {
  const person = clientId.get();
  change({ isBusy: true, error: null });
  const [own, all] = await Promise.allSettled([
    fetchGroups("GET /api/groups/mine"),
    fetchGroups("GET /api/groups"),
  ]);
  if (person !== clientId.get()) return;
  if (own.status === "rejected") {
    fail(own.reason, "Failed to load groups.");
  } else {
    patchAuthSession({ groups: own.value });
    void takeOver(countWaiting(own.value));
    void takeOver(lookForInvitationNews());
    change({ discoverable: all.status === "fulfilled" ? all.value : [] });
    if (all.status === "rejected") fail(all.reason, "Could not load discoverable groups.");
  }
  change({ isBusy: false, hasLoaded: true });
}

/** Unless somebody else has signed in since. */
async function takeOver(answer: Promise<Partial<GroupPicker>>): Promise<void> {
  const person = clientId.get();
  const patch = await answer;
  if (person === clientId.get()) change(patch);
}

async function countWaiting(groups: readonly Group[]): Promise<Partial<GroupPicker>> {
  const count = async ({ id }: Group) => {
    const { requests } = await askGroups("GET /api/groups/:orgId/join-requests", { orgId: id }).catch(() => ({
      requests: [],
    }));
    return [id, (requests ?? []).filter(({ status }) => status === "pending").length] as const;
  };
  const counts = await Promise.all(groups.filter(({ isManager }) => isManager).map(count));
  return { waitingByGroupId: Object.fromEntries(counts) };
}

async function lookForInvitationNews(): Promise<Partial<GroupPicker>> {
  const invitations = await fetchInvitations().catch(() => []);
  return { hasInvitationNews: hasUnseenGroupInvitations(invitations, outside.storage) };
}

export const forgetGroupError = () => change({ error: null });
export const forgetInvitationNews = () => change({ hasInvitationNews: false });
export const tellOfLostGroup = (lostGroup: string) => change({ lostGroup });

/** One at a time; what goes wrong is told on the page. */
async function perform(failure: string, work: () => Promise<void>): Promise<void> {
  change({ isBusy: true, error: null });
  try {
    await work();
  } catch (error) {
    fail(error, failure);
  }
  change({ isBusy: false });
}

export function openGroup(groupId: string): Promise<void> {
  return perform("Failed to open group.", async () => {
    await switchOrganization(groupId);
    enterWorkspace();
  });
}

export function askToJoin(groupId: string): Promise<void> {
  return perform("Failed to request join.", async () => {
    await askGroups("POST /api/groups/:groupId/join-requests", { groupId, body: {} });
    // The person knows of this one: they have just sent it.
    await fetchInvitations().then(
      (invitations) => markGroupInvitationsSeen(invitations, outside.storage),
      () => {},
    );
    await loadGroups();
  });
}
