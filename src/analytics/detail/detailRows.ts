/** All rows are in the window: it filters, sorts and pages them itself. */

import { formatDateTimeInZone, parseInstant } from "#client/time/zones";
import type { AnalyticsDetailColumn, AnalyticsDetailRow } from "#lib/analytics/analyticsRecords";
import { formatNumber } from "../data/metricFormat";

export type SortDirection = "asc" | "desc";
type Format = AnalyticsDetailColumn["format"];
type Rows = readonly AnalyticsDetailRow[];

export const NO_VALUE = "—";

/**
 * Null and undefined become empty text. Lists are flattened at any depth and joined by spaces, so
 * a filter can match across neighbouring items.
 */
function detailCellText(value: unknown): string {
  return Array.isArray(value) ? value.map(detailCellText).join(" ") : String(value ?? "");
}

/**
 * Emptiness is decided first, so a missing number or date shows the dash. The number 0 has the
 * text "0" and is not empty. A date that cannot be parsed shows its plain text.
 */
export function formatDetailValue(value: unknown, format: Format, timeZone: string): string {
  const text = detailCellText(value);
  if (!text) return NO_VALUE;
  if (format === "number" && typeof value === "number") return formatNumber(value);
  const instant = format === "datetime" && parseInstant(typeof value === "number" ? value : text);
  return instant ? formatDateTimeInZone(instant, timeZone) : text;
}

/** Dates and numbers are found by what their cells show: nobody types milliseconds. */
export function filterDetailRows(
  rows: Rows,
  columns: readonly AnalyticsDetailColumn[],
  filters: Readonly<Record<string, string>>,
  timeZone: string,
): Rows {
  const tests = columns.flatMap(({ key, format }) => {
    const wanted = filters[key]?.trim().toLowerCase();
    // Columns with a format are searched as displayed, so typing the dash finds their empty cells.
    // Columns without one are searched by their bare text, where an empty cell has no dash.
    const textOf = (value: unknown) =>
      format ? formatDetailValue(value, format, timeZone) : detailCellText(value);
    // A blank filter adds no test, as flatMap drops the empty list.
    return wanted ? (row: AnalyticsDetailRow) => textOf(row[key]).toLowerCase().includes(wanted) : [];
  });
  // A row must pass all tests. Without tests the same array is returned, not a copy.
  return tests.length > 0 ? rows.filter((row) => tests.every((fits) => fits(row))) : rows;
}

/**
 * With base sensitivity, case and accents do not count: "a", "A" and "á" compare as equal.
 */
const collator = new Intl.Collator(undefined, { sensitivity: "base" });

function compareDetailValues(a: unknown, b: unknown, format: Format): number {
  // Null counts as 0 here. Undefined or date text such as "2024-01-05" gives NaN, and the pair is
  // then compared as text.
  const difference = format ? Number(a) - Number(b) : Number.NaN;
  return Number.isFinite(difference) ? difference : collator.compare(detailCellText(a), detailCellText(b));
}

export function sortDetailRows(
  rows: Rows,
  columns: readonly AnalyticsDetailColumn[],
  sortKey: string,
  direction: SortDirection,
): Rows {
  if (!sortKey) return rows;
  const format = columns.find(({ key }) => key === sortKey)?.format;
  // Sorts a copy, so the given rows stay as they were and the reversal below is free to work in
  // place. Reversing also turns round rows that compare as equal.
  const sorted = rows.toSorted((a, b) => compareDetailValues(a[sortKey], b[sortKey], format));
  return direction === "desc" ? sorted.reverse() : sorted;
}

export function pageDetailRows(rows: Rows, page: number, pageSize: number): Rows {
  // Pages count from 1: page 3 of 20 takes indexes 40 to 59, and a last page may be shorter.
  return rows.slice((page - 1) * pageSize, page * pageSize);
}
