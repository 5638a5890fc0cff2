/*
 * Draws a small month whose days move the calendar's focus when pressed. The month on show and the
 * focused day are read from separate stores of the view, so the month may be one that does not
 * hold the focused day. The parent works out the days and the single tab stop; each day reads for
 * itself whether it is selected, is today or has anything on it.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { memo } from "react";
import { formatDayKeyLabel } from "#client/time/zones";
import { arrowKeys, classNames, IconButton, useStore } from "#kit";
import { buildMonthGridDays, dayNumber, monthLabel, WEEKDAY_LABELS } from "../model/days";
import { useCalendar } from "../state/calendar";
import { useTurn } from "../useTurn";
import { SidebarSection } from "./SidebarParts";

/**
 * The arrow keys need the number of columns to go up and down by a week.
 */
const goByArrows = arrowKeys(WEEKDAY_LABELS.length);

export function MiniCalendar() {
  const { view } = useCalendar();
  const { month, direction } = useStore(view.miniMonth);
  const focusDay = useStore(view.place, (place) => place.focusDay);
  const grid = useTurn("miniMonth", month, direction);
  const days = buildMonthGridDays(month);
  // Only one day is reached by Tab, and the arrow keys do the rest. It is the focused day if the
  // grid shows it, even as a day of a neighbouring month; otherwise the first day of the month, so
  // that the grid can still be entered.
  const tabStop = days.find(({ key }) => key === focusDay) ?? days.find(({ inMonth }) => inMonth);
  return (
    <SidebarSection
      title={monthLabel(month)}
      actions={
        <>
          <IconButton
            size="s"
            label="Previous month"
            icon={<ChevronLeft />}
            onClick={() => view.turnMiniMonth("backward")}
          />
          <IconButton
            size="s"
            label="Next month"
            icon={<ChevronRight />}
            onClick={() => view.turnMiniMonth("forward")}
          />
        </>
      }
    >
      <div ref={grid} role="toolbar" aria-label="Days" onKeyDown={goByArrows} className="mini-grid">
        {WEEKDAY_LABELS.map((label) => (
          <span key={label} aria-hidden className="pb-1 text-center text-faint">
            {label[0]}
          </span>
        ))}
        {days.map(({ key, inMonth }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a place in the grid stays, and shows another day
          <MiniDay key={place} dayKey={key} inMonth={inMonth} isTabStop={key === tabStop?.key} />
        ))}
      </div>
    </SidebarSection>
  );
}

interface MiniDayProps {
  dayKey: string;
  inMonth: boolean;
  isTabStop: boolean;
}

/**
 * The props are plain values, so `memo` can skip a day when the parent draws again with the same
 * key, month and tab stop. Passing the day as an object would defeat that, as the list is built
 * anew on each drawing.
 */
const MiniDay = memo(function MiniDay({ dayKey, inMonth, isTabStop }: MiniDayProps) {
  const { view, shown, google } = useCalendar();
  // A day that is both selected and today is drawn as selected; `aria-current` still tells that it
  // is today.
  const isSelected = useStore(view.place, ({ focusDay }) => focusDay === dayKey);
  const isToday = useStore(view.today, (today) => today === dayKey);
  const hasInterviews = useStore(shown.byDay, (days) => days.has(dayKey));
  const hasEvents = useStore(google.byDay, (days) => days.has(dayKey));
  return (
    <button
      type="button"
      tabIndex={isTabStop ? 0 : -1}
      aria-label={`Go to ${formatDayKeyLabel(dayKey)}`}
      aria-pressed={isSelected}
      aria-current={isToday ? "date" : undefined}
      className={classNames(
        "mini-day",
        !inMonth && "is-outside",
        isSelected ? "is-selected" : isToday && "is-today",
        (hasInterviews || hasEvents) && "has-events",
      )}
      onClick={() => view.focusOn(dayKey)}
    >
      {dayNumber(dayKey)}
    </button>
  );
});
