/** What the pointer does in the grid: draw a hold over free time, move a block, draw a block out. */
import type { PointerEvent } from "react";
import { zonedDayMinutesToIso } from "#client/time/zones";
import { createStore, sameShallow } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import type { Forms } from "../forms/forms";
import type { Entry } from "../model/entries";
import { clampStartMinutes, nearestDurationOption, normalizeDragRange, snapDuration } from "../model/times";
import type { Agenda } from "../state/agenda";
import type { CalendarView } from "../state/view";
import { followPointer, type Point } from "./followPointer";
import { type HourRange, pointerToMinutes } from "./layout";

/** A hand that clicks is never quite still. */
const MOVE_THRESHOLD = 4;

/**
 * A day key with minutes since that day's midnight, not an instant. `startIsoOf` makes it one at
 * the drop.
 */
interface Span {
  dayKey: string;
  startMinutes: number;
  durationMinutes: number;
}

interface DragCreateState extends Span {
  kind: "create";
}

interface MovePreview extends Span {
  kind: "move";
  entry: Entry;
}

interface ResizeState extends Span {
  kind: "resize";
  entry: Entry;
}

/** Where it would be if the pointer were released now. */
export type Drag = DragCreateState | MovePreview | ResizeState;

/**
 * Marks a day's column; `startMove` reads the day under the pointer from the same attribute.
 */
const COLUMN = "[data-day]";

/**
 * To be called while the press is being handled: React clears `currentTarget` afterwards. The
 * start methods therefore fetch the column before they hand their callbacks to `follow`. The cast
 * relies on the press coming from inside a column.
 */
function columnOf({ currentTarget }: PointerEvent): HTMLElement {
  return currentTarget.closest(COLUMN) as HTMLElement;
}

/**
 * Measures the column anew at each call, because the grid may scroll under a pointer that stands
 * still.
 */
function minutesAt(y: number, column: Element, hours: HourRange): number {
  return pointerToMinutes(y, column.getBoundingClientRect(), hours);
}

/**
 * Goes by x alone, so a pointer above or below a column still counts as in it. The right edge
 * belongs to the next column, which keeps a shared edge from matching two. Beside the columns it
 * finds none.
 */
function columnAt(x: number, sibling: Element): HTMLElement | undefined {
  return [...(sibling.parentElement?.querySelectorAll<HTMLElement>(COLUMN) ?? [])].find((column) => {
    const { left, right } = column.getBoundingClientRect();
    return x >= left && x < right;
  });
}

/**
 * The three start methods differ in how a point becomes a drag and in what a drop does. Everything
 * else runs through `follow`, which keeps one drag at a time in the shared `drag` and `cancel`.
 */
