import { createId } from "../ids";
import {
  JOB_REGION_CODES,
  type JobLocalState,
  type JobLocalStates,
  type JobRegionCode,
  type JobRow,
} from "../records/jobs";
import type { ExportFormat } from "../records/renderConfig";
import {
  asList,
  asRecord,
  asText,
  distinctTexts,
  isFiniteNumber,
  ownEntry,
  trimmedText,
  type Whole,
  withoutMissing,
} from "../values";
import { readWebAddress } from "../webAddress";
import { canonicalSegment, normalizeJobRequirements, normalizeTechStack } from "./posting/catalogue";
import { salaryFieldsForRow } from "./posting/salary";

/**
 * Who says what stands in each field: "shared" ones are changed by a patch to the server, "local" ones are this client's
 * own business and never travel, and the rest is the server's alone.
 */
const ROW_FIELDS = {
  id: "server",
  ownerClientId: "server",
  createdAt: "shared",
  createdAtMs: "server",
  jobTitle: "shared",
  companyName: "shared",
  companyDomain: "shared",
  tags: "shared",
  techStack: "shared",
  engineeringSegment: "shared",
  jobRequirements: "shared",
  jobPlatform: "server",
  jobLocations: "shared",
  url: "shared",
  jobDescription: "shared",
  detailsLoaded: "server",
  includeInBatch: "local",
  applied: "local",
  suggestedSalaryRange: "shared",
  salaryYearly: "server",
  salaryYearlyMinUsd: "server",
  salaryYearlyMaxUsd: "server",
  bestAtsScore: "server",
  exportFormat: "local",
  profileIdsOverride: "local",
  excludedProfileIds: "local",
} as const satisfies Record<keyof JobRow, "shared" | "local" | "server">;

const fieldsThatAre = (kind: "shared" | "local") =>
  (Object.keys(ROW_FIELDS) as (keyof JobRow)[]).filter((field) => ROW_FIELDS[field] === kind);

export const JOB_LOCAL_FIELDS = fieldsThatAre("local");
/** The only fields that a row patch sends to the server. */
export const JOB_SHARED_FIELDS = fieldsThatAre("shared");

/** What a user may change on a job that somebody else published. */
export const NON_OWNER_PATCH_FIELDS: readonly (keyof JobRow)[] = ["tags", ...JOB_LOCAL_FIELDS];

export type JobRowPatch = Partial<JobRow>;
export type JobLocalPatch = { [Field in keyof JobLocalState]?: unknown };

// Building a row

/** A valid row from any record-like value: a server job, an event's payload, a row being saved. */
export function normalizeJobRow(value: unknown, newId: () => string = createId): JobRow {
  const job = asRecord(value);
  const salary = salaryFieldsForRow(job);
  const row: Whole<JobRow> = {
    id: typeof job.id === "string" ? job.id : newId(),
    ownerClientId: trimmedText(job.ownerClientId) || undefined,
    createdAt: normalizeCreatedAt(job.createdAt),
    createdAtMs: normalizeInstant(job.createdAtMs),
    jobTitle: optionalText(job.jobTitle),
    companyName: optionalText(job.companyName),
    companyDomain: optionalText(job.companyDomain),
    tags: normalizeJobTags(job.tags),
    techStack: normalizeRowTechStack(job.techStack),
    engineeringSegment: canonicalSegment(job.engineeringSegment) ?? undefined,
    jobRequirements: unlessEmpty(normalizeJobRequirements(job.jobRequirements)),
    jobPlatform: trimmedText(job.jobPlatform) || undefined,
    jobLocations: normalizeJobLocations(job.jobLocations, job.jobLocation),
    url: asText(job.url),
    jobDescription: asText(job.jobDescription),
    detailsLoaded: job.detailsLoaded === false ? false : undefined,
    includeInBatch: Boolean(job.includeInBatch),
    applied: optionalBoolean(job.applied),
    suggestedSalaryRange: salary.suggestedSalaryRange,
    salaryYearly: salary.salaryYearly,
    salaryYearlyMinUsd: salary.salaryYearlyMinUsd,
    salaryYearlyMaxUsd: salary.salaryYearlyMaxUsd,
    bestAtsScore: isFiniteNumber(job.bestAtsScore) ? job.bestAtsScore : undefined,
    exportFormat: normalizeExportFormat(job.exportFormat),
    profileIdsOverride: Array.isArray(job.profileIdsOverride) ? idList(job.profileIdsOverride) : undefined,
    excludedProfileIds: unlessEmpty(idList(job.excludedProfileIds)),
  };
  return withoutMissing(row);
}

