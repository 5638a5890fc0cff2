/*
 * Draws an on/off switch as a button whose knob slides along a track. It keeps no state: a press
 * reports the opposite of `checked`, and the knob moves once the caller passes that back.
 */
import { classNames } from "../classNames";

/**
 * `on` is the track less the knob less a 2px gap: 44 - 20 - 2 = 22 and 36 - 16 - 2 = 18. Change
 * the three together.
 */
const SIZES = {
  md: { track: "h-6 w-11", knob: "size-5", on: "translate-x-[22px]" },
  sm: { track: "h-5 w-9", knob: "size-4", on: "translate-x-[18px]" },
};

interface SwitchProps {
  checked: boolean;
  onCheckedChange: (checked: boolean) => void;
  disabled?: boolean;
  id?: string;
  size?: keyof typeof SIZES;
  className?: string;
  "aria-label"?: string;
  "aria-labelledby"?: string;
}

/** For what takes effect at once; a choice that is saved with a form is a check box. */
export function Switch({
  checked,
  onCheckedChange,
  disabled = false,
  size = "md",
  className,
  ...button
}: SwitchProps) {
  // The caller's remaining props come before the role and state, so they cannot override these.
  const { track, knob, on } = SIZES[size];
  return (
    <button
      type="button"
      {...button}
      role="switch"
      aria-checked={checked}
      disabled={disabled}
      onClick={() => onCheckedChange(!checked)}
      className={classNames(
        "relative inline-block shrink-0 rounded-full transition-colors duration-200 disabled:cursor-not-allowed disabled:opacity-45",
        track,
        checked ? "bg-accent" : "bg-stroke",
        className,
      )}
    >
      <span
        className={classNames(
          "absolute top-0.5 left-0 rounded-full transition-transform duration-200",
          knob,
          checked ? `bg-on-accent ${on}` : "translate-x-0.5 bg-text light:bg-panel",
        )}
      />
    </button>
  );
}
