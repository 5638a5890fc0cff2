/** The choice among a profile's presets for one job, the best first. */
import type { ApplicationResult } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import { derive, onChange, together } from "#lib/store";
import { type PresetMatch, rankPresetResumes } from "../../tailoring/presets/ranking";
import { jobList } from "../jobs/list/jobList";
import { loadJobRowDetail } from "../jobs/records/jobs";
import { findRow, rows } from "../jobs/records/workingCopies";
import { shownView } from "../navigation/navigation";
import { activeProfileId, profiles } from "../profiles/profiles";
import { workspaceStore } from "../stores";
import { findResult } from "../tailoring/saving";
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
  /** What the chip held when it was opened: only that may be replaced unasked. */
  before: ApplicationResult | undefined;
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

function aboutJob({ jobTitle, jobDescription }: JobRow) {
  return { rowTitle: jobTitle?.trim() ?? "", hasDescription: jobDescription.trim() !== "" };
}

/** Against the job as it is when the presets have come. */
async function rankCandidates(): Promise<void> {
  const picker = presetPicker.get();
  if (!picker) return;
  try {
    const presets = await getHydratedProfilePresetsForScoring(picker.profileId);
    const row = await loadJobRowDetail(picker.rowId);
    changePicker(
      picker,
      row ? { ...aboutJob(row), candidates: rankPresetResumes(presets, ...postingOf(row)) } : null,
    );
  } catch (error) {
    changePicker(picker, null);
    showFailure(error, "Failed to load preset resumes.");
  }
}

/** Settles once the picker is open, the person has been told why it is not, or they have left. */
export async function openPresetPickerForStagedChip(rowId: string, profileId: string): Promise<void> {
  const { page } = jobList.get();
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
    // The person may have turned the page while the server took its time, be in a call, or work for the next candidate.
    const isAway =
      shownView.get() !== "jobs" || jobList.get().page !== page || activeProfileId.get() !== profileId;
    if (!row || isAway || presetPicker.get()?.isSelecting) return;
    const before = findResult(rowId, profileId);
    presetPicker.set({ rowId, profileId, before, ...aboutJob(row), candidates: null, isSelecting: false });
    void rankCandidates();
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
  const { rowId, profileId, before } = picker;
  const outcome = await applyPresetToChip(rowId, profileId, presetId, { before });
  changePicker(picker, outcome === "failed" && findRow(rowId) ? { isSelecting: false } : null);
}

/** Its job is neither on another page nor in another view, and a posting that a teammate changes is ranked anew. */
export function followPresetPicker(): () => void {
  const page = derive([jobList], (list) => list.page);
  const posting = derive([presetPicker, rows], (open, listed) => {
    const row = open && listed.find(({ id }) => id === open.rowId);
    return { id: row?.id, title: row?.jobTitle, description: row?.jobDescription };
  });
  return together(
    onChange(page, closePresetPicker),
    onChange(shownView, closePresetPicker),
    onChange(posting, ({ id }, before) => {
      if (id && id === before.id) void rankCandidates();
    }),
  );
}