/** The row of a job that is being added; `today` is the day key in the application's time zone. */
export function createEmptyJobRow(today: string, nowMs: number, newId: () => string = createId): JobRow {
  return {
    id: newId(),
    createdAt: today,
    createdAtMs: nowMs,
    tags: [],
    jobLocations: ["US"],
    url: "",
    jobDescription: "",
    includeInBatch: false,
    exportFormat: "pdf",
  };
}

function optionalText(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}

function optionalBoolean(value: unknown): boolean | undefined {
  return typeof value === "boolean" ? value : undefined;
}

function unlessEmpty<T>(list: T[]): T[] | undefined {
  return list.length > 0 ? list : undefined;
}

function normalizeCreatedAt(value: unknown): string {
  const day = asText(value);
  return day.length >= 8 ? day.slice(0, 10) : "";
}

function normalizeInstant(value: unknown): number | undefined {
  const instant = typeof value === "string" ? Number(value) : value;
  return isFiniteNumber(instant) && instant > 0 ? instant : undefined;
}

function idList(value: unknown): string[] {
  return [...new Set(asList(value).filter((id): id is string => typeof id === "string" && id !== ""))];
}

export function uniqueTrimmedStrings(value: unknown): string[] | undefined {
  return unlessEmpty(distinctTexts(value));
}

export function normalizeExportFormat(value: unknown): ExportFormat {
  return value === "docx" ? "docx" : "pdf";
}

function isRegionCode(value: unknown): value is JobRegionCode {
  return (JOB_REGION_CODES as readonly unknown[]).includes(value);
}

/** Never empty: a job without a known region is one in the US. */
export function normalizeJobLocations(list: unknown, legacyLocation?: unknown): JobRegionCode[] {
  const regions = [...new Set(asList(list).filter(isRegionCode))];
  if (regions.length > 0) return regions;
  return [isRegionCode(legacyLocation) ? legacyLocation : "US"];
}

/** The trimmed texts without blanks; of those that differ only in letter case the first stays. */
export function dedupeCaseInsensitive(texts: readonly unknown[]): string[] {
  const kept = new Map<string, string>();
  for (const text of texts.map(trimmedText)) {
    if (text && !kept.has(text.toLowerCase())) kept.set(text.toLowerCase(), text);
  }
  return [...kept.values()];
}

export function normalizeJobTags(value: unknown): string[] | undefined {
  return unlessEmpty(dedupeCaseInsensitive(asList(value)));
}

export function normalizeRowTechStack(value: unknown): string[] | undefined {
  return unlessEmpty(normalizeTechStack(value));
}

/** A blank link is valid: there is nothing to check yet. */
export function isValidJobUrl(text: string): boolean {
  return text.trim() === "" || readWebAddress(text) !== null;
}

/** A job without an owner belongs to everybody. */
export function isJobOwnedByClient(row: Pick<JobRow, "ownerClientId">, clientId: string): boolean {
  const owner = trimmedText(row.ownerClientId);
  return !owner || owner === clientId.trim();
}

// Changing a row

/** Lays a change from outside over a row; the client's own fields only give way to valid values. */
export function mergeJobRowPatch(row: JobRow, patch: JobRowPatch): JobRow {
  const profileIds = (field: "profileIdsOverride" | "excludedProfileIds") =>
    patch[field] === undefined ? row[field] : uniqueTrimmedStrings(patch[field]);
  return withoutMissing({
    ...row,
    ...patch,
    includeInBatch: optionalBoolean(patch.includeInBatch) ?? row.includeInBatch,
    exportFormat:
      patch.exportFormat === "pdf" || patch.exportFormat === "docx" ? patch.exportFormat : row.exportFormat,
    profileIdsOverride: profileIds("profileIdsOverride"),
    excludedProfileIds: profileIds("excludedProfileIds"),
  });
}

function pickFields(patch: JobRowPatch, fields: readonly (keyof JobRow)[]): JobRowPatch {
  return Object.fromEntries(fields.filter((field) => field in patch).map((field) => [field, patch[field]]));
}

/** What a change was made from: the same fields as the row had them, or empty. */
export function patchBefore(row: JobRow, patch: JobRowPatch): JobRowPatch {
  const fields = Object.keys(patch) as (keyof JobRow)[];
  return Object.fromEntries(fields.map((field) => [field, row[field] ?? (field === "tags" ? [] : "")]));
}

/** What of a change stays on this device, and what the server hears of. */
export function splitJobRowPatch(patch: JobRowPatch): {
  localPatch: Partial<JobLocalState>;
  sharedPatch: JobRowPatch;
} {
  return {
    localPatch: pickFields(patch, JOB_LOCAL_FIELDS),
    sharedPatch: pickFields(patch, JOB_SHARED_FIELDS),
  };
}

