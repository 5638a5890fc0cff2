import { describe, expect, test } from "vitest";
import type { JobRow } from "../records/jobs";
import {
  applyJobLocalState,
  isJobOwnedByClient,
  isValidJobUrl,
  mergeJobRowPatch,
  normalizeJobRow,
  parseProgressKey,
  progressKeyOfEvent,
  restrictPatchForNonOwner,
  rowAppliedState,
  setJobLocalStates,
  splitJobRowPatch,
} from "./rows";

const row = (fields: Partial<JobRow> = {}): JobRow => ({
  id: "job-1",
  createdAt: "2026-03-05",
  jobLocations: ["US"],
  url: "",
  jobDescription: "",
  includeInBatch: false,
  exportFormat: "pdf",
  ...fields,
});

describe("a row from outside", () => {
  test("anything at all becomes a valid row", () => {
    for (const value of [null, "text", [], {}, { id: 7, jobLocations: "EU", tags: {} }]) {
      expect(normalizeJobRow(value, () => "new")).toEqual(row({ id: "new", createdAt: "" }));
    }
  });

  test.each<[string, Record<string, unknown>, Partial<JobRow>]>([
    ["an instant is cut to its day", { createdAt: "2026-03-05T10:00:00Z" }, { createdAt: "2026-03-05" }],
    ["a short day stays", { createdAt: "2026-3-5" }, { createdAt: "2026-3-5" }],
    ["half a day is none", { createdAt: "2026-1" }, { createdAt: "" }],
    ["an instant may come as digits", { createdAtMs: "1772704800000" }, { createdAtMs: 1772704800000 }],
    ["no instant before 1970", { createdAtMs: -5 }, {}],
    ["regions once, in order", { jobLocations: ["EU", "EU", "ASIA"] }, { jobLocations: ["EU", "ASIA"] }],
    ["the older single region", { jobLocations: [], jobLocation: "LATAM" }, { jobLocations: ["LATAM"] }],
    ["region codes are exact", { jobLocations: ["eu"] }, { jobLocations: ["US"] }],
    [
      "tags once, as first spelled",
      { tags: [" Remote ", "remote", "Priority", ""] },
      { tags: ["Remote", "Priority"] },
    ],
    [
      "technologies by their own names",
      { techStack: ["k8s", "Kube", "Vue 3"] },
      { techStack: ["Kubernetes"] },
    ],
    [
      "formats are exact",
      { exportFormat: "DOCX", includeInBatch: 1, applied: "true" },
      { includeInBatch: true },
    ],
    [
      "an empty choice of profiles is a choice, an empty exclusion is none",
      { profileIdsOverride: [], excludedProfileIds: [""] },
      { profileIdsOverride: [] },
    ],
    [
      "profile ids stay as they are",
      { profileIdsOverride: [" a", "a", "a"] },
      { profileIdsOverride: [" a", "a"] },
    ],
    [
      "a salary text becomes a range",
      { suggestedSalaryRange: "$45/hr" },
      {
        suggestedSalaryRange: { low: 93600, high: 93600, displayLabel: "$93.6k/yr" },
        salaryYearly: { low: 93600, high: 93600, displayLabel: "$93.6k/yr" },
        salaryYearlyMinUsd: 93600,
        salaryYearlyMaxUsd: 93600,
      },
    ],
  ])("%s", (_, input, expected) => {
    expect(normalizeJobRow({ ...row(), ...input })).toEqual(row(expected));
  });

  test.each([
    ["", true],
    ["jobs.example.com/42", true],
    ["HTTPS://jobs.example.com", true],
    ["https://", false],
    ["two words", false],
  ])("link %j is valid: %s", (url, valid) => expect(isValidJobUrl(url)).toBe(valid));
});

describe("changing a row", () => {
  test("somebody else's job only takes tags and the client's own fields", () => {
    const patch = { jobTitle: "Chef", tags: ["x"], includeInBatch: true };
    expect(restrictPatchForNonOwner(row({ ownerClientId: "ann" }), patch, "bob")).toEqual({
      tags: ["x"],
      includeInBatch: true,
    });
    expect(restrictPatchForNonOwner(row(), patch, "bob")).toBe(patch);
    expect(isJobOwnedByClient(row({ ownerClientId: "ann" }), " ")).toBe(false);
  });

  test("a change splits into what stays here and what the server hears", () => {
    expect(splitJobRowPatch({ url: "u", applied: undefined, bestAtsScore: 3 })).toEqual({
      localPatch: { applied: undefined },
      sharedPatch: { url: "u" },
    });
  });

  test("a change from outside keeps valid client fields; an empty profile list clears one", () => {
    const before = row({ exportFormat: "docx", profileIdsOverride: ["p"], excludedProfileIds: ["q"] });
    const patch = { exportFormat: "PDF", profileIdsOverride: [], excludedProfileIds: undefined, url: "u" };
    expect(mergeJobRowPatch(before, patch as unknown as Partial<JobRow>)).toEqual(
      row({ exportFormat: "docx", excludedProfileIds: ["q"], url: "u" }),
    );
  });

  test("local state: null clears applied, a key without a value clears the rest", () => {
    const map = setJobLocalStates({}, ["a"], {
      applied: true,
      exportFormat: "docx",
      excludedProfileIds: [" p "],
    });
    expect(map).toEqual({
      a: { includeInBatch: false, applied: true, exportFormat: "docx", excludedProfileIds: ["p"] },
    });
    expect(setJobLocalStates(map, ["a"], {})).toEqual(map);
    expect(
      setJobLocalStates(map, ["a"], {
        applied: null,
        exportFormat: undefined,
        excludedProfileIds: undefined,
      }),
    ).toEqual({ a: { includeInBatch: false, exportFormat: "pdf" } });
  });

  test("local state lies over a server row, but its applied flag may come from the results", () => {
    const state = { includeInBatch: true, applied: false, exportFormat: "docx" } as const;
    const laidOver = row({ includeInBatch: true, exportFormat: "docx" });
    expect(applyJobLocalState(row({ applied: true }), state)).toEqual({ ...laidOver, applied: false });
    expect(applyJobLocalState(row({ applied: true }), state, { includeApplied: false })).toEqual({
      ...laidOver,
      applied: true,
    });
  });
});

describe("progress keys", () => {
  test.each([
    ["a::b", { rowId: "a", profileId: "b" }],
    ["a::b::c", { rowId: "a", profileId: "b::c" }],
    ["a::", { rowId: "a", profileId: "" }],
    ["::b", null],
    ["a:b", null],
  ])("%j reads as %j", (key, parsed) => expect(parseProgressKey(key)).toEqual(parsed));

  test("an event names its key or its parts", () => {
    expect(progressKeyOfEvent({ progressKey: " a::b ", jobId: "x", profileId: "y" })).toBe("a::b");
    expect(progressKeyOfEvent({ progressKey: " ", jobId: " x", profileId: "y" })).toBe("x::y");
    expect(progressKeyOfEvent({ jobId: "x" })).toBe("");
  });

  test("a row counts as applied for one profile, or for any", () => {
    const results = {
      "a::p": { applied: false },
      "a::q": { applied: true },
      "ab::p": { applied: true },
      "c::p": {},
    };
    expect(["p", "q", "r", ""].map((profile) => rowAppliedState("a", profile, results))).toEqual([
      false,
      true,
      undefined,
      true,
    ]);
    expect(rowAppliedState("c", null, results)).toBeUndefined();
  });
});
