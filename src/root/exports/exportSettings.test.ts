/*
 * Checks which layout, hidden sections and style overrides a resume is printed with, depending on
 * whose profile it belongs to. The table calls styleOf with plain settings, while the last test
 * goes through the stores and changes the shown resume by way of the style object. Both use one
 * tailored result that differs from the defaults in all three respects, so the expected values
 * tell where they came from.
 */
import { expect, onTestFinished, test } from "vitest";
import { normalizeProfile } from "#lib/profiles/record";
import type { ApplicationResult } from "#lib/records/applications";
import { resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { profiles } from "../profiles/profiles";
import { type ExportSettings, exportSettings, followActiveProfile, styleOf } from "./exportSettings";
import { sources, style } from "./forStyle";

const nothingChosen: ExportSettings = {
  batchFormat: "pdf",
  batchApplied: "applied",
  batchLocations: [],
  selectedExportPreset: "default",
  exportPresetByProfileId: {},
  hiddenSectionsByProfileId: {},
  styleOverridesByProfileId: {},
};
/**
 * One entry for ana in one of the three maps is enough to end the owner's style. For a
 * collaborator the tailored config is then left out as a whole, not merged, which the last row of
 * the table relies on.
 */
const skillsHidden = { ...nothingChosen, hiddenSectionsByProfileId: { ana: ["skills" as const] } };
const tailoredInRed: ApplicationResult = {
  resumeJson: {},
  renderConfig: {
    version: 1,
    renderTheme: "aurora",
    hiddenSections: ["volunteer"],
    styleOverrides: { accentColor: "AA0000" },
  },
};

test.each([
  ["one's own resume, as the Style tab says now", "owner", skillsHidden, "default", ["skills"], {}],
  ["and nothing of what it said before", "owner", nothingChosen, "default", [], {}],
  [
    "a teammate's, as it was tailored",
    "collaborator",
    nothingChosen,
    "aurora",
    ["volunteer"],
    { accentColor: "AA0000" },
  ],
  [
    "a teammate's for which something was chosen here",
    "collaborator",
    skillsHidden,
    "default",
    ["skills"],
    {},
  ],
] as const)("%s", (_, profileAccess, settings, selectedExportPreset, hiddenSections, styleOverrides) => {
  expect(styleOf(settings, { id: "ana", profileAccess }, tailoredInRed)).toEqual({
    selectedExportPreset,
    hiddenSections,
    styleOverrides,
  });
});

test("the first choice for a teammate's profile changes one thing, and the next may empty what was chosen", () => {
  const sharePermissions = { view: true, apply: true };
  const shared = { id: "ana", profileAccess: "collaborator", sharePermissions };
  profiles.set([normalizeProfile(shared, 0)]);
  resultsByRowAndProfile.set({ "job::ana": tailoredInRed });
  // The key has to name the active profile: shownStyle leaves out a result of any other one, and
  // the defaults would show in place of aurora.
  sources.selectPreviewExample("job::ana");
  onTestFinished(followActiveProfile());
  const red = { accentColor: "AA0000" };
  expect(style.get()).toEqual({
    selectedExportPreset: "aurora",
    hiddenSections: ["volunteer"],
    styleOverrides: red,
  });

  // This first choice copies aurora, volunteer and the red accent into ana's own entries before it
  // replaces the overrides, so the layout and the hidden section stay.
  style.setStyleOverrides({ ...red, fontScale: 1.1 });
  expect(styleOf(exportSettings.get(), profiles.get()[0]!, tailoredInRed)).toEqual({
    selectedExportPreset: "aurora",
    hiddenSections: ["volunteer"],
    styleOverrides: { ...red, fontScale: 1.1 },
  });
  // A profile without an entry falls back to the shared selectedExportPreset. That would be aurora
  // by now if followActiveProfile also took over a collaborator's layout.
  const own = styleOf(exportSettings.get(), { id: "own" });
  expect(own.selectedExportPreset, "one's own resumes keep their layout").toBe("default");
  // The layout noted for ana by the first choice still counts as a choice, so emptying the other
  // two doesn't bring back the volunteer section and the red.
  style.setHiddenSections([]);
  style.setStyleOverrides({});
  expect(style.get()).toEqual({ selectedExportPreset: "aurora", hiddenSections: [], styleOverrides: {} });
});
