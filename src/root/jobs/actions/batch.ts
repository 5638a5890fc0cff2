/** What is done to all jobs with a tick, on whatever page they are. */

import { isCancellationError } from "#lib/backend/errors";
import { counted } from "#lib/counted";
import { removeJobLocalStates } from "#lib/jobs/rows";
import type { JobRegionCode, JobRow } from "#lib/records/jobs";
import { derive, patchStore } from "#lib/store";
import type { BatchAction } from "../../../jobs/jobsInputs";
import { exportSettings } from "../../exports/exportSettings";
import { activeProfileId } from "../../profiles/profiles";
import { askPerson, type Question } from "../../question";
import { access } from "../../session/access";
import { showFailure, showToast } from "../../toast";
import { refreshJobs } from "../list/loading";
import { pageRows } from "../list/shown";
import { loadJobsByIdsFromServer, saveEach, updateJobOnServer } from "../records/jobs";
import { findRow, jobLocalStateById } from "../records/workingCopies";
import { changeAppliedState } from "./applied";
import { patchRowsLocally } from "./editing";
import { isOwnHeldRow, ownRowsAmong, removeJobRows } from "./removal";

const selectedRowIds = derive([jobLocalStateById], (states) =>
  Object.keys(states).filter((id) => states[id]?.includeInBatch),
);

export const batchState = derive(
  [exportSettings, selectedRowIds],
  ({ batchFormat, batchApplied, batchLocations }, ids) => ({
    batchFormat,
    batchApplied,
    batchLocations,
    batchSelectedCount: ids.length,
  }),
);

const selectRows = (rowIds: readonly string[], includeInBatch: boolean) =>
  patchRowsLocally(rowIds, { includeInBatch });

/** By their own boxes. Other jobs ask for other choices, so these start anew. */
export function selectRowsByHand(rowIds: readonly string[], selected: boolean): void {
  selectRows(rowIds, selected);
  resetBatchChoices();
}

function resetBatchChoices(): void {
  patchStore(exportSettings, { batchFormat: "", batchApplied: "", batchLocations: ["US"] });
}

/**
 * The selected jobs, whole and in the order in which they were selected, with the resumes of whom the table shows. Those
 * that somebody removed leave the selection.
 */
export async function loadSelectedRows(): Promise<JobRow[]> {
  const ids = selectedRowIds.get();
  const loaded = new Map(
    (await loadJobsByIdsFromServer(ids, activeProfileId.get())).map((row) => [row.id, row]),
  );
  const gone = ids.filter((id) => !loaded.has(id));
  if (gone.length > 0) {
    jobLocalStateById.set((states) => removeJobLocalStates(states, gone));
    showToast(`Removed ${counted(gone.length, "unavailable job")} from the batch selection.`, "info");
  }
  return ids.flatMap((id) => loaded.get(id) ?? []);
}

/** Those that are selected now. They are loaded only where some are on pages that are not shown. */
async function holdSelectedRows(): Promise<string[]> {
  const ids = selectedRowIds.get();
  if (!ids.every(findRow)) await loadSelectedRows();
  return ids.filter(findRow);
}

function removalQuestion(own: number, skipped: number): Question {
  const reason =
    skipped === 1
      ? " 1 row was skipped because it belongs to another client."
      : ` ${skipped} rows were skipped because they belong to another client.`;
  return {
    title: `Remove ${counted(own, "selected job row")}?`,
    text: `This cannot be undone.${skipped > 0 ? reason : ""}`,
    confirmLabel: "Remove",
    danger: true,
  };
}

async function removeSelected(): Promise<void> {
  const ids = await holdSelectedRows();
  const own = ids.filter(isOwnHeldRow);
  // What cannot be removed is told without a question.
  const isAllowed = access.get().canDeleteJobRows && own.length > 0;
  if (!isAllowed) await removeJobRows(ids);
  else if (await askPerson(removalQuestion(own.length, ids.length - own.length))) await removeJobRows(own);
}

/** Where a job is, its owner says. */
async function setLocations(): Promise<void> {
  const { batchLocations } = exportSettings.get();
  const jobLocations: JobRegionCode[] = batchLocations.length > 0 ? [...batchLocations] : ["US"];
  const own = ownRowsAmong(await holdSelectedRows());
  patchRowsLocally(own, { jobLocations });
  const outcomes = await saveEach(own, (id) => updateJobOnServer(id, { jobLocations }));
  if (outcomes.every((outcome) => outcome.status === "fulfilled" || isCancellationError(outcome.reason)))
    return;
  showToast("Some selected job locations could not be updated. Reloading the page.", "error");
  refreshJobs();
}

const pageIds = (isWanted: (row: JobRow) => boolean = () => true) =>
  pageRows
    .get()
    .filter(isWanted)
    .map(({ id }) => id);

const actions: Record<BatchAction, () => void | Promise<void>> = {
  selectPage: () => selectRows(pageIds(), true),
  clearPage: () => selectRows(pageIds(), false),
  invertPage() {
    const selected = pageIds((row) => row.includeInBatch);
    selectRows(
      pageIds((row) => !row.includeInBatch),
      true,
    );
    selectRows(selected, false);
  },
  clearAll() {
    selectRows(selectedRowIds.get(), false);
    resetBatchChoices();
  },
  removeSelected,
  setFormat() {
    const { batchFormat } = exportSettings.get();
    if (batchFormat) patchRowsLocally(selectedRowIds.get(), { exportFormat: batchFormat });
  },
  async setApplied() {
    const { batchApplied } = exportSettings.get();
    const profileId = activeProfileId.get();
    if (batchApplied) changeAppliedState(await holdSelectedRows(), batchApplied === "applied", profileId);
  },
  setLocation: setLocations,
};

export async function handleBatchAction(action: BatchAction): Promise<void> {
  try {
    await actions[action]();
  } catch (error) {
    showFailure(error, "The selected jobs could not be loaded.");
  }
}
