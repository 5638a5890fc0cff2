import { bytesToBase64 } from "#client/base64";
import { getResumeFont, type PdfBuiltinFont, type ResumeFont } from "#lib/resume/renderConfig";
import type { ResumeTheme } from "../presets";
import { ticketFor } from "./fontFiles";
import { type FontFaces, readShippedFont, type ShippedFontId } from "./shippedFonts";
import { missingLetters } from "./text";
import type { PdfFontStyle, PdfWriter } from "./writer";

export function hasPdfFontStyle({ pdf }: PdfWriter, family: string, style: PdfFontStyle): boolean {
  return pdf.getFontList()[family]?.includes(style) ?? false;
}

/** Whether a family has both faces and can measure a word in them. */
export function probePdfFont(writer: PdfWriter, family: string): boolean {
  const { pdf } = writer;
  const current = pdf.getFont();
  try {
    return (["normal", "bold"] as const).every((style) => {
      if (!hasPdfFontStyle(writer, family, style)) return false;
      pdf.setFont(family, style);
      const width = pdf.getTextWidth("Resume");
      return Number.isFinite(width) && width > 0;
    });
  } catch {
    return false;
  } finally {
    pdf.setFont(current.fontName, current.fontStyle);
  }
}

/** Files of other kinds (collections, OpenType) cannot be embedded. */
function isTrueTypePath(path: string): boolean {
  return /\.ttf$/i.test(path.trim());
}

export async function readFontFileBase64(path: string): Promise<string | null> {
  const readFile = globalThis.window?.kestrova?.readFile;
  if (!isTrueTypePath(path) || !readFile) return null;
  try {
    return bytesToBase64(await readFile(path));
  } catch {
    // The font is not installed: the next candidate is tried.
    return null;
  }
}

export async function readFirstFontFile(paths: readonly string[]): Promise<string | null> {
  for (const path of paths) {
    const file = await readFontFileBase64(path);
    if (file) return file;
  }
  return null;
}

export function windowsFontCandidates({ windows }: ResumeFont): { regular: string[]; bold: string[] } {
  if (!windows) return { regular: [], bold: [] };
  return {
    regular: [windows.regular, ...(windows.regularAlternates ?? [])].filter(isTrueTypePath),
    bold: [windows.bold, ...(windows.boldAlternates ?? [])].filter(isTrueTypePath),
  };
}

const faceFileNames: Record<PdfFontStyle, string> = { normal: "regular", bold: "bold", italic: "italic" };

function addFaces({ pdf }: PdfWriter, family: string, faces: FontFaces): void {
  for (const [style, file] of Object.entries(faces) as [PdfFontStyle, string][]) {
    const fileName = `${family}-${faceFileNames[style]}.ttf`;
    pdf.addFileToVFS(fileName, ticketFor(file));
    pdf.addFont(fileName, family, style);
  }
}

function registerFaces(writer: PdfWriter, family: string, faces: FontFaces): boolean {
  try {
    addFaces(writer, family, faces);
  } catch {
    return false;
  }
  return probePdfFont(writer, family);
}

export async function registerFontPair(
  writer: PdfWriter,
  regularPaths: readonly string[],
  boldPaths: readonly string[],
  family: string,
): Promise<boolean> {
  const [normal, bold] = await Promise.all([readFirstFontFile(regularPaths), readFirstFontFile(boldPaths)]);
  return normal !== null && bold !== null && registerFaces(writer, family, { normal, bold });
}

function registerWindowsFont(writer: PdfWriter, font: ResumeFont, family: string): Promise<boolean> {
  const { regular, bold } = windowsFontCandidates(font);
  return registerFontPair(writer, regular, bold, family);
}

/** Open fonts of the same width or look, by resume font; the second one knows more alphabets. */
const lookalikes: Partial<Record<string, ShippedFontId[]>> = {
  calibri: ["carlito"],
  segoeUi: ["notoSans"],
  arial: ["arimo"],
  verdana: ["notoSans"],
  cambria: ["caladea", "tinos"],
  georgia: ["gelasio", "tinos"],
};

/** Latin, Greek, Cyrillic and Hebrew letters, and the punctuation and currencies that go with them. */
const commonLetters = /[\u0080-\u052f\u0590-\u05ff\u1d00-\u218f]/;

function lettersMissingIn(writer: PdfWriter, family: string, letters: string): string {
  const { pdf } = writer;
  const current = pdf.getFont();
  pdf.setFont(family, "normal");
  const missing = missingLetters(writer, letters);
  pdf.setFont(current.fontName, current.fontStyle);
  return missing;
}

async function registerLookalike(writer: PdfWriter, font: ResumeFont): Promise<boolean> {
  const candidates = lookalikes[font.id] ?? lookalikes[font.windowsFallbackId ?? ""] ?? [];
  let usable = false;
  for (const id of candidates) {
    usable = registerFaces(writer, font.pdfFamily, await readShippedFont(id));
    if (usable && !commonLetters.test(lettersMissingIn(writer, font.pdfFamily, writer.letters))) break;
  }
  return usable;
}

/**
 * Finds files for a resume font, in this order: its own, those of its stand-in among the system's fonts, and an open
 * font that looks like it. False leaves the layout to the PDF's built-in fonts.
 */
