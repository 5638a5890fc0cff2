/** The choice among a profile's presets for one job, the best first. */
import { derive, onChange } from "../../lib/store";
import { type PresetMatch, rankPresetResumes } from "../../tailoring/presets/ranking";
import { jobList } from "../jobs/list/jobList";
import { loadJobRowDetail } from "../jobs/records/jobs";
import { findRow } from "../jobs/records/workingCopies";
import { profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";
import { showFailure, showToast } from "../toast";
import { applyPresetToChip, postingOf } from "./apply";
import {
  fetchAndMergeRemotePresets,
  getHydratedProfilePresetsForScoring,
  getProfilePresets,
} from "./library";

interface PresetPicker {
  rowId: string;
  profileId: string;
  rowTitle: string;
  /** Null while they are being scored. */
  candidates: PresetMatch[] | null;
  /** Without one there is nothing to rank by. */
  hasDescription: boolean;
  isSelecting: boolean;
}

/** Null while it is closed. */
export const presetPicker = workspaceStore<PresetPicker | null>(() => null);

function changePicker({ rowId, profileId }: PresetPicker, change: Partial<PresetPicker> | null): void {
  presetPicker.set((open) =>
    open?.rowId === rowId && open.profileId === profileId ? change && { ...open, ...change } : open,
  );
}

/** Settles once the picker is open, or the person has been told why it is not. */
export async function openPresetPickerForStagedChip(rowId: string, profileId: string): Promise<void> {
  try {
    if (!profiles.get().some(({ id }) => id === profileId))
      throw new Error("Profile not found for this chip.");
    const row = await loadJobRowDetail(rowId);
    await fetchAndMergeRemotePresets([profileId]).catch((error) => {
      if (getProfilePresets(profileId).length === 0) throw error;
    });
    if (getProfilePresets(profileId).length === 0) {
      return showToast("No preset resumes uploaded for this profile.");
    }
    if (!row || presetPicker.get()?.isSelecting) return;
    const picker: PresetPicker = {
      rowId,
      profileId,
      rowTitle: row.jobTitle?.trim() ?? "",
      candidates: null,
      hasDescription: row.jobDescription.trim() !== "",
      isSelecting: false,
    };
    presetPicker.set(picker);
    void getHydratedProfilePresetsForScoring(profileId).then(
      (presets) => changePicker(picker, { candidates: rankPresetResumes(presets, ...postingOf(row)) }),
      (error) => {
        changePicker(picker, null);
        showFailure(error, "Failed to load preset resumes.");
      },
    );
  } catch (error) {
    showFailure(error, "Failed to load preset resumes.");
  }
}

export function closePresetPicker(): void {
  presetPicker.set((open) => (open?.isSelecting ? open : null));
}

/** After a failure the picker stays while its job does, for another try or another preset. */
export async function applyPresetResumeToRow(presetId: string): Promise<void> {
  const picker = presetPicker.get();
  if (!picker || picker.isSelecting) return;
  changePicker(picker, { isSelecting: true });
  const isApplied = await applyPresetToChip(picker.rowId, picker.profileId, presetId);
  changePicker(picker, isApplied || !findRow(picker.rowId) ? null : { isSelecting: false });
}

/** Its job is not on another page. */
export function followPresetPicker(): () => void {
  return onChange(
    derive([jobList], ({ page }) => page),
    closePresetPicker,
  );
}
