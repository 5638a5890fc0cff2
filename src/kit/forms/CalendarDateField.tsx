/*
 * Shows a day key as a button and opens a calendar beside it. The value stays with the caller: a
 * chosen day becomes a key and goes out through `onChange`, and the new text appears once `value`
 * comes back. What is held here is whether the picker is open, and that drives its place, its
 * layer and the watch for presses outside. The picker is drawn under the document's body, so no
 * parent's overflow can clip it.
 */
import { CalendarDays } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { dayKeyToLocalNoon, formatDayKeyLabel, localDayKey, parseInstant } from "#client/time/zones";
import { classNames } from "../classNames";
import { LAYER, useLayer } from "../overlays/layers";
import { useOutsidePress } from "../overlays/useOutsidePress";
import { usePlaceBeside } from "../overlays/usePlaceBeside";
import { late } from "../status/Late";

export const DATE_FIELD_TRIGGER_CLASS =
  "flex min-h-10.5 w-full items-center justify-between gap-2 rounded-[12px] border border-edge bg-surface px-3 text-left text-s transition-[translate,border-color] duration-150 enabled:hover:-translate-y-px disabled:cursor-not-allowed disabled:opacity-45";

/**
 * The place is reckoned from these figures and not from the drawn picker, so they must follow its
 * layout. At Tailwind's usual 4px step, seven day cells of 36px and 16px of padding on both sides
 * give 252 + 32 = 284.
 */
const PICKER_WIDTH = 284;
/** Six weeks under the caption. */
const PICKER_HEIGHT = 318;

/** With all of a calendar's rules, it is fetched when a date is first picked. */
const DayChoice = late(async () => (await import("./DayChoice")).DayChoice, <div className="h-71.5 w-63" />);

interface CalendarDateFieldProps {
  /** YYYY-MM-DD, or empty. */
  value: string;
  /** Empty when the day was deselected. */
  onChange: (dayKey: string) => void;
  placeholder?: string;
  className?: string;
  disabled?: boolean;
  /** Shown in place of the date. */
  displayLabel?: string;
  triggerClassName?: string;
  showCalendarIcon?: boolean;
  suffixIcon?: ReactNode;
  popupAlign?: "start" | "center";
  isDateDisabled?: (day: Date) => boolean;
  ariaLabel?: string;
}

/**
 * Undefined for an empty key as well as for one that yields no instant; the button then shows the
 * placeholder and the calendar has no day selected.
 */
function parseDayKey(dayKey: string): Date | undefined {
  return (dayKey && parseInstant(dayKeyToLocalNoon(dayKey))) || undefined;
}

export function CalendarDateField({
  value,
  onChange,
  placeholder = "Pick date",
  className,
  disabled = false,
  displayLabel,
  triggerClassName,
  showCalendarIcon = true,
  suffixIcon,
  popupAlign = "start",
  isDateDisabled,
  ariaLabel,
}: CalendarDateFieldProps) {
  const [open, setOpen] = useState(false);
  const trigger = useRef<HTMLButtonElement>(null);
  const day = parseDayKey(value);
  // A caller that brings its own trigger class also decides the colour of the placeholder.
  const isEmpty = !triggerClassName && !value && !displayLabel;

  const place = usePlaceBeside(open, trigger, (box, view) => {
    // A button at left 100 and 200 wide, centred, gives 100 + (200 - 284) / 2 = 58. Near the
    // bottom the picker moves up over the button: with a bottom of 700 in a window 800 high, top
    // is min(706, 474) = 474.
    const left = popupAlign === "center" ? box.left + (box.width - PICKER_WIDTH) / 2 : box.left;
    // Always below, but never out of the window.
    return {
      top: Math.max(8, Math.min(box.bottom + 6, view.height - PICKER_HEIGHT - 8)),
      left: Math.max(8, Math.min(left, view.width - PICKER_WIDTH - 8)),
    };
  });
  /** The focus was in the picker. */
  const goBack = () => {
    setOpen(false);
    trigger.current?.focus({ preventScroll: true });
  };
  useLayer(open, goBack);
  // A press outside closes without `goBack`, so the focus is not pulled away from what was
  // pressed. React events in the portalled picker still bubble to the wrapper that gets `inside`.
  const inside = useOutsidePress(open, () => setOpen(false));

  return (
    <div className={classNames("min-w-0", className)} {...inside}>
      <button
        ref={trigger}
        type="button"
        disabled={disabled}
        aria-label={ariaLabel}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className={triggerClassName ?? DATE_FIELD_TRIGGER_CLASS}
      >
        <span className={classNames("min-w-0 truncate tabular-nums", isEmpty && "text-faint")}>
          {displayLabel ?? (day ? formatDayKeyLabel(localDayKey(day)) : placeholder)}
        </span>
        {(suffixIcon || showCalendarIcon) && (
          <span className="flex items-center gap-1.5 text-faint">
            {suffixIcon}
            {showCalendarIcon && <CalendarDays className="size-4!" />}
          </span>
        )}
      </button>
      {place &&
        createPortal(
          <div
            role="dialog"
            aria-label={placeholder}
            style={place}
            className={classNames(
              "fixed animate-drop rounded-[12px] bg-raised p-4 shadow-float",
              LAYER.popup,
            )}
          >
            <DayChoice
              day={day}
              isDisabled={isDateDisabled}
              onChoose={(chosen) => {
                // Closes before the caller is told; a deselected day goes out as an empty key.
                goBack();
                onChange(chosen ? localDayKey(chosen) : "");
              }}
            />
          </div>,
          document.body,
        )}
    </div>
  );
}
