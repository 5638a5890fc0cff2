import { RIGHT_TO_LEFT_MARK } from "../direction";
import type { Rgb } from "../presets";
import { drawText, type PdfAlign, textWidth, wrapText } from "./text";
import { currentPage, type PdfFontStyle, type PdfWriter, pageSize, setPdfTextColor } from "./writer";

/** How a text is set. */
export interface TextLook {
  face?: PdfFontStyle;
  size: number;
  color: Rgb;
  lineHeight: number;
  /** "start" is for prose: it begins at the right edge where its script does. */
  align?: PdfAlign | "start";
  /** Spreads every line but a paragraph's last over the width. */
  justify?: boolean;
}

/** A column of text that goes on on the next page. */
export interface TextFlow {
  writer: PdfWriter;
  selectFont(face: PdfFontStyle): void;
  x: number;
  width: number;
  /** Baseline of the next line. */
  y: number;
  /** The lowest baseline of a page. */
  bottom: number;
  /** Paints what stands behind the text of a page that this column added. */
  paintPage?(): void;
  /** Places the column on the page it went on to. */
  enterPage(flow: TextFlow): void;
}

/** A column between even margins. On every page it begins at the same height. */
export function openPageColumn(
  writer: PdfWriter,
  selectFont: TextFlow["selectFont"],
  { margin, top = margin }: { margin: number; top?: number },
): TextFlow {
  const { width, height } = pageSize(writer);
  return {
    writer,
    selectFont,
    x: margin,
    width: width - 2 * margin,
    y: top,
    bottom: height - margin,
    enterPage: (flow) => {
      flow.y = top;
    },
  };
}

/** Which part of the column's width a text takes. */
export interface TextSpan {
  indent?: number;
  width?: number;
}

export function applyLook(
  { writer, selectFont }: TextFlow,
  { face = "normal", size, color }: TextLook,
): void {
  selectFont(face);
  writer.pdf.setFontSize(size);
  setPdfTextColor(writer, color);
}

export function nextPage(flow: TextFlow): void {
  const { pdf } = flow.writer;
  const page = currentPage(flow.writer);
  if (page < pdf.getNumberOfPages()) pdf.setPage(page + 1);
  else {
    pdf.addPage();
    flow.paintPage?.();
  }
  flow.enterPage(flow);
}

/** No page offers more than this much less than its lowest baseline. */
const LARGEST_TOP = 75;
/** A title and a few lines. */
const START_OF_LONG_BLOCK = 120;

/** Moves on to the next page unless this one has room for so much. What no page can hold starts where it is. */
export function makeRoom(flow: TextFlow, height: number): void {
  const needed = height > flow.bottom - LARGEST_TOP ? START_OF_LONG_BLOCK : height;
  if (flow.y + needed > flow.bottom) nextPage(flow);
}

/** How many lines of a paragraph stay on a page with room for some: never one alone here or on the next page. */
function linesBeforeBreak(count: number, fitting: number): number {
  if (fitting >= count) return count;
  const staying = Math.min(fitting, count - 2);
  return staying < 2 ? 0 : staying;
}

/** The room that a paragraph of so many lines needs to start on a page. */
export function startHeight(count: number, lineHeight: number): number {
  return (count <= 3 ? count : 2) * lineHeight;
}

/** Lines of one paragraph, in the look that was applied last. */
export function drawLines(
  flow: TextFlow,
  lines: readonly string[],
  { lineHeight, align: wanted = "left", justify = false }: TextLook,
  { indent = 0, width = flow.width - indent }: TextSpan = {},
): void {
  const breakAfter = (index: number) => {
    const fitting = Math.max(0, Math.floor((flow.bottom - flow.y) / lineHeight) + 1);
    return index + linesBeforeBreak(lines.length - index, fitting);
  };
  let pageEnd = breakAfter(0);
  lines.forEach((line, index) => {
    if (index === pageEnd) {
      nextPage(flow);
      pageEnd = breakAfter(index);
    }
    const align = wanted !== "start" ? wanted : line.startsWith(RIGHT_TO_LEFT_MARK) ? "right" : "left";
    const start = flow.x + indent;
    const x = { left: start, center: start + width / 2, right: start + width }[align];
    const spread = justify && index < lines.length - 1;
    drawText(flow.writer, line, x, flow.y, { align, fillWidth: spread ? width : undefined });
    flow.y += lineHeight;
  });
}

export function drawWrappedText(flow: TextFlow, text: string, look: TextLook, span: TextSpan = {}): void {
  const { indent = 0, width = flow.width - indent } = span;
  applyLook(flow, look);
  for (const paragraph of text.split("\n")) {
    drawLines(flow, wrapText(flow.writer, paragraph, width), look, span);
  }
}

export function measureWrappedHeight(
  flow: TextFlow,
  text: string,
  look: TextLook,
  { indent = 0, width = flow.width - indent }: TextSpan = {},
): number {
  applyLook(flow, look);
  return wrapText(flow.writer, text, width).length * look.lineHeight;
}

/** The room that a text needs to start on a page. */
export function measureTextStart(flow: TextFlow, text: string, look: TextLook, span?: TextSpan): number {
  const height = measureWrappedHeight(flow, text, look, span);
  return startHeight(Math.round(height / look.lineHeight), look.lineHeight);
}

/** Entries with bars between them, cut into lines between two entries rather than inside one. */
export function breakAtBars(flow: TextFlow, text: string, look: TextLook): string {
  applyLook(flow, look);
  const [first, ...entries] = text.split(" | ");
  const lines = [first];
  for (const entry of entries) {
    const longer = `${lines.at(-1)} | ${entry}`;
    if (textWidth(flow.writer, longer) <= flow.width) lines[lines.length - 1] = longer;
    else lines.push(entry);
  }
  return lines.join("\n");
}
