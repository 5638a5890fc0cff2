/*
 * Draws a row of joined buttons of which the one that equals `value` is pressed in. A press
 * reports the segment's value, even for the one already on, and the row changes when the caller
 * passes it back. The classes are exported so that other controls can share the look.
 */
import type { ReactElement } from "react";
import { classNames } from "../classNames";

/**
 * Values must differ within a row, as they serve as React keys and mark the segment that is on.
 */
export interface Segment<Value extends string> {
  value: Value;
  label: string;
  icon?: ReactElement;
  /** For a segment that shows only its icon. */
  iconOnly?: boolean;
  /** What the label does not say. */
  tooltip?: string;
  disabled?: boolean;
}

interface SegmentedControlProps<Value extends string> {
  value: Value;
  segments: readonly Segment<Value>[];
  onChange: (value: Value) => void;
  label: string;
  className?: string;
}

const SEGMENT_CLASS =
  "flex h-7.5 flex-1 items-center justify-center gap-2 whitespace-nowrap rounded-[9px] px-3.5 font-[560] transition-colors duration-150 disabled:opacity-45";

/**
 * The hover colour is bound to `enabled:`, so a disabled segment does not light up under the
 * pointer.
 */
export function segmentClass(isOn: boolean): string {
  return classNames(
    SEGMENT_CLASS,
    isOn
      ? "bg-surface text-text light:bg-panel light:shadow-[0_1px_2px_var(--edge)]"
      : "text-muted enabled:hover:text-text",
  );
}

export const SEGMENTS_CLASS = "inline-flex shrink-0 gap-0.5 rounded-[12px] bg-window p-0.75";

/** One of a few, all in sight. For switching between views use `Tabs`. */
export function SegmentedControl<Value extends string>({
  value,
  segments,
  onChange,
  label,
  className,
}: SegmentedControlProps<Value>) {
  // An icon alone has no text to name the button, so the label becomes its accessible name and its
  // tooltip, in place of `tooltip`.
  return (
    <fieldset aria-label={label} className={classNames(SEGMENTS_CLASS, className)}>
      {segments.map((segment) => (
        <button
          key={segment.value}
          type="button"
          disabled={segment.disabled}
          aria-pressed={segment.value === value}
          aria-label={segment.iconOnly ? segment.label : undefined}
          data-tooltip={segment.iconOnly ? segment.label : segment.tooltip}
          onClick={() => onChange(segment.value)}
          className={segmentClass(segment.value === value)}
        >
          {segment.icon}
          {!segment.iconOnly && segment.label}
        </button>
      ))}
    </fieldset>
  );
}
