import { withoutJobs } from "#client/jobs/attention";
import { isCancellationError } from "#lib/backend/errors";
import { isJobOwnedByClient, parseProgressKey, removeJobLocalStates } from "#lib/jobs/rows";
import { access } from "../../session/access";
import { clientId } from "../../session/session";
import { workspaceStore } from "../../stores";
import { removedJobs } from "../../tailoring/tailoringState";
import { showToast } from "../../toast";
import { discountJob } from "../list/arrivals";
import { jobAttention } from "../list/attention";
import { jobList } from "../list/jobList";
import { noteJobRemoval, refreshJobs, refreshJobsSoon } from "../list/loading";
import { isPagedHere, jobsLoad } from "../list/shown";
import { deleteJobOnServer, saveEach } from "../records/jobs";
import {
  dropEntries,
  dropRows,
  findRow,
  jobLocalStateById,
  resultsByRowAndProfile,
  rows,
} from "../records/workingCopies";

/** The server tells everyone of a removal, this window too, which has counted it then. */
const pendingJobDeletionIds = workspaceStore(() => new Set<string>());

/** Forgets all that the window knows of the jobs. */
function forgetJobs(ids: readonly string[]): void {
  const gone = new Set(ids);
  dropRows(ids);
  jobLocalStateById.set((states) => removeJobLocalStates(states, ids));
  dropEntries(resultsByRowAndProfile, (key) => gone.has(parseProgressKey(key)?.rowId ?? ""));
  jobAttention.set((state) => withoutJobs(state, ids));
  removedJobs.publish(ids);
}

const isListed = (id: string) => rows.get().some((row) => row.id === id);

/** What follows on the next page moves up. */
function refillPage(): void {
  if (isPagedHere.get()) return;
  const { page, pageSize } = jobList.get();
  const expected = Math.min(pageSize, jobsLoad.get().remoteTotal - (page - 1) * pageSize);
  if (rows.get().length < expected) refreshJobs();
}

/** The word of somebody who removed it. */
export function takeJobRemoval(id: string): void {
  noteJobRemoval(id);
  const wasListed = isListed(id);
  forgetJobs([id]);
  if (pendingJobDeletionIds.get().delete(id)) return;
  if (wasListed) {
    discountJob(id);
    refillPage();
  } else if (!isPagedHere.get()) {
    // It was on another page, or no filter let it through: that the server alone knows.
    refreshJobsSoon();
  }
}

export function isOwnHeldRow(id: string): boolean {
  const row = findRow(id);
  return row !== undefined && isJobOwnedByClient(row, clientId.get());
}

/** The person is told of the others. */
export function ownRowsAmong(ids: readonly string[]): string[] {
  const own = ids.filter(isOwnHeldRow);
  const skipped = ids.length - own.length;
  if (skipped === 1) showToast("Skipped 1 job because it belongs to another client.", "info");
  if (skipped > 1) showToast(`Skipped ${skipped} jobs because they belong to another client.`, "info");
  return own;
}

export async function removeJobRows(rowIds: readonly string[]): Promise<void> {
  if (!access.get().canDeleteJobRows) {
    showToast("Your role cannot delete job rows.", "error");
    return;
  }
  const own = ownRowsAmong([...new Set(rowIds)].filter(Boolean));
  if (own.length === 0) return;

  for (const id of own) pendingJobDeletionIds.get().add(id);
  const wereListed = own.every(isListed);
  forgetJobs(own);
  const remove = async (id: string) => {
    try {
      await deleteJobOnServer(id);
      discountJob(id);
    } catch (error) {
      pendingJobDeletionIds.get().delete(id);
      // Answered in another group, which has nothing to reload.
      if (!isCancellationError(error)) throw error;
    }
  };
  const outcomes = await saveEach(own, remove);
  if (outcomes.every(({ status }) => status === "fulfilled")) {
    // One on an earlier page has moved up what is shown here.
    if (wereListed) refillPage();
    else refreshJobs();
    return;
  }
  showToast("Some jobs could not be deleted from the server. Reloading the page.", "error");
  refreshJobs();
}
