import { describe, expect, test } from "vitest";
import type { ResultsByProgressKey } from "../../records/applications";
import type { JobRow } from "../../records/jobs";
import { createEmptyJobRow } from "../rows";
import {
  type ColumnFilters,
  columnFiltersToExpression,
  countActiveRules,
  dayFilterKey,
  dayFilterQueryParams,
  EMPTY_COLUMN_FILTERS,
  type FilterExpression,
  type FilterField,
  type FilterRule,
  type JobListFilters,
  jobFilter,
  jobRowPassesListFilters,
  matchesCreatedAtFilter,
  newFilterRule,
  normalizeFilterExpression,
  parseDayFilter,
} from "./filters";

const NOW = Date.parse("2026-06-15T12:00:00Z");
const NEW_YORK = "America/New_York";
const context = { timeZone: NEW_YORK, now: NOW };

const row = (fields: Partial<JobRow> = {}): JobRow => ({
  ...createEmptyJobRow("2026-06-01", 0, () => "job-1"),
  ...fields,
});

describe("a typed day", () => {
  test.each([
    ["2026-06-01", "2026-06-01"],
    ["2026/6/1", "2026-06-01"],
    [" 2026-6-1 ", "2026-06-01"],
    ["6/1", "2026-06-01"],
    ["6-1-26", "2026-06-01"],
    ["3-5/2026", "2026-03-05"],
    ["6/1/126", "2126-06-01"],
    ["2026-02-30", "2026-02-30"],
    ["２０２６／６／１", "2026-06-01"],
    ["", ""],
    ["13/1", null],
    ["6/32", null],
    ["2026-6/1", null],
    ["2026-06-01 morning", null],
  ])("%j is %j", (text, dayKey) => {
    expect(dayFilterKey(text, NEW_YORK, NOW)).toBe(dayKey);
  });

  test.each([
    ["an ordinary day", NEW_YORK, "2026-06-01", "2026-06-01T04:00Z", 24],
    ["the day that loses an hour", NEW_YORK, "2026-03-08", "2026-03-08T05:00Z", 23],
    ["the day that gains one", NEW_YORK, "2026-11-01", "2026-11-01T04:00Z", 25],
    ["east of UTC", "Europe/Berlin", "2026-03-29", "2026-03-28T23:00Z", 23],
    ["half an hour", "Asia/Kolkata", "2026-06-01", "2026-05-31T18:30Z", 24],
    ["clocks that go forward at midnight", "Africa/Cairo", "2024-04-26", "2024-04-25T22:00Z", 23],
    ["a day past the month's end", "UTC", "2026-02-30", "2026-03-02T00:00Z", 24],
  ])("%s", (_case, zone, text, start, hours) => {
    const day = parseDayFilter(text, zone, NOW);
    expect(day?.fromMs).toBe(Date.parse(start));
    expect((day!.toMs - day!.fromMs) / 3_600_000).toBe(hours);
  });

  test("the same instant is another day elsewhere", () => {
    const created = Date.parse("2026-06-01T23:30:00Z");
    expect(matchesCreatedAtFilter("2026-06-01", NEW_YORK, NOW)(created)).toBe(true);
    expect(matchesCreatedAtFilter("2026-06-01", "Asia/Tokyo", NOW)(created)).toBe(false);
    expect(matchesCreatedAtFilter("2026-06-01", NEW_YORK, NOW)(undefined)).toBe(false);
    expect(matchesCreatedAtFilter("soon", NEW_YORK, NOW)(created)).toBe(false);
    expect(dayFilterQueryParams("6/1", NEW_YORK, NOW)).toEqual({
      createdAtFrom: String(Date.parse("2026-06-01T04:00Z")),
      createdAtTo: String(Date.parse("2026-06-02T04:00Z")),
    });
  });
});

const include = (field: FilterField, value: string, rule: Partial<FilterRule> = {}) =>
  newFilterRule({ field, value, ...rule });
const exclude = (field: FilterField, value: string, rule: Partial<FilterRule> = {}) =>
  newFilterRule({ field, value, ...rule, negated: true });
