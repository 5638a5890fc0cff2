/** Fills empty chips: with the profile's best preset where that is good enough, else with a tailored resume. */

import type { ToastMessage } from "#client/ui/toastBus";
import { isCancellationError, userFacingError } from "#lib/backend/errors";
import { mapWithConcurrency } from "#lib/concurrency";
import { resolveJobPlatform } from "#lib/jobs/posting/platforms";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type { PresetResume } from "#lib/records/profiles";
import type { Readable } from "#lib/store";
import { isOutOfTailorCreditsError, outOfTailorCreditsMessage } from "#lib/tailorCredits";
import { type ChipRef, isChipFilled, keyOfChip } from "../generation/chips";
import type { GenerationRunner } from "../generation/runner";
import { bestPresetMatch, isPresetMatch } from "../presets/ranking";

const SMART_FILL_CONCURRENCY = 3;

export interface EmptyChipSlot {
  row: JobRow;
  profileId: string;
  presetAtsThreshold: number;
}

export interface FillInputs {
  runner: GenerationRunner;
  results: Readable<ResultsByProgressKey>;
  /** Ready to be scored. */
  getProfilePresets(profileId: string): Promise<PresetResume[]>;
  /**
   * Asks once more before it stores anything: the letter takes its time. A chip that somebody else has filled meanwhile is
   * "kept".
   */
  applyPresetToChip(
    rowId: string,
    profileId: string,
    presetId: string,
    isStillWanted: () => boolean,
  ): Promise<"applied" | "kept" | "failed">;
  /**
   * Lets the person choose a preset when the credits have run out on the way, and answers whether they are there to do so.
   * Missing where nobody is to be disturbed.
   */
  suggestPresetForRow?(rowId: string, profileId: string): Promise<boolean>;
  getTailorCreditsRemaining(): Promise<number>;
  now(): number;
}

/** "unpaid" stays empty for want of a credit. */
type ChipFillOutcome = "applied" | "generated" | "suggested" | "unpaid" | "stopped" | "skipped" | "failed";

export interface SmartFillCounts extends Record<ChipFillOutcome, number> {
  /** Of the first generation that failed. */
  failure?: unknown;
}

/** Fails when the credits or the presets cannot be read; what fails for one chip is counted. */
export async function fillEmptyChips(
  slots: readonly EmptyChipSlot[],
  inputs: FillInputs,
): Promise<SmartFillCounts> {
  const { runner } = inputs;
  const counts: SmartFillCounts = {
    applied: 0,
    generated: 0,
    suggested: 0,
    unpaid: 0,
    stopped: 0,
    skipped: 0,
    failed: 0,
  };
  const reserved = new Set(runner.reserveSlots(slots.map(chipOf)));
  /** The last one for which the credits ran out on the way, though there are presets. */
  let toSuggest: ChipRef | undefined;
  try {
    const hasCredits = (await inputs.getTailorCreditsRemaining()) > 0;
    const presets = new Map<string, PresetResume[]>();
    for (const { profileId } of slots) {
      if (!presets.has(profileId)) presets.set(profileId, await inputs.getProfilePresets(profileId));
    }
    await mapWithConcurrency(slots, SMART_FILL_CONCURRENCY, async (slot) => {
      const outcome = await fillChip(slot, presets.get(slot.profileId) ?? [], hasCredits, inputs).catch(
        (error) => {
          if (isCancellationError(error)) return "stopped" as const;
          counts.failure ??= error;
          return "failed" as const;
        },
      );
      counts[outcome]++;
      const chip = chipOf(slot);
      if (outcome === "unpaid" && hasCredits && presets.get(slot.profileId)?.length) toSuggest = chip;
      const key = keyOfChip(chip);
      if (reserved.delete(key)) runner.releaseSlotsForKeys([key]);
    });
  } finally {
    runner.releaseSlotsForKeys([...reserved]);
  }
  // Once, when all is done: a picker for each chip would leave the person nothing else to do.
  if (toSuggest && (await inputs.suggestPresetForRow?.(toSuggest.rowId, toSuggest.profileId))) {
    counts.unpaid--;
    counts.suggested++;
  }
  return counts;
}

const chipOf = ({ row, profileId }: EmptyChipSlot): ChipRef => ({ rowId: row.id, profileId });

async function fillChip(
  slot: EmptyChipSlot,
  presets: readonly PresetResume[],
  hasCredits: boolean,
  inputs: FillInputs,
): Promise<ChipFillOutcome> {
  const { row, profileId, presetAtsThreshold } = slot;
  const { runner, results } = inputs;
  const chip = chipOf(slot);
  if (runner.isCancelled(chip)) return "stopped";
  if (runner.isRunning(chip) || isChipFilled(results.get(), chip)) return "skipped";

  const best = bestPresetMatch(presets, row.jobDescription, resolveJobPlatform(row), {
    jobTitle: row.jobTitle,
    currentYear: new Date(inputs.now()).getFullYear(),
  });
  if (best && isPresetMatch(best, presetAtsThreshold)) {
    let isWanted = true;
    const isStillWanted = () => {
      isWanted = runner.isWaiting(chip);
      return isWanted;
    };
    const outcome = await inputs.applyPresetToChip(row.id, profileId, best.preset.id, isStillWanted);
    if (outcome === "kept") return "skipped";
    return isWanted ? outcome : "stopped";
  }
  if (!hasCredits) return "unpaid";

  try {
    const options = { promptSelectionMode: "auto", skipFilledChips: true } as const;
    return (await runner.generateForRow(row, profileId, options)) ? "generated" : "skipped";
  } catch (error) {
    if (isOutOfTailorCreditsError(error)) return "unpaid";
    throw error;
  }
}

// What is said afterwards, in one message

export function describeFillFailures({ failed, failure }: SmartFillCounts): string {
  const reason = failure === undefined ? null : userFacingError(failure, "");
  return failed > 0 ? [`${failed} chip(s) could not be filled.`, reason].filter(Boolean).join(" ") : "";
}

/** Null for a fill that was stopped before it had done anything: whoever stopped it knows. */
export function describeSmartFill(counts: SmartFillCounts, creditLimit: number): ToastMessage | null {
  const { applied, generated, suggested, unpaid, stopped, failed } = counts;
  const done = Object.entries({ preset: applied, generated, suggested })
    .filter(([, count]) => count > 0)
    .map(([what, count]) => `${count} ${what}`);
  const sentences = [
    done.length > 0 && `Smart fill: ${done.join(", ")}.`,
    describeFillFailures(counts),
    unpaid > 0 && outOfTailorCreditsMessage(creditLimit),
  ].filter(Boolean);
  if (sentences.length === 0 && stopped > 0) return null;
  const isWhole = done.length > 0 && unpaid === 0;
  return {
    message: sentences.join(" ") || "No empty chips needed filling.",
    variant: failed > 0 ? "error" : isWhole ? "success" : "info",
  };
}
