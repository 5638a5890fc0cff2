import { describe, expect, test } from "vitest";
import type { ResultsByProgressKey } from "../../records/applications";
import type { JobRow } from "../../records/jobs";
import { createEmptyJobRow } from "../rows";
import { EMPTY_COLUMN_FILTERS } from "./filters";
import {
  bestAtsScoreByRow,
  type JobSort,
  type JobSortKey,
  type JobSortScopes,
  normalizeSortScopeMap,
  resolveSort,
  sortJobRows,
  toggleSortScope,
  upsertRowIntoPage,
} from "./sorting";

const row = (id: string, fields: Partial<JobRow> = {}): JobRow => ({
  ...createEmptyJobRow("", 0, () => id),
  ...fields,
});

const salary = (high: number) => ({ salaryYearly: { low: high, high } });

describe("rows in order", () => {
  test.each<[JobSortKey, Record<string, Partial<JobRow>>, ascending: string, descending: string]>([
    [
      "createdAt",
      {
        newer: { createdAtMs: 2e12 },
        older: { createdAtMs: 1e12 },
        day: { createdAt: "2026-06-01" },
        none: {},
      },
      "day older newer none",
      "newer older day none",
    ],
    [
      "jobTitle",
      {
        ten: { jobTitle: "Engineer 10" },
        none: { jobTitle: " " },
        two: { jobTitle: "engineer 2" },
        sameAsTwo: { jobTitle: "Éngineer 2" },
      },
      "two sameAsTwo ten none",
      "ten two sameAsTwo none",
    ],
    [
      "salary",
      { unknown: {}, middle: salary(95_000), top: salary(250_000), more: salary(300_000) },
      "unknown middle top more",
      "more top middle unknown",
    ],
    ["applied", { open: {}, yes: { applied: true }, no: { applied: false } }, "no yes open", "yes no open"],
  ])("%s", (key, fields, ascending, descending) => {
    const rows = Object.entries(fields).map(([id, values]) => row(id, values));
    const order = (dir: JobSort["dir"], most?: number) =>
      sortJobRows(rows, { key, dir }, {}, most).map(({ id }) => id);
    expect(order("asc")).toEqual(ascending.split(" "));
    expect(order("desc")).toEqual(descending.split(" "));
    for (const most of [1, 2, 3, 9]) expect(order("asc", most)).toEqual(ascending.split(" ").slice(0, most));
  });

  test("by score: rows without one last, behind them those that nothing was made of yet", () => {
    const resultsByRowAndProfile: ResultsByProgressKey = {
      "good::ann": { resumeJson: {}, atsScore: 90 },
      "fair::ann": { resumeJson: {}, atsScore: 70 },
      "unscored::ann": { resumeJson: {} },
      "staged::bob": { resumeJson: {}, atsScore: 99 },
    };
    const rows = ["staged", "unscored", "fair", "good"].map((id) => row(id));
    const order = (dir: JobSort["dir"]) =>
      sortJobRows(rows, { key: "atsScore", dir }, { activeProfileId: "ann", resultsByRowAndProfile });
    expect(order("desc").map(({ id }) => id)).toEqual(["good", "fair", "unscored", "staged"]);
    expect(order("asc").map(({ id }) => id)).toEqual(["fair", "good", "unscored", "staged"]);
    expect(
      bestAtsScoreByRow({ ...resultsByRowAndProfile, "good::bob": { resumeJson: {}, atsScore: 95 } }, rows),
    ).toEqual({ good: 95, fair: 70, staged: 99 });
  });
});

test.each<[JobSortKey, JobSortScopes, profileId: string, sent: string]>([
  ["salary", {}, "", "salary asc"],
  ["salary", { salary: "page" }, "", "createdAt desc"],
  ["exportFormat", { exportFormat: "global" }, "", "createdAt desc"],
  ["atsScore", {}, " ", "createdAt desc"],
  ["atsScore", {}, "ann", "atsScore asc"],
])(
  "sorting by %s with the scopes %j for the profile %j asks the server for %s",
  (key, scopes, profileId, sent) => {
    const sort = resolveSort({ key, dir: "asc" }, scopes, profileId);
    expect(`${sort.key} ${sort.dir}`).toBe(sent);
  },
);

test("scopes are read exactly and toggled from their defaults", () => {
  expect(normalizeSortScopeMap({ atsScore: "page", bogus: "page", salary: "Page" })).toEqual({
    atsScore: "page",
  });
  expect(toggleSortScope({}, "exportFormat")).toEqual({ exportFormat: "global" });
  expect(toggleSortScope({}, "url")).toEqual({ url: "page" });
});

test("a changed row takes its place in the page, and rows to keep are never cut", () => {
  const page = [row("a", { jobTitle: "A" }), row("c", { jobTitle: "C" }), row("d", { jobTitle: "D" })];
  const upsert = (changed: JobRow, columns = {}, keepJobIds: string[] = []) =>
    upsertRowIntoPage(
      page,
      changed,
      3,
      { searchQuery: "", columnFilters: { ...EMPTY_COLUMN_FILTERS, ...columns }, timeZone: "UTC", now: 0 },
      { key: "jobTitle", dir: "asc" },
      { centralized: true, keepJobIds },
    ).map(({ id }) => id);

  expect(upsert(row("b", { jobTitle: "B" }))).toEqual(["a", "b", "c"]);
  expect(upsert(row("b", { jobTitle: "B" }), {}, ["d"])).toEqual(["a", "b", "c", "d"]);
  expect(upsert(row("a", { jobTitle: "Z" }))).toEqual(["c", "d", "a"]);
  expect(upsert(row("a", { exportFormat: "docx" }), { exportFormat: "docx" })).toEqual(["a"]);
});
