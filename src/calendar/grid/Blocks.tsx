/** What stands in the column of a day. */
import { type CSSProperties, memo, type ReactNode } from "react";
import { classNames } from "../../kit";
import { InterviewTitleInline, ProfileName } from "../EntryParts";
import { type Entry, type GoogleItem, meetingModeLabel } from "../model/entries";
import { entryLook, googleEventStyle } from "../model/looks";
import { minutesToClockText } from "../model/times";
import { useCalendar } from "../state/calendar";
import type { Drag } from "./drags";
import { boxOf, type HourRange } from "./layout";

const COMPACT_MINUTES = 30;
const ENTRY_DELAY_MS = 45;

interface BlockPlace {
  hours: HourRange;
  leftPct: number;
  widthPct: number;
  /** Its place among the day's: they come in one after the other. */
  index: number;
}

function placeStyle(
  start: number,
  duration: number,
  { hours, leftPct, widthPct, index }: BlockPlace,
): CSSProperties {
  return {
    ...boxOf(start, duration, hours),
    left: `calc(${leftPct}% + 4px)`,
    width: `calc(${widthPct}% - 8px)`,
    animationDelay: `${index * ENTRY_DELAY_MS}ms`,
  };
}

interface BlockTextProps {
  title: ReactNode;
  subtitle: ReactNode;
  pill: string;
  isCompact: boolean;
}

function BlockText({ title, subtitle, pill, isCompact }: BlockTextProps) {
  const lines = (
    <>
      <span className="event-title">{title}</span>
      <span className="event-subtitle">{subtitle}</span>
    </>
  );
  return (
    <>
      <span className="event-pill">{pill}</span>
      {isCompact ? (
        <span className="event-marquee">
          {lines}
          <span aria-hidden>{lines}</span>
        </span>
      ) : (
        lines
      )}
    </>
  );
}

interface EventBlockProps extends BlockPlace {
  entry: Entry;
  isSelected: boolean;
  isMoving: boolean;
  /** Its length while it is drawn out. */
  resizedTo: number | undefined;
}

export const EventBlock = memo(function EventBlock({
  entry,
  isSelected,
  isMoving,
  resizedTo,
  ...place
}: EventBlockProps) {
  const { agenda, drags } = useCalendar();
  const { interview, isHold, profileName, canEdit } = entry;
  const { title, companyName, meetingType, meetingMode, roundNumber = 1 } = interview;
  const minutes = resizedTo ?? entry.durationMinutes;
  const isCompact = minutes <= COMPACT_MINUTES;
  const look = entryLook(entry);
  const kind = isHold ? "calendar hold" : `${meetingType}, ${meetingModeLabel(meetingMode)}`;
  const tooltip = `${title} - ${profileName} (${kind}, ${minutes}m)`;

  return (
    <button
      type="button"
      aria-label={`${minutesToClockText(entry.startMinutes)} ${tooltip}`}
      data-tooltip={tooltip}
      className={classNames(
        "event-block",
        look.className,
        canEdit && "is-editable",
        isCompact && "is-compact",
        isSelected && "is-selected",
        isMoving && "is-moving",
        resizedTo !== undefined && "is-resizing",
      )}
      style={{ ...look.style, ...placeStyle(entry.startMinutes, minutes, place) }}
      onClick={(event) => agenda.openAgendaPopover(entry, event.currentTarget)}
      onPointerDown={(event) => {
        if (!canEdit) return;
        const isOnGrip = (event.target as Element).matches(".event-resize-grip");
        (isOnGrip ? drags.startResize : drags.startMove)(event, entry, place.hours);
      }}
    >
      <BlockText
        isCompact={isCompact}
        pill={isHold ? "Hold" : `R${roundNumber}`}
        title={<InterviewTitleInline entry={entry} />}
        subtitle={
          <>
            <ProfileName entry={entry} />
            {isHold ? ` • ${minutes}m hold` : ` • ${companyName || meetingType} • ${minutes}m`}
          </>
        }
      />
      {canEdit && <span className="event-resize-grip" data-tooltip="Drag to resize duration" />}
    </button>
  );
});

function googleTooltip({ event }: GoogleItem): string {
  return `${event.summary} (${event.googleEmail || "Google Calendar"})`;
}

export const GoogleBlock = memo(function GoogleBlock({ item, ...place }: BlockPlace & { item: GoogleItem }) {
  const { event, startMinutes, endMinutes, durationMinutes, color } = item;
  const isCompact = durationMinutes <= COMPACT_MINUTES;
  return (
    <div
      data-tooltip={googleTooltip(item)}
      className={classNames("event-block event-block-google", isCompact && "is-compact")}
      style={{ ...googleEventStyle(color), ...placeStyle(startMinutes, durationMinutes, place) }}
    >
      <BlockText
        isCompact={isCompact}
        pill={isCompact ? "G" : "Google"}
        title={event.summary}
        subtitle={`${event.googleEmail || "Google"} · ${minutesToClockText(startMinutes)} – ${minutesToClockText(endMinutes)}`}
      />
    </div>
  );
});

/** In a cell of the month, and for whole days under the head of a day. */
export function GooglePill({ item }: { item: GoogleItem }) {
  return (
    <div
      className="month-pill event-block-google"
      style={googleEventStyle(item.color)}
      data-tooltip={googleTooltip(item)}
    >
      {!item.event.allDay && <time>{minutesToClockText(item.startMinutes)} </time>}
      {item.event.summary}
    </div>
  );
}

/** The hold that is being drawn, or where the dragged block would land. */
export function DragPreview({ drag, hours }: { drag: Drag; hours: HourRange }) {
  const { startMinutes, durationMinutes } = drag;
  const { top, height } = boxOf(startMinutes, durationMinutes, hours);
  const times = `${minutesToClockText(startMinutes)} - ${minutesToClockText(startMinutes + durationMinutes)}`;
  // Moved as a layer of its own, so that nothing under it is painted again.
  const box = { height, translate: `0 ${top}px` };
  if (drag.kind === "create") {
    return (
      <div className="drag-create-overlay" style={box}>
        <span>Hold {times}</span>
      </div>
    );
  }
  const look = entryLook({ ...drag.entry, isHold: false });
  return (
    <div
      className={classNames("event-block event-block-preview", look.className)}
      style={{ ...look.style, ...box }}
    >
      <BlockText
        isCompact={false}
        pill="Move"
        title={drag.entry.interview.title || "Interview"}
        subtitle={times}
      />
    </div>
  );
}
