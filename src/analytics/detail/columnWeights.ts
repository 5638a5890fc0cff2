/** The columns share the table's width by weights, which the device remembers for each metric and set of columns. */
import type { AnalyticsDetailColumn } from "#lib/analytics/analyticsRecords";
import { type KeyValueStorage, readStoredJson, writeStoredJson } from "#lib/storage";
import { asRecord, clamp, ownEntry } from "#lib/values";

/**
 * A weight means something only in relation to the sum of its set, which includes the row-number
 * column.
 */
export type ColumnWeights = Readonly<Record<string, number>>;
type Columns = readonly Pick<AnalyticsDetailColumn, "key">[];

export const ROW_NUMBER_COLUMN_KEY = "__rowNo__";
/**
 * Part of each stored key: with another prefix, widths already saved on a device would no longer
 * be found.
 */
const STORAGE_PREFIX = "kestrova:analytics-detail-col-weights:";
/**
 * For columns that have no entry among the defaults.
 */
const USUAL_WEIGHT = 14;
/**
 * Both limits are shares of the whole table, from 0 to 1, not weights.
 */
const LEAST_SHARE = 0.04;
const LARGEST_SHARE = 0.72;

const DEFAULT_DETAIL_COLUMN_WEIGHTS: ColumnWeights = {
  [ROW_NUMBER_COLUMN_KEY]: 5,
  jobTitle: 24,
  title: 24,
  companyName: 20,
  jobLocations: 13,
  platform: 12,
  profileName: 15,
  submittedAt: 17,
  appliedAt: 17,
  generatedAt: 17,
  registeredAt: 17,
  scheduleIso: 17,
  applied: 9,
  atsScore: 7,
  url: 22,
  gapHours: 11,
  roundNumber: 8,
  fromRound: 10,
  toRound: 10,
  techStack: 14,
};

const keysOf = (columns: Columns) => columns.map(({ key }) => key);
const detailColumnKeys = (columns: Columns) => [ROW_NUMBER_COLUMN_KEY, ...keysOf(columns)];
/**
 * The order of the columns counts: "m:a|b" and "m:b|a" are remembered separately. The row-number
 * column is left out because it belongs to each set.
 */
export const detailColumnSetKey = (metric: string, columns: Columns) =>
  `${metric}:${keysOf(columns).join("|")}`;

function weighed(keys: string[], weightOf: (key: string) => number): ColumnWeights {
  return Object.fromEntries(keys.map((key) => [key, weightOf(key)]));
}

/**
 * An empty set, or one whose weights are all zero, gives 1, so callers can divide by the result.
 */
const totalOf = (weights: ColumnWeights) =>
  Object.values(weights).reduce((sum, weight) => sum + weight, 0) || 1;

function defaultDetailColumnWeights(keys: string[]): ColumnWeights {
  return weighed(keys, (key) => ownEntry(DEFAULT_DETAIL_COLUMN_WEIGHTS, key) ?? USUAL_WEIGHT);
}

/**
 * Keeps only finite values above zero; a numeric string such as "12" is accepted and becomes 12.
 * One dropped value leaves its column missing, and the caller then falls back to the defaults for
 * the whole set.
 */
function loadDetailColumnWeights(setKey: string, storage: KeyValueStorage | null): ColumnWeights {
  const record = asRecord(readStoredJson(STORAGE_PREFIX + setKey, storage));
  const isWeight = (key: string) => Number.isFinite(Number(record[key])) && Number(record[key]) > 0;
  return weighed(Object.keys(record).filter(isWeight), (key) => Number(record[key]));
}

/** What is stored counts only when it knows every column. */
export function loadAnalyticsDetailColumnWeights(
  metric: string,
  columns: Columns,
  storage: KeyValueStorage | null,
): ColumnWeights {
  // Stored keys outside this set are not carried over, so they cannot take a part of the total.
  const keys = detailColumnKeys(columns);
  const stored = loadDetailColumnWeights(detailColumnSetKey(metric, columns), storage);
  return keys.every((key) => key in stored)
    ? weighed(keys, (key) => stored[key]!)
    : defaultDetailColumnWeights(keys);
}

export function saveDetailColumnWeights(
  setKey: string,
  weights: ColumnWeights,
  storage: KeyValueStorage | null,
) {
  writeStoredJson(STORAGE_PREFIX + setKey, weights, storage);
}

/**
 * The results add up to 100 whatever the sum of the weights: 5, 24 and 20 give about 10.2, 49 and
 * 40.8.
 */
export function detailColumnPercentages(weights: ColumnWeights): ColumnWeights {
  const total = totalOf(weights);
  return weighed(Object.keys(weights), (key) => (weights[key]! / total) * 100);
}

/** What one column gains, as a share of the table, the others give up in proportion. */
export function resizeDetailColumnWeights(
  weights: ColumnWeights,
  dragged: string,
  change: number,
): ColumnWeights {
  // The dragged key must be in the weights, or the result is NaN. Take weights 20, 30 and 50, with
  // the first dragged by 0.1: its share goes from 0.2 to 0.3, the others are multiplied by 1 - 0.1
  // / 0.8 = 0.875, and the result is 30, 26.25 and 43.75.
  const total = totalOf(weights);
  const before = weights[dragged]! / total;
  const after = clamp(before + change, LEAST_SHARE, LARGEST_SHARE);
  // Uses the change left after limiting, not the one asked for. The 1 avoids dividing by zero when
  // the dragged column has the whole width.
  const othersFactor = 1 - (after - before) / (1 - before || 1);
  // The lower limit can lift the sum above the old total. That does no harm to the layout, since
  // percentages are taken from the new sum.
  return weighed(Object.keys(weights), (key) =>
    key === dragged ? after * total : Math.max(LEAST_SHARE * total, weights[key]! * othersFactor),
  );
}
