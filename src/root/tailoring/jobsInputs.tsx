import { useStore } from "#kit";
import { derive } from "#lib/store";
import type { JobsInputs } from "../../jobs/jobsInputs";
import { RowResultChip } from "../../tailoring/chip/RowResultChip";
import { TailorCreditsChip } from "../../tailoring/credits/TailorCreditsChip";
import { rowGenerateLocked } from "../exports/sweep";
import { openPresetPickerForStagedChip } from "../presets/picker";
import { changeProfileAutoFill, profileAutoFillStore } from "./autoFill";
import { chipInputs } from "./forTailoring";
import { cancelChipBuild, cancelRowGeneration, generateRow } from "./generating";
import { tailoring } from "./runner";
import { fillSelectedJobs, setPresetAtsThreshold, smartFillSettings } from "./smartFill";
import { genProgress, smartFillBusy, tailorCredits } from "./tailoringState";

const refreshTailorCredits = () => void tailoring().credits.refresh();

function CreditsChip() {
  return <TailorCreditsChip credits={useStore(tailorCredits)} onRefresh={refreshTailorCredits} />;
}

/** The table asks only which chips are at work. How far they are, each chip follows by itself. */
const busyKeys = derive([genProgress], (progress) => Object.keys(progress));

/** What tailoring adds to the jobs view. */
export const tailoringInputs: Pick<
  JobsInputs,
  "RowResultChip" | "generation" | "credits" | "smartFill" | "autoFill"
> = {
  RowResultChip: ({ row }) => (
    <RowResultChip row={row} inputs={chipInputs} onSelectStagedResume={openPresetPickerForStagedChip} />
  ),
  generation: {
    ...derive([busyKeys, rowGenerateLocked], (generatingKeys, locked) => ({
      generatingKeys,
      rowGenerateLocked: locked,
    })),
    generateRow,
    cancelRowGeneration,
    cancelChipBuild,
  },
  credits: { get: tailorCredits.get, subscribe: tailorCredits.subscribe, TailorCreditsChip: CreditsChip },
  smartFill: {
    ...derive([smartFillBusy, smartFillSettings], (isBusy, { presetAtsThreshold }) => ({
      smartFillBusy: isBusy,
      presetAtsThreshold,
    })),
    fillEmptyChips: fillSelectedJobs,
    setPresetAtsThreshold,
  },
  autoFill: {
    get: profileAutoFillStore.get,
    subscribe: profileAutoFillStore.subscribe,
    changeProfileAutoFill,
  },
};
