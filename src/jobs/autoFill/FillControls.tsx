import { Bot, WandSparkles } from "lucide-react";
import { useState } from "react";
import { countEnabledAutoFillProfiles } from "#client/jobs/fillSettings";
import { Button, Spinner, useStore } from "#kit";
import { useJobs } from "../context";
import { ProfileAutoFillDialog } from "./ProfileAutoFillDialog";
import { ThresholdField } from "./ThresholdField";

/** For the header: filling the selected jobs, and what is left to pay for it. */
export function SmartFillControls() {
  const { smartFill, credits } = useJobs();
  const { smartFillBusy, presetAtsThreshold } = useStore(smartFill);
  return (
    <>
      <ThresholdField value={presetAtsThreshold} onChange={smartFill.setPresetAtsThreshold} />
      <Button
        icon={smartFillBusy ? <Spinner /> : <WandSparkles />}
        tooltip={`Fill empty chips on selected batch jobs. Best preset at or above ${presetAtsThreshold} ATS is applied; otherwise generates when credits remain, or suggests when out of credits.`}
        onClick={smartFill.fillEmptyChips}
        className="min-w-40"
      >
        {smartFillBusy ? "Filling…" : "Fill empty chips"}
      </Button>
      <credits.TailorCreditsChip />
    </>
  );
}

/** For the footer. */
export function AutoFillButton() {
  const { autoFill, profiles } = useJobs();
  const known = useStore(profiles, (state) => state.profiles);
  const count = useStore(autoFill, (store) => countEnabledAutoFillProfiles(store, known));
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button
        kind={count > 0 ? "selected" : "quiet"}
        size="s"
        icon={<Bot />}
        aria-label={count > 0 ? `Auto on new jobs, ${count} profiles enabled` : "Auto on new jobs settings"}
        tooltip="Auto on new jobs — configure per-profile filters and ATS threshold"
        onClick={() => setOpen(true)}
      >
        Auto on new jobs
        {count > 0 && (
          <span className="min-w-4.5 rounded-full bg-accent px-1 text-center font-bold text-on-accent text-xs leading-4.5 tabular-nums">
            {count}
          </span>
        )}
      </Button>
      <ProfileAutoFillDialog open={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}
