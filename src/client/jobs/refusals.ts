/**
 * What the server refused when it was asked about jobs. Other servers give no code, and one status stands for several
 * things that may be missing.
 */
import type { RefusalCode } from "#lib/api/refusals";
import { hasCode, JobApiError } from "#lib/backend/errors";

function isMissing(error: unknown, code: RefusalCode, words: string): boolean {
  if (hasCode(error, code)) return true;
  return error instanceof JobApiError && error.status === 404 && error.message.toLowerCase().includes(words);
}

export const isJobNotFoundError = (error: unknown) => isMissing(error, "JOBS_JOB_NOT_FOUND", "job not found");
export const isApplicationNotFoundError = (error: unknown) =>
  isMissing(error, "JOBS_APPLICATION_NOT_FOUND", "application not found");
export const isProfileNotFoundError = (error: unknown) =>
  isMissing(error, "PROFILES_NOT_FOUND", "profile not found");
export const isRouteMissingError = (error: unknown) => isMissing(error, "ROUTE_NOT_FOUND", "route not found");

/** What was to be made is there already. */
export function isConflictError(error: unknown): boolean {
  return error instanceof JobApiError && error.status === 409 && !hasCode(error, "CHANGED_MEANWHILE");
}

export function isServerError(error: unknown): boolean {
  return error instanceof JobApiError && (error.status ?? 0) >= 500;
}
