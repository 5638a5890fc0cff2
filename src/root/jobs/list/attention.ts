/** Which jobs wait to be looked at, and the switch that shows them alone. */
import {
  clearJobPendingNew,
  keepJobAttention,
  markJobsRead,
  markJobUnread,
  readJobAttention,
  readJobListPrefs,
  saveJobListPrefs,
} from "#client/jobs/attention";
import { patchStore } from "#lib/store";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { clientId } from "../../session/session";
import { windowStore } from "../../stores";
import { jobList } from "./jobList";

export const jobAttention = windowStore(() => readJobAttention(outside.storage));

export const followJobAttention = () => keepJobAttention(jobAttention, outside.storage);

export const jobListPrefs = windowStore(() => readJobListPrefs(outside.storage));

/**
 * The patch comes first, so the table follows the switch at once, and only this one preference is
 * handed on for saving.
 */
export function setShowNewJobsOnly(showNewJobsOnly: boolean): void {
  patchStore(jobListPrefs, { showNewJobsOnly });
  saveJobListPrefs({ showNewJobsOnly }, outside.storage);
  // The page number was counted in the list before the switch. Kept at 4, say, it could point past
  // the end of a shorter list.
  patchStore(jobList, { page: 1 });
}

/**
 * Both changes happen in one set: the row is marked unread for the active profile, and that result
 * then loses its pending mark. Without an active profile nothing changes.
 */
export function restoreJobBookmark(rowId: string): void {
  const profileId = activeProfileId.get();
  if (!profileId) return;
  jobAttention.set((state) =>
    clearJobPendingNew(markJobUnread(state, clientId.get(), rowId, profileId, outside.now()), rowId),
  );
}

export function removeJobBookmark(rowId: string): void {
  const profileId = activeProfileId.get();
  if (profileId) jobAttention.set((state) => markJobsRead(state, [rowId], profileId));
}
