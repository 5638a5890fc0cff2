/** Changes of jobs. What a client keeps to itself stays here, all else goes to the server too. */
import { userFacingError } from "../../../lib/backend/errors";
import {
  type JobRowPatch,
  mergeJobRowPatch,
  patchBefore,
  restrictPatchForNonOwner,
  setJobLocalStates,
  splitJobRowPatch,
} from "../../../lib/jobs/rows";
import { type Edits, isSame } from "../../../lib/mergeEdits";
import { onChange } from "../../../lib/store";
import { asRecord } from "../../../lib/values";
import { clientId, workspaceIdentity } from "../../session/session";
import { showToast } from "../../toast";
import { keepUnsaved, readUnsaved } from "../../unsaved";
import { rememberWorkspace, workspacePhase } from "../../workspace/phase";
import { refreshJobs } from "../list/loading";
import { saveEach, updateJobOnServer } from "../records/jobs";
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

/** The device has the last change of a job, with what the first was made from, until the server has answered. */
const keptAs = () => `${workspaceIdentity.get()} rows`;

export function changeRow(rowId: string, patch: JobRowPatch): void {
  const row = findRow(rowId);
  if (!row) return;
  const allowed = restrictPatchForNonOwner(row, patch, clientId.get());
  const { sharedPatch } = splitJobRowPatch(allowed);
  patchRowsLocally([rowId], allowed);
  if (Object.keys(sharedPatch).length === 0) return;
  // Two people who tag the same job both keep their tags.
  const before = patchBefore(row, sharedPatch);
  const kept = readUnsaved(keptAs());
  const { base = before } = asRecord(kept[rowId]);
  keepUnsaved(keptAs(), { ...kept, [rowId]: { base, edited: sharedPatch } });
  void sendChange(rowId, { base: before, edited: sharedPatch });
}

async function sendChange(rowId: string, { base, edited }: Edits<JobRowPatch>): Promise<void> {
  const isSameWorkspace = rememberWorkspace();
  const owner = keptAs();
  try {
    await updateJobOnServer(rowId, edited, { before: base, replace: true });
  } catch (error) {
    if (!isSameWorkspace()) return;
    showJobFailure("Job update failed", error);
    refreshJobs();
  }
  // What was changed since is on its way.
  const { [rowId]: kept, ...others } = readUnsaved(owner);
  if (isSame(asRecord(kept).edited, edited)) keepUnsaved(owner, others);
}

/** What had no answer when the window went. The server lays it over what others have done since. */
export const followRowChanges = (): (() => void) =>
  onChange(workspacePhase, ({ load }) => {
    const kept = Object.entries(readUnsaved(keptAs())) as [string, Edits<JobRowPatch>][];
    if (load === "done" && kept.length > 0)
      void saveEach(kept, ([id, edits]) => sendChange(id, edits)).then(refreshJobs);
  });
