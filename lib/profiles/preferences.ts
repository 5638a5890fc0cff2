/** Choices kept by profile id. Stored maps may be stale or malformed: what cannot be read is left out. */
import type { PromptPreset } from "../records/prompts";
import { EXPORT_PRESET_IDS, type ExportPresetId } from "../records/renderConfig";
import { profileSettings, readProfileSettings, type SettingsByProfileId } from "../resume/profileSettings";
import { trimmedText } from "../values";

export function normalizeExportPresetMap(value: unknown): SettingsByProfileId<ExportPresetId> {
  return readProfileSettings(value, (stored) => EXPORT_PRESET_IDS.find((id) => id === stored));
}

export function exportPresetForProfile(
  map: SettingsByProfileId<ExportPresetId>,
  profileId: string,
  fallback: ExportPresetId = "default",
): ExportPresetId {
  return profileSettings(map, profileId) ?? fallback;
}

export function normalizeStringMap(value: unknown): SettingsByProfileId<string> {
  return readProfileSettings(value, (stored) => trimmedText(stored) || undefined);
}

/** The profile's own prompts, else the shared ones; of the catch-all prompts only the first. */
export function promptPresetsForProfile(presets: readonly PromptPreset[], profileId: string): PromptPreset[] {
  const id = profileId.trim();
  if (!id) return [];
  const own = presets.filter((preset) => preset.profileId === id);
  const offered = own.length > 0 ? own : presets.filter((preset) => !preset.profileId);
  const catchAll = offered.find((preset) => preset.isCatchAll);
  return offered.filter((preset) => !preset.isCatchAll || preset === catchAll);
}

/** The wanted prompt where the profile has it, else its catch-all one, else its first. */
export function resolveActivePromptPresetId(
  profileId: string,
  wantedId: unknown,
  presets: readonly PromptPreset[],
): string | null {
  const offered = promptPresetsForProfile(presets, profileId);
  const wanted = offered.find((preset) => preset.id === trimmedText(wantedId));
  return (wanted ?? offered.find((preset) => preset.isCatchAll) ?? offered[0])?.id ?? null;
}
