/*
 * Produces a cover letter as PDF, Word file or clipboard text. All three start in readLetter,
 * which normalizes the content and resolves the theme, so they share the same parts. The PDF is
 * drawn from top to bottom on a flow whose y each step moves on, while the Word file is a list of
 * paragraphs with spacing after each. Both take their body from letterLines; the clipboard uses
 * the body paragraphs directly.
 */
import { AlignmentType } from "docx";
import type { ResumeContent } from "#lib/records/resume";
import { normalizeResumeDocument } from "../document";
import { buildDocxBlob } from "../docx/blocks";
import { type DocxRunOptions, directedParagraph, docxRun } from "../docx/text";
import { withoutEmojiDeep } from "../pdf/emoji";
import {
  applyLook,
  breakAtBars,
  drawWrappedText,
  openPageColumn,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { ensureThemeFontRegistered, lendMissingLetters, setBuiltinFont, setPdfFont } from "../pdf/fonts";
import { drawText } from "../pdf/text";
import {
  createPdfWriter,
  exportPdfBlob,
  finalizePdfMetadata,
  type PdfFontStyle,
  type PdfWriter,
  setPdfDrawColor,
} from "../pdf/writer";
import {
  buildCoverLetterParts,
  type CoverLetterHeaderLine,
  type CoverLetterParts,
  type LetterLine,
  letterLines,
} from "./parts";
import { type CoverLetterTheme, resolveCoverLetterTheme } from "./themes";

function readLetter(
  content: ResumeContent | null | undefined,
  preset?: string,
): { theme: CoverLetterTheme; parts: CoverLetterParts } {
  const theme = resolveCoverLetterTheme(preset);
  return { theme, parts: buildCoverLetterParts(normalizeResumeDocument(content), theme.layout) };
}

const MARGIN = 48;

function openLetter(writer: PdfWriter, { resumeTheme, pdfFont }: CoverLetterTheme): TextFlow {
  // A theme with a resumeTheme uses that theme's own font, the others a built-in one. The choice
  // must match the fonts prepared in renderCoverLetterPdf.
  const selectFont = (face: PdfFontStyle) =>
    resumeTheme ? setPdfFont(writer, resumeTheme, face) : setBuiltinFont(writer, pdfFont, face);
  return openPageColumn(writer, selectFont, { margin: MARGIN });
}

/** Leaves the column where the text below the title starts. */
function drawTitle(flow: TextFlow, title: string | null, theme: CoverLetterTheme): void {
  const { writer, x, width } = flow;
  // Without a title the column still moves down a little, so the first line does not start at the
  // very top.
  if (!title) {
    flow.y += 12;
    return;
  }
  const { titleRgb, titleAlign, ruleRgb } = theme;
  // drawText is given no font or colour, so the look has to be set on the writer before it.
  applyLook(flow, { face: "bold", size: 17, color: titleRgb, lineHeight: 17 });
  // Centred text is anchored at the middle of the column, 48 + 250 = 298 for a column of 500 that
  // starts at 48.
  drawText(writer, title, titleAlign === "center" ? x + width / 2 : x, flow.y, { align: titleAlign });
  if (theme.showTitleRule) {
    setPdfDrawColor(writer, ruleRgb);
    writer.pdf.line(x, flow.y + 10, x + width, flow.y + 10);
  }
  // The rule lies 10 below the title, and the text moves 8 further down to clear it.
  flow.y += theme.showTitleRule ? 38 : 30;
}

/**
 * The space after a line is kept beside its look; the colour is absent because it comes from the
 * theme.
 */
const headerLooks: Record<CoverLetterHeaderLine["role"], Omit<TextLook, "color"> & { after: number }> = {
  name: { face: "bold", size: 14, lineHeight: 18, after: 2 },
  headline: { size: 11, lineHeight: 15, after: 2 },
  contact: { size: 10, lineHeight: 14, after: 4 },
};

function drawHeader(flow: TextFlow, lines: CoverLetterHeaderLine[], theme: CoverLetterTheme): void {
  for (const { role, text } of lines) {
    // Takes the spacing out of the look, since the text functions do not know it.
    const { after, ...roleLook } = headerLooks[role];
    const look: TextLook = { ...roleLook, color: theme.bodyRgb, align: theme.headerAlign };
    // A contact line may hold several items joined by bars, and it should wrap between them rather
    // than inside one.
    drawWrappedText(flow, role === "contact" ? breakAtBars(flow, text, look) : text, look);
    flow.y += after;
  }
  // The gap before the body belongs to the header and is dropped with it.
  if (lines.length > 0) flow.y += 8;
}

function drawBody(flow: TextFlow, lines: readonly LetterLine[], theme: CoverLetterTheme): void {
  const look: TextLook = { size: 12, lineHeight: 17, color: theme.bodyRgb, align: "start", justify: true };
  for (const { text, isGreeting, isClosing } of lines) {
    // A blank line is pure space. With the 6 after the paragraph above, two paragraphs stand 21
    // apart.
    if (!text) {
      flow.y += 15;
      continue;
    }
    // Sets the closing off from above, whereas the Word file gives it more space below.
    if (isClosing) flow.y += 10;
    drawWrappedText(flow, text, { ...look, face: isGreeting ? "bold" : "normal" });
    flow.y += 6;
  }
}

export async function renderCoverLetterPdf(
  content: ResumeContent | null | undefined,
  title: string,
  preset?: string,
): Promise<Blob> {
  // Emoji are removed for the PDF only; the Word file and the clipboard text keep them.
  const { theme, parts } = readLetter(withoutEmojiDeep(content), preset);
  const writer = createPdfWriter(parts);
  finalizePdfMetadata(writer, title || "Cover Letter");
  // The fonts must be ready before openLetter and the first drawing. Only one of the two branches
  // is needed, as a letter uses either the theme's font or a built-in one.
  if (theme.resumeTheme) await ensureThemeFontRegistered(writer, theme.resumeTheme);
  else await lendMissingLetters(writer, theme.pdfFont, theme.pdfFont);
  const flow = openLetter(writer, theme);
  drawTitle(flow, parts.documentTitle, theme);
  drawHeader(flow, parts.headerLines, theme);
  drawBody(flow, letterLines(parts), theme);
  return exportPdfBlob(writer);
}

/**
 * In half-points, as Word counts: 13 pt, 11 pt and 10 pt.
 */
const headerSizes: Record<CoverLetterHeaderLine["role"], number> = { name: 26, headline: 22, contact: 20 };

export async function renderCoverLetterDocx(
  content: ResumeContent | null | undefined,
  _title: string,
  preset?: string,
): Promise<Blob> {
  const { theme, parts } = readLetter(content, preset);
  const { docxFont: font, titleHex, bodyHex: color, titleAlign, headerAlign } = theme;
  // The look is spread after font and body colour, so the title can bring a colour of its own. The
  // space after is in twips: 160 are 8 pt.
  const paragraph = (
    text: string,
    look: DocxRunOptions,
    alignment: (typeof AlignmentType)[keyof typeof AlignmentType],
    after: number,
  ) =>
    directedParagraph({ alignment, spacing: { after }, children: [docxRun(text, { font, color, ...look })] });
  const { documentTitle, headerLines } = parts;
  const lines = letterLines(parts);
  // The last header line gets 180 below it instead of 80, which parts the header from the body.
  // Blank lines of the letter become empty paragraphs.
  return buildDocxBlob({
    font,
    children: [
      ...(documentTitle
        ? [paragraph(documentTitle, { bold: true, size: 30, color: titleHex }, titleAlign, 160)]
        : []),
      ...headerLines.map(({ role, text }, index) =>
        paragraph(
          text,
          { bold: role === "name", size: headerSizes[role] },
          headerAlign,
          index === headerLines.length - 1 ? 180 : 80,
        ),
      ),
      ...lines.map(({ text, isGreeting, isClosing }) =>
        paragraph(text, { bold: isGreeting, size: 24 }, AlignmentType.BOTH, isClosing ? 220 : 170),
      ),
    ],
  });
}

/** The letter for the clipboard. */
export function coverLetterTextFor(content: ResumeContent | null | undefined, preset?: string): string {
  const { documentTitle, headerLines, bodyParagraphs } = readLetter(content, preset).parts;
  const head = [...(documentTitle ? [documentTitle] : []), ...headerLines.map(({ text }) => text)];
  // The blank line stands only between a header and a body, so a letter with just one of them has
  // no stray gap.
  const gap = head.length > 0 && bodyParagraphs.length > 0 ? [""] : [];
  return [...head, ...gap, ...bodyParagraphs].join("\n").trim();
}