export function createDrags(
  { interviews }: CalendarInputs,
  view: CalendarView,
  agenda: Agenda,
  forms: Forms,
) {
  const drag = createStore<Drag | null>(null);
  let cancel = () => {};

  const startIsoOf = ({ dayKey, startMinutes }: Span) =>
    zonedDayMinutesToIso(dayKey, startMinutes, view.timeZone.get());

  // `base` holds the values that the drag began with, `edited` those it ended with. The duration
  // is the same in both, as a move changes the start alone.
  const handleDayColumnDrop = ({ id, interview, durationMinutes }: Entry, span: Span) =>
    interviews.saveInterviewUpdate(id, {
      base: { scheduleIso: interview.scheduleIso, durationMinutes },
      edited: { scheduleIso: startIsoOf(span), durationMinutes },
    });

  /** `dragAt` answers null where a release does nothing. Only a step to another slot is drawn. */
  function follow(
    press: PointerEvent,
    dragAt: (point: Point) => Drag | null,
    drop: (span: Span) => void,
  ): void {
    // Ends a drag that is still going, without a drop. After a finished one this does nothing,
    // since `followPointer` ends just once.
    cancel();
    const scroller = press.currentTarget.closest(".calendar-scroller");
    const onMove = (point: Point) => {
      const next = dragAt(point);
      if (!sameShallow(next, drag.get())) drag.set(next);
    };
    cancel = followPointer({
      scroller,
      headHeight: scroller?.querySelector(".calendar-grid-head")?.clientHeight ?? 0,
      onMove,
      // The last drag is read and dropped before the store is emptied. It is null when a move
      // never passed the threshold or left the columns, and then a release saves nothing.
      onEnd(isReleased) {
        const last = drag.get();
        if (isReleased && last) drop(last);
        drag.set(null);
      },
    });
    // Draws at once, without waiting for the first movement, so a press and release in free time
    // already makes a hold. A move answers null here, its pointer having gone nowhere yet.
    onMove({ x: press.clientX, y: press.clientY });
  }

  return {
    drag,
    // Wrapped, because `cancel` is replaced with each drag; handing out the variable itself would
    // fix it to the first, empty function.
    cancel: () => cancel(),

    startCreate(press: PointerEvent, dayKey: string, hours: HourRange) {
      const mayHold = forms.availableProfiles.get().length > 0 || interviews.get().pendingInterviewSeed;
      if (press.button !== 0 || !mayHold) return;
      agenda.close();
      const column = columnOf(press);
      // Kept as a time and not as a height on the screen, so the anchor stays at its hour while
      // the grid scrolls.
      const anchor = minutesAt(press.clientY, column, hours);
      follow(
        press,
        ({ y }) => {
          const { start, duration } = normalizeDragRange(anchor, minutesAt(y, column, hours));
          // The day is the one pressed: x is ignored, and drawing sideways doesn't change it.
          return { kind: "create", dayKey, startMinutes: start, durationMinutes: duration };
        },
        (span) =>
          forms.startHoldForm({
            scheduleIso: startIsoOf(span),
            durationMinutes: nearestDurationOption(span.durationMinutes),
          }),
      );
    },

    startMove(press: PointerEvent, entry: Entry, hours: HourRange) {
      if (press.button !== 0) return;
      const { durationMinutes } = entry;
      const { clientX, clientY } = press;
      const home = columnOf(press);
      // Keeps the block under the hand where it was grabbed. Pressed at 630, a block that starts
      // at 600 has an offset of 30; with the pointer at 720 it starts at 690.
      const grabOffsetMinutes = minutesAt(clientY, home, hours) - entry.startMinutes;
      let hasLeft = false;
      follow(
        press,
        ({ x, y }) => {
          // Once true it stays true, so a block can be carried away and brought back to its old
          // place. Three pixels across and three down are about 4.2 and pass; four straight down
          // do not.
          hasLeft ||= Math.hypot(x - clientX, y - clientY) > MOVE_THRESHOLD;
          const column = hasLeft ? columnAt(x, home) : undefined;
          const dayKey = column?.dataset.day;
          if (!column || !dayKey) return null;
          const startMinutes = clampStartMinutes(minutesAt(y, column, hours) - grabOffsetMinutes);
          return { kind: "move", entry, dayKey, startMinutes, durationMinutes };
        },
        (span) => handleDayColumnDrop(entry, span),
      );
    },

    startResize(press: PointerEvent, entry: Entry, hours: HourRange) {
      if (press.button !== 0) return;
      agenda.close();
      const { id, dayKey, startMinutes } = entry;
      const column = columnOf(press);
      // The grip lies a little above the block's end: a press alone must not shorten it.
      const grabOffsetMinutes =
        startMinutes + entry.durationMinutes - minutesAt(press.clientY, column, hours);
      follow(
        press,
        ({ y }) => {
          // A block from 600 to 660 pressed at 645 has an offset of 15. With the pointer at 705,
          // that makes 705 + 15 - 600 = 120 minutes, before snapping.
          const durationMinutes = snapDuration(
            minutesAt(y, column, hours) + grabOffsetMinutes - startMinutes,
          );
          return { kind: "resize", entry, dayKey, startMinutes, durationMinutes };
        },
        ({ durationMinutes }) =>
          interviews.saveInterviewUpdate(id, {
            base: { durationMinutes: entry.durationMinutes },
            edited: { durationMinutes },
          }),
      );
    },
  };
}
