/** The files of the chips, in the resumes folder. One is used again only while it holds what its chip holds. */
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import type { ApplicationResult } from "#lib/records/applications";
import type { ExportFormat } from "#lib/records/renderConfig";
import type { ResumeContent } from "#lib/records/resume";
import type { ProgressByKey } from "#lib/records/tailoring";
import { resumeHasContent } from "#lib/resume/content";
import { isDocumentBackedResult } from "#lib/resume/results";
import { ownEntry } from "#lib/values";
import { nextExportFileTime } from "../../rendering/exportFiles";
import { loadApplicationDocumentFromServer } from "../jobs/records/results";
import { dropEntries, findRow, jobLocalStateById } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { loadPresetDocument } from "../presets/documents";
import { profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";
import { loadFullResult } from "../tailoring/fullResult";
import { findResult } from "../tailoring/saving";
import { exportSettings, styleOf } from "./exportSettings";
import { type ExportSource, type ExportTarget, resolveExportTarget } from "./exportTargets";
import { fileNameFor, forgetFiles, isWrittenFrom, noteFile } from "./writtenFiles";

const READY_MS = 700;

/** The file of each chip that has one, in the row's format. */
export const exportBlobs = workspaceStore<Readonly<Record<string, { path: string; name: string }>>>(
  () => ({}),
);

export const exportProgress = workspaceStore<ProgressByKey>(() => ({}));

/** Why a chip in sight has no file. */
export const exportFaults = workspaceStore<Readonly<Record<string, string>>>(() => ({}));

/** A job keeps the format that was chosen for it when its row has left the page. */
function formatOf(rowId: string): ExportFormat {
  return (findRow(rowId) ?? ownEntry(jobLocalStateById.get(), rowId))?.exportFormat ?? "pdf";
}

function exportSourceOf(
  rowId: string,
  profileId: string,
  result = findResult(rowId, profileId),
): ExportSource | null {
  const profile = profiles.get().find(({ id }) => id === profileId);
  if (!profile || !result) return null;
  const format = formatOf(rowId);
  return { rowId, profileId, result, profile, format, style: styleOf(exportSettings.get(), profile, result) };
}

/** Whether the file is the one that its chip would get now. */
export function isCurrentFile(key: string, name: string): boolean {
  const chip = parseProgressKey(key);
  const source = chip && exportSourceOf(chip.rowId, chip.profileId);
  if (!source) return false;
  const target = resolveExportTarget(source);
  // Content that was loaded beside the table cannot be compared. It goes when the table learns of a change.
  const isKnown = target.assetBacked || resumeHasContent(source.result);
  return fileNameFor(target) === name && (!isKnown || isWrittenFrom(name, target));
}

// Making a document

async function withContent(rowId: string, profileId: string): Promise<ApplicationResult | undefined> {
  const known = findResult(rowId, profileId);
  const isWhole = isDocumentBackedResult(known) || resumeHasContent(known);
  const result = isWhole ? known : await loadFullResult(rowId, profileId);
  return result && (isDocumentBackedResult(result) || resumeHasContent(result)) ? result : undefined;
}

/** A stored PDF that cannot be had is a failure: what could be rendered from its text is not that resume. */
async function documentBytes({ rowId, profileId, result }: ExportSource, target: ExportTarget) {
  if (result.documentAssetId) return (await loadApplicationDocumentFromServer(rowId, profileId)).arrayBuffer;
  if (target.assetBacked)
    return (await loadPresetDocument(profileId, result.presetResumeId ?? ""))?.arrayBuffer;
  const { renderResumePdf, renderResumeDocx } = await import("../../rendering");
  const render = target.resolvedFormat === "pdf" ? renderResumePdf : renderResumeDocx;
  const { base, resolvedPreset, hiddenSections, styleOverrides } = target;
  return (await render(result, base, resolvedPreset, hiddenSections, styleOverrides)).arrayBuffer();
}

export async function fetchPreviewDocument(rowId: string, profileId: string): Promise<Blob | null> {
  const result = await withContent(rowId, profileId);
  const source = result && exportSourceOf(rowId, profileId, result);
  const bytes = source && (await documentBytes(source, resolveExportTarget(source, true)));
  return bytes ? new Blob([bytes], { type: "application/pdf" }) : null;
}

// Writing and removing files

/** What is done to the files of one chip is done in turn, so that an older text never lands on a newer one. */
const turns = new Map<string, Promise<unknown>>();

function inTurn<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
  const done = (turns.get(key) ?? Promise.resolve()).then(work);
  const over: Promise<unknown> = done
    .catch(() => {})
    .then(() => turns.get(key) === over && turns.delete(key));
  turns.set(key, over);
  return done;
}

