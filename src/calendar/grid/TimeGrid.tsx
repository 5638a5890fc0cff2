/*
 * Draws one day or a week as columns over rows of hours, with a head of day names and a gutter
 * that has one column of hours for each time zone. The shown hours are derived once from the
 * preferences, the clock and what stands on the shown days, then handed down, so that gutter,
 * columns and drag preview reckon with the same first row. Scrolling is set when the mode, the
 * focus, the revealed time or the clock format changes, not when entries arrive. The drag store is
 * read in a layer of its own above the columns.
 */
import { type CSSProperties, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import {
  hourLabelInZone,
  shortTimeZoneName,
  timeGutterWidth,
  zonedDateParts,
  zonedDayMinutesToIso,
} from "#client/time/zones";
import { classNames, useStore } from "#kit";
import { derive } from "#lib/store";
import { dayNumber, weekdayLabel } from "../model/days";
import { type Calendar, useCalendar } from "../state/calendar";
import { useTurn } from "../useTurn";
import { DragPreview, GooglePill } from "./Blocks";
import { DayColumn } from "./DayColumn";
import { HOUR_HEIGHT, type HourRange, hourRangeOf, INITIAL_SCROLL, offsetOf } from "./layout";

/**
 * A derived store of the rows to draw. Events of whole days are left out: they are placed at
 * minute 0 and would pull the first row up to midnight, though they are drawn in the head. On the
 * 12-hour clock at 10 o'clock, with nothing on the shown days, the rows run from 6 to 22; an
 * interview at 5:30 makes the first row 4.
 */
function shownHours({ view, shown, google }: Calendar) {
  return derive(
    [view.prefs, view.now, view.timeZone, view.shownDays, shown.byDay, google.byDay],
    ({ use24HourClock }, now, timeZone, days, entries, events) =>
      hourRangeOf(
        use24HourClock,
        zonedDateParts(now, timeZone).hour,
        days.flatMap((day) => entries.get(day) ?? []),
        days.flatMap((day) => events.get(day) ?? []).filter(({ event }) => !event.allDay),
      ),
  );
}

/** A day or a week, hour by hour. */
export function TimeGrid() {
  const calendar = useCalendar();
  const { view } = calendar;
  const { mode, focusDay, reveal } = useStore(view.place);
  const days = useStore(view.shownDays);
  const use24HourClock = useStore(view.prefs, (prefs) => prefs.use24HourClock);
  // Memoized because `shownHours` builds a new store on each call; the subscription must stay with
  // one store from render to render.
  const hours = useStore(useMemo(() => shownHours(calendar), [calendar]));
  const scroller = useRef<HTMLDivElement>(null);

  // An effect event sees the latest `hours` without making them a trigger. Were they one, a new
  // entry that widens the range would throw the reader's scroll position away.
  const scrollToDay = useEffectEvent(() => {
    const area = scroller.current;
    if (!area) return;
    // A narrow window shows a part of the week only. The head is in sight already, so that a low one doesn't scroll, too.
    area.querySelector(`[data-head="${focusDay}"]`)?.scrollIntoView({ block: "nearest", inline: "nearest" });
    // Stays null when there is nothing to reveal. An offset of 0 is a real position, hence the
    // test against null below.
    const wanted = reveal && offsetOf(reveal.minutes, hours);
    // In sight means between the usual scroll position and two rows above the bottom edge of the
    // area at that position. With an area 720 high, that is from 648 to 648 + 720 - 144 = 1224.
    const isOutOfSight =
      wanted !== null &&
      (wanted < INITIAL_SCROLL || wanted > INITIAL_SCROLL + area.clientHeight - 2 * HOUR_HEIGHT);
    // A time out of sight is put two rows below the top. With rows from 0, a reveal at 8:00 lies
    // at 576, less than 648, so the grid scrolls to 576 - 144 = 432.
    area.scrollTop = isOutOfSight ? wanted - 2 * HOUR_HEIGHT : INITIAL_SCROLL;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: these are what begins a new look at the grid
  useLayoutEffect(() => scrollToDay(), [mode, focusDay, reveal, use24HourClock]);

  return (
    <div ref={scroller} className="calendar-scroller">
      <Days days={days} hours={hours} />
    </div>
  );
}

/**
 * Needs at least one day: the first one is the key of the turn and the date that the gutter is
 * reckoned for. In a week, moving the focus to another of its days leaves that key alone.
 */
function Days({ days, hours }: { days: readonly string[]; hours: HourRange }) {
  const { view } = useCalendar();
  const zones = useStore(view.zones);
  const grid = useTurn(
    "days",
    days[0]!,
    useStore(view.place, ({ direction }) => direction),
  );
  // Blocks come in one by one until the grid is touched: one that was dropped must not be missing for a moment.
  const [touchedDays, setTouchedDays] = useState<readonly string[]>();
  // The style sheet gets the row height from the same constant that `offsetOf` multiplies by. A
  // height set in one place only would part the hour lines from the blocks.
  const sizes = {
    "--gutter": `${timeGutterWidth(zones.length)}px`,
    "--days": days.length,
    "--hour-height": `${HOUR_HEIGHT}px`,
  };

  // `touchedDays` is compared by identity: a press stores the very array that is shown, and the
  // next array of days brings "is-entering" back without a reset.
  return (
    <div
      ref={grid}
      className={classNames(
        "calendar-main-grid-root",
        days.length === 1 && "is-day-view",
        zones.length > 1 && "has-multi-tz-gutter",
        touchedDays !== days && "is-entering",
      )}
      style={sizes as CSSProperties}
      onPointerDown={() => setTouchedDays(days)}
    >
      <div className="calendar-grid-head">
        <ZoneHeads zones={zones} firstDay={days[0]!} />
        {days.map((dayKey) => (
          <DayHead key={weekdayLabel(dayKey)} dayKey={dayKey} />
        ))}
      </div>
      <div className="calendar-grid-body">
        <TimeGutter zones={zones} firstDay={days[0]!} hours={hours} />
        {days.map((dayKey) => (
          <DayColumn key={dayKey} dayKey={dayKey} hours={hours} dayCount={days.length} />
        ))}
        <DragLayer days={days} hours={hours} />
      </div>
    </div>
  );
}

/** While something is dragged, the blocks under it neither light up nor take the release for a click. */
function DragLayer({ days, hours }: { days: readonly string[]; hours: HourRange }) {
  // Read here and not in Days, so that a step of the drag doesn't draw the heads and the gutter
  // again. A resize gets the layer for its cursor, but no preview from it.
  const drag = useStore(useCalendar().drags.drag);
  if (!drag) return null;
  return (
    <div className={classNames("drag-layer", drag.kind === "move" ? "cursor-grabbing" : "cursor-ns-resize")}>
      {drag.kind !== "resize" && <DragPreview drag={drag} days={days} hours={hours} />}
    </div>
  );
}

interface GutterProps {
  /** The calendar's own is the last. */
  zones: readonly string[];
  /**
   * Zone names and hour labels are reckoned for this one day and serve all the columns beside
   * them.
   */
  firstDay: string;
}

function ZoneHeads({ zones, firstDay }: GutterProps) {
  const { view } = useCalendar();
  const showTimezone = useStore(view.prefs, (prefs) => prefs.showTimezone);
  // A zone's name changes with daylight saving.
  const noon = zonedDayMinutesToIso(firstDay, 12 * 60, zones[zones.length - 1]!);
  // The gutter's box is drawn even with the names switched off, which keeps the heads over their
  // columns. The split looks ahead to the sign without consuming it: "GMT+5:30" becomes "GMT" and
  // "+5:30", and a name without a sign stays whole.
  return (
    <div className="time-gutter items-end pb-2">
      {showTimezone &&
        zones.map((zone) => (
          <span key={zone} data-tooltip={zone} className="time-gutter-column pr-2">
            {/* The longest names take two lines: GMT, and +5:30. */}
            {shortTimeZoneName(zone, noon)
              .split(/(?=[+-])/)
              .map((part) => (
                <span key={part} className="inline-block">
                  {part}
                </span>
              ))}
          </span>
        ))}
    </div>
  );
}

function TimeGutter({ zones, firstDay, hours }: GutterProps & { hours: HourRange }) {
  const use24HourClock = useStore(useCalendar().view.prefs, (prefs) => prefs.use24HourClock);
  const primary = zones[zones.length - 1];
  // Both ends count, hence the + 1: hours 6 to 22 make 17 rows. Each is an hour of the primary
  // zone, which the other columns translate into their own.
  const rows = Array.from({ length: hours.last - hours.first + 1 }, (_, index) => hours.first + index);
  return (
    <div className="time-gutter">
      {zones.map((zone) => (
        <ol
          key={zone}
          aria-label={`Hours in ${zone}`}
          className={classNames("time-gutter-column", zone === primary && "is-primary")}
        >
          {rows.map((hour) => (
            <li key={hour}>{hourLabelInZone(hour, firstDay, primary!, zone, use24HourClock)}</li>
          ))}
        </ol>
      ))}
    </div>
  );
}

/**
 * Days keys the heads by weekday and the columns by date. Going from one week to the next
 * therefore keeps the seven heads and gives them new dates, while the columns are mounted anew.
 */
function DayHead({ dayKey }: { dayKey: string }) {
  const { view, google } = useCalendar();
  const isToday = useStore(view.today, (today) => today === dayKey);
  const isFocused = useStore(view.place, ({ focusDay }) => focusDay === dayKey);
  // The counterpart of the filter in `shownHours`: what is left out of the hours there is shown
  // here.
  const wholeDay = useStore(
    google.byDay,
    (days) => days.get(dayKey)?.filter(({ event }) => event.allDay) ?? [],
  );
  // `data-head` is what `scrollToDay` looks for. Today's mark wins over the focus mark when one
  // day is both.
  return (
    <div data-head={dayKey} className="flex min-w-0 scroll-ml-(--gutter) flex-col gap-1 px-1 py-1.5">
      <button
        type="button"
        aria-current={isToday ? "date" : undefined}
        className="flex h-9 items-center justify-center gap-2 rounded-m text-muted hover:bg-surface"
        onClick={() => view.focusOn(dayKey)}
      >
        {weekdayLabel(dayKey)}{" "}
        <span className={classNames("day-number text-m", isToday ? "is-today" : isFocused && "is-focused")}>
          {dayNumber(dayKey)}
        </span>
      </button>
      {wholeDay.length > 0 && (
        <div className="whole-day-events">
          {wholeDay.map((item) => (
            <GooglePill key={item.id} item={item} />
          ))}
        </div>
      )}
    </div>
  );
}
