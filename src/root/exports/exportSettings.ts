/** How resumes are exported, and what the batch actions of the job table apply. */

import { loadLocalUiPrefs } from "#client/ui/localUiState";
import { exportPresetForProfile } from "#lib/profiles/preferences";
import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportPresetId, StyleOverrides } from "#lib/records/renderConfig";
import type { ResumeSectionKey } from "#lib/records/resume";
import { type SettingsByProfileId, withProfileSettings } from "#lib/resume/profileSettings";
import {
  normalizeRenderConfig,
  type StyleOverridesByProfileId,
  setProfileStyleOverrides,
  styleOverridesForProfile,
} from "#lib/resume/renderConfig";
import { getHiddenSections, type HiddenSectionsByProfileId, setHiddenSections } from "#lib/resume/sections";
import { onChange, patchStore, together } from "#lib/store";
import type { BatchChoices } from "../../jobs/jobsInputs";
import type { ResumeStyleState } from "../../tailoring/style/styleInputs";
import { outside } from "../outside";
import { activeProfile, activeProfileId } from "../profiles/profiles";
import { personStore } from "../stores";

export interface ExportSettings extends BatchChoices {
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

export function chosenStyle(settings: ExportSettings, profileId: string): ResumeStyleState {
  const { exportPresetByProfileId, selectedExportPreset } = settings;
  return {
    selectedExportPreset: exportPresetForProfile(exportPresetByProfileId, profileId, selectedExportPreset),
    hiddenSections: getHiddenSections(settings.hiddenSectionsByProfileId, profileId),
    styleOverrides: styleOverridesForProfile(settings.styleOverridesByProfileId, profileId),
  };
}

type StyledProfile = Pick<ResumeProfile, "id" | "profileAccess">;

/** A teammate's profile, for which nothing was chosen here. */
export function hasOwnersStyle(settings: ExportSettings, { id, profileAccess }: StyledProfile): boolean {
  const { exportPresetByProfileId, hiddenSectionsByProfileId, styleOverridesByProfileId } = settings;
  const choices = [exportPresetByProfileId, hiddenSectionsByProfileId, styleOverridesByProfileId];
  return profileAccess === "collaborator" && !choices.some((map) => Object.hasOwn(map, id));
}

/**
 * How a resume is printed, in previews and files alike: as its profile's Style tab says now, whatever it said when the
 * resume was tailored. Only a teammate's profile, for which nothing was chosen here, keeps what its resume was tailored
 * with: its owner may have hidden a section.
 */
export function styleOf(
  settings: ExportSettings,
  profile: StyledProfile,
  result?: ApplicationResult,
): ResumeStyleState {
  const isTheirs = hasOwnersStyle(settings, profile);
  const tailoredWith = isTheirs ? normalizeRenderConfig(result?.renderConfig) : undefined;
  if (!tailoredWith || tailoredWith.renderTheme === "external-pdf") return chosenStyle(settings, profile.id);
  const { renderTheme, hiddenSections = [], styleOverrides = {} } = tailoredWith;
  return { selectedExportPreset: renderTheme, hiddenSections, styleOverrides };
}

/**
 * Another profile brings its own layout; one that never chose any stays with the one that is shown. A teammate's profile
 * keeps its layout to itself: one's own resumes don't take it over.
 */
export function followActiveProfile(): () => void {
  const follow = () => {
    if (activeProfile.get()?.profileAccess === "collaborator") return;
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
