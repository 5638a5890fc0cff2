import type { JobRow, YearlySalaryRange } from "../../records/jobs";
import { asText, isFiniteNumber, isRecord, singleSpaced, trimmedText } from "../../values";

export type PayPeriod = "hourly" | "monthly" | "yearly";

/** What was read from a salary, in yearly dollars; a text's two amounts keep their order. */
export interface SalaryRange {
  minYearlyUsd: number | null;
  maxYearlyUsd: number | null;
  displayLabel: string;
}

export const EMPTY_SALARY_RANGE: Readonly<SalaryRange> = {
  minYearlyUsd: null,
  maxYearlyUsd: null,
  displayLabel: "",
};

export type SalaryFields = Pick<
  JobRow,
  "suggestedSalaryRange" | "salaryYearly" | "salaryYearlyMinUsd" | "salaryYearlyMaxUsd"
>;
/** The salary fields of a row that may not be normalised yet. */
export type SalarySource = { [Field in keyof SalaryFields]?: unknown };

const HOURS_A_YEAR = 40 * 52;
const PERIODS_A_YEAR: Record<PayPeriod, number> = { hourly: HOURS_A_YEAR, monthly: 12, yearly: 1 };

const NO_SALARY_TEXTS = new Set([
  "n/a",
  "na",
  "none",
  "unknown",
  "unspecified",
  "not listed",
  "not provided",
  "not available",
]);

const AMOUNT = String.raw`\$? ?\d[\d,]*(?:\.\d+)? ?k?`;
const SINGLE_AMOUNT = new RegExp(AMOUNT, "i");
// The first amount is read backwards from its separator, so that a long run of digits is walked only once.
const AMOUNT_RANGE = new RegExp(`(?=[-–]|to)(?<=(${AMOUNT}) ?)(?:[-–]|to) ?(${AMOUNT})`, "i");

export function roundNonNegative(amount: number): number {
  return Math.max(0, Math.round(amount));
}

/** "$85.5K" is 85500; anything but digits with an optional "k" is no amount. */
export function parseMoneyAmount(text: string): number | null {
  const digits = text.replace(/[$,\s]/g, "").toLowerCase();
  if (!/^\d+(?:\.\d+)?k?$/.test(digits)) return null;
  const amount = Number.parseFloat(digits) * (digits.endsWith("k") ? 1000 : 1);
  return Number.isFinite(amount) ? amount : null;
}

export function detectPayPeriod(text: string): PayPeriod {
  if (/per\s*hour|\/\s*(?:hr|hour)|hourly/i.test(text)) return "hourly";
  if (/per\s*month|\/\s*mo|monthly/i.test(text)) return "monthly";
  return "yearly";
}

export function annualizeAmount(amount: number, period: PayPeriod): number {
  return amount * PERIODS_A_YEAR[period];
}

export function formatUsdAmount(amount: number): string {
  const shortened = (value: number) => (Number.isInteger(value) ? String(value) : value.toFixed(1));
  if (amount >= 1_000_000) return `$${shortened(amount / 1_000_000)}M`;
  if (amount >= 1000) return `$${shortened(amount / 1000)}k`;
  return `$${amount}`;
}

export function formatYearlySalaryLabel(a: number | null | undefined, b: number | null | undefined): string {
  const bounds = orderedBounds(a, b);
  if (!bounds) return "";
  const [low, high] = bounds;
  return low === high ? `${formatUsdAmount(low)}/yr` : `${formatUsdAmount(low)}–${formatUsdAmount(high)}/yr`;
}

/** The smaller and the larger bound; a missing one takes the other's value. */
function orderedBounds(
  a: number | null | undefined,
  b: number | null | undefined,
): [low: number, high: number] | null {
  const first = a ?? b;
  const second = b ?? a;
  if (first == null || second == null) return null;
  return first <= second ? [first, second] : [second, first];
}

export function salaryRangeToYearly(range: SalaryRange): YearlySalaryRange | undefined {
  const bounds = orderedBounds(range.minYearlyUsd, range.maxYearlyUsd);
  if (!bounds) return undefined;
  const [low, high] = bounds;
  return range.displayLabel ? { low, high, displayLabel: range.displayLabel } : { low, high };
}

/** Reads a salary in any form in which it reaches the workspace. Every currency counts as dollars. */
export function parseSalaryRange(value: unknown): SalaryRange {
  if (typeof value === "string") return parseSalaryText(value);
  return isRecord(value) ? parseSalaryRecord(value) : EMPTY_SALARY_RANGE;
}

