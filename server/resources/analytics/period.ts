import type { AnalyticsScopeQuery } from "#lib/api/analytics";
import { type AnalyticsPeriod, defaultAnalyticsCustomRange } from "#lib/time/analyticsPeriods";
import { addDaysToDayKey, dayKeyInZone, zonedDayMinutesToIso } from "#lib/time/zonedDates";
import { ownEntry } from "#lib/values";
import { refuse } from "../../frame/refusals";
import { DAY_MS } from "./clock";

/** Calendar days, today among them. */
const PERIOD_DAYS: Record<Exclude<AnalyticsPeriod, "all" | "custom">, number> = {
  "1d": 1,
  "1w": 7,
  "1mo": 30,
  "3mo": 90,
  "6mo": 180,
  "1y": 365,
  "10y": 3650,
};

export interface Period {
  key: string;
  /** Null: from the first record on. */
  fromMs: number | null;
  toMs: number;
  timeZone: string;
}

/** As an address holds them. */
export type ScopeTexts = { readonly [Name in keyof AnalyticsScopeQuery]?: string };

export function readPeriod(query: ScopeTexts, timeZone: string, now: number): Period {
  const key = query.period || "1mo";
  const { from, to } = daysOf(key, query, timeZone, now);
  const fromMs = from ? startOfDay(from, timeZone) : null;
  return { key, fromMs, toMs: startOfDay(addDaysToDayKey(to, 1), timeZone) - 1, timeZone };
}

function daysOf(key: string, { from, to }: ScopeTexts, timeZone: string, now: number) {
  const today = dayKeyInZone(now, timeZone);
  if (key === "all") return { from: null, to: today };
  if (key === "custom") {
    if (!from && !to) return defaultAnalyticsCustomRange(timeZone, now);
    if (!from || !to || !isDay(from) || !isDay(to))
      throw refuse(400, "Write both days of the range as YYYY-MM-DD.");
    if (from > to) throw refuse(400, "The range must not end before it begins.");
    return { from, to };
  }
  const days = ownEntry(PERIOD_DAYS, key);
  if (!days) throw refuse(400, "There is no such period.");
  return { from: addDaysToDayKey(today, 1 - days), to: today };
}

const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text) && addDaysToDayKey(text, 0) === text;

export function startOfDay(dayKey: string, timeZone: string): number {
  return Date.parse(zonedDayMinutesToIso(dayKey, 0, timeZone));
}

/** A change of the clocks makes a period an hour longer or shorter. */
export function daysIn({ fromMs, toMs }: Period): number {
  return fromMs === null ? 1 : Math.max(1, Math.round((toMs - fromMs) / DAY_MS));
}
