import { memo, useMemo } from "react";
import { formatDayKeyLabel, minutesOfDayInZone } from "#client/time/zones";
import { useStore } from "#kit";
import { useCalendar } from "../state/calendar";
import { EventBlock, GoogleBlock } from "./Blocks";
import { columnHeightOf, type HourRange, layoutDayColumnEvents, offsetOf } from "./layout";

/** Of the width of all days together. */
const NARROW_PCT = 5;
/** A fuller day is there at once: its blocks would take seconds, and each a layer of its own. */
const MOST_STAGGERED = 10;

interface DayColumnProps {
  dayKey: string;
  hours: HourRange;
  dayCount: number;
}

export const DayColumn = memo(function DayColumn({ dayKey, hours, dayCount }: DayColumnProps) {
  const { view, shown, google, drags } = useCalendar();
  const entries = useStore(shown.byDay, (days) => days.get(dayKey) ?? []);
  const events = useStore(
    google.byDay,
    (days) => days.get(dayKey)?.filter(({ event }) => !event.allDay) ?? [],
  );
  const selectedId = useStore(view.selectedId);
  const isToday = useStore(view.today, (today) => today === dayKey);
  const dragged = useStore(drags.drag, (drag) =>
    drag && drag.kind !== "create" && drag.entry.dayKey === dayKey
      ? { id: drag.entry.id, resizedTo: drag.kind === "resize" ? drag.durationMinutes : undefined }
      : null,
  );
  const layout = useMemo(
    () => layoutDayColumnEvents([...entries, ...events], hours),
    [entries, events, hours],
  );

  return (
    <section
      aria-label={formatDayKeyLabel(dayKey)}
      data-day={dayKey}
      className="day-column"
      style={{ height: columnHeightOf(hours) }}
      onPointerDown={(event) =>
        event.target === event.currentTarget && drags.startCreate(event, dayKey, hours)
      }
    >
      {layout.map(({ item, ...lane }, index) => {
        const isNarrow = lane.widthPct / dayCount < NARROW_PCT;
        const place = { ...lane, hours, isNarrow, turn: layout.length <= MOST_STAGGERED ? index : null };
        if ("event" in item) return <GoogleBlock key={item.id} item={item} {...place} />;
        const drag = dragged?.id === item.id ? dragged : null;
        return (
          <EventBlock
            key={item.id}
            entry={item}
            isSelected={item.id === selectedId}
            isMoving={drag !== null && drag.resizedTo === undefined}
            resizedTo={drag?.resizedTo}
            {...place}
          />
        );
      })}
      {isToday && <NowLine hours={hours} />}
    </section>
  );
});

function NowLine({ hours }: { hours: HourRange }) {
  const { view } = useCalendar();
  const top = offsetOf(minutesOfDayInZone(useStore(view.now), useStore(view.timeZone)), hours);
  return (
    <div className="current-time-line" style={{ top }}>
      <span className="current-time-dot" />
    </div>
  );
}
