/*
 * Checks when a row's view is replaced by a new record, and what the view says for given rows and
 * stores. Each test builds a small page of stores, changes one of them and reads the derived views
 * again. Changes add up within a test, so the order of its steps matters.
 */
import { expect, test } from "vitest";
import { normalizeJobRow } from "#lib/jobs/rows";
import { createStore, patchStore } from "#lib/store";
import type { JobsInputs } from "../jobsInputs";
import { followRowViews } from "./rowViews";

/**
 * A fixed moment, so that the age of a row never depends on when the tests run.
 */
const NOW = Date.UTC(2026, 4, 20, 12);
const HOUR_MS = 3_600_000;

/**
 * The stores hold little more than these tests need, hence the cast below. They are handed back
 * beside `read`, so that a test can change one and then see its effect on the views.
 */
function jobsOf(rows: Record<string, unknown>[]) {
  const page = createStore({ pageRows: rows.map((row) => normalizeJobRow(row)), jdAnalyzingJobIds: {} });
  const jobs = {
    page,
    workspace: createStore({
      clientId: "maya",
      orgMembers: [{ clientId: "theo", fullName: "Theo Almeida" }],
    }),
    profiles: createStore({ profiles: [{ id: "p1" }, { id: "p2" }], selectedProfileIds: [] }),
    rows: createStore({ jobProfileActivityByRowId: {} }),
    newJobs: createStore({ unseenJobIds: new Set<string>() }),
    generation: createStore({ generatingKeys: [] as string[], rowGenerateLocked: {} }),
    interviews: createStore({}),
    credits: createStore({ remaining: 3 }),
  };
  const clock = createStore(NOW);
  const views = followRowViews(jobs as unknown as JobsInputs, clock, "UTC");
  return { ...jobs, clock, read: () => views.get() };
}

test("a row's view stays the same record until something changes that it shows", () => {
  const jobs = jobsOf([
    { id: "new", createdAtMs: NOW - 2 * HOUR_MS },
    { id: "old", createdAtMs: NOW - 50 * HOUR_MS },
    { id: "theirs", ownerClientId: "theo" },
  ]);
  let before = jobs.read();
  // Reads the views right before the change, so each step is compared with the one ahead of it and
  // not with the start. `includes` compares by identity: a rebuilt view counts as changed even if
  // all its fields are equal.
  const changed = (change: () => void) => {
    before = jobs.read();
    change();
    return jobs
      .read()
      .filter((view) => !before.includes(view))
      .map(({ row }) => row.id);
  };

  // Only "old" becomes a new row object; the others keep theirs, and with them their views.
  const retitle = () =>
    patchStore(jobs.page, {
      pageRows: jobs.page
        .get()
        .pageRows.map((row) => (row.id === "old" ? { ...row, jobTitle: "Archivist" } : row)),
    });
  expect(changed(retitle)).toEqual(["old"]);
  // "new" is now three hours old and still follows the clock, while "old", at 51 hours, does not.
  expect(changed(() => jobs.clock.set(NOW + HOUR_MS))).toEqual(["new"]);
  expect(changed(() => jobs.newJobs.set({ unseenJobIds: new Set(["theirs"]) }))).toEqual(["theirs"]);
  expect(changed(() => patchStore(jobs.page, { jdAnalyzingJobIds: { new: true } }))).toEqual(["new"]);
  expect(changed(() => patchStore(jobs.generation, { generatingKeys: ["old::p1"] }))).toEqual(["old"]);
  // Views are found again by row id, not by place, so a new order alone rebuilds none.
  expect(changed(() => patchStore(jobs.page, { pageRows: jobs.page.get().pageRows.toReversed() }))).toEqual(
    [],
  );
});

test("the tailor button says what it does, and why it cannot", () => {
  const jobs = jobsOf([{ id: "j", url: "example.com/job" }]);
  const run = () => {
    const { runTitle, runDisabled } = jobs.read()[0];
    return [runTitle, runDisabled];
  };
  const generate = (profileId: string) =>
    patchStore(jobs.generation, { generatingKeys: [`j::${profileId}`] });

  expect(run()).toEqual(["Tailor resume (uses 1 credit)", false]);
  jobs.credits.set({ remaining: 0 });
  expect(run()).toEqual(["Suggest preset resume (daily tailor credits used)", true]);
  // The credits are still at zero here, which shows that the lock's title goes first.
  patchStore(jobs.generation, { rowGenerateLocked: { j: true } });
  expect(run()).toEqual(["Already built. Change format or chips to rebuild.", true]);
  // Without a choice the first profile is the active one.
  generate("p2");
  expect(run()[0]).toMatch(/another profile is still generating/);
  generate("p1");
  expect(run()[0]).toBe("Cancel generation for the active profile");
  expect(jobs.read()[0]).toMatchObject({
    activeGenerationProfileId: "p1",
    backgroundGenerationActive: false,
  });
  // "p1" is still generating, yet the broken link decides the title.
  patchStore(jobs.page, { pageRows: [normalizeJobRow({ id: "j", url: "http://no host" })] });
  expect(run()).toEqual(["Fix job link URL", true]);
});

// Only the named fields are compared. A title of 28 characters stays whole; one of 29 is cut to 26
// and the ellipsis.
test.each([
  [
    { url: "-", jobTitle: " - " },
    { urlOk: false, urlInvalid: false, postingLabel: "-" },
  ],
  [{ jobTitle: "A".repeat(28) }, { postingLabel: "A".repeat(28) }],
  [{ jobTitle: "A".repeat(29) }, { postingLabel: `${"A".repeat(26)}…` }],
  [{ ownerClientId: "theo" }, { isOwnedByCurrentClient: false, owner: { fullName: "Theo Almeida" } }],
  [{ applied: false }, { appliedState: "not-applied", nextApplied: undefined }],
])("%o is shown as %o", (row, shown) => {
  expect(jobsOf([row]).read()[0]).toMatchObject(shown);
});
