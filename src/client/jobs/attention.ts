/**
 * Which jobs the user has not attended to yet. The state is kept on this device, for all who sign in here, and
 * changed by the functions below. The window holds it in one store while it lives, so a storage that is full or
 * forbidden costs nothing but the memory of the next start.
 */

import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import {
  type KeyValueStorage,
  readStoredJson,
  readStoredText,
  removeStored,
  writeStoredJson,
} from "#lib/storage";
import { onChange, type Readable } from "#lib/store";
import { asRecord, isFiniteNumber, isRecord, ownEntry, trimmedText } from "#lib/values";

export const JOB_NEW_BASELINE_KEY = "kestrova.job-new-baseline.v2";
export const JOB_NEW_MARKERS_KEY = "kestrova.job-new-markers.v2";
export const LEGACY_JOB_NEW_MARKERS_KEY = "kestrova.job-new-markers.v1";
export const JOB_NEW_PENDING_KEY = "kestrova.job-new-pending.v1";
export const JOB_ATTENTION_KEY = "kestrova.job-attention.v2";
export const JOB_LIST_PREFS_KEY = "kestrova.kestrova-job-list.v1";

type TimeById = Readonly<Record<string, number>>;

/** What the user has done with a job for one profile. */
export interface JobAttentionEntry {
  openedDescription?: true;
  generatedOrSuggested?: true;
}

/** By job and profile. */
type JobAttention = Readonly<Record<string, JobAttentionEntry>>;

/** By job: announced as submitted before it reached the list. */
type JobNewPending = TimeById;

/** As it is stored. */
interface JobNewBaseline {
  clientId: string;
  profiles: TimeById;
}

/** As they are stored. */
interface JobNewMarkers {
  clientId: string;
  jobs: TimeById;
}

export interface JobAttentionState {
  /** Whoever wrote last. */
  clientId: string;
  /** By profile: jobs created later are new. */
  baselines: TimeById;
  /** By job: marked as new, and when. */
  markers: TimeById;
  pending: JobNewPending;
  attention: JobAttention;
}

// Reading and keeping

function readTimes(value: unknown): TimeById {
  return Object.fromEntries(
    Object.entries(asRecord(value)).filter((entry): entry is [string, number] => isFiniteNumber(entry[1])),
  );
}

function readAttention(value: unknown): JobAttention {
  const entries = Object.entries(asRecord(value)).map(([key, stored]) => {
    const entry: JobAttentionEntry = {};
    if (asRecord(stored).openedDescription === true) entry.openedDescription = true;
    if (asRecord(stored).generatedOrSuggested === true) entry.generatedOrSuggested = true;
    return [key, entry] as const;
  });
  return Object.fromEntries(entries);
}

/** A record that names no client is not one of ours. */
function readClientRecord(key: string, field: "jobs" | "profiles", storage: KeyValueStorage | null) {
  const stored = asRecord(readStoredJson(key, storage));
  const clientId = trimmedText(stored.clientId);
  return clientId ? { clientId, entries: stored[field] } : null;
}

function readJobNewBaseline(storage: KeyValueStorage | null): JobNewBaseline | null {
  const stored = readClientRecord(JOB_NEW_BASELINE_KEY, "profiles", storage);
  return stored && { clientId: stored.clientId, profiles: readTimes(stored.entries) };
}

function writeJobNewBaseline(baseline: JobNewBaseline, storage: KeyValueStorage | null): boolean {
  return writeStoredJson(JOB_NEW_BASELINE_KEY, baseline, storage);
}

function readJobNewMarkers(storage: KeyValueStorage | null): JobNewMarkers | null {
  if (readStoredText(JOB_NEW_MARKERS_KEY, storage)) {
    const stored = readClientRecord(JOB_NEW_MARKERS_KEY, "jobs", storage);
    return stored && { clientId: stored.clientId, jobs: readTimes(stored.entries) };
  }
  const legacy = readClientRecord(LEGACY_JOB_NEW_MARKERS_KEY, "profiles", storage);
  if (!legacy) return null;
  const markers = { clientId: legacy.clientId, jobs: migrateJobNewMarkers(legacy.entries) };
  const isMoved = writeJobNewMarkers(markers, storage);
  if (isMoved) removeStored(LEGACY_JOB_NEW_MARKERS_KEY, storage);
  return markers;
}

function writeJobNewMarkers(markers: JobNewMarkers, storage: KeyValueStorage | null): boolean {
  return writeStoredJson(JOB_NEW_MARKERS_KEY, markers, storage);
}

/** Of markers that are stored by profile; a job's latest one stays. */
function migrateJobNewMarkers(profiles: unknown): TimeById {
  const jobs = new Map<string, number>();
  for (const marked of Object.values(asRecord(profiles)).filter(isRecord)) {
    for (const [id, value] of Object.entries(marked)) {
      const time = Number(value);
      const jobId = id.trim();
      if (jobId && Number.isFinite(time)) jobs.set(jobId, Math.max(jobs.get(jobId) ?? time, time));
    }
  }
  return Object.fromEntries(jobs);
}