const all = (rules: FilterRule[], ...groups: FilterExpression[]): FilterExpression => ({
  op: "and",
  rules,
  groups,
});
const any = (rules: FilterRule[], ...groups: FilterExpression[]): FilterExpression => ({
  op: "or",
  rules,
  groups,
});

describe("rules", () => {
  const remote = row({ tags: ["Remote"], techStack: ["PostgreSQL", "Redis"], jobLocations: ["US"] });

  test.each<[string, FilterExpression, Partial<JobRow>, boolean]>([
    ["nothing to test", all([include("company", " ")], any([exclude("tags", "")])), {}, true],
    ["a technology by another name", all([include("techStack", "postgres, k8s")]), {}, true],
    ["the same, excluded", all([exclude("techStack", "postgres, k8s")]), {}, false],
    ["texts the catalogue does not know", all([include("techStack", "k8s; Redis")]), {}, true],
    ["one exact technology", all([include("techStack", "redis", { match: "equals" })]), {}, true],
    ["one of several tags", all([include("tags", "urgent|REMOTE")]), {}, true],
    ["a row without regions fits everywhere", all([include("location", "EU")]), { jobLocations: [] }, true],
    [
      "a requirement by another name",
      all([include("jobRequirement", "citizenship")]),
      { jobRequirements: [{ code: "us_citizen" }] },
      true,
    ],
    [
      "an unknown requirement means the other ones",
      all([include("jobRequirement", "juggling")]),
      { jobRequirements: [{ code: "other", reason: "Travel" }] },
      true,
    ],
    ["a status that is none", all([include("applied", "maybe")]), { applied: true }, false],
    ["title or description", all([include("posting", "RUST")]), { jobDescription: "We use Rust" }, true],
    ["neither of two", any([exclude("tags", "remote"), include("location", "EU")]), {}, false],
    [
      "one of two",
      any([exclude("tags", "remote"), include("location", "EU")]),
      { jobLocations: ["EU"] },
      true,
    ],
    [
      "groups in groups: remote and (in Asia or (not Java and with Redis))",
      all(
        [include("tags", "remote")],
        any(
          [include("location", "ASIA")],
          all([exclude("techStack", "Java"), include("techStack", "Redis")]),
        ),
      ),
      {},
      true,
    ],
    [
      "an empty group does not satisfy an OR",
      any([include("location", "EU")], all([include("company", "")])),
      {},
      false,
    ],
  ])("%s", (_case, filterExpression, fields, matches) => {
    const filters = { ...context, searchQuery: "", columnFilters: EMPTY_COLUMN_FILTERS, filterExpression };
    expect(jobFilter(filters)({ ...remote, ...fields })).toBe(matches);
  });

  test("anything stored becomes a valid expression", () => {
    const stored = {
      op: "xor",
      rules: [
        null,
        { id: " a ", field: "company", match: "anyOf", value: "Acme", negated: 1 },
        { field: "salary" },
      ],
      groups: [7, { op: "or", rules: "none" }],
    };
    expect(normalizeFilterExpression(stored, () => "new")).toEqual({
      op: "and",
      rules: [
        { id: "a", field: "company", match: "contains", value: "Acme", negated: false },
        { id: "new", field: "techStack", match: "anyOf", value: "", negated: false },
      ],
      groups: [
        { op: "and", rules: [], groups: [] },
        { op: "or", rules: [], groups: [] },
      ],
    });
  });
});

