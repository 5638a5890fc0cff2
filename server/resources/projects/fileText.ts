import { type ExecFileException, execFile } from "node:child_process";
import { createRequire } from "node:module";
import { type PdfPageItems, textOfPdfPages } from "#lib/pdfText";
import { asList, parseJsonOrNull } from "#lib/values";
import { openLine } from "../../frame/limits";
import { inPieces } from "../../frame/pieces";
import type { AccountCall } from "../../frame/routes";
import type { StoredFile } from "../../frame/store";
import { plainTextOf } from "../chat/attachments";

export const MOST_MATERIAL_CHARS = 500_000;
export const CUT_NOTE = "\n\n[The file goes on. Only its beginning was read.]";
/** Each reader may keep a core busy and take half a gigabyte. */
const waitForReader = openLine({ atOnce: 2, each: 1 });
/** Counts from its turn, and leaves a model time to answer before the window gives up. */
const PDF_PATIENCE_MS = 15_000;

const withCutNote = (text: string) => text.slice(0, MOST_MATERIAL_CHARS - CUT_NOTE.length) + CUT_NOTE;

/** The beginning of a text that is too long for one entry, which then says so. */
export const withinOneEntry = (text: string) =>
  text.length > MOST_MATERIAL_CHARS ? withCutNote(text) : text;

interface FileText {
  /** "" for a picture, a scan, and whatever is broken or locked. */
  text: string;
  /** There was no time for its first page. */
  isSlow?: boolean;
}

/** In a process of its own: a PDF can be made to keep its reader busy, or to fill the memory. */
async function readPdf(bytes: Buffer): Promise<FileText> {
  const program = createRequire(import.meta.url).resolve("#pdf-reader");
  const [error, printed] = await new Promise<[ExecFileException | null, string]>((resolve) => {
    const reader = execFile(
      process.execPath,
      ["--max-old-space-size=512", program, String(MOST_MATERIAL_CHARS)],
      { timeout: PDF_PATIENCE_MS, killSignal: "SIGKILL", maxBuffer: 64 * 1024 * 1024, windowsHide: true },
      (...result) => resolve([result[0], result[1]]),
    );
    // A reader that ends early has failed, and is told of above.
    reader.stdin?.on("error", () => {}).end(bytes);
  });
  const pages = await inPieces(printed.split("\n"), (line) =>
    textOfPdfPages([asList(parseJsonOrNull(line)) as PdfPageItems]),
  );
  const text = pages.filter(Boolean).join("\n");
  if (!error) return { text: withinOneEntry(text) };
  return text ? { text: withCutNote(text) } : { text, isSlow: error.killed };
}

/** Whose file it is says when its turn comes. */
export async function readFileText(
  { type, bytes }: StoredFile,
  { account, reply }: AccountCall,
): Promise<FileText> {
  if (type === "application/pdf") {
    const end = await waitForReader(account.id, reply.raw);
    return readPdf(bytes).finally(end);
  }
  const text = type === "text/plain" ? plainTextOf(bytes, 4 * MOST_MATERIAL_CHARS) : "";
  return { text: withinOneEntry(text.replaceAll("\r\n", "\n").trim()) };
}
