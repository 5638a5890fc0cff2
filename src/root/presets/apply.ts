/** A preset takes the place of a tailored resume on a job, with a letter written for that job. */
import type { SendEdit } from "#lib/api/kinds";
import { hasCode, isCancellationError } from "#lib/backend/errors";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import type { ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { PresetResume, ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";
import { attachCoverLetter, forAnyJob } from "#lib/resume/presets";
import { firstText } from "#lib/values";
import { tailorCoverLetterForRow } from "../../tailoring/presets/coverLetter";
import type { PresetDocument } from "../../tailoring/presets/files";
import { scorePreset } from "../../tailoring/presets/ranking";
import { sendEdit } from "../edits";
import { dropExportFiles, ensureExportFile } from "../exports/exportFiles";
import { loadJobRowDetail } from "../jobs/records/jobs";
import { showStoredResult } from "../jobs/records/results";
import { outside } from "../outside";
import { profiles } from "../profiles/profiles";
import { persistApplicationDocumentResult, persistApplicationResult } from "../tailoring/saving";
import { showFailure, showToast } from "../toast";
import { rememberWorkspace } from "../workspace/phase";
import { loadPresetDocument } from "./documents";
import { fetchAndMergeRemotePresetDetail, fetchAndMergeRemotePresets, findPreset } from "./library";

const PRESET_GONE =
  "Selected preset resume is no longer available. Refresh the profile preset library and try again.";
const NO_LETTER = "Preset applied; cover letter could not be tailored for this job.";
const NOT_SYNCED = "Preset selection could not be synced. Keeping it only in this session.";

/** A job, as presets are scored against it. */
export function postingOf(row: JobRow) {
  const options = { jobTitle: row.jobTitle, currentYear: new Date(outside.now()).getFullYear() };
  return [row.jobDescription, resolveJobPlatform(row), options] as const;
}

/** An uploaded PDF is only text: the profile heads its letter. */
function contentOf({ kind, resumeJson }: PresetResume, profile: ResumeProfile): ResumeContent {
  const content = forAnyJob(resumeJson);
  if (kind === "kestrova_json") return content;
  return {
    ...content,
    name: firstText(profile.fullName, profile.name),
    headline: "",
    contact: profile.contact,
  };
}

/** How it is printed is added when it is saved. */
function buildPresetResult(row: JobRow, profile: ResumeProfile, preset: PresetResume): ApplicationResult {
  const isPdf = preset.kind === "uploaded_pdf";
  const resumeJson = contentOf(preset, profile);
  // As the picker has scored it.
  const { breakdown } = scorePreset(preset, ...postingOf(row));
  return {
    resumeJson,
    ...(breakdown && { atsScore: breakdown.overall, atsScoreBreakdown: breakdown }),
    source: "preset",
    contentKind: isPdf ? "preset_pdf_copy" : "preset_json",
    presetResumeKind: preset.kind,
    presetResumeId: preset.id,
    presetResumeTag: preset.tag,
    presetResumeFileName: preset.fileName,
  };
}

/** As the server has it now: somebody may have removed it since it was suggested. */
async function loadPreset(profileId: string, presetId: string) {
  await fetchAndMergeRemotePresets([profileId]);
  if (!findPreset(profileId, presetId)) throw new Error(PRESET_GONE);
  // The list has no contents, and what could be read from the PDF is not a saved resume's own.
  await fetchAndMergeRemotePresetDetail(profileId, presetId);
  const document = await loadPresetDocument(profileId, presetId);
  // A preset that was stored without a content has learnt one from its document.
  const preset = findPreset(profileId, presetId);
  if (!document || !preset) throw new Error("Could not load selected preset PDF");
  return { preset, document };
}

/** "kept": somebody else has given the chip a resume, which stays. What went wrong has been told. */
export type PresetOutcome = "applied" | "kept" | "failed";

/**
 * Whether the server took it; undefined where the chip keeps what somebody else has put there. A server that can't be
 * reached leaves the result with the chip of this window.
 */
async function storeResult(
  chip: { rowId: string; profileId: string; result: ApplicationResult },
  { arrayBuffer, fileName }: PresetDocument,
  before: ApplicationResult | undefined,
  send: SendEdit,
): Promise<boolean | undefined> {
  const document = { fileName, mimeType: "application/pdf", data: new Uint8Array(arrayBuffer) };
  const isPdf = chip.result.contentKind !== "preset_json";
  try {
    await send((replace) =>
      isPdf
        ? persistApplicationDocumentResult({ ...chip, document }, { before, replace })
        : persistApplicationResult(chip, { before, replace }),
    );
    return true;
  } catch (error) {
    if (!isCancellationError(error) && !hasCode(error, "CHANGED_MEANWHILE")) return false;
    await showStoredResult(chip.rowId, chip.profileId);
    return undefined;
  }
}

interface ApplyOptions {
  /** What the chip held when the person began to choose. Without it, it was empty. */
  before?: ApplicationResult | undefined;
  /** A fill asks nobody, and tells its successes itself. */
  isFill?: boolean;
  isStillWanted?(): boolean;
}

export async function applyPresetToChip(
  rowId: string,
  profileId: string,
  presetId: string,
  options: ApplyOptions = {},
): Promise<PresetOutcome> {
  const { before, isFill = false, isStillWanted = () => true } = options;
  const isSameWorkspace = rememberWorkspace();
  try {
    const profile = profiles.get().find(({ id }) => id === profileId);
    const row = await loadJobRowDetail(rowId);
    if (!row || !profile) return "failed";
    if (!outside.bridge.saveBlob || !outside.bridge.getResumesDir) {
      throw new Error("Choosing a preset needs the desktop application's file access.");
    }
    const { preset, document } = await loadPreset(profileId, presetId);
    const letter = await tailorCoverLetterForRow(row, profileId, presetId).catch(() => null);
    if (!isSameWorkspace() || !isStillWanted()) return "failed";

    const plain = buildPresetResult(row, profile, preset);
    const result = { ...plain, resumeJson: attachCoverLetter(plain.resumeJson, letter) };
    await dropExportFiles(rowId, profileId);
    const send: SendEdit = isFill ? (save) => save() : sendEdit;
    const isSynced = await storeResult({ rowId, profileId, result }, document, before, send);
    if (isSynced === undefined) return "kept";
    if (!(await ensureExportFile(rowId, profileId))) throw new Error("Could not save selected preset PDF");

    // The window shows one message at a time.
    const notes = [letter === null && NO_LETTER, !isSynced && NOT_SYNCED].filter(Boolean);
    const selected = `Selected preset (${preset.tag || "Preset"})${letter ? " with a job-tailored cover letter" : ""}.`;
    if (notes.length > 0) showToast(notes.join(" "));
    else if (!isFill) showToast(selected, "success");
    return "applied";
  } catch (error) {
    showFailure(error, "Failed to apply preset resume.");
    return "failed";
  }
}
