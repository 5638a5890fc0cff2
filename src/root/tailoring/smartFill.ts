/** "Fill empty chips", and what it has in common with the fill of new jobs. */
import {
  clampAutoFillThreshold,
  loadSmartFillSettings,
  saveSmartFillSettings,
} from "#client/jobs/fillSettings";
import type { JobRow } from "#lib/records/jobs";
import { patchStore } from "#lib/store";
import { describeSmartFill, type EmptyChipSlot, fillEmptyChips } from "../../tailoring/fill/fillChips";
import { isChipFilled, resolveRowProfileId } from "../../tailoring/generation/chips";
import { loadSelectedRows } from "../jobs/actions/batch";
import { resultsByRowAndProfile } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { applyPresetToChip } from "../presets/apply";
import { getHydratedProfilePresetsForScoring } from "../presets/library";
import { profileSelection, profiles } from "../profiles/profiles";
import { windowStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { rememberWorkspace } from "../workspace/phase";
import { suggestPresetForRow } from "./generating";
import { tailoring } from "./runner";
import { runningFills, tailorCredits } from "./tailoringState";

export const smartFillSettings = windowStore(() => loadSmartFillSettings(outside.storage));

export function setPresetAtsThreshold(threshold: number): void {
  patchStore(smartFillSettings, { presetAtsThreshold: clampAutoFillThreshold(threshold) });
  saveSmartFillSettings(smartFillSettings.get(), outside.storage);
}

/** Null when the workspace was left meanwhile. */
export async function runFill(kind: "smart" | "auto", slots: readonly EmptyChipSlot[]) {
  const { runner, credits } = tailoring();
  const isSameWorkspace = rememberWorkspace();
  const count = (by: number) => runningFills.set((fills) => ({ ...fills, [kind]: fills[kind] + by }));
  count(1);
  try {
    const counts = await fillEmptyChips(slots, {
      runner,
      results: resultsByRowAndProfile,
      getProfilePresets: getHydratedProfilePresetsForScoring,
      applyPresetToChip: (rowId, profileId, presetId, isStillWanted) =>
        applyPresetToChip(rowId, profileId, presetId, { isFill: true, isStillWanted }),
      suggestPresetForRow: kind === "smart" ? suggestPresetForRow : undefined,
      getTailorCreditsRemaining: credits.fetchTailorCredits,
      now: outside.now,
    });
    return isSameWorkspace() ? counts : null;
  } finally {
    count(-1);
  }
}

function emptyChipSlotsForRows(
  rows: readonly JobRow[],
  selectedProfileIds: readonly string[],
): EmptyChipSlot[] {
  const { presetAtsThreshold } = smartFillSettings.get();
  return rows.flatMap((row) => {
    const profileId = resolveRowProfileId(row, selectedProfileIds, profiles.get());
    const isEmpty = profileId && !isChipFilled(resultsByRowAndProfile.get(), { rowId: row.id, profileId });
    return isEmpty ? { row, profileId, presetAtsThreshold } : [];
  });
}

export async function fillSelectedJobs(): Promise<void> {
  // While the jobs load, the table may turn to the next candidate.
  const { selectedProfileIds } = profileSelection.get();
  try {
    const rows = (await loadSelectedRows()).filter(({ jobDescription }) => jobDescription.trim());
    if (rows.length === 0) {
      return showToast("Select batch jobs with a job description and empty resume chips.", "error");
    }
    const slots = emptyChipSlotsForRows(rows, selectedProfileIds);
    if (slots.length === 0)
      return showToast("No empty resume chips with a job description in this selection.");

    const counts = await runFill("smart", slots);
    const summary = counts && describeSmartFill(counts, tailorCredits.get().limit);
    if (summary) showToast(summary.message, summary.variant);
  } catch (error) {
    showFailure(error, "Smart fill failed.");
  }
}
