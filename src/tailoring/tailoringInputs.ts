/**
 * What a result chip is given: state to follow, together with what can be done to it. Maps are by progress key, the row
 * id and the profile id joined by "::", and an entry that did not change stays the same object.
 */
import type { Edits } from "#lib/mergeEdits";
import type { ApplicationQuestion, ApplicationResult, ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import type { ProgressByKey } from "#lib/records/tailoring";
import type { Readable } from "#lib/store";
import type { StyleOf } from "./style/styleInputs";

export interface ChipInputs {
  workspace: Readable<ChipWorkspace>;
  /** The jobs of the list. */
  rows: Readable<readonly JobRow[]>;
  results: ChipResults;
  files: ChipFiles;
  generation: ChipGeneration;
}

export interface ChipWorkspace {
  clientId: string;
  profiles: readonly ResumeProfile[];
  selectedProfileIds: readonly string[];
  styleOf: StyleOf;
  presetLibrarySaveBusyProfileId: string | null;
}

/** Each of these tells its own failure to the person. */
export interface ChipResults extends Readable<ResultsByProgressKey> {
  /** With its resume where that can be had, else the best that is known. */
  loadFullResult(rowId: string, profileId: string): Promise<ApplicationResult | null>;
  /** Fails when the server did not take the edit. The chip may have got another resume than the one of that time. */
  saveEditedChipResume(
    rowId: string,
    profileId: string,
    edits: Edits<ResumeContent>,
    generatedAt: number | undefined,
  ): Promise<void>;
  rescoreProfile(rowId: string, profileId: string): Promise<void>;
  persistApplicationQuestions(
    rowId: string,
    profileId: string,
    questions: ApplicationQuestion[],
  ): Promise<void>;
  saveChipResumeToPresetLibrary(rowId: string, profileId: string, tag: string): Promise<void>;
  /** Asks first. */
  dismissRowProfileExport(rowId: string, profileId: string): void;
}

export interface ExportFilesState {
  exportBlobs: Readonly<Record<string, { path: string }>>;
  exportProgress: ProgressByKey;
  /** Why a chip has no file, where one was tried. */
  exportFaults: Readonly<Record<string, string>>;
}

/** Telling a failure of these is the caller's. Null says that there is nothing to make a document of. */
export interface ChipFiles extends Readable<ExportFilesState> {
  ensureExportFile(rowId: string, profileId: string): Promise<string | null>;
  /** Always a PDF, whatever the row's format. */
  fetchPreviewDocument(rowId: string, profileId: string): Promise<Blob | null>;
}

export interface ChipGeneration extends Readable<ProgressByKey> {
  cancelChipBuild(rowId: string, profileId: string): void;
}
