import { plainLetters } from "#lib/plainLetters";
import type { ApplicationResult } from "#lib/records/applications";
import type { ExportPresetId } from "#lib/records/renderConfig";
import { isDocumentBackedResult } from "#lib/resume/results";

/** Local date and time one month back, at a random moment of a working day. */
export function backdatedExportTime(now: Date | number): Date {
  const time = new Date(now);
  time.setMonth(time.getMonth() - 1);
  const upTo = (last: number) => Math.floor(Math.random() * (last + 1));
  time.setHours(9 + upTo(8), upTo(59), upTo(59), 0);
  return time;
}

/** The creation time of the PDF finished last, kept for the file that is saved next. */
let pendingExportTime: number | null = null;

export function stampExportTime(now: Date | number): Date {
  const time = backdatedExportTime(now);
  pendingExportTime = time.getTime();
  return time;
}

/** The time in milliseconds for the next exported file, taken once for each file. */
export function nextExportFileTime(now: Date | number = Date.now()): number {
  const time = pendingExportTime ?? backdatedExportTime(now).getTime();
  pendingExportTime = null;
  return time;
}

const MAX_STEM_LENGTH = 48;

const joinedWords = (text: string) => text.trim().replace(/\s+/g, "-").slice(0, MAX_STEM_LENGTH);

/** An employer reads the name of the file too: "José" must not become "Jos", nor "佐藤" nothing. */
export function sanitizeFileStem(text: string): string {
  const plain = joinedWords(plainLetters(text).replace(/[^A-Za-z0-9\-_.\s]/g, ""));
  if (/[A-Za-z]/.test(plain)) return plain;
  return joinedWords(text.normalize("NFC").replace(/[^\p{L}\p{M}\p{N}\-_.\s]/gu, "")) || "resume";
}

export function buildExportFileName(stem: string, extension: string, suffix = ""): string {
  return `${sanitizeFileStem(stem)}${suffix && `-${suffix}`}.${extension}`;
}

export const lettersOf = (text: string, count: number) => text.replace(/[^A-Za-z0-9]/g, "").slice(0, count);

/** What tells the file of one chip from the others of its person. */
export function chipFileSuffix(
  key: string,
  result: ApplicationResult | undefined,
  layout: ExportPresetId,
): string {
  const shortKey = lettersOf(key, 8);
  if (isDocumentBackedResult(result))
    return `asset-${lettersOf(result?.documentAssetId ?? "", 12) || shortKey}`;
  return layout === "default" ? shortKey : `${layout}-${shortKey}`;
}