export async function ensurePdfFontRegistered(writer: PdfWriter, font: ResumeFont): Promise<boolean> {
  const { pdfFamily: family, windowsFallbackId } = font;
  if (writer.fontStatus.get(family)) return true;
  if (!writer.fontStatus.has(family) && probePdfFont(writer, family)) {
    writer.fontStatus.set(family, true);
    return true;
  }
  const fallback =
    windowsFallbackId && windowsFallbackId !== font.id ? getResumeFont(windowsFallbackId) : undefined;
  const registered =
    (await registerWindowsFont(writer, font, family)) ||
    (fallback !== undefined && (await registerWindowsFont(writer, fallback, family))) ||
    (await registerLookalike(writer, font));
  writer.fontStatus.set(family, registered);
  return registered;
}

/** The open fonts with the widths of the built-in ones, best first. */
const builtinStandIns: Record<PdfBuiltinFont, ShippedFontId[]> = {
  helvetica: ["arimo", "tinos"],
  times: ["tinos", "arimo"],
};

/**
 * Fonts for what the document's own font lacks. Where several stand in a row, the next one helps out when a file cannot
 * be loaded. Signs come last: the fonts above have the most common ones.
 */
const lendersLike = (like: PdfBuiltinFont): [letters: RegExp, fonts: ShippedFontId[]][] => [
  [commonLetters, builtinStandIns[like]],
  [/[\u0530-\u058f]/, ["notoSansArmenian"]],
  [/[\u10a0-\u10ff\u1c90-\u1cbf]/, ["notoSansGeorgian"]],
  [/[\u0600-\u06ff]/, ["notoSansArabic"]],
  [/[\u2e80-\uabff\uf900-\uffef]/, ["droidSansFallback"]],
  [/[\u1100-\u11ff\u3130-\u318f\uac00-\ud7af]/, ["nanumGothic", "droidSansFallback"]],
  [/[\u2000-\u2bff]/, ["dejaVuSans"]],
];

/** The scripts of India and South-East Asia. Some fonts have their letters, but set one by one they spell other words. */
const SHAPED_LETTERS = /[\u0900-\u109f\u1780-\u17ff]/g;

const shippedFamily = (id: ShippedFontId) => `KV-shipped-${id}`;

/** Lets the first of the fonts that can be loaded lend its letters, and returns its family. */
async function lendShippedFont(writer: PdfWriter, fonts: readonly ShippedFontId[]): Promise<string | null> {
  const { pdf, lenders } = writer;
  for (const id of fonts) {
    const faces = await readShippedFont(id);
    if (!faces.normal) continue;
    const family = shippedFamily(id);
    addFaces(writer, family, faces);
    const current = pdf.getFont();
    for (const style of ["normal", "bold", "italic"] as const) {
      pdf.setFont(family, hasPdfFontStyle(writer, family, style) ? style : "normal");
      lenders[style].push(pdf.getFont());
    }
    pdf.setFont(current.fontName, current.fontStyle);
    return family;
  }
  return null;
}

/**
 * Loads fonts for those letters of the document that a family lacks; `like` tells what they should look like. Signs that
 * no font has are left out, but a document without some of its letters would be wrong and look finished.
 */
export async function lendMissingLetters(
  writer: PdfWriter,
  family: string,
  like: PdfBuiltinFont,
): Promise<void> {
  let missing = lettersMissingIn(writer, family, writer.letters);
  for (const [letters, fonts] of lendersLike(like)) {
    const lender = letters.test(missing) && (await lendShippedFont(writer, fonts));
    if (lender) missing = lettersMissingIn(writer, lender, missing);
  }
  const unjoined = writer.letters.match(SHAPED_LETTERS)?.join("") ?? "";
  const lost = (unjoined || missing).match(/\p{L}/gu)?.slice(0, 10).join("");
  if (lost) throw new Error(`The letters "${lost}" cannot be printed as PDF. Please export as DOCX instead.`);
}

/** A document that needs more letters than a built-in font has is set in its stand-in as a whole. */
export function setBuiltinFont(
  writer: PdfWriter,
  font: PdfBuiltinFont,
  style: PdfFontStyle = "normal",
): void {
  const standIns = builtinStandIns[font].map(shippedFamily);
  const family = standIns.find((standIn) => hasPdfFontStyle(writer, standIn, "normal")) ?? font;
  writer.pdf.setFont(family, hasPdfFontStyle(writer, family, style) ? style : "normal");
}

export async function ensureThemeFontRegistered(writer: PdfWriter, theme: ResumeTheme): Promise<boolean> {
  const font = getResumeFont(theme.fontId);
  const registered = font !== undefined && (await ensurePdfFontRegistered(writer, font));
  const family = registered ? theme.pdfFontFamily : theme.pdfBuiltinFallback;
  await lendMissingLetters(writer, family, theme.pdfBuiltinFallback);
  return registered;
}

/** Selects the theme's font for the next text; embedded families have no italics and stay upright. */
export function setPdfFont(writer: PdfWriter, theme: ResumeTheme, style: PdfFontStyle = "normal"): void {
  const { fontStatus, pdf } = writer;
  const family = theme.pdfFontFamily;
  if (!fontStatus.has(family)) fontStatus.set(family, probePdfFont(writer, family));
  if (!fontStatus.get(family)) setBuiltinFont(writer, theme.pdfBuiltinFallback, style);
  else pdf.setFont(family, hasPdfFontStyle(writer, family, style) ? style : "normal");
}
