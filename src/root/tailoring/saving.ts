/** How a new or changed result gets into the table and onto the server. */

import { clearJobNew, markJobGeneratedOrSuggested } from "#client/jobs/attention";
import { userFacingError } from "#lib/backend/errors";
import { makeProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult, DocumentFile } from "#lib/records/applications";
import type { GenerationResult } from "#lib/records/tailoring";
import { buildRenderConfig, normalizeRenderTheme } from "#lib/resume/renderConfig";
import { normalizeApplicationResult, toGeneratedResult } from "#lib/resume/results";
import { ownEntry, withoutMissing } from "#lib/values";
import type { ChipRef } from "../../tailoring/generation/chips";
import { chosenStyle, exportSettings } from "../exports/exportSettings";
import { jobAttention } from "../jobs/list/attention";
import { withJobOnServer } from "../jobs/records/jobs";
import {
  type Knowing,
  saveApplicationDocumentOnServer,
  saveApplicationOnServer,
  takeResult,
} from "../jobs/records/results";
import { resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { outside } from "../outside";

export function findResult(rowId: string, profileId: string): ApplicationResult | undefined {
  return ownEntry(resultsByRowAndProfile.get(), makeProgressKey(rowId, profileId));
}

/** How the profile's resumes are printed now. A new result remembers that, for teammates. */
export function renderChoicesFor(profileId: string, theme?: string) {
  const style = chosenStyle(exportSettings.get(), profileId);
  const renderTheme = normalizeRenderTheme(theme) ?? style.selectedExportPreset;
  return {
    renderTheme,
    renderConfig: buildRenderConfig(renderTheme, style.hiddenSections, style.styleOverrides),
  };
}

/** The job is no longer new to the profile. */
export function markChipAttended(rowId: string, profileId: string): void {
  jobAttention.set((state) => clearJobNew(markJobGeneratedOrSuggested(state, rowId, profileId), rowId));
}

function prepareResult({ rowId, profileId }: ChipRef, result: ApplicationResult): ApplicationResult {
  return toGeneratedResult({
    source: "generated",
    contentKind: "resume_json",
    ...renderChoicesFor(profileId, result.renderTheme),
    generatedAt: outside.now(),
    ...withoutMissing({ ...result, applied: result.applied ?? findResult(rowId, profileId)?.applied }),
  });
}

/** The table shows the result at once, and keeps it when the save fails. Telling that is the caller's. */
async function persist(
  { rowId, profileId }: ChipRef,
  result: ApplicationResult,
  save: () => Promise<ApplicationResult>,
): Promise<ApplicationResult> {
  markChipAttended(rowId, profileId);
  takeResult(rowId, profileId, () => result);
  return withJobOnServer(rowId, save);
}

export async function persistApplicationResult(
  { result, ...chip }: ChipRef & { result: GenerationResult },
  knowing: Knowing = { before: findResult(chip.rowId, chip.profileId) },
): Promise<ApplicationResult> {
  const prepared = prepareResult(chip, normalizeApplicationResult(result));
  return persist(chip, prepared, async () =>
    result.persisted ? prepared : saveApplicationOnServer(chip.rowId, chip.profileId, prepared, knowing),
  );
}

/** For a preset that is a PDF of its own. */
export function persistApplicationDocumentResult(
  { document, result, ...chip }: ChipRef & { document: DocumentFile; result: ApplicationResult },
  knowing: Knowing,
): Promise<ApplicationResult> {
  const prepared = prepareResult(chip, {
    presetResumeKind: "uploaded_pdf",
    ...result,
    source: "preset",
    contentKind: "preset_pdf_copy",
    ...renderChoicesFor(chip.profileId, "external-pdf"),
  });
  return persist(chip, prepared, () =>
    saveApplicationDocumentOnServer(chip.rowId, chip.profileId, document, prepared, knowing),
  );
}

/** Null for a save that was only cancelled. */
export function describeSaveFailure(error: unknown, kind: "Generated" | "Preset"): string | null {
  const reason = userFacingError(error, "Unknown error");
  return reason && `${kind} result was kept locally but could not be saved to the backend: ${reason}`;
}
