/** Fills the chips of jobs that are handed in while this window is open, for the profiles whose rules take them. */
import { subscribeWorkspaceSync } from "#client/backend/workspaceSync";
import {
  countEnabledAutoFillProfiles,
  getProfileAutoFillSettings,
  loadProfileAutoFillStore,
  type ProfileAutoFillSettings,
  patchProfileAutoFill,
  saveProfileAutoFillStore,
} from "#client/jobs/fillSettings";
import { jobRowMatchesAutoFillSettings } from "#lib/jobs/list/filters";
import { bestAtsScoreByRow } from "#lib/jobs/list/sorting";
import type { JobRow } from "#lib/records/jobs";
import { together } from "#lib/store";
import { describeFillFailures, type EmptyChipSlot } from "../../tailoring/fill/fillChips";
import { isChipFilled } from "../../tailoring/generation/chips";
import { hasDetails, loadJobsByIdsFromServer } from "../jobs/records/jobs";
import { findRow, resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { profiles } from "../profiles/profiles";
import { access } from "../session/access";
import { appTimeZone } from "../settings/timeZone";
import { windowStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { runFill } from "./smartFill";

const DEBOUNCE_MS = 800;
const RETRY_MS = 2000;
const MOST_RETRIES = 3;

export const profileAutoFillStore = windowStore(() => loadProfileAutoFillStore(outside.storage));

export function changeProfileAutoFill(profileId: string, patch: Partial<ProfileAutoFillSettings>): void {
  profileAutoFillStore.set((store) => patchProfileAutoFill(store, profileId, patch));
  saveProfileAutoFillStore(profileAutoFillStore.get(), outside.storage);
}

const isEnabled = () => countEnabledAutoFillProfiles(profileAutoFillStore.get(), profiles.get()) > 0;

function slotsFor(row: JobRow): EmptyChipSlot[] {
  const results = resultsByRowAndProfile.get();
  return profiles.get().flatMap(({ id: profileId }) => {
    const settings = getProfileAutoFillSettings(profileAutoFillStore.get(), profileId);
    if (!settings.enabled || isChipFilled(results, { rowId: row.id, profileId })) return [];
    const isTaken = jobRowMatchesAutoFillSettings(row, settings, {
      activeProfileId: profileId,
      resultsByRowAndProfile: results,
      rowBestAtsById: bestAtsScoreByRow(results, [row], profileId),
      timeZone: appTimeZone.get(),
      now: outside.now(),
    });
    return isTaken ? { row, profileId, presetAtsThreshold: settings.presetAtsThreshold } : [];
  });
}

/** Hears of every job by itself, also of those that the table has no place for. */
export function followAutoFill(): () => void {
  /** Handed in and not filled yet, with how often each was found without a description. */
  const newJobs = new Map<string, number>();
  const pending = new Set<string>();
  let cancelRun = () => {};
  let isStopped = false;

  function scheduleAutoFill(jobId: string, delayMs: number): void {
    pending.add(jobId);
    cancelRun();
    cancelRun = outside.after(delayMs, () => {
      runAutoFillForNewJobs().catch((error) => showFailure(error, "Auto-fill failed."));
    });
  }

  async function runAutoFillForNewJobs(): Promise<void> {
    const ids = [...pending];
    pending.clear();
    if (!isEnabled()) return;
    if (!access.get().canUseTailorCredits)
      return showToast("Auto-fill skipped: your role cannot use tailor credits.");

    // Whatever could not be loaded is asked for again, like a description that is still to come.
    await loadJobsByIdsFromServer(ids).catch(() => {});
    if (isStopped) return;
    const rows = ids.flatMap((id) => {
      const [row, misses] = [findRow(id), newJobs.get(id)];
      if (misses === undefined) return [];
      if (row && hasDetails(row)) return row;
      newJobs.set(id, misses + 1);
      if (misses < MOST_RETRIES) scheduleAutoFill(id, RETRY_MS);
      return [];
    });
    if (rows.length === 0) return;

    const slots = rows.flatMap(slotsFor);
    if (slots.length === 0) {
      return showToast(
        "Auto-fill skipped: new job did not match any enabled profile filters (or chips are already filled).",
      );
    }
    for (const { row } of slots) newJobs.delete(row.id);
    const counts = await runFill("auto", slots);
    if (counts?.failed) showToast(`Auto-fill: ${describeFillFailures(counts)}`, "error");
  }

  return together(
    subscribeWorkspaceSync((patch) => {
      if (patch.op === "jobs.removed") newJobs.delete(patch.jobId);
      if (patch.op !== "jobs.upsert" || !isEnabled()) return;
      const { job, isSubmission, jdAnalyzing } = patch;
      if (isSubmission) newJobs.set(job.id, 0);
      // The rules ask for what the reading of the description finds, so its end is waited for.
      const isReady = jdAnalyzing === false || (isSubmission && !jdAnalyzing);
      if (isReady && newJobs.has(job.id)) scheduleAutoFill(job.id, DEBOUNCE_MS);
    }),
    () => {
      isStopped = true;
      cancelRun();
    },
  );
}
