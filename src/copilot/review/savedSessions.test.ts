/*
 * Checks how interviews become table rows, what the filter menus offer, and how rows are filtered
 * and sorted. The tests share three rows, built once from two interviews.
 */
import { expect, test } from "vitest";
import type { RegisteredInterview } from "#lib/records/interviews";
import {
  filterChoices,
  filterSessions,
  listSavedSessions,
  NO_FILTERS,
  nextSort,
  sortSessions,
} from "./savedSessions";

const NOON = Date.parse("2026-06-01T12:00:00Z");
const HOUR = 3_600_000;

/**
 * The sessions start at 12:00, 23:00 and 13:00 UTC. The second interview has no company, title or
 * round, so its row shows the fallbacks. The 125,000 ms of the first session are the 2m 5s that a
 * filter below looks for.
 */
const rows = listSavedSessions(
  [
    {
      id: "a",
      companyName: "Lumen Pay",
      title: "Backend Engineer",
      roundNumber: 2,
      profileId: "elena",
      profileName: "Elena",
      sessionArtifacts: [
        { id: "first", startedAt: NOON, endedAt: NOON + 125_000, lineCount: 3 },
        { id: "late", startedAt: NOON + 11 * HOUR, recordingPath: "/call.webm" },
      ],
    },
    { id: "b", rowId: "job", profileId: "", sessionArtifacts: [{ id: "bare", startedAt: NOON + HOUR }] },
  ] as unknown as RegisteredInterview[],
  [],
  { job: { companyName: "Fathom" } },
);
const ids = (listed: typeof rows) => listed.map(({ session }) => session.id);

test("sessions are listed newest first, with the job's company where the interview has none", () => {
  expect(ids(rows)).toEqual(["late", "bare", "first"]);
  expect(rows[1]).toMatchObject({ companyName: "Fathom", title: "Interview", roundNumber: 1 });
  const { company, profile } = filterChoices(rows);
  expect([...company, ...profile].map(({ label }) => label)).toEqual([
    "All companies",
    "Fathom",
    "Lumen Pay",
    "All profiles",
    "Elena",
  ]);
});

// Each case lays a few filters over the empty set. "r2" loses its letter and equals round 2,
// whereas "R 2" leaves a space before the digit and matches nothing.
test.each([
  [{ round: "r2" }, ["late", "first"]],
  [{ round: "R 2" }, []],
  [{ role: " BACKEND ", media: "recording" }, ["late"]],
  [{ duration: "2m 5" }, ["first"]],
  [{ company: "Fathom", media: "synced" }, ["bare"]],
  [{ profile: "elena" }, ["late", "first"]],
  // In Berlin the late one began after midnight.
  [{ date: "6/1" }, ["bare", "first"]],
  [{ date: "someday" }, []],
])("the filter %o leaves %o", (filters, left) => {
  expect(ids(filterSessions(rows, { ...NO_FILTERS, ...filters }, "Europe/Berlin", NOON))).toEqual(left);
});

test("a column sorts upwards first, and equal rows stay newest first either way", () => {
  const upwards = nextSort({ key: "startedAt", dir: "desc" }, "company");
  // Fathom comes before Lumen Pay, and the two Lumen Pay rows keep their newest-first order.
  expect(ids(sortSessions(rows, upwards))).toEqual(["bare", "late", "first"]);
  // Pressing the same column again turns the direction, but not the order among equals.
  expect(ids(sortSessions(rows, nextSort(upwards, "company")))).toEqual(["late", "first", "bare"]);
  expect(nextSort(upwards, "startedAt").dir).toBe("desc");
});