describe("the filter of the list", () => {
  const results = {
    "job-1::ann": { resumeJson: {}, applied: true },
    "job-1::bob": { resumeJson: {} },
  } satisfies ResultsByProgressKey;

  const shows = (
    filters: Partial<JobListFilters>,
    fields: Partial<JobRow>,
    columns: Partial<ColumnFilters> = {},
  ) =>
    jobFilter({
      ...context,
      searchQuery: "",
      resultsByRowAndProfile: results,
      ...filters,
      columnFilters: { ...EMPTY_COLUMN_FILTERS, ...columns },
    })(row(fields));

  test.each<[string, Partial<ColumnFilters>, Partial<JobRow>, boolean]>([
    ["a technology's alias", { techStackAny: "k8s" }, { techStack: ["Kubernetes"] }, true],
    ["unknown technologies filter nothing", { techStackAny: "abacus" }, {}, true],
    ["one exact tag", { tags: " REMOTE " }, { tags: ["Remote"] }, true],
    ["half a tag", { tags: "rem" }, { tags: ["Remote"] }, false],
    [
      "the platform that the link gives away",
      { platform: "Lever" },
      { url: "https://jobs.lever.co/a/b" },
      true,
    ],
    ["an unknown status filters nothing", { applied: "maybe" }, {}, true],
    ["a salary band", { salaryTier: "13" }, { salaryYearly: { low: 50_000, high: 120_000 } }, true],
    ["a score", { atsTier: "10" }, { bestAtsScore: 95 }, true],
    ["two filters at once", { company: "acme", location: "EU" }, { companyName: "Acme" }, false],
  ])("%s", (_case, columns, fields, isShown) => {
    expect(shows({}, fields, columns)).toBe(isShown);
  });

  test("a row's own applied flag wins over the results of the active profile, and those over other profiles'", () => {
    const applied = { applied: "applied" };
    expect(shows({}, {}, applied)).toBe(true);
    expect(shows({ activeProfileId: "ann" }, {}, applied)).toBe(true);
    expect(shows({ activeProfileId: "bob" }, {}, applied)).toBe(false);
    expect(shows({ activeProfileId: "bob" }, {}, { applied: "unset" })).toBe(true);
    expect(shows({ activeProfileId: "ann" }, { applied: false }, applied)).toBe(false);
  });

  test("the search goes through what the row shows", () => {
    const fields: Partial<JobRow> = {
      companyName: "Acme",
      jobRequirements: [{ code: "other", reason: "Own car" }],
      salaryYearly: { low: 90_000, high: 90_000 },
    };
    for (const searchQuery of [" ACME ", "own car", "$90k/yr", "2026-06"]) {
      expect(shows({ searchQuery }, fields), searchQuery).toBe(true);
    }
    expect(shows({ searchQuery: "globex" }, fields)).toBe(false);
    const cities = ["istanbul", "İstanbul", "İSTANBUL", "İstanbul".toLowerCase(), "ISTANBUL", "ıstanbul"];
    for (const companyName of cities) {
      for (const searchQuery of cities)
        expect(shows({ searchQuery }, { companyName }), searchQuery).toBe(true);
    }

    const posting = "Bring your own car. ".repeat(1000);
    expect(shows({ searchQuery: posting.toUpperCase() }, { jobDescription: posting })).toBe(true);
  });

  test("active rules take the place of the column filters, but not of the search", () => {
    const filterExpression = all([include("location", "US")]);
    const columns = { company: "globex" };
    expect(shows({ filterExpression }, {}, columns)).toBe(true);
    expect(shows({ filterExpression, searchQuery: "globex" }, {}, columns)).toBe(false);
    expect(shows({ filterExpression: all([include("location", " ")]) }, {}, columns)).toBe(false);
  });

  test("a page that the server filtered is tested again only for what the server does not know", () => {
    const passes = (columns: Partial<ColumnFilters>, filterExpression?: FilterExpression) => {
      const columnFilters = { ...EMPTY_COLUMN_FILTERS, ...columns };
      const filters = { ...context, searchQuery: "", columnFilters, filterExpression };
      return jobRowPassesListFilters(row(), filters, { centralized: true });
    };
    expect(passes({ company: "globex" })).toBe(true);
    expect(passes({ exportFormat: "docx" })).toBe(false);
    expect(passes({}, all([exclude("location", "US")]))).toBe(false);
  });

  test("stored column filters become rules that find the same rows", () => {
    const columnFilters = {
      ...EMPTY_COLUMN_FILTERS,
      company: " Acme ",
      tags: "remote",
      techStack: "Go",
      atsTier: "3",
    };
    const expression = columnFiltersToExpression(columnFilters, () => "id");
    expect(expression.rules.map(({ field, match, value }) => [field, match, value])).toEqual([
      ["company", "contains", "Acme"],
      ["tags", "equals", "remote"],
      ["techStack", "equals", "Go"],
    ]);
    expect(countActiveRules(expression)).toBe(3);
  });
});
