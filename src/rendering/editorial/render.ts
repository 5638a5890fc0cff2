/*
 * Offers a PDF and a DOCX function per layout, which turn an application result into a Blob. Two
 * factories cover the common path: prepare the document, turn the user's overrides into a style
 * and hand both to the layout's builder. In the PDF factory one writer passes through font
 * loading, drawing, metadata and export in that order. The Beacon PDF stands apart, with its own
 * preparation and fonts.
 */
import type { ApplicationResult } from "#lib/records/applications";
import type { StyleOverrides } from "#lib/records/renderConfig";
import type { PdfBuiltinFont } from "#lib/resume/renderConfig";
import { prepareResumeForExport, type ResumeDocument } from "../document";
import { buildDocxBlob, type DocxContent } from "../docx/blocks";
import { lendMissingLetters } from "../pdf/fonts";
import { createPdfWriter, exportPdfBlob, finalizePdfMetadata, type PdfWriter } from "../pdf/writer";
import { type DocxStyle, docxStyleFromOverrides } from "../styleOverrides";
import { buildAuroraDocx } from "./auroraDocx";
import { buildAuroraPdf } from "./auroraPdf";
import { prepareBeaconDocument } from "./beaconDocument";
import { beaconDocxContent } from "./beaconDocx";
import { buildBeaconPdf, registerBeaconFonts } from "./beaconPdf";
import { buildHarborDocx } from "./harborDocx";
import { buildHarborPdf } from "./harborPdf";
import { buildLedgerDocx } from "./ledgerDocx";
import { buildLedgerPdf } from "./ledgerPdf";
import { buildSummitDocx } from "./summitDocx";
import { buildSummitPdf } from "./summitPdf";

type Render = (result: ApplicationResult, title: string, overrides?: StyleOverrides) => Promise<Blob>;

type BuildPdf = (document: ResumeDocument, style: DocxStyle, writer: PdfWriter) => PdfWriter;

function pdfRenderer(build: BuildPdf, font: PdfBuiltinFont): Render {
  return async (result, title, overrides) => {
    const document = prepareResumeForExport(result);
    const writer = createPdfWriter(document);
    // Awaited before the build, since the text is measured and drawn there and the letters have to
    // be available by then.
    await lendMissingLetters(writer, font, font);
    // The returned writer is ignored; the builder has to draw into the one it is given, because
    // that is the one exported.
    build(document, docxStyleFromOverrides(overrides), writer);
    finalizePdfMetadata(writer, title);
    return exportPdfBlob(writer);
  };
}

type BuildDocx = (document: ResumeDocument, style: DocxStyle) => DocxContent;

/**
 * `prepare` defaults to the common preparation; Beacon passes its own. The title is accepted to
 * match `Render` but goes unused here.
 */
function docxRenderer(build: BuildDocx, prepare = prepareResumeForExport): Render {
  return async (result, _title, overrides) =>
    buildDocxBlob(build(prepare(result), docxStyleFromOverrides(overrides)));
}

export const renderAuroraPdf = pdfRenderer(buildAuroraPdf, "helvetica");
/**
 * The font is the one the builder opens its columns with: "helvetica" for Harbor and Summit,
 * "times" for Ledger.
 */
export const renderHarborPdf = pdfRenderer(buildHarborPdf, "helvetica");
export const renderLedgerPdf = pdfRenderer(buildLedgerPdf, "times");
export const renderSummitPdf = pdfRenderer(buildSummitPdf, "helvetica");

export const renderBeaconPdf: Render = async (result, title, overrides) => {
  const document = prepareBeaconDocument(result);
  const writer = createPdfWriter(document);
  finalizePdfMetadata(writer, title);
  await registerBeaconFonts(writer);
  return exportPdfBlob(buildBeaconPdf(document, writer, docxStyleFromOverrides(overrides)));
};

export const renderAuroraDocx = docxRenderer(buildAuroraDocx);
export const renderHarborDocx = docxRenderer(buildHarborDocx);
export const renderLedgerDocx = docxRenderer(buildLedgerDocx);
export const renderSummitDocx = docxRenderer(buildSummitDocx);
export const renderBeaconDocx = docxRenderer(beaconDocxContent, prepareBeaconDocument);
