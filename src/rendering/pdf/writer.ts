import { type Font, jsPDF } from "jspdf";
import { stampExportTime } from "../exportFiles";
import type { Rgb } from "../presets";
import { plainLetter } from "./arabic";

export type PdfFontStyle = "normal" | "bold" | "italic";

/** A PDF while it is written: US letter, in points, y growing downwards. */
export interface PdfWriter {
  pdf: jsPDF;
  /** What is known of each font family: usable or failed; a family that was not tried is absent. */
  fontStatus: Map<string, boolean>;
  /** The letters that the document holds beyond plain ASCII: they decide which fonts it needs. */
  letters: string;
  /** Fonts that lend the letters which the current font lacks, best first. */
  lenders: Record<PdfFontStyle, Font[]>;
  /** Width of each letter in a font at size 1, by font id; undefined where the font lacks the letter. */
  advances: Map<Font["id"], Map<string, number | undefined>>;
}

/** We join its letters before we turn a line round. The library would join them once more, to the wrong neighbours. */
function leaveArabicAlone({ internal: { events }, processArabic }: jsPDF): void {
  const steps = Object.entries(events.getTopics().preProcessText ?? {});
  for (const [token, [step]] of steps) if (step === processArabic) events.unsubscribe(token);
}

/** One that is written into the file. */
interface PdfStream {
  data: string;
}

/** Readers search for what a font's table says of its signs: that is the letter, and not the form which is drawn. */
function nameArabicLetters({ internal: { events } }: jsPDF): void {
  const named = (table: string) =>
    table.replace(/(?<=><)f[be][\da-f]{2}(?=>)/g, (code) =>
      plainLetter(String.fromCharCode(Number.parseInt(code, 16)))
        .charCodeAt(0)
        .toString(16)
        .padStart(4, "0"),
    );
  for (const [token, [step]] of Object.entries(events.getTopics().putFont ?? {})) {
    events.unsubscribe(token);
    events.subscribe("putFont", ({ putStream, ...font }) => {
      const putNamed = (stream: PdfStream) =>
        putStream(stream.data.startsWith("/CIDInit") ? { ...stream, data: named(stream.data) } : stream);
      step({ ...font, putStream: putNamed });
    });
  }
}

/** `content` is what will be printed; only its letters matter. */
export function createPdfWriter(content: unknown = ""): PdfWriter {
  const letters = new Set((JSON.stringify(content) ?? "").match(/[^\0-~]/gu));
  const pdf = new jsPDF({ unit: "pt", format: "letter", compress: true, putOnlyUsedFonts: true });
  leaveArabicAlone(pdf);
  nameArabicLetters(pdf);
  return {
    pdf,
    fontStatus: new Map(),
    letters: [...letters].join(""),
    lenders: { normal: [], bold: [], italic: [] },
    advances: new Map(),
  };
}

export function pageSize({ pdf }: PdfWriter): { width: number; height: number } {
  const { pageSize: size } = pdf.internal;
  return { width: size.getWidth(), height: size.getHeight() };
}

export function currentPage({ pdf }: PdfWriter): number {
  return pdf.getCurrentPageInfo().pageNumber;
}

export function setPdfTextColor({ pdf }: PdfWriter, [red, green, blue]: Rgb): void {
  pdf.setTextColor(red, green, blue);
}

export function setPdfDrawColor({ pdf }: PdfWriter, [red, green, blue]: Rgb): void {
  pdf.setDrawColor(red, green, blue);
}

export function setPdfFillColor({ pdf }: PdfWriter, [red, green, blue]: Rgb): void {
  pdf.setFillColor(red, green, blue);
}

/** The library writes any property of its record, but lets callers set only some of them. */
interface DocumentProperties {
  __private__: { getDocumentProperties(): Record<string, string> };
}

export function finalizePdfMetadata({ pdf }: PdfWriter, title = "Resume"): void {
  pdf.setCreationDate(stampExportTime(new Date()));
  pdf.setProperties({ title, subject: "Resume", creator: "Microsoft Word" });
  const properties = (pdf as unknown as DocumentProperties).__private__.getDocumentProperties();
  properties.modDate = pdf.getCreationDate("string") as unknown as string;
}

/** Overwrites the last occurrence of a text in place, and only by one of the same length. */
export function replaceLastByteRun(bytes: Uint8Array, text: string, replacement: string): void {
  const encoder = new TextEncoder();
  const sought = encoder.encode(text);
  const written = encoder.encode(replacement);
  if (sought.length !== written.length) return;
  for (let start = bytes.length - sought.length; start >= 0; start--) {
    if (sought.every((byte, index) => bytes[start + index] === byte)) {
      bytes.set(written, start);
      return;
    }
  }
}

/**
 * The finished file. The document information stands behind the pages and escapes the brackets of its texts, so the
 * last producer entry is its own, whatever the resume says.
 */
export function exportPdfBlob({ pdf }: PdfWriter): Blob {
  const bytes = new Uint8Array(pdf.output("arraybuffer"));
  replaceLastByteRun(bytes, `/Producer (jsPDF ${jsPDF.version})`, "/Producer (Word 16.0.0)");
  return new Blob([bytes], { type: "application/pdf" });
}
