/** From the wish for a tailored resume to the stored result, for one chip at a time and any number side by side. */

import { isConflictError } from "#client/jobs/refusals";
import { isCancellationError } from "#lib/backend/errors";
import { createId } from "#lib/ids";
import { parseProgressKey } from "#lib/jobs/rows";
import type { ResultsByProgressKey } from "#lib/records/applications";
import type { JobRow } from "#lib/records/jobs";
import type {
  GenerationRequest,
  GenerationResult,
  GenerationStatusItem,
  ProgressByKey,
  PromptSelectionMode,
} from "#lib/records/tailoring";
import type { KeyValueStorage } from "#lib/storage";
import type { Readable, Store } from "#lib/store";
import { OUT_OF_TAILOR_CREDITS } from "#lib/tailorCredits";
import { type ChipRef, isChipFilled, keyOfChip } from "./chips";
import { findGenerations, rejoinGeneration, runQueuedGeneration, WALK_AWAY } from "./queue";
import { type ActiveSlot, createGenerationSlotRegistry, readBegunStore } from "./slots";

export interface RunnerInputs {
  genProgress: Store<ProgressByKey>;
  results: Readable<ResultsByProgressKey>;
  storage: KeyValueStorage | null;
  atNextFrame(work: () => void): void;
  /** The profile's prompt and how its resumes are printed. */
  choicesFor(
    profileId: string,
    mode: PromptSelectionMode,
  ): Pick<GenerationRequest, "promptSelectionMode" | "manualPresetId" | "renderTheme" | "renderConfig">;
  /** Fails when the server cannot be asked, which is not the same as having none. */
  getTailorCreditsRemaining(): Promise<number>;
  /** The server charged at the start. This makes sure of it, and brings the new count. */
  settleTailorCredit(key: string): Promise<void>;
  /** Settles once the server knows the job as this window does. */
  onPrepareJobForGeneration(row: JobRow): Promise<void>;
  onResultGenerated(generated: ChipRef & { result: GenerationResult }): Promise<void>;
  /** Somebody else has filled or changed the chip, which keeps what it has. */
  onChipTaken(chip: ChipRef): void;
  /** A generation from before the restart has failed, and nobody is waiting to hear of it. */
  onRestoredFailure(chip: ChipRef, error: unknown): void;
}

export interface GenerateOptions {
  promptSelectionMode: PromptSelectionMode;
  /** Leaves alone a chip that is filled, that somebody else is filling, or whose wait was cancelled. */
  skipFilledChips?: true;
}

export type GenerationRunner = ReturnType<typeof createGenerationRunner>;

