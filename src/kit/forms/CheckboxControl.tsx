/*
 * Draws a check box in the kit's colours while a native input keeps the keyboard, focus and form
 * behaviour. The input lies transparent over the drawing and takes the press; its new state goes
 * to the caller, and the drawing changes when `checked` comes back. The drawing can also stand
 * alone, hidden from screen readers, where something else carries the state.
 */
import { Check, Minus } from "lucide-react";
import { useEffect, useRef } from "react";
import { classNames } from "../classNames";

/** The drawn box over a native check box. */
export const checkboxBoxClassName =
  "grid size-5 shrink-0 place-items-center rounded-s border-[1.5px] transition-colors duration-150";

interface CheckMarkProps {
  checked: boolean;
  /**
   * Draws a dash in the filled box; with `checked` set too, the tick goes first.
   */
  indeterminate?: boolean;
  className?: string;
}

/** Only the drawing: for rows that are pressed as a whole. */
export function CheckMark({ checked, indeterminate = false, className }: CheckMarkProps) {
  const mark = "size-3.5! stroke-3!";
  return (
    <span
      aria-hidden
      className={classNames(
        checkboxBoxClassName,
        checked || indeterminate ? "border-accent bg-accent text-on-accent" : "border-stroke",
        className,
      )}
    >
      {checked ? <Check className={mark} /> : indeterminate && <Minus className={mark} />}
    </span>
  );
}

export interface CheckboxControlProps {
  checked: boolean;
  indeterminate?: boolean;
  onChange: (checked: boolean) => void;
  /**
   * Shown as the tooltip, and names the box when there is no `ariaLabel`.
   */
  title?: string;
  ariaLabel?: string;
  className?: string;
  disabled?: boolean;
}

export function CheckboxControl({
  checked,
  indeterminate = false,
  onChange,
  title,
  ariaLabel,
  className,
  disabled = false,
}: CheckboxControlProps) {
  const box = useRef<HTMLInputElement>(null);
  // A press clears the native mark, so it is set anew with every drawing.
  useEffect(() => {
    if (box.current) box.current.indeterminate = indeterminate;
  });

  // The input must stay before the mark, as siblings: the mark's `peer-` classes react to an
  // earlier sibling's hover, and without that order an empty box would show no hover.
  return (
    <span
      data-tooltip={title}
      className={classNames("relative inline-grid shrink-0", disabled && "opacity-45", className)}
    >
      <input
        ref={box}
        type="checkbox"
        checked={checked}
        disabled={disabled}
        aria-label={ariaLabel ?? title}
        aria-checked={indeterminate ? "mixed" : checked}
        onChange={(event) => onChange(event.target.checked)}
        className="peer absolute inset-0 z-1 size-full appearance-none rounded-s disabled:cursor-not-allowed"
      />
      <CheckMark
        checked={checked}
        indeterminate={indeterminate}
        className={checked || indeterminate ? undefined : "peer-enabled:peer-hover:border-accent"}
      />
    </span>
  );
}
