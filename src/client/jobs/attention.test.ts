/*
 * Plays out how a job becomes new, gets read and is marked unread, and what of that the device
 * keeps. Most tests pass a state through the functions one after another and ask jobNeedsAttention
 * at the end. Those about memory put the state in a store over a test storage, then read that
 * storage again as the next start would.
 */
import { describe, expect, test } from "vitest";
import { createStore } from "#lib/store";
import { testStorage } from "#lib/testStorage";
import {
  getJobNewBaseline,
  isJobMarkedNew,
  JOB_NEW_MARKERS_KEY,
  type JobAttentionState,
  jobNeedsAttention,
  keepJobAttention,
  LEGACY_JOB_NEW_MARKERS_KEY,
  markJobDescriptionOpened,
  markJobNew,
  markJobPendingNew,
  markJobsRead,
  markJobUnread,
  markNewJobsFromPage,
  readJobAttention,
  withoutJobs,
} from "./attention";

const NOW = 1_780_000_000_000;
const HOUR = 3_600_000;
/**
 * Read without a storage: no baselines, markers or attention yet.
 */
const nothing = readJobAttention(null);
const onServer = { centralizedJobsEnabled: true };

/**
 * The server's clock runs an hour behind here, so a baseline comes from the device's time, or from
 * a row dated later than both.
 */
function load(state: JobAttentionState, rows: { id: string; createdAtMs?: number }[], profileId = "ann") {
  return markNewJobsFromPage(state, { clientId: "me", profileId, rows, serverTime: NOW - HOUR, now: NOW });
}

describe("new jobs", () => {
  // Dated ahead of both clocks, so this row itself sets the baseline at five hours, and the next
  // one lies an hour beyond it.
  const old = { id: "old", createdAtMs: NOW + 5 * HOUR };
  const late = { id: "late", createdAtMs: NOW + 6 * HOUR };
  const undated = { id: "undated" };

  test("what the first page shows is not new, what comes later is", () => {
    const first = load(nothing, [old, undated]);
    expect(getJobNewBaseline(first, "ann")).toBe(old.createdAtMs);
    const second = load(first, [late, old, undated]);
    const isNew = (row: { id: string }) => jobNeedsAttention(second, row, "ann", onServer);
    // A row without a date counts as created at 0, which lies past no baseline.
    expect([late, old, undated].map(isNew)).toEqual([true, false, false]);
    expect(jobNeedsAttention(second, late, "", onServer)).toBe(false);
  });

  test("an announced job is new although nobody knows when it was created", () => {
    // An announcement beats the missing date. Once the job arrives in a page, it moves from the
    // pending list to the markers.
    const announced = markJobPendingNew(load(nothing, [old]), "undated", NOW);
    expect(jobNeedsAttention(announced, undated, "ann", onServer)).toBe(true);
    const arrived = load(announced, [undated]);
    expect(arrived.pending).toEqual({});
    expect(isJobMarkedNew(arrived, "undated")).toBe(true);
  });

  test("a removed bookmark stays away when the list loads again, and comes back on demand", () => {
    const marked = load(load(nothing, [old]), [late]);
    // Reading removes the marker and records the opening. The next load finds that record and
    // leaves the job unmarked, although its date is still past the baseline.
    const read = load(markJobsRead(marked, ["late"], "ann"), [late]);
    expect(jobNeedsAttention(read, late, "ann", onServer)).toBe(false);
    const unread = markJobUnread(read, "me", "late", "ann", NOW);
    expect(jobNeedsAttention(unread, late, "ann", onServer)).toBe(true);
  });

  test.each([
    ["untouched", {}, {}, true],
    ["with a tag", { tags: ["Priority"] }, {}, false],
    ["with a result for the profile", {}, { "job::ann": {} }, false],
    ["with a result for another", {}, { "job::bob": {} }, true],
  ])(
    "without a server every job waits for attention: %s",
    (_case, fields, resultsByRowAndProfile, needsIt) => {
      // Without a server the baseline isn't asked. A tag or a result under the key of job and
      // profile settles the matter, and even an empty result object counts.
      const context = { centralizedJobsEnabled: false, resultsByRowAndProfile };
      expect(jobNeedsAttention(nothing, { id: "job", ...fields }, "ann", context)).toBe(needsIt);
    },
  );
});

describe("the device's memory", () => {
  test("survives a restart and forgets the bookmarks of deleted jobs, not that they were read", () => {
    const storage = testStorage();
    const store = createStore(readJobAttention(storage));
    // Must come before the changes, since only what changes from here on is written.
    keepJobAttention(store, storage);
    store.set((state) => load(state, [{ id: "job" }]));
    store.set((state) => markJobNew(state, "me", "job", NOW));
    store.set((state) => markJobDescriptionOpened(state, "job", "ann"));
    expect(readJobAttention(storage)).toEqual(store.get());
    // Takes the marker away but leaves the record of the opening and the baseline. That baseline
    // is NOW, the later of the two clocks, as the row had no date.
    store.set((state) => withoutJobs(state, ["job"]));
    const attention = { "job::ann": { openedDescription: true } };
    expect(readJobAttention(storage)).toMatchObject({ markers: {}, attention, baselines: { ann: NOW } });
  });

  test("a full storage stops nobody: the window remembers by itself", () => {
    const store = createStore(nothing);
    // Every write fails here, yet the store has already taken the change.
    keepJobAttention(store, testStorage({}, { isFull: true }));
    store.set((state) => markJobNew(state, "me", "job", NOW));
    expect(isJobMarkedNew(store.get(), "job")).toBe(true);
  });

  test("what was read long ago does not count as new again, however many jobs followed", () => {
    const arrivals = Array.from({ length: 9000 }, (_, index) => ({
      id: `job-${index}`,
      createdAtMs: NOW + HOUR,
    }));
    const state = load(load(nothing, []), arrivals);
    const ids = arrivals.map(({ id }) => id);
    // Job 0 is read first, then 1 to 8998 in one step, and the last is left out. Job 0 would show
    // up below if later entries pushed out the oldest.
    const read = markJobsRead(markJobsRead(state, ids.slice(0, 1), "ann"), ids.slice(1, -1), "ann");
    const isNew = (row: { id: string }) => jobNeedsAttention(read, row, "ann", onServer);
    expect(arrivals.filter(isNew).map(({ id }) => id)).toEqual(["job-8999"]);
  });

  test("takes over markers that were kept by profile", () => {
    // The later of 100 and "200" stays, with the text read as a number. The blank id and the time
    // "soon" are dropped.
    const profiles = { ann: { job: 100, " ": 5 }, bob: { job: "200", other: "soon" } };
    const storage = testStorage({ [LEGACY_JOB_NEW_MARKERS_KEY]: { clientId: "me", profiles } });
    // Reading does the move: the new record is written and the old one removed, as the next two
    // lines check.
    expect(readJobAttention(storage).markers).toEqual({ job: 200 });
    expect(storage.getItem(LEGACY_JOB_NEW_MARKERS_KEY)).toBeNull();
    expect(JSON.parse(storage.getItem(JOB_NEW_MARKERS_KEY)!)).toEqual({ clientId: "me", jobs: { job: 200 } });

    // A blank client id makes the whole record count as absent, so none of its markers are taken
    // over.
    const unnamed = testStorage({ [LEGACY_JOB_NEW_MARKERS_KEY]: { clientId: " ", profiles } });
    expect(readJobAttention(unnamed).markers).toEqual({});
  });
});
