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
import type { Edits } from "#lib/mergeEdits";
import { isSame } from "#lib/values";
import { connection, followServer } from "../../session/connection";
import { clientId, workspaceIdentity } from "../../session/session";
import { showToast } from "../../toast";
import { keepUnsaved, readUnsaved } from "../../unsaved";
import { rememberWorkspace } from "../../workspace/phase";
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

/** By their job, the changes that the server has not answered yet: the device keeps them, in their order. */
const keptAs = () => `${workspaceIdentity.get()} rows`;

type Change = Edits<JobRowPatch>;
const readKept = (owner: string) => readUnsaved(owner) as Record<string, Change[]>;

export function changeRow(rowId: string, patch: JobRowPatch): void {
  const row = findRow(rowId);
  if (!row) return;
  const allowed = restrictPatchForNonOwner(row, patch, clientId.get());
  const { sharedPatch } = splitJobRowPatch(allowed);
  patchRowsLocally([rowId], allowed);
  if (Object.keys(sharedPatch).length === 0) return;
  // Two people who tag the same job both keep their tags.
  const change = { base: patchBefore(row, sharedPatch), edited: sharedPatch };
  const { [rowId]: earlier = [], ...others } = readKept(keptAs());
  keepUnsaved(keptAs(), { ...others, [rowId]: [...earlier, change] });
  void sendChange(rowId, change);
}

function forgetAnswered(owner: string, rowId: string, change: Change): void {
  const { [rowId]: changes = [], ...others } = readKept(owner);
  const answered = changes.findIndex((one) => isSame(one, change));
  const left = changes.filter((_, place) => place !== answered);
  keepUnsaved(owner, left.length > 0 ? { ...others, [rowId]: left } : others);
}

async function sendChange(rowId: string, change: Change, isLastTry = false): Promise<void> {
  const isSameWorkspace = rememberWorkspace();
  const owner = keptAs();
  try {
    await updateJobOnServer(rowId, change.edited, { before: change.base, replace: true });
  } catch (error) {
    // The device has it until the server is back, or whoever has to sign in again.
    if (!isSameWorkspace() || (connection.get().isLost && !isLastTry)) return;
    showJobFailure("Job update failed", error);
    refreshJobs();
  }
  forgetAnswered(owner, rowId, change);
}

/** What had no answer. The server lays it over what others have done since. */
async function sendKept(isLastTry: boolean): Promise<void> {
  const kept = Object.entries(readKept(keptAs()));
  if (kept.length === 0) return;
  await saveEach(kept, async ([rowId, changes]) => {
    for (const change of changes) await sendChange(rowId, change, isLastTry);
  });
  refreshJobs();
}

export const followRowChanges = (): (() => void) => followServer(sendKept);