export function readJobAttention(storage: KeyValueStorage | null): JobAttentionState {
  const baseline = readJobNewBaseline(storage);
  const markers = readJobNewMarkers(storage);
  return {
    clientId: markers?.clientId ?? baseline?.clientId ?? "",
    baselines: baseline?.profiles ?? {},
    markers: markers?.jobs ?? {},
    pending: readTimes(readStoredJson(JOB_NEW_PENDING_KEY, storage)),
    attention: readAttention(readStoredJson(JOB_ATTENTION_KEY, storage)),
  };
}

/** Writes each record that changes to the device. Returns what ends it. */
export function keepJobAttention(
  store: Readable<JobAttentionState>,
  storage: KeyValueStorage | null,
): () => void {
  return onChange(store, ({ clientId, baselines, markers, pending, attention }, before) => {
    if (baselines !== before.baselines) {
      writeJobNewBaseline({ clientId, profiles: baselines }, storage);
    }
    if (markers !== before.markers) {
      writeJobNewMarkers({ clientId, jobs: markers }, storage);
    }
    if (pending !== before.pending) writeStoredJson(JOB_NEW_PENDING_KEY, pending, storage);
    if (attention !== before.attention) writeStoredJson(JOB_ATTENTION_KEY, attention, storage);
  });
}

/**
 * The same map when it has none of these entries, so that nothing is written. There may be thousands of others: whoever
 * takes out many does it in one step.
 */
function without<Value>(
  map: Readonly<Record<string, Value>>,
  keys: readonly string[],
): Readonly<Record<string, Value>> {
  const gone = new Set(keys.filter((key) => Object.hasOwn(map, key)));
  if (gone.size === 0) return map;
  return Object.fromEntries(Object.entries(map).filter(([key]) => !gone.has(key)));
}

// New jobs: marked, or announced before they arrive

function markJobsNew(
  state: JobAttentionState,
  clientId: string,
  jobIds: readonly string[],
  time: number,
): JobAttentionState {
  const client = clientId.trim();
  const jobs = jobIds.map((id) => id.trim()).filter(Boolean);
  if (!client || jobs.length === 0) return state;
  const marked = jobs.map((job) => [job, Math.max(ownEntry(state.markers, job) ?? 0, Math.trunc(time))]);
  return { ...state, clientId: client, markers: { ...state.markers, ...Object.fromEntries(marked) } };
}

export function markJobNew(
  state: JobAttentionState,
  clientId: string,
  jobId: string,
  time: number,
): JobAttentionState {
  return markJobsNew(state, clientId, [jobId], time);
}

function clearJobsNew(state: JobAttentionState, jobIds: readonly string[]): JobAttentionState {
  const markers = without(
    state.markers,
    jobIds.map((id) => id.trim()),
  );
  return markers === state.markers ? state : { ...state, markers };
}

export function clearJobNew(state: JobAttentionState, jobId: string): JobAttentionState {
  return clearJobsNew(state, [jobId]);
}

export function isJobMarkedNew(state: JobAttentionState, jobId: string): boolean {
  return Boolean(ownEntry(state.markers, jobId.trim()));
}

export function markJobPendingNew(state: JobAttentionState, jobId: string, time: number): JobAttentionState {
  const job = jobId.trim();
  if (!job) return state;
  const announced = { [job]: Math.max(0, Math.trunc(time)) };
  return { ...state, pending: { ...state.pending, ...announced } };
}

function clearJobsPendingNew(state: JobAttentionState, jobIds: readonly string[]): JobAttentionState {
  const pending = without(
    state.pending,
    jobIds.map((id) => id.trim()),
  );
  return pending === state.pending ? state : { ...state, pending };
}

export function clearJobPendingNew(state: JobAttentionState, jobId: string): JobAttentionState {
  return clearJobsPendingNew(state, [jobId]);
}

export function isJobPendingNew(state: JobAttentionState, jobId: string): boolean {
  return Boolean(ownEntry(state.pending, jobId.trim()));
}

export function getJobNewBaseline(state: JobAttentionState, profileId: string): number | null {
  return ownEntry(state.baselines, profileId.trim()) ?? null;
}

type ArrivedRow = Pick<JobRow, "id" | "createdAtMs">;

/** A page of the job list as it came for the active profile; a blank profile id stands for none. */
export interface LoadedJobsPage {
  clientId: string;
  profileId: string;
  rows: readonly ArrivedRow[];
  serverTime: number | undefined;
  now: number;
}

/** The first page that a profile sees draws the line: what it holds, and all before, is not new. */
export function ensureJobNewBaseline(state: JobAttentionState, page: LoadedJobsPage): JobAttentionState {
  const clientId = page.clientId.trim();
  const profileId = page.profileId.trim();
  if (!clientId || !profileId || getJobNewBaseline(state, profileId) !== null) return state;
  const times = [page.serverTime, page.now, ...page.rows.map((row) => row.createdAtMs)];
  const baseline = Math.max(0, ...times.filter(isFiniteNumber));
  return { ...state, clientId, baselines: { ...state.baselines, [profileId]: baseline } };
}

