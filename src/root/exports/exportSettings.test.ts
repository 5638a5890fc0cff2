import { expect, test } from "vitest";
import type { ApplicationResult } from "../../lib/records/applications";
import { type ExportSettings, styleOf } from "./exportSettings";

const nothingChosen: ExportSettings = {
  batchFormat: "pdf",
  batchApplied: "applied",
  batchLocations: [],
  selectedExportPreset: "default",
  exportPresetByProfileId: {},
  hiddenSectionsByProfileId: {},
  styleOverridesByProfileId: {},
};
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
