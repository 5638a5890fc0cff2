/*
 * Sets up the calendar of react-day-picker for picking a single day and gives it the kit's look.
 * It holds no choice of its own: `day` comes in and the pick, or its removal, goes out through
 * `onChoose`.
 */
import { DayPicker } from "react-day-picker";

const dayButton = "grid size-9 place-items-center rounded-m tabular-nums";
/**
 * Placed against the month, which is `relative` for this reason; without that the arrows would
 * leave the caption's row.
 */
const pageButton =
  "absolute top-0 grid size-9 place-items-center rounded-m text-muted hover:bg-hover aria-disabled:opacity-45";
const pickerClasses = {
  root: "select-none text-s",
  month: "relative",
  month_caption: "grid h-9 place-items-center font-semibold",
  button_previous: `${pageButton} left-0`,
  button_next: `${pageButton} right-0`,
  chevron: "size-4 fill-current",
  month_grid: "mt-1 border-collapse",
  weekday: "size-9 font-[520] text-[12px] text-faint",
  day: "p-0 text-center",
  day_button: `${dayButton} hover:bg-hover`,
  outside: "text-faint",
  today: "font-bold text-accent-strong",
  disabled: "opacity-35",
  selected: "font-semibold text-on-accent [&>button]:bg-accent [&>button]:hover:bg-accent",
};

interface DayChoiceProps {
  day: Date | undefined;
  isDisabled?: (day: Date) => boolean;
  /** Without a day when the chosen one was deselected. */
  onChoose(day: Date | undefined): void;
}

/** One month at a time. */
export function DayChoice({ day, isDisabled, onChoose }: DayChoiceProps) {
  // Opens at the month of `day`, or at the current one without a day. `autoFocus` moves the focus
  // into the calendar, so whoever closes it has to put the focus back.
  return (
    <DayPicker
      mode="single"
      autoFocus
      showOutsideDays
      navLayout="around"
      selected={day}
      defaultMonth={day}
      disabled={isDisabled}
      onSelect={onChoose}
      classNames={pickerClasses}
    />
  );
}
