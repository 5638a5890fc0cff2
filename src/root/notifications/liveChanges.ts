import { patchAuthSession } from "#client/backend/session";
import { subscribeWorkspaceSync, type WorkspaceSyncPatch } from "#client/backend/workspaceSync";
import type { Group } from "#lib/records/groups";
import { derive, onChange, together } from "#lib/store";
import { loadGroups, refreshOwnGroups, tellOfLostGroup } from "../groups/groups";
import { refreshJobs } from "../jobs/list/loading";
import { outside } from "../outside";
import { reloadProfiles } from "../profiles/saving";
import { session, sessionGroup } from "../session/session";
import { switchOrganization } from "../session/signIn";
import { leaveWorkspace } from "../workspace/load";
import { enteredWorkspace } from "../workspace/phase";
import { feed, refreshNotifications, subscribeFeedReturn } from "./feed";

const REFRESH_DELAY_MS = 1500;

/** Changes that come with notifications. */
const TOLD_CHANGES: readonly WorkspaceSyncPatch["op"][] = [
  "interview.upsert",
  "app-state.reload",
  "jobs.upsert",
  "jobs.removed",
];

/** With another role the person may see and do other things, from now on. */
const latestRoleNews = derive(
  [feed],
  ({ streamNotifications }) => streamNotifications.find(({ type }) => type === "org_role_changed")?.id,
);

/** Somebody took the person out of the group whose workspace is open. Another of theirs takes its place, if any. */
function leaveLostGroup(group: Group | undefined, before: Group | undefined): void {
  const current = session.get();
  // Else another group is open, or nobody is signed in any more.
  const isLost = !group && before && current?.orgId === before.id;
  if (!isLost) return;
  leaveWorkspace();
  // Where they are now, for as long as they are there: much may fail in a moment, and each failure has its toast.
  tellOfLostGroup(before.name);
  const [other] = current.groups;
  // Without an answer the person is outside all the same, and chooses where to go.
  if (other) switchOrganization(other.id).catch(() => {});
  // With no group open, they may ask to come back into this one.
  else patchAuthSession({ orgId: "" });
}

/** Changes come in swarms: all that arrive while the work is under way are taken up by one more turn. */
function inSwarms(work: () => Promise<void>): () => void {
  let isWanted = false;
  let isWorking = false;
  return async () => {
    isWanted = true;
    if (isWorking) return;
    isWorking = true;
    while (isWanted) {
      isWanted = false;
      await work();
    }
    isWorking = false;
  };
}

/** Takes over what others change in the open workspace. */
export function followLiveChanges(): () => void {
  const readProfiles = inSwarms(reloadProfiles);
  const readGroups = inSwarms(() => (enteredWorkspace.get() ? refreshOwnGroups() : loadGroups()));
  let cancelRefresh: (() => void) | null = null;
  const refreshSoon = () => {
    cancelRefresh ??= outside.after(REFRESH_DELAY_MS, () => {
      cancelRefresh = null;
      if (enteredWorkspace.get()) void refreshNotifications();
    });
  };
  return together(
    subscribeWorkspaceSync((patch) => {
      if (patch.op === "app-state.reload" && patch.sections.includes("profiles")) {
        readProfiles();
        readGroups();
      }
      if (TOLD_CHANGES.includes(patch.op)) refreshSoon();
    }),
    subscribeFeedReturn(() => {
      refreshJobs();
      readGroups();
    }),
    onChange(latestRoleNews, (id) => id && readGroups()),
    onChange(sessionGroup, leaveLostGroup),
    onChange(enteredWorkspace, (isEntered) => isEntered && tellOfLostGroup("")),
    () => cancelRefresh?.(),
  );
}
