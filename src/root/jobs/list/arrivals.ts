/** Jobs that come and go between two loads of the list. */
import { upsertRowIntoPage } from "#lib/jobs/list/sorting";
import type { JobRow } from "#lib/records/jobs";
import { patchStore } from "#lib/store";
import { workspaceStore } from "../../stores";
import { isFilling } from "../../tailoring/tailoringState";
import { rows } from "../records/workingCopies";
import { jobList, serverSort } from "./jobList";
import { isPagedHere, jobListFilters, jobsLoad } from "./shown";

/** Lays the jobs over those that are held, and adds the others. */
function placeInWholeList(changed: readonly JobRow[]): void {
  const left = new Map(changed.map((row) => [row.id, row]));
  rows.set((held) => {
    const merged = held.map((row) => left.get(row.id) ?? row);
    for (const { id } of held) left.delete(id);
    return [...left.values(), ...merged];
  });
}

/** Puts the jobs where the list's order wants them; what no longer fits on the page is on the next. */
export function placeInList(...changed: readonly JobRow[]): void {
  if (isPagedHere.get()) placeInWholeList(changed);
  else for (const row of changed) placeOnPage(row);
}

function placeOnPage(row: JobRow): void {
  const size = jobList.get().pageSize;
  const kept = isFilling.get() ? rows.get().filter(({ includeInBatch }) => includeInBatch) : [];
  const options = { centralized: true, keepJobIds: kept.map(({ id }) => id) };
  rows.set((held) => upsertRowIntoPage(held, row, size, jobListFilters.get(), serverSort.get(), options));
}

/** Several ways tell of the same job; it counts once. */
const countedJobIds = workspaceStore(() => new Set<string>());

function bumpRemoteJobCount(delta: number): void {
  const remoteTotal = Math.max(0, jobsLoad.get().remoteTotal + delta);
  const remoteTotalPages = Math.max(1, Math.ceil(remoteTotal / jobList.get().pageSize));
  patchStore(jobsLoad, { remoteTotal, remoteTotalPages });
}

export function countJob(id: string): void {
  if (countedJobIds.get().has(id)) return;
  countedJobIds.get().add(id);
  bumpRemoteJobCount(1);
}

export function discountJob(id: string): void {
  countedJobIds.get().delete(id);
  bumpRemoteJobCount(-1);
}
