import { createId } from "#lib/ids";
import { normalizeJobLocations } from "#lib/jobs/rows";
import type { JobRow } from "#lib/records/jobs";
import { isRecord, ownEntry, parseJsonOrNull } from "#lib/values";
import { readWebAddress } from "#lib/webAddress";

/** The header of the file, in the order in which it is written. */
export const JOBS_CSV_COLUMNS = [
  "url",
  "companyName",
  "tags",
  "location",
  "applied",
  "jobDescription",
] as const;
type JobsCsvColumn = (typeof JOBS_CSV_COLUMNS)[number];

const BYTE_ORDER_MARK = "\uFEFF";
const LIST_SEPARATOR = /[|,;]/;

// Writing

export function escapeCsvCell(text: string): string {
  const cell = text.replace(/\r\n?/g, "\n");
  return /[",\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}

/** A spreadsheet would run a teammate's "=HYPERLINK(…)". A cell that looks guarded already is guarded too, to read back. */
const guardFormula = (cell: string) => cell.replace(/^(?='*\s*[=+\-@])/, "'");
const withoutGuard = (cell: string) => cell.replace(/^'(?='*\s*[=+\-@])/, "");

const WRITE_CELL: Record<JobsCsvColumn, (row: JobRow) => string> = {
  url: (row) => row.url,
  companyName: (row) => row.companyName ?? "",
  tags: (row) => (row.tags ?? []).join("|"),
  location: (row) => row.jobLocations.join("|"),
  applied: (row) => String(row.applied ?? ""),
  jobDescription: (row) => JSON.stringify({ role: row.jobTitle ?? "", description: row.jobDescription }),
};

export function buildJobsCsv(rows: readonly JobRow[]): string {
  const lines = rows.map((row) =>
    JOBS_CSV_COLUMNS.map((column) => escapeCsvCell(guardFormula(WRITE_CELL[column](row)))).join(","),
  );
  return [JOBS_CSV_COLUMNS.join(","), ...lines].join("\r\n");
}

export interface TextFile {
  name: string;
  text: string;
  type: string;
}

/**
 * Hands the file to `save`. Jobs without a link or a description cannot be read back and stay out:
 * the answer tells what was written and what was not.
 */
export function downloadJobsCsv(
  rows: readonly JobRow[],
  today: string,
  save: (file: TextFile) => void,
): { written: JobRow[]; skipped: JobRow[] } {
  const isComplete = (row: JobRow) => row.url.trim() !== "" && row.jobDescription.trim() !== "";
  const written = rows.filter(isComplete);
  if (written.length > 0) {
    save({
      name: `jobs-${today}.csv`,
      text: BYTE_ORDER_MARK + buildJobsCsv(written),
      type: "text/csv;charset=utf-8",
    });
  }
  return { written, skipped: rows.filter((row) => !isComplete(row)) };
}

// Reading

/** In which encoding a spreadsheet saves its CSV files when nobody asks for Unicode, by the system's language. */
const USUAL_ENCODINGS = {
  shift_jis: "ja",
  "euc-kr": "ko",
  gb18030: "zh",
  "windows-1250": "pl cs sk hu hr sl ro",
  "windows-1251": "ru uk bg sr",
  "windows-1253": "el",
  "windows-1254": "tr",
  "windows-1255": "he",
  "windows-1256": "ar fa",
  "windows-1257": "lt lv et",
  "windows-874": "th",
};

function usualEncoding(locale: string): string | undefined {
  const { language, script } = new Intl.Locale(locale).maximize();
  // As in Taiwan and Hong Kong.
  if (language === "zh" && script === "Hant") return "big5";
  const usual = Object.entries(USUAL_ENCODINGS);
  return usual.find(([, languages]) => languages.split(" ").includes(language))?.[0];
}

/** How "Unicode text" of a spreadsheet begins, were it Western. */
const UTF_16_MARKS = { ÿþ: "utf-16le", þÿ: "utf-16be" };

/** The text of a file that may not tell its encoding. Each is tried strictly but the Western one, which reads anything. */
export function decodeCsv(bytes: ArrayBuffer, locale: string): string {
  const western = new TextDecoder("windows-1252").decode(bytes);
  const marked = ownEntry(UTF_16_MARKS, western.slice(0, 2));
  // No Western letter has the byte with which Japanese commas and full stops begin.
  const isJapanese = western.includes("\x81");
  for (const encoding of [marked, "utf-8", usualEncoding(locale), isJapanese && "shift_jis"]) {
    try {
      if (encoding) return new TextDecoder(encoding, { fatal: true }).decode(bytes);
    } catch {
      // It is in another one.
    }
  }
  return western;
}

/** Spreadsheets separate by semicolons where a comma stands in numbers, and by tabs in "Unicode text". */
function separatorOf(text: string): "," | ";" | "\t" {
  const [header = ""] = text.split("\n", 1);
  if (header.includes("\t")) return "\t";
  return header.includes(";") && !header.includes(",") ? ";" : ",";
}

/**
 * Cuts the text at the line breaks outside quotes. Only a cell that is quoted from its start and closed again may
 * hold line breaks: a stray quote ends with its line, or it would swallow the jobs below it.
 */
function splitCsvRecords(text: string, separator: string): string[] {
  const records: string[] = [];
  const lastQuote = text.lastIndexOf('"');
  let start = 0;
  let quoted = false;
  for (let at = 0; at < text.length; at++) {
    if (text[at] === '"') {
      if (quoted && text[at + 1] === '"') at++;
      else quoted = !quoted && startsCell(text, at, start, separator);
    }
    if (text[at] !== "\n" || (quoted && at < lastQuote)) continue;
    records.push(text.slice(start, text[at - 1] === "\r" ? at - 1 : at));
    start = at + 1;
    quoted = false;
  }
  records.push(text.slice(start));
  return records;
}

function startsCell(text: string, at: number, recordStart: number, separator: string): boolean {
  let before = at - 1;
  while (text[before] === " ") before--;
  return before < recordStart || text[before] === separator;
}

/** The cells of one record. A quote inside a cell that did not begin with one is a sign like any other: 27". */
export function parseCsvLine(line: string, separator = ","): string[] {
  const cells: string[] = [];
  let cell = "";
  let quoted = false;
  for (let at = 0; at < line.length; at++) {
    const character = line[at];
    if (character === '"' && quoted && line[at + 1] === '"') {
      cell += character;
      at++;
    } else if (character === '"' && (quoted || !cell.trim())) {
      quoted = !quoted;
    } else if (character === separator && !quoted) {
      cells.push(cell);
      cell = "";
    } else {
      cell += character;
    }
  }
  return [...cells, cell];
}

function readList(cell: string): string[] {
  const parts = cell.split(LIST_SEPARATOR).map((part) => part.trim());
  return [...new Set(parts.filter(Boolean))];
}

function readApplied(cell: string): boolean | undefined {
  const answer = cell.trim().toLowerCase();
  if (["true", "1", "yes"].includes(answer)) return true;
  return ["false", "0", "no"].includes(answer) ? false : undefined;
}

/** Our own files hold title and description as JSON; other people's hold the description alone. */
function readDescription(cell: string): Pick<JobRow, "jobTitle" | "jobDescription"> {
  const text = cell.trim();
  const parsed = parseJsonOrNull(text);
  const isOurs =
    isRecord(parsed) &&
    typeof parsed.description === "string" &&
    Object.keys(parsed).every((field) => field === "role" || field === "description");
  if (!isOurs) return { jobTitle: "", jobDescription: text };
  return { jobTitle: String(parsed.role || ""), jobDescription: String(parsed.description) };
}

/** Two lines of a file with the same key are one job. */
export function normalizeImportUrlKey(url: string): string {
  return url.trim().toLowerCase();
}

function recordsOf(text: string): string[] {
  const marked = text.startsWith(BYTE_ORDER_MARK) ? text.slice(1) : text;
  return splitCsvRecords(marked, separatorOf(text)).filter((record) => record.trim());
}

/** The columns of a file from which nothing is read. */
export function ignoredCsvColumns(text: string): string[] {
  const known = JOBS_CSV_COLUMNS.map((column) => column.toLowerCase());
  const names = parseCsvLine(recordsOf(text)[0] ?? "", separatorOf(text)).map((name) => name.trim());
  return names.filter((name) => name && !known.includes(name.toLowerCase()));
}

/** The new rows of a file, in its order. Fails when the file holds no data or no `url` column. */
export function parseJobsCsv(text: string, today: string, newId: () => string = createId): JobRow[] {
  const [header = "", ...lines] = recordsOf(text);
  if (lines.length === 0) throw new Error("The file holds no jobs.");
  const separator = separatorOf(text);
  const names = parseCsvLine(header, separator).map((name) => name.trim().toLowerCase());
  const indexOf = (column: JobsCsvColumn) => names.indexOf(column.toLowerCase());
  if (indexOf("url") < 0) throw new Error("The file has no url column.");

  const rows = new Map<string, JobRow>();
  for (const line of lines) {
    const cells = parseCsvLine(line, separator);
    const cell = (column: JobsCsvColumn) => withoutGuard(cells[indexOf(column)] ?? "");
    const url = cell("url").trim();
    const key = normalizeImportUrlKey(url);
    if (!url || rows.has(key)) continue;
    const applied = readApplied(cell("applied"));
    rows.set(key, {
      id: newId(),
      createdAt: today,
      ...(cell("companyName").trim() && { companyName: cell("companyName").trim() }),
      tags: readList(cell("tags")),
      jobLocations: normalizeJobLocations(readList(cell("location").toUpperCase())),
      url,
      ...readDescription(cell("jobDescription")),
      includeInBatch: true,
      ...(applied !== undefined && { applied }),
      exportFormat: "pdf",
      profileIdsOverride: [],
    });
  }
  return [...rows.values()];
}

/** One form for all the ways in which the address of a posting may be written. */
export function canonicalizeJobUrl(address: string): string {
  const text = address.trim().toLowerCase();
  const url = readWebAddress(text);
  if (!url) return text;
  // Some career sites tell their postings apart behind the "#".
  const place = /^#[/!]/.test(url.hash) ? url.hash : "";
  return `${url.protocol}//${url.host}${url.pathname.replace(/\/$/, "") || "/"}${url.search}${place}`;
}