interface ExportOptions {
  /** A PDF, whatever the row's format. */
  forcePdf?: boolean;
  /** For a chip that has no result any more. */
  fallbackResumeJson?: ResumeContent;
}

/** The path of the chip's file, written where it is missing or outdated. Null when there is nothing to write. */
export function ensureExportFile(
  rowId: string,
  profileId: string,
  { forcePdf, fallbackResumeJson = {} }: ExportOptions = {},
): Promise<string | null> {
  return inTurn(makeProgressKey(rowId, profileId), async () => {
    const fallback: ApplicationResult = { resumeJson: fallbackResumeJson, source: "generated" };
    const result = (await withContent(rowId, profileId)) ?? (resumeHasContent(fallback) && fallback);
    const source = result && exportSourceOf(rowId, profileId, result);
    return source ? writeExportFile(source, resolveExportTarget(source, forcePdf)) : null;
  });
}

async function writeExportFile(source: ExportSource, target: ExportTarget): Promise<string | null> {
  const { getResumesDir, fileExists, saveBlob } = outside.bridge;
  if (!getResumesDir || !fileExists || !saveBlob) return null;
  const { key, stamp, isChipFile } = target;
  const report = (progress: number, message: string) =>
    isChipFile && exportProgress.set((all) => ({ ...all, [key]: { progress, message } }));

  const folder = await getResumesDir();
  const name = fileNameFor(target);
  const path = `${folder}/${name}`;
  if (!isWrittenFrom(name, target) || !(await fileExists(path))) {
    // Taken at once, for another chip may be looking for a name meanwhile.
    noteFile({ name, key, stamp: "" });
    try {
      report(96, target.assetBacked ? "Syncing document..." : "Building export file...");
      const bytes = await documentBytes(source, target);
      if (!bytes) return null;
      report(98, "Saving file...");
      const saved = await saveBlob(bytes, path, { modifiedTimeMs: nextExportFileTime(outside.now()) });
      if (!saved.ok) throw new Error(saved.error);
      noteFile({ name, key, stamp });
    } finally {
      dropEntries(exportProgress, (other) => other === key);
    }
  }
  if (exportBlobs.get()[key]?.path !== path && isCurrentFile(key, name)) recordFile(key, { path, name });
  return path;
}

function recordFile(key: string, file: { path: string; name: string }): void {
  const ready = { progress: 100, message: "Ready" };
  exportBlobs.set((all) => ({ ...all, [key]: file }));
  exportProgress.set((all) => ({ ...all, [key]: ready }));
  outside.after(READY_MS, () =>
    dropEntries(exportProgress, (other) => exportProgress.get()[other] === ready),
  );
}

async function dropFilesWhere(isOfChip: (key: string) => boolean): Promise<void> {
  const { getResumesDir, deleteFile } = outside.bridge;
  dropEntries(exportBlobs, isOfChip);
  dropEntries(exportProgress, isOfChip);
  for (const name of forgetFiles(isOfChip)) {
    // One that stays, because it is open somewhere, is not noted any more and is never handed out again.
    await deleteFile?.(`${await getResumesDir?.()}/${name}`).catch(() => {});
  }
}

/** In every format and layout that it was ever written in. */
export function dropExportFiles(rowId: string, profileId: string): Promise<void> {
  const key = makeProgressKey(rowId, profileId);
  return inTurn(key, () => dropFilesWhere((other) => other === key));
}

/** Of jobs or profiles that are gone. */
export async function deleteExportFilesOf(ids: readonly string[]): Promise<void> {
  await Promise.all(turns.values());
  await dropFilesWhere((key) => Object.values(parseProgressKey(key) ?? {}).some((id) => ids.includes(id)));
}