function parseSalaryText(value: string): SalaryRange {
  const text = singleSpaced(value);
  if (NO_SALARY_TEXTS.has(text.toLowerCase())) return EMPTY_SALARY_RANGE;

  const range = AMOUNT_RANGE.exec(text);
  const single = range ? null : SINGLE_AMOUNT.exec(text)?.[0];
  const [from, to] = range ? [range[1], range[2]] : [single, single];
  if (!from || !to) return EMPTY_SALARY_RANGE;

  const period = detectPayPeriod(text);
  const yearly = (amountText: string) => {
    const amount = parseMoneyAmount(amountText);
    return amount === null ? null : roundNonNegative(annualizeAmount(amount, period));
  };
  return withLabel(yearly(from), yearly(to));
}

function parseSalaryRecord(range: Record<string, unknown>): SalaryRange {
  const low = readBound(range.low ?? range.min ?? range.minYearlyUsd);
  const high = readBound(range.high ?? range.max ?? range.maxYearlyUsd);
  const min = low ?? high;
  const max = high ?? low;
  if (min === null || max === null) return EMPTY_SALARY_RANGE;
  return withLabel(roundNonNegative(min), roundNonNegative(max), trimmedText(range.displayLabel));
}

function readBound(value: unknown): number | null {
  const bound = trimmedText(value) ? Number(value) : value;
  return isFiniteNumber(bound) ? bound : null;
}

function withLabel(minYearlyUsd: number | null, maxYearlyUsd: number | null, label = ""): SalaryRange {
  return {
    minYearlyUsd,
    maxYearlyUsd,
    displayLabel: label || formatYearlySalaryLabel(minYearlyUsd, maxYearlyUsd),
  };
}

/** The four salary fields in agreement, or none of them. */
export function salaryFieldsForRow(row: SalarySource): SalaryFields {
  const salary = salaryRangeToYearly(parseSalaryRange(salaryOfRow(row)));
  if (!salary) return {};
  return {
    suggestedSalaryRange: salary,
    salaryYearly: salary,
    salaryYearlyMinUsd: salary.low,
    salaryYearlyMaxUsd: salary.high,
  };
}

function salaryOfRow(row: SalarySource): unknown {
  if (isRecord(row.salaryYearly)) return row.salaryYearly;
  if (isRecord(row.suggestedSalaryRange) || typeof row.suggestedSalaryRange === "string") {
    return row.suggestedSalaryRange;
  }
  return { low: row.salaryYearlyMinUsd, high: row.salaryYearlyMaxUsd };
}

// Readings of a row. They run for every row of a page, so a text is parsed only where no range stands yet.

export function salaryDisplayLabel(row: SalarySource): string {
  const range = storedRange(row);
  if (range && (range.low ?? range.high) !== undefined) {
    return range.displayLabel || formatYearlySalaryLabel(range.low, range.high);
  }
  return parseSalaryRange(asText(row.suggestedSalaryRange)).displayLabel;
}

export function salaryUpperBoundUsd(row: SalarySource): number | null {
  const range = storedRange(row);
  if (range) return range.high ?? range.low ?? null;
  const stored = numberOrNothing(row.salaryYearlyMaxUsd) ?? numberOrNothing(row.salaryYearlyMinUsd);
  if (stored !== undefined) return stored;
  const parsed = parseSalaryRange(row.suggestedSalaryRange);
  return parsed.maxYearlyUsd ?? parsed.minYearlyUsd;
}

export function salaryRangeUsd(row: SalarySource): { minUsd: number; maxUsd: number } | null {
  const range = storedRange(row);
  const bounds =
    orderedBounds(range?.low, range?.high) ??
    orderedBounds(numberOrNothing(row.salaryYearlyMinUsd), numberOrNothing(row.salaryYearlyMaxUsd));
  if (bounds) return { minUsd: bounds[0], maxUsd: bounds[1] };
  const parsed = parseSalaryRange(row.suggestedSalaryRange);
  const parsedBounds = orderedBounds(parsed.minYearlyUsd, parsed.maxYearlyUsd);
  return parsedBounds && { minUsd: parsedBounds[0], maxUsd: parsedBounds[1] };
}

function storedRange(row: SalarySource): { low?: number; high?: number; displayLabel: string } | undefined {
  const range = isRecord(row.salaryYearly) ? row.salaryYearly : row.suggestedSalaryRange;
  if (!isRecord(range)) return undefined;
  return {
    low: numberOrNothing(range.low),
    high: numberOrNothing(range.high),
    displayLabel: trimmedText(range.displayLabel),
  };
}

function numberOrNothing(value: unknown): number | undefined {
  return isFiniteNumber(value) ? value : undefined;
}
