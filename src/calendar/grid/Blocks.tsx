/** What stands in the column of a day. */
import { type CSSProperties, memo, type ReactNode, useState } from "react";
import { classNames } from "#kit";
import { InterviewTitleInline, ProfileName } from "../EntryParts";
import { type Entry, type GoogleItem, meetingModeLabel, nameWithPerson } from "../model/entries";
import { entryLook, googleEventStyle } from "../model/looks";
import { minutesToClockText } from "../model/times";
import { useCalendar } from "../state/calendar";
import type { Drag } from "./drags";
import { boxOf, type HourRange } from "./layout";

const COMPACT_MINUTES = 30;
const ENTRY_DELAY_MS = 45;
const LINE_HEIGHT = 17;
/** The title, the padding, and a place for the grip. */
const TITLE_ROOM = 34;

interface BlockPlace {
  hours: HourRange;
  leftPct: number;
  widthPct: number;
  /** Among so many others that a line has room for one thing alone: its title, its company, or whom it is for. */
  isNarrow: boolean;
  /** Its turn, where the day's blocks come in one after the other. */
  turn: number | null;
}

/** The classes and the style that put a block in its place. */
function frameOf(start: number, minutes: number, { hours, leftPct, widthPct, isNarrow, turn }: BlockPlace) {
  const box = boxOf(start, minutes, hours);
  const inset = isNarrow ? 1 : 4;
  const isCompact = minutes <= COMPACT_MINUTES;
  const isOneLine = box.height < 2 * LINE_HEIGHT;
  const subtitleLines = Math.max(1, Math.floor((box.height - TITLE_ROOM) / LINE_HEIGHT));
  const style = {
    ...box,
    left: `calc(${leftPct}% + ${inset}px)`,
    width: `calc(${widthPct}% - ${2 * inset}px)`,
    animationDelay: turn ? `${turn * ENTRY_DELAY_MS}ms` : undefined,
    "--subtitle-lines": subtitleLines,
  } as CSSProperties;
  const className = classNames(
    "event-block",
    isCompact && "is-compact",
    isOneLine && "is-one-line",
    subtitleLines > 1 && "is-tall",
    isNarrow ? "is-narrow" : widthPct < 100 && "is-sharing",
    turn !== null && "is-staggered",
  );
  return { className, style, isCompact, isOneLine };
}

interface BlockTextProps {
  title: ReactNode;
  subtitle: ReactNode;
  pill: string;
  isCompact?: boolean;
  isOneLine?: boolean;
  isNarrow?: boolean;
}

function BlockText({ title, subtitle, pill, isCompact, isOneLine, isNarrow }: BlockTextProps) {
  if (isNarrow && isOneLine) return <span className="event-title">{title}</span>;
  const lines = (
    <>
      <span className="event-title">{title}</span>
      <span className="event-subtitle">{subtitle}</span>
    </>
  );
  if (isNarrow) return lines;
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
  const [isPointedAt, setPointedAt] = useState(false);
  const { interview, isHold, canEdit } = entry;
  const { title, companyName, meetingType, meetingMode, roundNumber = 1 } = interview;
  const minutes = resizedTo ?? entry.durationMinutes;
  const frame = frameOf(entry.startMinutes, minutes, place);
  const look = entryLook(entry);
  const kind = isHold ? "calendar hold" : `${meetingType}, ${meetingModeLabel(meetingMode)}`;
  const tooltip = `${title} - ${nameWithPerson(entry)} (${kind}, ${minutes}m)`;

  return (
    <button
      type="button"
      aria-label={`${minutesToClockText(entry.startMinutes)} ${tooltip}`}
      data-tooltip={tooltip}
      className={classNames(
        frame.className,
        look.className,
        canEdit && "is-editable",
        isSelected && "is-selected",
        isMoving && "is-moving",
        resizedTo !== undefined && "is-resizing",
      )}
      style={{ ...look.style, ...frame.style }}
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      onClick={(event) => agenda.openAgendaPopover(entry, event.currentTarget)}
      onPointerDown={(event) => {
        if (!canEdit) return;
        const isOnGrip = (event.target as Element).matches(".event-resize-grip");
        (isOnGrip ? drags.startResize : drags.startMove)(event, entry, place.hours);
      }}
    >
      <BlockText
        isCompact={frame.isCompact}
        isOneLine={frame.isOneLine}
        isNarrow={place.isNarrow}
        pill={isHold ? "Hold" : `R${roundNumber}`}
        title={<InterviewTitleInline entry={entry} />}
        subtitle={
          isHold ? (
            <>
              <ProfileName entry={entry} /> • {minutes}m hold
            </>
          ) : (
            <>
              <span className="event-person">
                <ProfileName
                  entry={entry}
                  text={place.isNarrow ? entry.person || entry.profileName : undefined}
                />
                {!place.isNarrow && " • "}
              </span>
              <span className="event-company">
                {companyName || meetingType} • {minutes}m
              </span>
            </>
          )
        }
      />
      {canEdit && (isPointedAt || resizedTo !== undefined) && (
        <span className="event-resize-grip" data-tooltip="Drag to resize duration" />
      )}
    </button>
  );
});

function googleTooltip({ event }: GoogleItem): string {
  return `${event.summary} (${event.googleEmail || "Google Calendar"})`;
}

export const GoogleBlock = memo(function GoogleBlock({ item, ...place }: BlockPlace & { item: GoogleItem }) {
  const { event, startMinutes, endMinutes, durationMinutes, color } = item;
  const frame = frameOf(startMinutes, durationMinutes, place);
  return (
    <div
      data-tooltip={googleTooltip(item)}
      className={classNames(frame.className, "event-block-google")}
      style={{ ...googleEventStyle(color), ...frame.style }}
    >
      <BlockText
        isCompact={frame.isCompact}
        isOneLine={frame.isOneLine}
        isNarrow={place.isNarrow}
        pill={frame.isCompact ? "G" : "Google"}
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
export function DragPreview({
  drag,
  days,
  hours,
}: {
  drag: Drag;
  days: readonly string[];
  hours: HourRange;
}) {
  const { dayKey, startMinutes, durationMinutes } = drag;
  const { top, height } = boxOf(startMinutes, durationMinutes, hours);
  const times = `${minutesToClockText(startMinutes)} - ${minutesToClockText(startMinutes + durationMinutes)}`;
  const look = drag.kind === "create" ? null : entryLook({ ...drag.entry, isHold: false });
  return (
    // One element goes along over all days, as a layer of its own, so that nothing under it is laid out or painted again.
    <div
      className="drag-preview"
      style={{ width: `${100 / days.length}%`, height, translate: `${days.indexOf(dayKey) * 100}% ${top}px` }}
    >
      {drag.kind === "create" ? (
        <div className="drag-create-overlay">
          <span>Hold {times}</span>
        </div>
      ) : (
        <div className={classNames("event-block event-block-preview", look?.className)} style={look?.style}>
          <BlockText pill="Move" title={drag.entry.interview.title || "Interview"} subtitle={times} />
        </div>
      )}
    </div>
  );
}
