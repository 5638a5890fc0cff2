/** The dialog in which a job is written down or changed. */

import { markJobsRead } from "#client/jobs/attention";
import { isConflictError } from "#client/jobs/refusals";
import { hasCode } from "#lib/backend/errors";
import { createId } from "#lib/ids";
import { serverListFilter } from "#lib/jobs/list/filters";
import {
  createEmptyJobRow,
  type JobRowPatch,
  normalizeExportFormat,
  patchBefore,
  restrictPatchForNonOwner,
  setJobLocalStates,
} from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { derive, onChange, patchStore } from "#lib/store";
import { keysOf } from "#lib/values";
import type { JobEditorState, JobEditorValues } from "../../../jobs/jobsInputs";
import { sendEdit } from "../../edits";
import { exportSettings } from "../../exports/exportSettings";
import { shownView } from "../../navigation/navigation";
import { outside } from "../../outside";
import { activeProfileId } from "../../profiles/profiles";
import { clientId } from "../../session/session";
import { todayKeyInAppZone } from "../../settings/timeZone";
import { workspaceStore } from "../../stores";
import { showToast } from "../../toast";
import { enteredWorkspace } from "../../workspace/phase";
import { countJob, placeInList } from "../list/arrivals";
import { jobAttention } from "../list/attention";
import { jobList } from "../list/jobList";
import { isPagedHere, jobListFilters, rowsFound } from "../list/shown";
import { analyzeJobJdOnServer, createJobOnServer, updateJobOnServer } from "../records/jobs";
import { findRow, jobLocalStateById } from "../records/workingCopies";
import { showJobFailure } from "./editing";

interface Editing extends Omit<JobEditorState, "progressStages"> {
  /** A new job as it was first sent: where the answer was lost, the server has that. */
  firstSent?: JobRow;
}

/** The job as it was when the editor opened: what others change meanwhile must not disturb whoever types. */
const editor = workspaceStore<Editing>(() => ({
  job: null,
  isNew: false,
  isSaving: false,
}));

export const jobEditor = derive([editor], (state): JobEditorState => {
  const label = state.isNew ? "Saving job…" : "Updating job…";
  return { ...state, progressStages: state.isSaving ? [{ id: "save", label, status: "active" }] : [] };
});

export function openJobEditor(job: JobRow): void {
  editor.set({ job, isNew: false, isSaving: false });
}

export function addRow(): void {
  const { batchFormat, batchLocations } = exportSettings.get();
  const job: JobRow = {
    ...createEmptyJobRow(todayKeyInAppZone(), outside.now()),
    exportFormat: normalizeExportFormat(batchFormat),
    jobLocations: batchLocations.length > 0 ? [...batchLocations] : ["US"],
  };
  editor.set({ job, isNew: true, isSaving: false });
}

/** While a save runs the editor stays, for it may fail. */
export function closeJobEditor(): void {
  if (!editor.get().isSaving) patchStore(editor, { job: null });
}

/** Whoever leaves the jobs leaves the editor, too. What they were writing is there when they open it again. */
export function followJobEditor(): () => void {
  const isAway = derive([enteredWorkspace, shownView], (workspace, view) => !workspace || view !== "jobs");
  return onChange(isAway, (away) => away && patchStore(editor, { job: null, isSaving: false }));
}

export async function saveJobFromEditor(
  fields: JobEditorValues,
  before?: JobEditorValues,
  id?: string,
): Promise<boolean> {
  const { job, isNew, isSaving, ...earlier } = editor.get();
  if (!job || isSaving) return false;
  const edited = { ...job, ...fields, ...(id && { id }) };
  const { firstSent = edited } = earlier;
  patchStore(editor, { isSaving: true, firstSent });
  const saving = editor.get();
  /** Whoever left the jobs meanwhile may be writing down another one by now. */
  const finish = (patch: Partial<typeof saving>) =>
    editor.get() === saving && patchStore(editor, { ...patch, isSaving: false });
  try {
    await (isNew ? createJob(edited, firstSent) : saveChanges({ ...job, ...before }, fields));
    finish({ job: null });
    return true;
  } catch (error) {
    finish({});
    showJobFailure(isNew ? "Job create failed" : "Job update failed", error);
    return false;
  }
}

/**
 * Whoever presses "Save row" again after an answer that never came has written the job down already. Then this is a
 * change of what was first sent. Who has removed that since wants a job all the same.
 */
async function createOrUpdate(job: JobRow, firstSent: JobRow): Promise<JobRow> {
  const create = (row: JobRow) => createJobOnServer(row, { skipJdAnalysis: true });
  try {
    return await create(job);
  } catch (error) {
    if (hasCode(error, "JOBS_JOB_REMOVED")) return await create({ ...job, id: createId() });
    if (!isConflictError(error)) throw error;
    return await sendChanges(firstSent, changesOf(firstSent, job));
  }
}

/** A description is read by the server in a second call, so that nobody waits for it with the editor open. */
async function createJob(job: JobRow, firstSent: JobRow): Promise<void> {
  const profileId = activeProfileId.get();
  const saved = await createOrUpdate(job, firstSent);
  // What the server would not list is not shown for a moment either.
  const isListed = serverListFilter(jobListFilters.get())(saved);
  if (isListed) {
    // After a quit that swallowed the answer, it came with the list.
    if (!findRow(saved.id)) countJob(saved.id);
    placeInList(saved);
  }
  jobLocalStateById.set((states) => setJobLocalStates(states, [saved.id], { ...job }));
  patchStore(jobList, { page: 1 });
  // Whoever wrote it down has seen it.
  jobAttention.set((state) => markJobsRead(state, [saved.id], profileId));
  const isHidden = isPagedHere.get() && !rowsFound.get().some(({ id }) => id === saved.id);
  if (isHidden || !isListed) showToast("The job is saved, but your filters hide it.");
  if (saved.jobDescription.trim()) void analyzeJobDescription(saved.id);
}

const EDITOR_FIELDS = keysOf<keyof JobEditorValues>({
  url: true,
  jobTitle: true,
  companyName: true,
  companyDomain: true,
  tags: true,
  jobLocations: true,
  jobDescription: true,
});

/** Only what was changed is sent: a colleague may be at work on the rest. */
function changesOf(job: JobRow, fields: JobEditorValues): JobRowPatch {
  /** Nothing given, an empty text and an empty list are one. */
  const read = (value: string | string[] | undefined) => JSON.stringify(value?.length ? value : "");
  const isChanged = (field: keyof JobEditorValues) => read(fields[field]) !== read(job[field]);
  // A text that is only left out would stay as it is on the server.
  return Object.fromEntries(EDITOR_FIELDS.filter(isChanged).map((field) => [field, fields[field] ?? ""]));
}

const sendChanges = (job: JobRow, patch: JobRowPatch): Promise<JobRow> =>
  sendEdit((replace) =>
    updateJobOnServer(job.id, patch, { skipJdAnalysis: true, before: patchBefore(job, patch), replace }),
  );

async function saveChanges(job: JobRow, fields: JobEditorValues): Promise<void> {
  const patch = restrictPatchForNonOwner(job, changesOf(job, fields), clientId.get());
  if (Object.keys(patch).length === 0) return;
  await sendChanges(job, patch);
  if (patch.jobDescription?.trim()) void analyzeJobDescription(job.id);
}

export async function analyzeJobDescription(rowId: string): Promise<void> {
  if (!rowId) return;
  try {
    await analyzeJobJdOnServer(rowId);
  } catch (error) {
    showJobFailure("Could not analyze job description", error);
  }
}
