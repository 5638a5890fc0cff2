/** Where things stand in the grid of a day or a week. */
import type { AgendaItem, GoogleItem } from "../model/entries";
import { clampStartMinutes, googleEventDurationMinutes, snapMinutes } from "../model/times";

export const HOUR_HEIGHT = 72;
export const INITIAL_SCROLL = 9 * HOUR_HEIGHT;
const MIN_BLOCK_HEIGHT = 18;

/** The first and the last row, both shown. */
export interface HourRange {
  first: number;
  last: number;
}

/** The 12-hour clock shows a working day, and as much more as there is to see. */
export function hourRangeOf(
  use24HourClock: boolean,
  currentHour: number,
  entries: readonly AgendaItem[],
  events: readonly GoogleItem[],
): HourRange {
  if (use24HourClock) return { first: 0, last: 23 };
  const hourOf = ({ startMinutes }: AgendaItem) => Math.floor(startMinutes / 60);
  const starts = [currentHour, ...entries.map(hourOf)];
  const eventEnds = events.map((item) =>
    Math.ceil((item.startMinutes + googleEventDurationMinutes(item.event)) / 60),
  );
  return {
    first: Math.max(0, Math.min(7, ...starts, ...events.map(hourOf)) - 1),
    last: Math.min(23, Math.max(21, ...starts.map((hour) => hour + 1), ...eventEnds) + 1),
  };
}

export function columnHeightOf({ first, last }: HourRange): number {
  return (last - first + 1) * HOUR_HEIGHT;
}

export function offsetOf(minutes: number, { first }: HourRange): number {
  return (minutes / 60 - first) * HOUR_HEIGHT;
}

/** A block that would run past the bottom is moved up to end there. */
export function boxOf(startMinutes: number, durationMinutes: number, hours: HourRange) {
  const columnHeight = columnHeightOf(hours);
  const height = Math.min(columnHeight, Math.max(MIN_BLOCK_HEIGHT, (durationMinutes / 60) * HOUR_HEIGHT));
  return { top: Math.max(0, Math.min(offsetOf(startMinutes, hours), columnHeight - height)), height };
}

export function pointerToMinutes(
  y: number,
  column: { top: number; height: number },
  { first }: HourRange,
): number {
  const offset = Math.min(column.height, Math.max(0, y - column.top));
  return clampStartMinutes(snapMinutes((first + offset / HOUR_HEIGHT) * 60));
}

export interface DayEventLayout<Item> {
  item: Item;
  leftPct: number;
  widthPct: number;
}

/** What overlaps stands side by side, each in the first lane that is free. */
export function layoutDayColumnEvents<Item extends AgendaItem>(
  items: readonly Item[],
  { last }: HourRange,
): DayEventLayout<Item>[] {
  // By where they are drawn. One that runs into the night is moved up, and must not lie over what is there; and in the
  // hour that a clock change repeats, a later instant may stand higher.
  const topOf = (item: Item) => Math.min(item.startMinutes, (last + 1) * 60 - item.durationMinutes);
  let laneEnds: number[] = [];
  const placed = items
    .toSorted((a, b) => topOf(a) - topOf(b))
    .map((item) => {
      const top = topOf(item);
      if (laneEnds.every((end) => end <= top)) laneEnds = [];
      const free = laneEnds.findIndex((end) => end <= top);
      const lane = free < 0 ? laneEnds.length : free;
      laneEnds[lane] = top + item.durationMinutes;
      return { item, lane, cluster: laneEnds };
    });
  return placed.map(({ item, lane, cluster }) => ({
    item,
    leftPct: (lane / cluster.length) * 100,
    widthPct: 100 / cluster.length,
  }));
}
