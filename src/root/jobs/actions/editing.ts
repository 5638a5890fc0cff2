/** Changes of jobs. What a client keeps to itself stays here, all else goes to the server too. */
import { userFacingError } from "#lib/backend/errors";
import {
  type JobRowPatch,
  mergeJobRowPatch,
  patchBefore,
  restrictPatchForNonOwner,
  setJobLocalStates,
  splitJobRowPatch,
} from "#lib/jobs/rows";
import { clientId } from "../../session/session";
import { showToast } from "../../toast";
import { refreshJobs } from "../list/loading";
import { rowClicks, updateJobOnServer } from "../records/jobs";
import { changeRows, findRow, jobLocalStateById } from "../records/workingCopies";

/** "Job update failed: …". A call that was only cancelled is not worth a word. */
export function showJobFailure(what: string, error: unknown): void {
  const text = userFacingError(error, "Unknown error");
  if (text) showToast(`${what}: ${text}`, "error");
}

/** Nothing of it is sent. */
export function patchRowsLocally(rowIds: readonly string[], patch: JobRowPatch): void {
  const changed = new Set(rowIds);
  changeRows((row) => (changed.has(row.id) ? mergeJobRowPatch(row, patch) : row));
  const { localPatch } = splitJobRowPatch(patch);
  if (Object.keys(localPatch).length === 0) return;
  jobLocalStateById.set((states) => setJobLocalStates(states, rowIds, localPatch));
}

export function changeRow(rowId: string, patch: JobRowPatch): void {
  const row = findRow(rowId);
  if (!row) return;
  const allowed = restrictPatchForNonOwner(row, patch, clientId.get());
  const { sharedPatch } = splitJobRowPatch(allowed);
  patchRowsLocally([rowId], allowed);
  if (Object.keys(sharedPatch).length === 0) return;
  // Two people who tag the same job both keep their tags.
  rowClicks.add([[rowId, { base: patchBefore(row, sharedPatch), edited: sharedPatch }]]);
}

export const followRowChanges = (): (() => void) =>
  rowClicks.follow({
    send: (clicked) =>
      Promise.all(
        clicked.map(([id, { base, edited }]) =>
          updateJobOnServer(id, edited, { before: base, replace: true }),
        ),
      ),
    giveUp(error) {
      showJobFailure("Job update failed", error);
      refreshJobs();
    },
  });
