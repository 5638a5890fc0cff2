/*
 * Shows the job regions as chips that are switched on and off on their own, several at a time. A
 * press works out a new list from `value` and hands it to the caller, which must pass it back for
 * the chip to change. The list passed in is not altered.
 */
import { jobRegions } from "#client/jobs/posting/regions";
import type { JobRegionCode } from "#lib/records/jobs";
import { classNames } from "../classNames";

interface JobLocationRegionSelectProps {
  value: readonly JobRegionCode[];
  onChange: (regions: JobRegionCode[]) => void;
  allowEmpty?: boolean;
  disabled?: boolean;
  /** "LATAM" in place of "LA". */
  showsCodes?: boolean;
  className?: string;
  ariaLabel?: string;
}

/** The list after a press on a region's chip. */
export function toggleRegion(
  regions: readonly JobRegionCode[],
  region: JobRegionCode,
  allowEmpty = false,
): JobRegionCode[] {
  // Equal lengths mean that the region was not held, so it is added at the end; a shorter list
  // means that it was, and it stays out.
  const without = regions.filter((held) => held !== region);
  const next = without.length < regions.length ? without : [...regions, region];
  // Unless an empty list is allowed, removing the last region falls back to US: LATAM alone,
  // pressed, gives US, and US alone, pressed, stays US.
  return next.length > 0 || allowEmpty ? next : ["US"];
}

export function JobLocationRegionSelect({
  value,
  onChange,
  allowEmpty = false,
  disabled = false,
  showsCodes = false,
  className,
  ariaLabel = "Job location regions",
}: JobLocationRegionSelectProps) {
  return (
    <fieldset
      aria-label={ariaLabel}
      disabled={disabled}
      className={classNames("flex flex-wrap gap-1.5", className)}
    >
      {jobRegions.map((region) => {
        const isOn = value.includes(region.value);
        return (
          <button
            key={region.value}
            type="button"
            aria-pressed={isOn}
            data-tooltip={region.title}
            onClick={() => onChange(toggleRegion(value, region.value, allowEmpty))}
            className={classNames(
              "flex h-8 items-center gap-1.5 rounded-full px-3 font-[550] text-xs transition-colors duration-150",
              "disabled:opacity-45",
              isOn ? "bg-accent-soft text-accent-strong" : "bg-surface text-muted enabled:hover:bg-hover",
            )}
          >
            <img src={region.iconSrc} alt="" className="size-4" />
            {showsCodes ? region.value : region.label}
          </button>
        );
      })}
    </fieldset>
  );
}
