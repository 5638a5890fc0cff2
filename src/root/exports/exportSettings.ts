/** How resumes are exported, and what the batch actions of the job table apply. */
import type { BatchChoices } from "../../jobs/inputs";
import { exportPresetForProfile } from "../../lib/profiles/preferences";
import type { ExportPresetId, StyleOverrides } from "../../lib/records/renderConfig";
import type { ResumeSectionKey } from "../../lib/records/resume";
import { type SettingsByProfileId, withProfileSettings } from "../../lib/resume/profileSettings";
import {
  type StyleOverridesByProfileId,
  setProfileStyleOverrides,
  styleOverridesForProfile,
} from "../../lib/resume/renderConfig";
import {
  getHiddenSections,
  type HiddenSectionsByProfileId,
  setHiddenSections,
} from "../../lib/resume/sections";
import { derive, onChange, patchStore, together } from "../../lib/store";
import { loadLocalUiPrefs } from "../../lib/ui/localUiState";
import { outside } from "../outside";
import { activeProfileId } from "../profiles/profiles";
import { personStore } from "../stores";

interface ExportSettings extends BatchChoices {
  /** The active profile's layout. */
  selectedExportPreset: ExportPresetId;
  exportPresetByProfileId: SettingsByProfileId<ExportPresetId>;
  hiddenSectionsByProfileId: HiddenSectionsByProfileId;
  styleOverridesByProfileId: StyleOverridesByProfileId;
}

export const exportSettings = personStore<ExportSettings>(() => {
  const prefs = loadLocalUiPrefs(outside.storage);
  return {
    batchFormat: "pdf",
    batchApplied: "applied",
    batchLocations: ["US"],
    selectedExportPreset: "default",
    exportPresetByProfileId: prefs.exportPresetByProfileId ?? {},
    hiddenSectionsByProfileId: prefs.hiddenSectionsByProfileId ?? {},
    styleOverridesByProfileId: prefs.styleOverridesByProfileId ?? {},
  };
});

export function rememberExportPresetForProfile(profileId: string, preset: ExportPresetId): void {
  const { exportPresetByProfileId } = exportSettings.get();
  patchStore(exportSettings, {
    exportPresetByProfileId: withProfileSettings(exportPresetByProfileId, profileId, preset),
  });
}

export function setHiddenSectionsForProfile(profileId: string, sections: readonly ResumeSectionKey[]): void {
  const { hiddenSectionsByProfileId } = exportSettings.get();
  patchStore(exportSettings, {
    hiddenSectionsByProfileId: setHiddenSections(hiddenSectionsByProfileId, profileId, sections),
  });
}

export function setStyleOverridesForProfile(profileId: string, overrides: StyleOverrides): void {
  const { styleOverridesByProfileId } = exportSettings.get();
  patchStore(exportSettings, {
    styleOverridesByProfileId: setProfileStyleOverrides(styleOverridesByProfileId, profileId, overrides),
  });
}

/** The active profile keeps the choice. */
export function selectExportPreset(preset: ExportPresetId): void {
  patchStore(exportSettings, { selectedExportPreset: preset });
  rememberExportPresetForProfile(activeProfileId.get(), preset);
}

/** How the active profile's resumes are printed. */
export const activeStyle = derive([exportSettings, activeProfileId], (settings, profileId) => ({
  selectedExportPreset: settings.selectedExportPreset,
  hiddenSections: getHiddenSections(settings.hiddenSectionsByProfileId, profileId),
  styleOverrides: styleOverridesForProfile(settings.styleOverridesByProfileId, profileId),
}));

/** Another profile brings its own layout; one that never chose any stays with the one that is shown. */
export function followActiveProfile(): () => void {
  const follow = () => {
    const { exportPresetByProfileId, selectedExportPreset } = exportSettings.get();
    const preset = exportPresetForProfile(
      exportPresetByProfileId,
      activeProfileId.get(),
      selectedExportPreset,
    );
    patchStore(exportSettings, { selectedExportPreset: preset });
  };
  return together(onChange(activeProfileId, follow), onChange(exportSettings, follow));
}
