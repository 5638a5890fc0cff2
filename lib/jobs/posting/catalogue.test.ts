/*
 * Checks how loosely written technologies, segments and requirements are brought to the
 * catalogue's own names, and how requirements are worded for display. Tables of input and expected
 * result cover spelling variants, unknown text and blanks; the list tests add duplicates, limits
 * and shortened reasons.
 */
import { describe, expect, test } from "vitest";
import {
  canonicalRequirementCode,
  canonicalSegment,
  canonicalTechName,
  normalizeJobRequirements,
  normalizeTechStack,
  requirementChipLabel,
  requirementTitle,
  TECH_STACK_CATALOG,
} from "./catalogue";

// A key has to match as a whole: "Rust lang" and "Vue 3" are not cut down to a known part. A
// trailing dot is ignored, while the leading one of ".NET" does no harm.
test.each([
  [" node.js ", "Node.js"],
  ["NODE", "Node.js"],
  ["Node-JS", "Node.js"],
  ["ReactJS", "React"],
  ["Postgres.", "PostgreSQL"],
  ["C  sharp", "C#"],
  [".NET", ".NET"],
  ["golang", "Go"],
  ["Rust lang", null],
  ["Vue 3", null],
  ["...", null],
])("technology %j is %j", (text, name) => expect(canonicalTechName(text)).toBe(name));

test("a tech stack holds each technology once, 24 at most", () => {
  expect(normalizeTechStack(["k8s", null, "Kubernetes", "kube"])).toEqual(["Kubernetes"]);
  expect(normalizeTechStack(TECH_STACK_CATALOG.slice(0, 30))).toEqual(TECH_STACK_CATALOG.slice(0, 24));
});

// Unknown text becomes "Other", but blank text gives null, so "nothing stated" stays distinct.
test.each([
  ["front-end", "Frontend"],
  ["Front End", "Frontend"],
  ["QA / Testing", "QA / Testing"],
  ["qa - testing", "QA / Testing"],
  ["QA/Testing", "Other"],
  ["Blockchain", "Other"],
  ["  ", null],
])("segment %j is %j", (text, segment) => expect(canonicalSegment(text)).toBe(segment));

describe("requirements", () => {
  test.each([
    ["U.S. Citizen", "us_citizen"],
    ["E-Verify", "e_verify"],
    ["Live Scan", "fingerprint"],
    ["Background check", "dod_background_check"],
    ["Visa sponsorship", "other"],
    [" ", null],
  ])("%j is %j", (text, code) => expect(canonicalRequirementCode(text)).toBe(code));

  test("each once, but several other ones; long reasons are cut", () => {
    // The first "drug test" wins, so the later reason is lost. "bilingual" repeats "Bilingual"
    // apart from case. The empty code is not replaced by the type, which drops that entry.
    // "clearance" is no known alias and becomes "other", its 60 characters cut to 47 plus the
    // ellipsis.
    expect(
      normalizeJobRequirements([
        "drug test",
        { code: "drug_test", reason: "before the first day" },
        { code: "other", reason: "Bilingual" },
        { type: "other", note: "bilingual" },
        { code: "", type: "deel" },
        { requirement: "clearance", label: "x".repeat(60) },
      ]),
    ).toEqual([
      { code: "drug_test" },
      { code: "other", reason: "Bilingual" },
      { code: "other", reason: `${"x".repeat(47)}…` },
    ]);
  });

  // Columns are the requirement, its short label and its full title. A reason that only repeats
  // the label is left out of the first but kept in the second.
  test.each([
    [{ code: "us_citizen", reason: "US citizen" }, "US Citizen", "US Citizen — US citizen"],
    [
      { code: "us_citizen", reason: "Citizenship required" },
      "Citizenship required",
      "US Citizen — Citizenship required",
    ],
    [{ code: "other", reason: "Bilingual" }, "Bilingual", "Other requirement — Bilingual"],
    [{ code: "deel" }, "Deel", "Deel"],
  ] as const)("%j reads %j, in full %j", (requirement, label, title) => {
    expect(requirementChipLabel(requirement)).toBe(label);
    expect(requirementTitle(requirement)).toBe(title);
  });
});