export function restrictPatchForNonOwner(row: JobRow, patch: JobRowPatch, clientId: string): JobRowPatch {
  return isJobOwnedByClient(row, clientId) ? patch : pickFields(patch, NON_OWNER_PATCH_FIELDS);
}

// The client's own fields, kept beside the rows

/**
 * A patch that names a field without a value clears it, except for `applied`, which only null clears:
 * callers pass on whole patches in which an untouched `applied` stands as undefined.
 */
function withLocalPatch(previous: JobLocalState | undefined, patch: JobLocalPatch): JobLocalState {
  const patchedOr = (field: keyof JobLocalState) => (field in patch ? patch[field] : previous?.[field]);
  return withoutMissing({
    includeInBatch: optionalBoolean(patch.includeInBatch) ?? Boolean(previous?.includeInBatch),
    applied: patch.applied === undefined ? previous?.applied : optionalBoolean(patch.applied),
    exportFormat: normalizeExportFormat(patchedOr("exportFormat")),
    profileIdsOverride: uniqueTrimmedStrings(patchedOr("profileIdsOverride")),
    excludedProfileIds: uniqueTrimmedStrings(patchedOr("excludedProfileIds")),
  });
}

export function setJobLocalStates(
  map: JobLocalStates,
  rowIds: readonly string[],
  patch: JobLocalPatch,
): JobLocalStates {
  const entries = rowIds.map((id) => [id, withLocalPatch(ownEntry(map, id), patch)]);
  return { ...map, ...Object.fromEntries(entries) };
}

export function removeJobLocalStates(map: JobLocalStates, rowIds: readonly string[]): JobLocalStates {
  if (rowIds.length === 0) return map;
  const removed = new Set(rowIds);
  return Object.fromEntries(Object.entries(map).filter(([rowId]) => !removed.has(rowId)));
}

export interface LocalStateOptions {
  /** False where the applied flag comes from the row's results. */
  includeApplied?: boolean;
}

export function applyJobLocalState(
  row: JobRow,
  entry: JobLocalState | undefined,
  { includeApplied = true }: LocalStateOptions = {},
): JobRow {
  if (!entry) {
    return {
      ...row,
      includeInBatch: Boolean(row.includeInBatch),
      exportFormat: normalizeExportFormat(row.exportFormat),
    };
  }
  return withoutMissing({
    ...row,
    includeInBatch: Boolean(entry.includeInBatch),
    applied: includeApplied ? optionalBoolean(entry.applied) : row.applied,
    exportFormat: normalizeExportFormat(entry.exportFormat),
    profileIdsOverride: uniqueTrimmedStrings(entry.profileIdsOverride),
    excludedProfileIds: uniqueTrimmedStrings(entry.excludedProfileIds),
  });
}

// Progress keys: one row for one profile

const KEY_SEPARATOR = "::";

export function makeProgressKey(rowId: string, profileId: string): string {
  return `${rowId}${KEY_SEPARATOR}${profileId}`;
}

export function parseProgressKey(key: string): { rowId: string; profileId: string } | null {
  const at = key.indexOf(KEY_SEPARATOR);
  if (at <= 0) return null;
  return { rowId: key.slice(0, at), profileId: key.slice(at + KEY_SEPARATOR.length) };
}

export function progressKeyOfEvent(event: {
  progressKey?: unknown;
  jobId?: unknown;
  profileId?: unknown;
}): string {
  const jobId = trimmedText(event.jobId);
  const profileId = trimmedText(event.profileId);
  return trimmedText(event.progressKey) || (jobId && profileId && makeProgressKey(jobId, profileId));
}

type AppliedResults = Readonly<Record<string, { applied?: boolean }>>;

/**
 * Applied for one profile, or, without one, for any; undefined when no result says either. It answers for thousands of
 * rows, so without a profile the results are gone through once.
 */
export function rowAppliedStates(
  profileId: string | null | undefined,
  results: AppliedResults,
): (rowId: string) => boolean | undefined {
  if (profileId) {
    return (rowId) => optionalBoolean(ownEntry(results, makeProgressKey(rowId, profileId))?.applied);
  }
  let byRow: Map<string, boolean> | undefined;
  return (rowId) => {
    byRow ??= appliedByRow(results);
    return byRow.get(rowId);
  };
}

function appliedByRow(results: AppliedResults): Map<string, boolean> {
  const states = new Map<string, boolean>();
  for (const key in results) {
    const applied = results[key]?.applied;
    const rowId = typeof applied === "boolean" && parseProgressKey(key)?.rowId;
    if (rowId) states.set(rowId, applied || states.get(rowId) === true);
  }
  return states;
}

export function rowAppliedState(
  rowId: string,
  profileId: string | null | undefined,
  results: AppliedResults,
): boolean | undefined {
  return rowAppliedStates(profileId, results)(rowId);
}
