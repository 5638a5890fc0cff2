/** The tailor button of a row. */
import { parseProgressKey } from "#lib/jobs/rows";
import type { ProgressByKey } from "#lib/records/tailoring";
import { isOutOfTailorCreditsError, outOfTailorCreditsMessage } from "#lib/tailorCredits";
import { resolveRowProfileId } from "../../tailoring/generation/chips";
import { exportProgress } from "../exports/exportFiles";
import { loadJobRowDetail } from "../jobs/records/jobs";
import { findRow } from "../jobs/records/workingCopies";
import { outside } from "../outside";
import { openPresetPickerForStagedChip, presetPicker } from "../presets/picker";
import { profileSelection, profiles } from "../profiles/profiles";
import { access } from "../session/access";
import { showFailure, showToast, toast } from "../toast";
import { tailoring } from "./runner";
import { markChipAttended } from "./saving";
import { generatingRowId, genProgress, tailorCredits } from "./tailoringState";

const CANCELLED_TEXT = "Generation cancelled — chip returned to Staged.";

export async function generateRow(rowId: string): Promise<void> {
  const held = findRow(rowId);
  if (!held) return;
  if (!access.get().canUseTailorCredits) {
    return showToast(
      "Your role cannot use tailor credits. Ask for a profile share or a different role.",
      "error",
    );
  }
  const profileId = resolveRowProfileId(held, profileSelection.get().selectedProfileIds, profiles.get());
  if (!profileId) return showToast("Choose an active profile before running this row.", "error");

  const { runner } = tailoring();
  try {
    const row = await loadJobRowDetail(rowId);
    if (!row) return showToast("Could not load this job before generation.", "error");
    generatingRowId.set(rowId);
    await runner.generateForRow(row, profileId, { promptSelectionMode: "manual" });
    await waitForRowSettled(rowId);
  } catch (error) {
    if (isOutOfTailorCreditsError(error)) await suggestInstead(rowId, profileId);
    else showFailure(error, "Something went wrong.");
  } finally {
    if (generatingRowId.get() === rowId) generatingRowId.set(null);
  }
}

/** Answers whether the person can choose now. */
export async function suggestPresetForRow(rowId: string, profileId: string): Promise<boolean> {
  markChipAttended(rowId, profileId);
  await openPresetPickerForStagedChip(rowId, profileId);
  return presetPicker.get()?.rowId === rowId;
}

/** Where the picker has to say why it does not open, that follows in the same message. */
async function suggestInstead(rowId: string, profileId: string): Promise<void> {
  const before = toast.get();
  const isOpen = await suggestPresetForRow(rowId, profileId);
  const said = toast.get() === before ? null : toast.get();
  const next = said?.message ?? (isOpen ? "Opening preset resume suggestions instead." : "");
  showToast(`${outOfTailorCreditsMessage(tailorCredits.get().limit)} ${next}`.trim(), said?.variant);
}

const hasRow = (progress: ProgressByKey, rowId: string) =>
  Object.keys(progress).some((key) => parseProgressKey(key)?.rowId === rowId);

const SETTLE_STEP_MS = 100;
/** So long the file has to be begun. */
const LEAST_SETTLE_MS = 800;
const MOST_SETTLE_MS = 30_000;

/** The work is over when the chip's file is written too. */
async function waitForRowSettled(rowId: string): Promise<void> {
  let wasExporting = false;
  for (let waited = 0; waited < MOST_SETTLE_MS; waited += SETTLE_STEP_MS) {
    const isExporting = hasRow(exportProgress.get(), rowId);
    wasExporting ||= isExporting;
    const isBusy = isExporting || hasRow(genProgress.get(), rowId);
    if (!isBusy && (wasExporting || waited > LEAST_SETTLE_MS)) return;
    await new Promise<void>((resolve) => outside.after(SETTLE_STEP_MS, resolve));
  }
}

export function cancelRowGeneration(rowId: string): void {
  tailoring().runner.cancelGenerationForRow(rowId);
  showToast(CANCELLED_TEXT);
}

export function cancelChipBuild(rowId: string, profileId: string): void {
  const wasRunning = tailoring().runner.cancelGenerationForSlot({ rowId, profileId });
  showToast(wasRunning ? "Stopped in-flight generation for that chip." : CANCELLED_TEXT);
}