export function isNewJobArrival(state: JobAttentionState, row: ArrivedRow, profileId: string): boolean {
  if (isJobPendingNew(state, row.id)) return true;
  const baseline = getJobNewBaseline(state, profileId);
  return baseline !== null && (row.createdAtMs ?? 0) > baseline;
}

/**
 * Marks the new jobs of a loaded page, which are then no longer awaited. A job that the user has opened or
 * tailored stays unmarked: the list loads again and again, and must not bring its bookmark back.
 */
export function markNewJobsFromPage(state: JobAttentionState, page: LoadedJobsPage): JobAttentionState {
  const { clientId, profileId, rows, now } = page;
  const attended = new Set(Object.keys(state.attention).map((key) => parseProgressKey(key)?.rowId));
  const withBaseline = ensureJobNewBaseline(state, page);
  const isNews = (row: ArrivedRow) =>
    !attended.has(row.id) && !isJobMarkedNew(state, row.id) && isNewJobArrival(withBaseline, row, profileId);
  const news = profileId.trim() ? rows.filter(isNews).map(({ id }) => id) : [];
  return clearJobsPendingNew(
    markJobsNew(withBaseline, clientId, news, now),
    rows.map(({ id }) => id),
  );
}

// What the user did with a job

const attentionKey = (jobId: string, profileId: string) => makeProgressKey(jobId, profileId.trim());

function withAttention(
  state: JobAttentionState,
  jobIds: readonly string[],
  profileId: string,
  change: JobAttentionEntry,
): JobAttentionState {
  if (!profileId.trim() || jobIds.length === 0) return state;
  const changed = jobIds.map((jobId) => {
    const key = attentionKey(jobId, profileId);
    return [key, { ...ownEntry(state.attention, key), ...change }];
  });
  return { ...state, attention: { ...state.attention, ...Object.fromEntries(changed) } };
}

export function markJobDescriptionOpened(state: JobAttentionState, jobId: string, profileId: string) {
  return withAttention(state, [jobId], profileId, { openedDescription: true });
}

export function markJobGeneratedOrSuggested(state: JobAttentionState, jobId: string, profileId: string) {
  return withAttention(state, [jobId], profileId, { generatedOrSuggested: true });
}

export function clearJobAttention(
  state: JobAttentionState,
  jobId: string,
  profileId: string,
): JobAttentionState {
  const attention = without(state.attention, [attentionKey(jobId, profileId)]);
  return attention === state.attention ? state : { ...state, attention };
}

export function markJobsRead(
  state: JobAttentionState,
  jobIds: readonly string[],
  profileId: string,
): JobAttentionState {
  return withAttention(clearJobsNew(state, jobIds), jobIds, profileId, { openedDescription: true });
}

export function markJobUnread(
  state: JobAttentionState,
  clientId: string,
  jobId: string,
  profileId: string,
  now: number,
): JobAttentionState {
  return clearJobAttention(markJobNew(state, clientId, jobId, now), jobId, profileId);
}

/** For deleted jobs. What was done with them stays: a removal may fail, and then nobody finds them new again. */
export function withoutJobs(state: JobAttentionState, jobIds: readonly string[]): JobAttentionState {
  return clearJobsPendingNew(clearJobsNew(state, jobIds), jobIds);
}

export interface JobAttentionContext {
  /** Without a server every job counts as newly arrived. */
  centralizedJobsEnabled: boolean;
  resultsByRowAndProfile?: Readonly<Record<string, unknown>>;
}

/** Whether the row carries the bookmark of a job that waits for the profile. */
export function jobNeedsAttention(
  state: JobAttentionState,
  row: Pick<JobRow, "id" | "createdAtMs" | "tags">,
  profileId: string,
  { centralizedJobsEnabled, resultsByRowAndProfile = {} }: JobAttentionContext,
): boolean {
  const profile = profileId.trim();
  if (!profile || !row.id) return false;
  if (isJobMarkedNew(state, row.id)) return true;
  if (centralizedJobsEnabled && !isNewJobArrival(state, row, profile)) return false;
  const key = makeProgressKey(row.id, profile);
  const { openedDescription, generatedOrSuggested } = ownEntry(state.attention, key) ?? {};
  const isAttendedTo = openedDescription || generatedOrSuggested || Boolean(row.tags?.length);
  return !isAttendedTo && !ownEntry(resultsByRowAndProfile, key);
}

// The switch "Show new jobs only"

export interface JobListPrefs {
  showNewJobsOnly: boolean;
}

export function readJobListPrefs(storage: KeyValueStorage | null): JobListPrefs {
  return { showNewJobsOnly: asRecord(readStoredJson(JOB_LIST_PREFS_KEY, storage)).showNewJobsOnly === true };
}

export function saveJobListPrefs({ showNewJobsOnly }: JobListPrefs, storage: KeyValueStorage | null): void {
  writeStoredJson(JOB_LIST_PREFS_KEY, { version: 1, showNewJobsOnly }, storage);
}
