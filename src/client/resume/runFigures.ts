/** What a tailoring run cost and how long it took. */
import type { ApplicationResult } from "#lib/records/applications";
import { asRecord } from "#lib/values";

/** JSON null and blank text count as 0; a missing value and other text as no number. */
function readNumber(value: unknown): number | undefined {
  // Number() alone would turn true into 1 and an empty array into 0, so other kinds are ruled out
  // first.
  const isReadable = value === null || typeof value === "number" || typeof value === "string";
  const number = isReadable ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

function nonNegativeInteger(value: unknown): number | undefined {
  const number = readNumber(value);
  return number === undefined ? undefined : Math.max(0, Math.round(number));
}

export function generationCostMilliUsd(
  result: Pick<ApplicationResult, "generationPerformance" | "costMilliUsd"> | null | undefined,
): number | undefined {
  const measured = asRecord(result?.generationPerformance).costMilliUsd;
  // Falls back only where the measured figure is unreadable: a measured 0 stands, which || would
  // have replaced by the other cost.
  return nonNegativeInteger(measured) ?? nonNegativeInteger(result?.costMilliUsd);
}

export function nonNegativeIntegerText(value: unknown): string | undefined {
  return nonNegativeInteger(value)?.toString();
}

export function formatMilliUsd(value: unknown): string | undefined {
  const text = nonNegativeIntegerText(value);
  // Only undefined is passed through here, since the text "0" is truthy and gives "0 mUSD".
  return text && `${text} mUSD`;
}

export function formatElapsedMs(ms: number): string {
  if (!Number.isFinite(ms) || ms <= 0) return "0s";
  // The unit is chosen before rounding, so 999.6 reads "1000ms" while 1000 reads "1.0s".
  return ms < 1000 ? `${Math.round(ms)}ms` : `${(ms / 1000).toFixed(1)}s`;
}
