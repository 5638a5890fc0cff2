import { execFile } from "node:child_process";
import { createRequire } from "node:module";
import { type PdfPageItems, textOfPdfPages } from "../../../src/lib/pdfText";
import { asList, parseJsonOrNull } from "../../../src/lib/values";
import { openLine } from "../../frame/limits";
import type { AccountCall } from "../../frame/routes";
import type { StoredFile } from "../../frame/store";
import { plainTextOf } from "../chat/attachments";

export const MOST_MATERIAL_CHARS = 500_000;
export const CUT_NOTE = "\n\n[The file goes on. Only its beginning was read.]";
/** Each reader may keep a core busy and take half a gigabyte. */
const waitForReader = openLine({ atOnce: 2, each: 1 });
/** Counts from its turn, and leaves a model time to answer before the window gives up. */
const PDF_PATIENCE_MS = 15_000;

/** In a process of its own: a PDF can be made to keep its reader busy, or to fill the memory. */
function readPdf(bytes: Buffer): Promise<string> {
  const program = createRequire(import.meta.url).resolve("#pdf-reader");
  return new Promise((resolve) => {
    const reader = execFile(
      process.execPath,
      ["--max-old-space-size=512", program, String(MOST_MATERIAL_CHARS)],
      { timeout: PDF_PATIENCE_MS, killSignal: "SIGKILL", maxBuffer: 128 * 1024 * 1024, windowsHide: true },
      (error, printed) =>
        resolve(error ? "" : textOfPdfPages(asList(parseJsonOrNull(printed)) as PdfPageItems[])),
    );
    // A reader that ends early has failed, and is told of above.
    reader.stdin?.on("error", () => {}).end(bytes);
  });
}

/** The beginning of a text that is too long for one entry, which then says so. */
export function withinOneEntry(text: string): string {
  return text.length > MOST_MATERIAL_CHARS
    ? text.slice(0, MOST_MATERIAL_CHARS - CUT_NOTE.length) + CUT_NOTE
    : text;
}

async function readPdfInTurn(bytes: Buffer, { account, reply }: AccountCall): Promise<string> {
  const end = await waitForReader(account.id, reply.raw);
  return readPdf(bytes).finally(end);
}

/** "" for a picture, a scan, and whatever is broken or locked. Whose file it is says when its turn comes. */
export async function readFileText({ type, bytes }: StoredFile, call: AccountCall): Promise<string> {
  const plain = type === "text/plain" ? plainTextOf(bytes, 4 * MOST_MATERIAL_CHARS) : "";
  const text = type === "application/pdf" ? await readPdfInTurn(bytes, call) : plain;
  return withinOneEntry(text.replaceAll("\r\n", "\n").trim());
}
