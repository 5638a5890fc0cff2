/*
 * Checks how stored or edited render settings are cleaned, keyed and applied. The first half
 * covers style overrides and the configuration built from them; the second covers maps by profile
 * id and hidden sections. Most expectations use toStrictEqual, under which a key holding undefined
 * differs from a missing key, so they also prove that unset fields are left out altogether.
 */
import { describe, expect, test } from "vitest";
import {
  buildRenderConfig,
  normalizeRenderConfig,
  normalizeStyleOverrides,
  resolveStyleOverrides,
  setProfileStyleOverrides,
  styleOverridesKey,
} from "./renderConfig";
import {
  applyHiddenSections,
  encodeHiddenSectionsMask,
  getHiddenSections,
  normalizeHiddenSectionsByProfile,
  setHiddenSections,
} from "./sections";

describe("style overrides", () => {
  test.each([
    [
      "clamped to their ranges",
      { fontScale: 1.3, marginScale: 0.2, lineSpacing: 1.0005 },
      { fontScale: 1.25, marginScale: 0.5 },
    ],
    ["a hair beside 1 is no override", { fontScale: 0.999, marginScale: 1.001 }, {}],
    ["slightly more survives as 1", { fontScale: 1.002 }, { fontScale: 1 }],
    ["texts are no numbers", { fontScale: "1.1" }, {}],
    ["fonts go by id", { fontFamily: "Calibri" }, {}],
    ["short colours are expanded", { accentColor: " #0f8 " }, { accentColor: "00FF88" }],
    ["only one # is forgiven", { accentColor: "##0f8" }, {}],
    ["a list is no record", [1], {}],
  ])("%s", (_name, stored, expected) => {
    // The scales near 1 show that the tolerance is tested before rounding: 0.999 and 1.0005
    // vanish, while 1.002 lies outside it and is then rounded to an explicit 1.
    expect(normalizeStyleOverrides(stored)).toStrictEqual(expected);
  });

  test("have a key for file names and a form for the renderers", () => {
    const overrides = { fontFamily: "georgia", fontScale: 1.1, accentColor: "1A2B3C" };
    // The scale enters as a whole percentage, 1.1 as 110, which keeps the decimal point out of the
    // key.
    expect(styleOverridesKey(overrides)).toBe("fgeorgias110c1A2B3C");
    expect(styleOverridesKey({})).toBe("");
    expect(resolveStyleOverrides(overrides)).toMatchObject({
      accentRgb: [26, 43, 60],
      marginScale: 1,
      active: true,
    });
  });
});

describe("render configuration", () => {
  test.each([
    [
      "known parts in canonical order",
      { version: 7, renderTheme: " aurora ", hiddenSections: ["skills", "headline", "skills", "photo"] },
      { version: 1, renderTheme: "aurora", hiddenSections: ["headline", "skills"] },
    ],
    [
      "a stored PDF has no style",
      { renderTheme: "external-pdf", styleOverrides: { fontScale: 1.2 }, hiddenSections: ["skills"] },
      { version: 1, renderTheme: "external-pdf" },
    ],
    ["an unknown theme is none", { renderTheme: "neon" }, undefined],
  ])("%s", (_name, stored, expected) => {
    // The version is written anew as 1 whatever was stored, and a name that is no known section,
    // here "photo", is dropped along with duplicates.
    expect(normalizeRenderConfig(stored)).toStrictEqual(expected);
  });

  test("freezes only what was changed", () => {
    // A scale of 1 and an empty list both normalize to nothing, so neither key may appear.
    expect(buildRenderConfig("ledger", [], { fontScale: 1 })).toStrictEqual({
      version: 1,
      renderTheme: "ledger",
    });
  });
});

describe("settings by profile", () => {
  test("stored maps lose entries that say nothing, and ids their blanks", () => {
    const stored = { " p1 ": ["skills", "headline"], p2: [], p3: ["photo"], " ": ["skills"] };
    expect(normalizeHiddenSectionsByProfile(stored)).toStrictEqual({ p1: ["headline", "skills"] });
  });

  test("a change that changes nothing returns the same map", () => {
    const hidden = { p1: ["skills" as const] };
    // toBe demands the very same object, so callers can detect an unchanged map by identity.
    expect(setHiddenSections(hidden, "p2", [])).toBe(hidden);
    expect(setHiddenSections(hidden, " ", ["skills"])).toBe(hidden);
    expect(setHiddenSections(hidden, " p1 ", [])).toStrictEqual({});
    // The default scale leaves no override, so setting it removes the profile's entry.
    expect(setProfileStyleOverrides({ p1: { fontScale: 1.1 } }, "p1", { fontScale: 1 })).toStrictEqual({});
    // "constructor" is inherited by plain objects; only the map's own entries may be found.
    expect(getHiddenSections(hidden, "constructor")).toStrictEqual([]);
  });

  test.each([
    [[], ""],
    [["photo"], "0"],
    [["headline"], "1"],
    [["experience"], "4"],
    [["skills", "summary"], "a"],
    [["volunteer"], "sg"],
  ])("hidden %j reads %j in a file name", (sections, mask) => {
    // The mask reads as a base 36 number with one bit per section: "a" is 10, or 8 + 2, and "sg"
    // is 28 * 36 + 16 = 1024. A list with only unknown names gives "0", unlike the empty list.
    expect(encodeHiddenSectionsMask(sections)).toBe(mask);
  });

  test("hidden sections are rendered empty; name, contact and cover letter stay", () => {
    const resumeJson = {
      name: "Ann",
      headline: "Dev",
      skills: [{ items: ["Go"] }],
      coverLetter: { paragraphs: ["Hi"] },
    };
    // Each hidden part keeps its type, a text becoming "" and a list [], and fields beside the
    // resume pass through.
    expect(applyHiddenSections({ resumeJson, applied: true }, ["headline", "skills"])).toStrictEqual({
      resumeJson: { ...resumeJson, headline: "", skills: [] },
      applied: true,
    });
  });
});