export function createGenerationRunner(inputs: RunnerInputs) {
  const { results, storage } = inputs;
  const slots = createGenerationSlotRegistry(inputs.genProgress, storage, inputs.atNextFrame);
  /** Cancelled since they were last asked for. */
  const cancelled = new Set<string>();
  const stopping = new AbortController();

  const isCancelled = (key: string) => stopping.signal.aborted || cancelled.has(key);

  /** Answers whether the chip got a result from this call. A failure, also a cancellation, is the caller's to tell. */
  async function generateForRow(row: JobRow, profileId: string, options: GenerateOptions): Promise<boolean> {
    if (!row.jobDescription.trim())
      throw new Error("Add a job description (Fetch → paste or fetch from URL).");
    const { promptSelectionMode, skipFilledChips } = options;
    const chip = { rowId: row.id, profileId };
    const progressKey = keyOfChip(chip);
    if (!skipFilledChips) cancelled.delete(progressKey);
    if (isCancelled(progressKey) || (skipFilledChips && isChipFilled(results.get(), chip))) return false;
    const slot = slots.activate(progressKey);
    if (!slot) return false;

    try {
      if ((await inputs.getTailorCreditsRemaining()) <= 0) throw new Error(OUT_OF_TAILOR_CREDITS);
      await inputs.onPrepareJobForGeneration(row);
      slot.report(0, "Preparing...");
      const request: GenerationRequest = {
        jobId: row.id,
        profileId,
        ...inputs.choicesFor(profileId, promptSelectionMode),
        progressKey,
        persist: true,
        skipFilledChips,
        tailorCreditKey: `${progressKey}:${createId()}`,
      };
      const result = await runQueuedGeneration(request, watch(slot));
      void inputs.settleTailorCredit(request.tailorCreditKey);
      await store(chip, slot, result);
      return true;
    } catch (error) {
      if (isConflictError(error)) inputs.onChipTaken(chip);
      if (skipFilledChips && isConflictError(error)) return false;
      throw slot.signal.aborted ? new Error("cancelled") : error;
    } finally {
      slot.release();
    }
  }

  const watch = ({ report, signal }: ActiveSlot) => ({ onProgress: report, signal });

  /** A cancel that comes now comes too late: the result is paid for, and the server has it. */
  async function store(chip: ChipRef, slot: ActiveSlot, result: GenerationResult): Promise<void> {
    if (stopping.signal.aborted) throw new Error("cancelled");
    slot.report(95, "Saving result...");
    await inputs.onResultGenerated({ ...chip, result });
  }

  // After a restart

  /** Chips that never got as far as the server are free again: whatever was to fill them is gone. */
  async function restore(): Promise<void> {
    const keys = slots.reserveMany(readBegunStore(storage));
    const found = await findGenerations(keys, stopping.signal).catch(() => []);
    if (stopping.signal.aborted) return;
    for (const item of found) void rejoin(item);
    slots.releaseIfWaiting(keys);
  }

  async function rejoin(item: GenerationStatusItem): Promise<void> {
    const { progressKey = "" } = item;
    const chip = parseProgressKey(progressKey);
    const slot = chip && slots.activate(progressKey);
    if (!chip || !slot) return;
    try {
      const outcome = rejoinGeneration(item, progressKey, watch(slot));
      if (cancelled.has(progressKey)) slots.abort([progressKey]);
      await store(chip, slot, await outcome);
    } catch (error) {
      if (!isCancellationError(error)) inputs.onRestoredFailure(chip, error);
    } finally {
      slot.release();
    }
  }

  /** Answers whether one of them was running. */
  function cancelKeys(keys: readonly string[]): boolean {
    const reserved = keys.filter(slots.isReserved);
    const wasRunning = reserved.some(slots.isActive);
    for (const key of reserved) cancelled.add(key);
    slots.abort(reserved);
    return wasRunning;
  }

  const reservedWhere = (test: (chip: ChipRef) => boolean) =>
    slots.reservedKeys().filter((key) => {
      const chip = parseProgressKey(key);
      return chip !== null && test(chip);
    });

  void restore();
  // A running chip keeps its slot whatever it holds: it may be tailored a second time.
  const endFollowing = results.subscribe(() =>
    slots.releaseIfWaiting(reservedWhere((chip) => isChipFilled(results.get(), chip))),
  );

  return {
    generateForRow,
    /** Lets the chips show that they wait. Answers the keys that were free. */
    reserveSlots(chips: readonly ChipRef[]): string[] {
      const keys = slots.reserveMany(chips.map(keyOfChip));
      for (const key of keys) cancelled.delete(key);
      return keys;
    },
    releaseSlotsForKeys: slots.releaseIfWaiting,
    isCancelled: (chip: ChipRef) => isCancelled(keyOfChip(chip)),
    /** Reserved and not begun. A cancelled chip is not, whatever has become of it since. */
    isWaiting: (chip: ChipRef) => slots.isWaiting(keyOfChip(chip)),
    isRunning: (chip: ChipRef) => slots.isActive(keyOfChip(chip)),
    cancelGenerationForSlot: (chip: ChipRef) => cancelKeys([keyOfChip(chip)]),
    cancelGenerationForRow: (rowId: string) => cancelKeys(reservedWhere((chip) => chip.rowId === rowId)),
    cancelAll: () => cancelKeys(slots.reservedKeys()),
    stop(): void {
      stopping.abort();
      endFollowing();
      slots.abandon(WALK_AWAY);
    },
  };
}
