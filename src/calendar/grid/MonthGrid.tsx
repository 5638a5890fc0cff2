/*
 * Draws the month of the focused day as whole weeks, one cell for each day key. The grid takes the
 * focus from the calendar's place store, and each cell looks up its own interviews and Google
 * events in the per-day maps, so the grid passes down no more than a key and a flag. A press on a
 * day goes to the view, a press on an interview's pill to the agenda, which opens its popover at
 * that pill.
 */
import { memo, useLayoutEffect } from "react";
import { formatDayKeyLabel } from "#client/time/zones";
import { classNames, useStore } from "#kit";
import { InterviewTitleInline } from "../EntryParts";
import { buildMonthGridDays, dayNumber, firstOfMonth, WEEKDAY_LABELS } from "../model/days";
import { type Entry, nameWithPerson } from "../model/entries";
import { entryLook } from "../model/looks";
import { minutesToClockText } from "../model/times";
import { useCalendar } from "../state/calendar";
import { useTurn } from "../useTurn";
import { GooglePill } from "./Blocks";

const MOST_PILLS = 3;
const PILL_BORDER_ALPHA = 0.53;

export function MonthGrid() {
  const { focusDay, direction } = useStore(useCalendar().view.place);
  // Keyed by the month's first day: moving the focus within one month leaves the key as it was.
  const grid = useTurn("month", firstOfMonth(focusDay), direction);
  // A small window shows a part of the month only.
  useLayoutEffect(() => {
    // Finds the cell by the `data-cell` that MonthCell writes. With "nearest", a cell already in
    // sight causes no scrolling.
    grid.current
      ?.querySelector(`[data-cell="${focusDay}"]`)
      ?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [grid, focusDay]);
  return (
    <div className="calendar-scroller">
      <div ref={grid} className="month-grid-root">
        {WEEKDAY_LABELS.map((label) => (
          <div key={label} className="sticky top-0 z-10 bg-panel px-3 py-2 text-muted">
            {label}
          </div>
        ))}
        {buildMonthGridDays(focusDay).map(({ key, inMonth }) => (
          <MonthCell key={key} dayKey={key} inMonth={inMonth} />
        ))}
      </div>
    </div>
  );
}

/**
 * Both props are primitives, so a new focus within the month draws no cell again through its
 * parent. The selection reaches a cell through its own subscription to the place.
 */
const MonthCell = memo(function MonthCell({ dayKey, inMonth }: { dayKey: string; inMonth: boolean }) {
  const { view, shown, google } = useCalendar();
  const entries = useStore(shown.byDay, (days) => days.get(dayKey) ?? []);
  const events = useStore(google.byDay, (days) => days.get(dayKey) ?? []);
  const isToday = useStore(view.today, (today) => today === dayKey);
  const isSelected = useStore(view.place, ({ focusDay }) => focusDay === dayKey);
  // Interviews stand first, whatever the hour: with three or more of them, the day's Google events
  // are merely counted. Five items give three pills and "+2 more". An `event` field is what tells
  // a Google item from an interview below.
  const items = [...entries, ...events];

  return (
    <div
      data-cell={dayKey}
      className={classNames("month-cell", !inMonth && "is-outside", isSelected && "is-selected")}
    >
      <button
        type="button"
        aria-label={formatDayKeyLabel(dayKey)}
        aria-current={isToday ? "date" : undefined}
        className={classNames("day-number after:absolute after:inset-0", isToday && "is-today")}
        onClick={() => view.showDay(dayKey)}
      >
        {dayNumber(dayKey)}
      </button>
      {items
        .slice(0, MOST_PILLS)
        .map((item) =>
          "event" in item ? <GooglePill key={item.id} item={item} /> : <Pill key={item.id} entry={item} />,
        )}
      {items.length > MOST_PILLS && (
        <p className="px-1.5 text-muted text-xs">+{items.length - MOST_PILLS} more</p>
      )}
    </div>
  );
});

function Pill({ entry }: { entry: Entry }) {
  const { agenda, view } = useCalendar();
  const isSelected = useStore(view.selectedId, (id) => id === entry.id);
  const { className, style } = entryLook(entry, PILL_BORDER_ALPHA);
  return (
    <button
      type="button"
      className={classNames("month-pill", className, isSelected && "is-selected")}
      style={style}
      data-tooltip={`${entry.interview.title} – ${nameWithPerson(entry)}`}
      onClick={(event) => agenda.openAgendaPopover(entry, event.currentTarget)}
    >
      <time>{minutesToClockText(entry.startMinutes)} </time>
      <InterviewTitleInline entry={entry} />
    </button>
  );
}
