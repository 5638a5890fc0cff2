/** The working copies of what belongs to jobs. */
import { rowAppliedStates } from "#lib/jobs/rows";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { JobActivityMap, JobLocalStates, JobRow } from "#lib/records/jobs";
import { derive, type Store, sameShallow } from "#lib/store";
import { ownEntry } from "#lib/values";
import { activeProfileId } from "../../profiles/profiles";
import { workspaceStore } from "../../stores";

/**
 * What the server sent for the list: the shown page, or all that it found where the window pages by itself. Then most
 * lack their descriptions.
 */
export const rows = workspaceStore<JobRow[]>(() => []);

/** Jobs that were loaded by id and are not in the list as it stands. */
export const otherRows = workspaceStore<JobRow[]>(() => []);

/** A single job that was opened from elsewhere: the table then shows it alone. */
export const kestrovaFocusedJobId = workspaceStore<string | null>(() => null);

/** In summary form: a result's resume is loaded when it is opened. */
export const resultsByRowAndProfile = workspaceStore<ResultsByProgressKey>(() => ({}));

export const jobLocalStateById = workspaceStore<JobLocalStates>(() => ({}));

export const jobProfileActivityByRowId = workspaceStore<JobActivityMap>(() => ({}));

export const jdAnalyzingJobIds = workspaceStore<Readonly<Record<string, true>>>(() => ({}));

/** What says the same stays the same object, so that nothing is drawn again for it. */
export function unlessChanged<Value>(next: Value, known: Value | undefined): Value {
  return known !== undefined && JSON.stringify(next) === JSON.stringify(known) ? known : next;
}

// Entries of the maps

type ById<Value> = Readonly<Record<string, Value>>;

/** Takes out the entries that are not wanted. Without such an entry nobody is told. */
export function dropEntries<Value>(store: Store<ById<Value>>, isUnwanted: (key: string) => boolean): void {
  store.set((map) => {
    const kept = Object.entries(map).filter(([key]) => !isUnwanted(key));
    return kept.length < Object.keys(map).length ? Object.fromEntries(kept) : map;
  });
}

export function markAnalyzing(jobId: string, isAnalyzing: boolean): void {
  if (isAnalyzing) jdAnalyzingJobIds.set((marked) => ({ ...marked, [jobId]: true }));
  else dropEntries(jdAnalyzingJobIds, (id) => id === jobId);
}

/** Null says that nothing came of the job. */
export function takeProfileActivity(activity: JobActivityMap): void {
  jobProfileActivityByRowId.set((known) => {
    const taken = Object.entries(activity).map(([id, one]) => [id, unlessChanged(one, ownEntry(known, id))]);
    return { ...known, ...Object.fromEntries(taken) };
  });
  dropEntries(jobProfileActivityByRowId, (id) => Object.hasOwn(activity, id) && !activity[id]);
}

// Rows, wherever they are held

const rowsById = derive([rows, otherRows], (held, others) => ({
  map: new Map([...others, ...held].map((row) => [row.id, row])),
}));

export function findRow(id: string): JobRow | undefined {
  return rowsById.get().map.get(id);
}

/** A row that comes back as it was is not drawn again. */
export function changeRows(change: (row: JobRow) => JobRow): void {
  for (const store of [rows, otherRows]) {
    store.set((held) => {
      const changed = held.map(change);
      return sameShallow(changed, held) ? held : changed;
    });
  }
}

export function dropRows(ids: readonly string[]): void {
  const gone = new Set(ids);
  for (const store of [rows, otherRows]) {
    store.set((held) =>
      held.some(({ id }) => gone.has(id)) ? held.filter(({ id }) => !gone.has(id)) : held,
    );
  }
}

/** Results say whether somebody applied, so their rows follow. */
export function changeResults(
  change: (results: ResultsByProgressKey) => ResultsByProgressKey,
  rowIds: readonly string[],
): void {
  resultsByRowAndProfile.set(change);
  const changed = new Set(rowIds);
  const appliedTo = rowAppliedStates(activeProfileId.get(), resultsByRowAndProfile.get());
  changeRows((row) => {
    if (!changed.has(row.id)) return row;
    const applied = appliedTo(row.id);
    return applied === row.applied ? row : { ...row, applied };
  });
}
