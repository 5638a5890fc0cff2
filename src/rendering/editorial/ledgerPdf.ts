/*
 * Draws a PDF resume on tinted pages, with the skills in a narrow left column and the other
 * sections to its right. The columns are drawn one after the other, not page by page: the skills
 * go first and may add pages, then the builder returns to page 1 and runs the main column
 * alongside. The header reports how far it overran its usual height, and both columns start lower
 * by that amount.
 */
import type { ResumeDocument, ResumeRole } from "../document";
import { buildContactItems, closingSections, skillLines, summaryText } from "../documentLines";
import { drawOpposite } from "../pdf/blocks";
import {
  applyLook,
  drawWrappedText,
  makeRoom,
  measureWrappedHeight,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { drawText, textWidth } from "../pdf/text";
import { type PdfWriter, pageSize, setPdfDrawColor } from "../pdf/writer";
import type { Rgb } from "../presets";
import {
  drawLineSections,
  drawRoles,
  drawRoleText,
  fillBox,
  measureExperience,
  openColumn,
  pdfBuilder,
} from "./columns";

const colors = {
  accent: [95, 72, 52],
  text: [36, 32, 30],
  muted: [108, 99, 90],
  paper: [246, 242, 236],
  titleRule: [197, 183, 170],
} satisfies Record<string, Rgb>;

const LEFT = 48;
const RIGHT = 564;
const DIVIDER = 224;
const BESIDE_RAIL = { x: 248, width: RIGHT - 248 };
const PAGE_TOP = 58;

function ledgerLooks(accent: Rgb = colors.accent) {
  return {
    name: { face: "bold", size: 24, color: colors.text, lineHeight: 24 },
    headline: { face: "italic", size: 11, color: colors.muted, lineHeight: 13 },
    contact: { size: 9, color: colors.text, lineHeight: 10, align: "right" },
    railHeading: { face: "bold", size: 8, color: accent, lineHeight: 12 },
    railLine: { size: 8.5, color: colors.text, lineHeight: 10 },
    sectionTitle: { face: "bold", size: 10, color: accent, lineHeight: 18 },
    profile: { size: 10, color: colors.text, lineHeight: 12, align: "start", justify: true },
    title: { face: "bold", size: 13, color: colors.text, lineHeight: 15 },
    dates: { face: "italic", size: 9, color: accent, lineHeight: 15 },
    meta: { size: 10, color: colors.muted, lineHeight: 12 },
    bullet: { size: 10, color: colors.text, lineHeight: 12, align: "start" },
  } satisfies Record<string, TextLook>;
}

type LedgerLooks = ReturnType<typeof ledgerLooks>;

/**
 * Fills the whole page, so it has to come first on a page; it would hide whatever was drawn there
 * before.
 */
function paintPaper(writer: PdfWriter): void {
  const { width, height } = pageSize(writer);
  fillBox(writer, colors.paper, [0, 0, width, height]);
}

/** Returns how much lower than usual everything stands because the header has more lines than usual. */
function drawHeader(writer: PdfWriter, document: ResumeDocument, looks: LedgerLooks): number {
  const header = openColumn(writer, "times", {
    x: LEFT,
    width: RIGHT - LEFT,
    y: 56,
    laterPages: () => ({}),
    foot: 0,
  });
  drawWrappedText(header, document.name, looks.name, { width: 282 });
  if (document.headline) {
    header.y -= 8;
    drawWrappedText(header, document.headline, looks.headline, { width: 282 });
  }
  const nameEnd = header.y;
  header.y = 44;
  for (const { text } of buildContactItems(document)) {
    drawWrappedText(header, text, looks.contact, { indent: 354 - LEFT, width: 210 });
  }
  // The rule sits under the longer side, at 88 or lower. If the contact entries end at 104 and the
  // name above 98, the rule is at 98 and the result is 10, which moves the skills from 116 to 126
  // and the main column from 118 to 128.
  const rule = Math.max(88, nameEnd, header.y - 6);
  setPdfDrawColor(writer, looks.sectionTitle.color);
  for (const y of [rule, rule + 4]) writer.pdf.line(LEFT, y, RIGHT, y);
  return rule - 88;
}

/** The narrow column of skills, on as many pages as it needs. */
function drawSkillsRail(writer: PdfWriter, lines: readonly string[], top: number, looks: LedgerLooks): void {
  const { height } = pageSize(writer);
  const drawDivider = (from: number) => {
    setPdfDrawColor(writer, looks.sectionTitle.color);
    writer.pdf.line(DIVIDER, from, DIVIDER, height - 46);
  };
  const rail = openColumn(writer, "times", {
    x: LEFT,
    width: 154,
    y: top,
    laterPages: () => ({ y: PAGE_TOP }),
    foot: 52,
    // Pages added by this column need their own paper and divider. Page 1 got its paper in the
    // builder, and its divider starts at `top - 12`, below the header.
    paintPage: () => {
      paintPaper(writer);
      drawDivider(46);
    },
  });
  // Drawn before the check for lines, so the divider stands even with no skills.
  drawDivider(top - 12);
  if (lines.length === 0) return;
  drawWrappedText(rail, "SKILLS", looks.railHeading);
  for (const line of lines) {
    drawWrappedText(rail, line, looks.railLine);
    rail.y += 2;
  }
}

function drawTitle(flow: TextFlow, title: string, looks: LedgerLooks, firstBlock: number): void {
  makeRoom(flow, 30 + firstBlock);
  flow.y += 6;
  applyLook(flow, looks.sectionTitle);
  const text = title.toUpperCase();
  drawText(flow.writer, text, flow.x, flow.y);
  setPdfDrawColor(flow.writer, colors.titleRule);
  // The rule starts at least 82 from the column's left edge, so rules behind short titles line up;
  // a title 100 wide pushes it to 108. The width is right because `applyLook` has set the title's
  // font above.
  const ruleStart = flow.x + Math.max(82, textWidth(flow.writer, text) + 8);
  flow.writer.pdf.line(ruleStart, flow.y - 2, RIGHT, flow.y - 2);
  flow.y += looks.sectionTitle.lineHeight;
}

function drawRole(flow: TextFlow, entry: ResumeRole, looks: LedgerLooks): void {
  drawOpposite(
    flow,
    { text: entry.roleTitle || entry.companyName, look: looks.title },
    { text: entry.dateRange, look: looks.dates },
  );
  drawRoleText(flow, entry, looks, 2);
  flow.y += 8;
}

function measureRole(flow: TextFlow, entry: ResumeRole, looks: LedgerLooks): number {
  return 18 + (entry.dateRange ? 14 : 0) + measureExperience(flow, entry, looks);
}

/** Serifs on warm paper, with the skills in a narrow column of their own. */
export const buildLedgerPdf = pdfBuilder(ledgerLooks, (writer, document, looks) => {
  paintPaper(writer);
  const shift = drawHeader(writer, document, looks);
  drawSkillsRail(writer, skillLines(document), 116 + shift, looks);
  // Pages up to this count have the skills column at their left. If it ends on page 2, pages 1 and
  // 2 keep the main column at 248, 316 wide; from page 3 it starts at 56 and is 500 wide.
  const railPages = writer.pdf.getNumberOfPages();
  // Without this the main column would start on the last page of skills.
  writer.pdf.setPage(1);
  const flow = openColumn(writer, "times", {
    ...BESIDE_RAIL,
    y: 118 + shift,
    laterPages: (page) => ({ ...(page <= railPages ? BESIDE_RAIL : { x: 56, width: 500 }), y: PAGE_TOP }),
    foot: 52,
    paintPage: () => paintPaper(writer),
  });
  const summary = summaryText(document);
  if (summary) {
    // The whole summary and the 8 below it count as the first block, so title and summary ask for
    // room as one piece.
    drawTitle(flow, "Profile", looks, measureWrappedHeight(flow, summary, looks.profile) + 8);
    drawWrappedText(flow, summary, looks.profile);
    flow.y += 8;
  }
  drawRoles(flow, document, looks, { title: "Experience", drawTitle, measureRole, drawRole });
  drawLineSections(flow, closingSections(document), looks, drawTitle);
});
