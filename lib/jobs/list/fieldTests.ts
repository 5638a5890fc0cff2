/** What each field of a rule, or of a quick filter, asks of a row. */
import type { ResultsByProgressKey } from "../../records/applications";
import type { JobRow } from "../../records/jobs";
import { asPattern } from "../../values";
import { canonicalRequirementCode, canonicalSegment, normalizeJobRequirements } from "../posting/catalogue";
import { resolveJobPlatform } from "../posting/platforms";
import { rowAppliedStates } from "../rows";
import { matchesCreatedAtFilter } from "./dayFilters";
import { type FilterField, type FilterMatch, parseTechList, splitFilterList } from "./filterRules";

export type RowTest = (row: JobRow) => boolean;

/** What the tests look at beside the row. */
export interface JobFilterContext {
  timeZone: string;
  /** Completes a typed day that has no year. */
  now: number;
  activeProfileId?: string;
  resultsByRowAndProfile?: ResultsByProgressKey;
}

// Reading the values of a row

type AppliedReader = (row: JobRow) => boolean | undefined;

/** A row's own flag wins over its results. */
export function appliedReader({
  activeProfileId,
  resultsByRowAndProfile = {},
}: Pick<JobFilterContext, "activeProfileId" | "resultsByRowAndProfile">): AppliedReader {
  const stateOf = rowAppliedStates(activeProfileId, resultsByRowAndProfile);
  return (row) => (typeof row.applied === "boolean" ? row.applied : stateOf(row.id));
}

/** The engine refuses patterns of some ten thousand characters, which a pasted posting has. */
const LONGEST_PATTERN = 1000;

/** The letter i, which Turkish has with and without its dot in both cases: "istanbul" is "İSTANBUL". */
const ANY_I = "[iıİ]\u0307?";

/** Whatever the letter case. A pattern reads long descriptions in place, where lowering would copy each of them. */
export function finder(needle: string): (text: string | undefined) => boolean {
  if (needle.length > LONGEST_PATTERN) {
    const lowerNeedle = needle.toLowerCase();
    return (text = "") => text.toLowerCase().includes(lowerNeedle);
  }
  const literal = asPattern(needle);
  const pattern = new RegExp(literal.replace(/[iIıİ]\u0307?/g, ANY_I), "iu");
  return (text) => text !== undefined && pattern.test(text);
}

function textTest(value: string, textOf: (row: JobRow) => string | undefined): RowTest {
  const isIn = finder(value);
  return (row) => isIn(textOf(row));
}

function hasAny(entries: readonly string[] | undefined, wanted: readonly string[]): boolean {
  if (!entries) return false;
  return entries.some((entry) => wanted.includes(entry.toLowerCase()));
}

function lowerCase(texts: readonly string[]): string[] {
  return texts.map((text) => text.toLowerCase());
}

// One test for each field

export interface TestContext extends Pick<JobFilterContext, "timeZone" | "now"> {
  appliedOf: AppliedReader;
}

export const APPLIED_FILTERS = new Map([
  ["applied", true],
  ["not-applied", false],
  ["unset", undefined],
]);

export const fieldTests: Record<
  FilterField,
  (value: string, match: FilterMatch, context: TestContext) => RowTest
> = {
  createdAt(value, _match, { timeZone, now }) {
    const isCreatedThen = matchesCreatedAtFilter(value, timeZone, now);
    return (row) => isCreatedThen(row.createdAtMs);
  },
  url: (value) => textTest(value, (row) => row.url),
  company: (value) => textTest(value, (row) => row.companyName),
  posting(value) {
    const isInTitle = textTest(value, (row) => row.jobTitle);
    const isInDescription = textTest(value, (row) => row.jobDescription);
    return (row) => isInTitle(row) || isInDescription(row);
  },
  owner: (value) => (row) => (row.ownerClientId ?? "").trim() === value,
  platform: (value) => (row) => resolveJobPlatform(row) === value,
  engineeringSegment: (value) => (row) => canonicalSegment(row.engineeringSegment) === value,
  jobRequirement(value) {
    const wanted = canonicalRequirementCode(value);
    return (row) => normalizeJobRequirements(row.jobRequirements).some(({ code }) => code === wanted);
  },
  tags(value, match) {
    const wanted = lowerCase(match === "anyOf" ? splitFilterList(value) : [value]);
    return (row) => hasAny(row.tags, wanted);
  },
  techStack(value, match) {
    const names = match === "anyOf" ? parseTechList(value) : [value];
    const wanted = lowerCase(names.length > 0 ? names : splitFilterList(value));
    return (row) => hasAny(row.techStack, wanted);
  },
  exportFormat: (value) => (row) => row.exportFormat === value,
  location: (value) => (row) =>
    row.jobLocations.length === 0 || (row.jobLocations as readonly string[]).includes(value),
  applied(value, _match, { appliedOf }) {
    if (!APPLIED_FILTERS.has(value)) return () => false;
    const wanted = APPLIED_FILTERS.get(value);
    return (row) => appliedOf(row) === wanted;
  },
};

export function testContext(context: JobFilterContext): TestContext {
  return { timeZone: context.timeZone, now: context.now, appliedOf: appliedReader(context) };
}
