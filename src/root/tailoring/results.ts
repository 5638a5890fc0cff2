/** What people do with the result of a chip. Each operation tells its own failure. */

import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import type { Replace } from "#lib/api/kinds";
import { computeAtsScore } from "#lib/ats/score";
import { isCancellationError } from "#lib/backend/errors";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import { makeProgressKey, parseProgressKey } from "#lib/jobs/rows";
import type { Edits } from "#lib/mergeEdits";
import type { ApplicationQuestion, ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { ResumeContent } from "#lib/records/resume";
import { resumeHasContent, resumeToPlainText } from "#lib/resume/content";
import { canonicalizeApplicationResult, toGeneratedResult } from "#lib/resume/results";
import { together } from "#lib/store";
import { distinctTexts, firstText, isFiniteNumber } from "#lib/values";
import { sendEdit } from "../edits";
import { dropExportFiles } from "../exports/exportFiles";
import { showJobFailure } from "../jobs/actions/editing";
import { jobList } from "../jobs/list/jobList";
import { refreshJobs } from "../jobs/list/loading";
import { hasDetails, loadJobRowDetail, loadJobsByIdsFromServer } from "../jobs/records/jobs";
import {
  deleteApplicationOnServer,
  forgetResult,
  noteChange,
  saveApplicationOnServer,
  showStoredResult,
  takeResult,
} from "../jobs/records/results";
import { changeRows, findRow, resultsByRowAndProfile, rows } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { saveGeneratedResumeAsPreset } from "../presets/adding";
import { profiles } from "../profiles/profiles";
import { askPerson } from "../question";
import { workspaceStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { rememberWorkspace } from "../workspace/phase";
import { loadFullResult } from "./fullResult";
import { tailoring } from "./runner";
import { findResult } from "./saving";

/** Among the missing keywords of a stored score that is to be computed anew. */
const MIGRATION_MARKER = "RE-RUN ATS evaluation after migration";

function scored(result: ApplicationResult, row: JobRow): ApplicationResult {
  const { source, presetResumeTag = "", presetResumeFileName = "", resumeJson } = result;
  const atsScoreBreakdown = computeAtsScore(
    resumeToPlainText(resumeJson),
    row.jobDescription,
    resolveJobPlatform(row),
    {
      jobTitle: row.jobTitle,
      // As when it was chosen, or the same preset would score otherwise the second time.
      resumeTitleHints:
        source === "preset"
          ? distinctTexts([presetResumeTag, presetResumeFileName, resumeJson.headline])
          : [],
      currentYear: new Date(outside.now()).getFullYear(),
    },
  );
  return { ...result, atsScore: atsScoreBreakdown.overall, atsScoreBreakdown };
}

async function loadContent(rowId: string, profileId: string): Promise<ApplicationResult | null> {
  const result = await loadFullResult(rowId, profileId);
  return resumeHasContent(result) ? result : null;
}

async function loadPosting(rowId: string): Promise<JobRow> {
  const row = await loadJobRowDetail(rowId);
  if (!row) throw new Error("Could not load this job.");
  return row;
}

/** The table shows it at once. What somebody else has written since it was `before` stays. */
function saveChange(
  rowId: string,
  profileId: string,
  result: ApplicationResult,
  before: ApplicationResult,
  replace?: Replace,
) {
  takeResult(rowId, profileId, () => result);
  return saveApplicationOnServer(rowId, profileId, result, { before, replace });
}

export async function rescoreProfile(rowId: string, profileId: string): Promise<void> {
  const result = await loadContent(rowId, profileId);
  if (!result) return showToast("Resume content is not available to re-score.", "error");
  try {
    const rescored = toGeneratedResult(scored(result, await loadPosting(rowId)));
    await saveChange(rowId, profileId, rescored, result, true).then(
      // Somebody else may have changed the resume meanwhile: the server has scored that one.
      ({ atsScore }) => showToast(`ATS score updated: ${atsScore}/100`, "success"),
      (error) => showFailure(error, "Re-scored ATS result could not be synced."),
    );
  } catch {
    showToast("ATS re-score failed.", "error");
  }
}

export async function saveEditedChipResume(
  rowId: string,
  profileId: string,
  { base, edited }: Edits<ResumeContent>,
  generatedAt: number | undefined,
): Promise<void> {
  const before = { ...findResult(rowId, profileId), generatedAt, resumeJson: base };
  try {
    const row = await loadPosting(rowId);
    void dropExportFiles(rowId, profileId);
    const changed = toGeneratedResult({ ...before, resumeJson: edited, source: "generated" });
    const result = scored(canonicalizeApplicationResult(changed), row);
    await sendEdit((replace) => saveChange(rowId, profileId, result, before, replace));
  } catch (error) {
    // The form keeps what was typed, and the table shows what is stored.
    if (isCancellationError(error)) void showStoredResult(rowId, profileId);
    showFailure(error, "Edited chip could not be synced.");
    throw error;
  }
}

/** Nothing is sent without the resume, which the save would replace. */
export async function persistApplicationQuestions(
  rowId: string,
  profileId: string,
  applicationQuestions: ApplicationQuestion[],
): Promise<void> {
  const isSameWorkspace = rememberWorkspace();
  const result = await loadContent(rowId, profileId);
  const saved =
    result &&
    (await saveChange(rowId, profileId, { ...result, applicationQuestions }, result, true).catch(() => null));
  if (!saved && isSameWorkspace()) showToast("Application questions could not be synced.", "error");
}

export async function saveChipResumeToPresetLibrary(
  rowId: string,
  profileId: string,
  tag: string,
): Promise<void> {
  const result = await loadContent(rowId, profileId);
  if (!result) return showToast("Resume content is not available to save as a preset.", "error");
  const row = findRow(rowId);
  await saveGeneratedResumeAsPreset(profileId, result, tag, {
    fileBase: firstText(row?.jobTitle, row?.companyName),
  });
}

/** The chip stays where the server keeps its result. */
export async function dismissRowProfileExport(rowId: string, profileId: string): Promise<void> {
  const row = findRow(rowId);
  const profile = profiles.get().find(({ id }) => id === profileId);
  const job = firstText(row?.jobTitle, row?.companyName, "this job");
  const { applied, applicationQuestions = [] } = findResult(rowId, profileId) ?? {};
  const lost = [
    applied && "its status “Applied”",
    applicationQuestions.length > 0 && "the answered questions",
  ].filter(Boolean);
  const more = lost.length > 0 ? `, and with it ${lost.join(" and ")}` : "";
  const isConfirmed = await askPerson({
    title: `Remove the ${firstText(profile?.fullName, profile?.name, "this profile")} chip from ${job}?`,
    text: `This will clear the generated result for this profile on that job row${more}.`,
    confirmLabel: "Remove",
    danger: true,
  });
  if (!isConfirmed) return;
  try {
    await deleteApplicationOnServer(rowId, profileId);
  } catch (error) {
    return showJobFailure("Application removal failed", error);
  }
  forgetBestScore(rowId);
  const { columnFilters, sort } = jobList.get();
  if (columnFilters.applied || sort.key === "applied" || sort.key === "atsScore") refreshJobs();
  await dropExportFiles(rowId, profileId);
}

function forgetBestScore(rowId: string): void {
  changeRows((row) => (row.id === rowId ? { ...row, bestAtsScore: undefined } : row));
}

// By itself

/** The jobs whose results for a profile changed elsewhere while others of that profile were asked for. */
const changedMeanwhile = workspaceStore(() => new Map<string, Set<string>>());

/** Somebody may have marked thousands of jobs at once: what changes while an answer is awaited is asked for together. */
async function showChangedResults(rowId: string, profileId: string): Promise<void> {
  const waiting = changedMeanwhile.get();
  const next = waiting.get(profileId);
  if (next) {
    next.add(rowId);
    return;
  }
  for (let ids = new Set([rowId]); ids.size > 0; ids = waiting.get(profileId)!) {
    waiting.set(profileId, new Set());
    // What cannot be loaded now comes with the next load of the list.
    await loadJobsByIdsFromServer([...ids], profileId).catch(() => {});
    // Else another group is open by now.
    if (changedMeanwhile.get() !== waiting) return;
  }
  waiting.delete(profileId);
}

/** What teammates and other windows do to the results of the jobs that are held here. */
function takeResultChange(rowId: string, profileId: string, isRemoved: boolean): void {
  if (isRemoved) {
    forgetResult(rowId, profileId);
    forgetBestScore(rowId);
    void dropExportFiles(rowId, profileId);
  } else if (findRow(rowId) && !tailoring().runner.isRunning({ rowId, profileId })) {
    noteChange(makeProgressKey(rowId, profileId));
    void showChangedResults(rowId, profileId);
  }
}

/** One at a time, with room to breathe between them. The server is not told. */
function followOutdatedScores(): () => void {
  let cancel = () => {};
  const rescoreNext = () => {
    for (const [key, result] of Object.entries(resultsByRowAndProfile.get())) {
      const isMarked = result.atsScoreBreakdown?.missingKeywords?.includes(MIGRATION_MARKER);
      if (isFiniteNumber(result.atsScore) && !isMarked) continue;
      const chip = parseProgressKey(key);
      const row = chip && findRow(chip.rowId);
      if (!row || !hasDetails(row) || !resumeHasContent(result)) continue;
      takeResult(row.id, chip.profileId, () => scored(result, row));
      return;
    }
  };
  const lookSoon = () => {
    cancel();
    cancel = outside.after(0, rescoreNext);
  };
  lookSoon();
  return together(resultsByRowAndProfile.subscribe(lookSoon), rows.subscribe(lookSoon), () => cancel());
}

export function followResults(): () => void {
  return together(
    subscribeWorkspaceSync((patch) => {
      if (patch.op === "jobs.result") takeResultChange(patch.jobId, patch.profileId, patch.isRemoved);
    }),
    followOutdatedScores(),
  );
}
