/** What the Style tab is given. */
import type { ApplicationResult, ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ExportPresetId, StyleOverrides } from "#lib/records/renderConfig";
import type { ResumeSectionKey } from "#lib/records/resume";
import type { Readable } from "#lib/store";

/** How a profile's resumes are printed. */
export interface ResumeStyleState {
  selectedExportPreset: ExportPresetId;
  hiddenSections: ResumeSectionKey[];
  styleOverrides: StyleOverrides;
}

/** How this very resume is printed. */
export type StyleOf = (profile: ResumeProfile, result?: ApplicationResult) => ResumeStyleState;

/** The active profile's. */
export interface ResumeStyle extends Readable<ResumeStyleState> {
  selectExportPreset(preset: ExportPresetId): void;
  setHiddenSections(sections: ResumeSectionKey[]): void;
  setStyleOverrides(overrides: StyleOverrides): void;
}

/** What a style can be tried on. */
export interface PreviewSourcesState {
  activeProfile: ResumeProfile | undefined;
  profiles: readonly ResumeProfile[];
  results: ResultsByProgressKey;
  rows: readonly JobRow[];
  kestrovaFocusedJobId: string | null;
  selectedPreviewExampleKey: string;
  styleOf: StyleOf;
}

export interface PreviewSources extends Readable<PreviewSourcesState> {
  selectPreviewExample(key: string): void;
  loadFullResult(rowId: string, profileId: string): Promise<ApplicationResult | null>;
}
