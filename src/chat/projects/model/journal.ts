/** The journal goes by the days of this device; an entry stays on the day on which its writer filed it. */
import type { ProjectMaterial } from "#lib/records/projects";
import { deviceTimeZone, localDayKey, writtenDayKey } from "#lib/time/zonedDates";

export const MINI_CALENDAR_WEEKDAYS = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

/** Midnight; the present moment for what is no day. */
export function dayKeyToInstant(dayKey: string): number {
  const [year, month, day] = dayKey.split("-").map(Number);
  return year && month && day ? new Date(year, month - 1, day).getTime() : Date.now();
}

const materialInstant = ({ occurredAt, createdAt }: ProjectMaterial) => occurredAt ?? createdAt;
export const newestFirst = (a: ProjectMaterial, b: ProjectMaterial) =>
  materialInstant(b) - materialInstant(a);
function materialDayKey(material: ProjectMaterial): string {
  const { occurredAt, sourceRef } = material;
  // What the server made has the time at which it happened.
  return occurredAt && !sourceRef
    ? writtenDayKey(occurredAt, deviceTimeZone())
    : localDayKey(new Date(materialInstant(material)));
}

export const dayKeyLabel = (dayKey: string, todayKey: string) =>
  dayKey === todayKey ? "Today" : dayKey.replaceAll("-", "/");

export const materialDayLabel = (material: ProjectMaterial, todayKey: string) =>
  dayKeyLabel(materialDayKey(material), todayKey);

export interface Month {
  year: number;
  /** From 0. */
  month: number;
}

/** The month of the day, or the one that lies so many after it. */
export function monthOf(dayKey: string, step = 0): Month {
  const [year, month] = dayKey.split("-").map(Number);
  const first = new Date(year!, month! - 1 + step, 1);
  return { year: first.getFullYear(), month: first.getMonth() };
}

interface MonthGridDay {
  dayKey: string;
  inMonth: boolean;
  isToday: boolean;
}

/** Six weeks from a Sunday on. */
export function buildMonthGrid(year: number, month: number, todayKey: string): MonthGridDay[] {
  const weekday = new Date(year, month, 1).getDay();
  return Array.from({ length: 42 }, (_, index) => {
    const date = new Date(year, month, 1 - weekday + index);
    const dayKey = localDayKey(date);
    return { dayKey, inMonth: date.getMonth() === month, isToday: dayKey === todayKey };
  });
}

export function countMaterialsByDay(materials: readonly ProjectMaterial[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const dayKey of materials.map(materialDayKey)) counts.set(dayKey, (counts.get(dayKey) ?? 0) + 1);
  return counts;
}

export function materialsOnDay(materials: readonly ProjectMaterial[], dayKey: string): ProjectMaterial[] {
  return materials.filter((material) => materialDayKey(material) === dayKey).sort(newestFirst);
}
