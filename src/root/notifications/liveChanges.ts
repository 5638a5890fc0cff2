import { subscribeWorkspaceSync, type WorkspaceSyncPatch } from "../../lib/backend/workspaceSync";
import { outside } from "../outside";
import { reloadProfiles } from "../profiles/saving";
import { enteredWorkspace } from "../workspace/phase";
import { refreshNotifications } from "./feed";

const REFRESH_DELAY_MS = 1500;

/** Changes that come with notifications. */
const TOLD_CHANGES: readonly WorkspaceSyncPatch["op"][] = [
  "interview.upsert",
  "app-state.reload",
  "jobs.upsert",
  "jobs.removed",
];

/** Takes over what others change in the open workspace. */
export function followLiveChanges(): () => void {
  let cancelRefresh: (() => void) | null = null;
  const refreshSoon = () => {
    cancelRefresh ??= outside.after(REFRESH_DELAY_MS, () => {
      cancelRefresh = null;
      if (enteredWorkspace.get()) void refreshNotifications();
    });
  };
  const end = subscribeWorkspaceSync((patch) => {
    if (patch.op === "app-state.reload" && patch.sections.includes("profiles")) void reloadProfiles();
    if (TOLD_CHANGES.includes(patch.op)) refreshSoon();
  });
  return () => {
    end();
    cancelRefresh?.();
  };
}
