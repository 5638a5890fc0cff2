import { counted } from "#lib/counted";
import { roleLabelFromText } from "#lib/jobs/posting/postingText";
import { createEmptyJobRow } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { canonicalizeJobUrl } from "./csv";

export interface JobsImport {
  /** The new rows, then the shown ones with what they took from the file. */
  rows: JobRow[];
  added: JobRow[];
  updated: JobRow[];
  /** How the lines of the file were used. */
  counts: { added: number; updated: number; skipped: number };
}

export interface JobsImportContext {
  today: string;
  nowMs: number;
  confirmUpdate(question: string, existing: JobRow): boolean;
  /** Rules out the rows that belong to somebody else. */
  mayUpdate?(row: JobRow): boolean;
}

/**
 * Lays the rows of a file over the rows shown. A job that is shown already stays as it is, unless it lacks its
 * title or description, the file has one, and the user says yes; one answer holds for every line of that job.
 */
export function mergeImportedJobs(
  shown: readonly JobRow[],
  incoming: readonly JobRow[],
  { today, nowMs, confirmUpdate, mayUpdate = () => true }: JobsImportContext,
): JobsImport {
  const shownByUrl = new Map(shown.map((row) => [canonicalizeJobUrl(row.url), row]));
  const added = new Map<string, JobRow>();
  const updated = new Map<JobRow, JobRow>();
  const answers = new Map<JobRow, boolean>();
  const counts = { added: 0, updated: 0, skipped: 0 };

  const takesValuesOf = (existing: JobRow, row: JobRow) => {
    if (isComplete(existing) || !(hasText(row.jobTitle) || hasText(row.jobDescription))) return false;
    const answer =
      answers.get(existing) ??
      (mayUpdate(existing) && confirmUpdate(duplicateQuestion(existing, row), existing));
    answers.set(existing, answer);
    return answer;
  };

  for (const row of incoming) {
    const url = canonicalizeJobUrl(row.url);
    const existing = shownByUrl.get(url);
    if (existing && takesValuesOf(existing, row)) {
      updated.set(existing, withValuesOf(updated.get(existing) ?? existing, row, today));
      counts.updated++;
    } else if (existing || added.has(url)) {
      counts.skipped++;
    } else {
      added.set(url, { ...row, jobTitle: row.jobTitle?.trim() || roleLabelFromText(row.jobDescription) });
      counts.added++;
    }
  }

  const rows = [...added.values(), ...shown.map((row) => updated.get(row) ?? row)];
  return {
    rows: rows.length > 0 ? rows : [createEmptyJobRow(today, nowMs)],
    added: [...added.values()],
    updated: [...updated.values()],
    counts,
  };
}

function hasText(text: string | undefined): boolean {
  return Boolean(text?.trim());
}

function isComplete(row: JobRow): boolean {
  return hasText(row.jobTitle) && hasText(row.jobDescription);
}

function withValuesOf(row: JobRow, { jobTitle, jobDescription }: JobRow, today: string): JobRow {
  return {
    ...row,
    jobTitle: jobTitle?.trim() || row.jobTitle || roleLabelFromText(jobDescription),
    jobDescription: jobDescription.trim() || row.jobDescription,
    createdAt: today,
  };
}

function duplicateQuestion(existing: JobRow, incoming: JobRow): string {
  const values = ({ jobTitle, jobDescription }: JobRow) =>
    `Title='${jobTitle || "(empty)"}', Description='${jobDescription.slice(0, 80) || "(empty)"}'`;
  return [
    "Duplicate URL found:",
    `Existing: ${values(existing)}`,
    `Incoming: ${values(incoming)}`,
    "",
    "Update existing job entry with incoming values?",
  ].join("\n");
}

/** What the user reads after an import; `server` tells how the new rows fared there. */
export function importReport(
  { added, updated, skipped }: JobsImport["counts"],
  linesInFile: number,
  server: { saved: number; failed: number } = { saved: 0, failed: 0 },
): { text: string; variant: "success" | "info" } {
  const anyRows = added + updated + skipped > 0;
  const summary = anyRows
    ? `Imported ${added} new, updated ${updated}, skipped ${skipped} duplicate(s) from ${linesInFile} in file.`
    : "No rows in CSV.";
  const failures = server.failed > 0 ? `; ${server.failed} failed` : "";
  const saves = server.saved + server.failed > 0 ? ` Saved ${server.saved} to server${failures}.` : "";
  return { text: summary + saves, variant: anyRows && server.failed === 0 ? "success" : "info" };
}

/** What of a file was not taken over; "" when all was. A status is kept with a resume, and new jobs have none. */
export function importLosses(ignoredColumns: readonly string[], added: readonly JobRow[]): string {
  const statuses = added.filter(({ applied }) => applied !== undefined).length;
  const columns =
    ignoredColumns.length > 0 &&
    `Ignored ${ignoredColumns.length === 1 ? "column" : "columns"}: ${ignoredColumns.join(", ")}.`;
  const status = statuses > 0 && `"applied" was not kept for ${counted(statuses, "job")}: it needs a resume.`;
  return [columns, status].filter(Boolean).join(" ");
}
