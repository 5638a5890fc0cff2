/*
 * Draws a PDF resume with a dark banner, a summary panel, roles with a date pill at the left,
 * skill cards and closing sections. The pieces share one `TextFlow` and move its `y` downwards, so
 * the builder's calls must stay in page order; `drawBanner` sets the `y` from which the rest goes
 * on. Banner and pills are filled before their text, so their heights are measured first, with the
 * same widths and looks as the drawing.
 */
import type { ResumeDocument, ResumeRole } from "../document";
import { buildContactItems, closingSections, skillLines, summaryText } from "../documentLines";
import {
  applyLook,
  breakAtBars,
  drawWrappedText,
  makeRoom,
  measureWrappedHeight,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { drawText, textWidth } from "../pdf/text";
import { currentPage, pageSize, setPdfDrawColor } from "../pdf/writer";
import type { Rgb } from "../presets";
import {
  drawBesideMark,
  drawLineSections,
  drawPanelText,
  drawRoles,
  drawRoleText,
  fillBox,
  indented,
  measureExperience,
  measurePanelText,
  openColumn,
  pdfBuilder,
  type TextPanel,
} from "./columns";

const colors = {
  accent: [61, 102, 148],
  banner: [34, 44, 58],
  name: [247, 249, 252],
  headline: [208, 220, 236],
  contact: [240, 244, 249],
  text: [24, 29, 36],
  muted: [106, 114, 126],
  panel: [238, 244, 250],
  titleRule: [202, 214, 228],
} satisfies Record<string, Rgb>;

function summitLooks(accent: Rgb = colors.accent) {
  return {
    name: { face: "bold", size: 24, color: colors.name, lineHeight: 26 },
    headline: { size: 12, color: colors.headline, lineHeight: 14 },
    contact: { size: 9, color: colors.contact, lineHeight: 11 },
    sectionTitle: { face: "bold", size: 9, color: accent, lineHeight: 18 },
    summary: { size: 10, color: colors.text, lineHeight: 13, align: "start" },
    pill: { face: "bold", size: 9, color: colors.name, lineHeight: 10, align: "center" },
    title: { face: "bold", size: 13, color: colors.text, lineHeight: 14 },
    meta: { size: 10, color: colors.muted, lineHeight: 12 },
    bullet: { size: 10, color: colors.text, lineHeight: 12, align: "start" },
    capability: { face: "bold", size: 9, color: accent, lineHeight: 12 },
  } satisfies Record<string, TextLook>;
}

type SummitLooks = ReturnType<typeof summitLooks>;

const PAGE_TOP = 56;
const FIRST_PAGE_TOP = 150;
/**
 * Leaves 26 between the pill, 98 wide, and the role's text. Measuring and drawing both use it, so
 * the text wraps alike in both.
 */
const ENTRY_INDENT = 124;

/** The dark head of the first page. It grows with its texts. */
function drawBanner(flow: TextFlow, document: ResumeDocument, looks: SummitLooks): void {
  const { writer } = flow;
  const { width } = pageSize(writer);
  const entries = buildContactItems(document).map(({ text }) => text);
  const contact = breakAtBars(flow, entries.join(" | "), looks.contact);
  // What a text takes beyond one line. A name on two lines adds 26, which moves headline, contact
  // and stripe from 76, 100 and 116 to 102, 126 and 142.
  const extraLines = (text: string, look: TextLook) =>
    measureWrappedHeight(flow, text, look) - look.lineHeight;
  const headlineY = 76 + extraLines(document.name, looks.name);
  const contactY = headlineY + 24 + extraLines(document.headline, looks.headline);
  const stripeY = contactY + 16 + extraLines(contact, looks.contact);
  // The fills must come before the texts, which they would otherwise hide; hence the positions are
  // worked out in advance.
  fillBox(writer, colors.banner, [0, 0, width, stripeY + 8]);
  fillBox(writer, looks.sectionTitle.color, [0, stripeY, width, 8]);
  const texts: [y: number, text: string, look: TextLook][] = [
    [48, document.name, looks.name],
    [headlineY, document.headline, looks.headline],
    [contactY, contact, looks.contact],
  ];
  for (const [y, text, look] of texts) {
    flow.y = y;
    if (text) drawWrappedText(flow, text, look);
  }
  // 116 is where the stripe stands when each text takes one line, giving 150; a stripe at 142
  // gives 176.
  flow.y = stripeY - 116 + FIRST_PAGE_TOP;
}

function drawTitle(flow: TextFlow, title: string, looks: SummitLooks, firstBlock: number): void {
  const { writer, x, width } = flow;
  makeRoom(flow, 34 + firstBlock);
  flow.y += 12;
  applyLook(flow, looks.sectionTitle);
  const text = title.toUpperCase();
  drawText(writer, text, x, flow.y);
  setPdfDrawColor(writer, colors.titleRule);
  writer.pdf.line(x + textWidth(writer, text) + 12, flow.y - 3, x + width, flow.y - 3);
  flow.y += looks.sectionTitle.lineHeight;
}

function drawSummary(flow: TextFlow, summary: string, looks: SummitLooks): void {
  const { writer } = flow;
  drawPanelText(flow, summary, looks.summary, {
    above: 0,
    below: 14,
    left: 20,
    right: 16,
    textTop: 40,
    padding: 52,
    margin: 16,
    // The strip and the heading lie on the panel, so they are painted after it. This heading does
    // not go through `drawTitle`.
    paint: ([x, top, width, height]) => {
      fillBox(writer, colors.panel, [x, top, width, height], 12);
      fillBox(writer, looks.sectionTitle.color, [x, top, 10, height], 6);
      applyLook(flow, looks.sectionTitle);
      drawText(writer, "EXECUTIVE SUMMARY", x + 20, top + 22);
    },
  });
}

/** What the pill beside a role says. */
const pillText = (entry: ResumeRole) => entry.dateRange || "Experience";

function measurePill(flow: TextFlow, entry: ResumeRole, looks: SummitLooks): number {
  // The text wraps at 78, and 16 is added around it: one line of 10 gives 26, two give 36.
  return measureWrappedHeight(flow, pillText(entry), looks.pill, { width: 78 }) + 16;
}

function measureRole(flow: TextFlow, entry: ResumeRole, looks: SummitLooks): number {
  const textHeight = indented(flow, ENTRY_INDENT, () => measureExperience(flow, entry, looks));
  // The taller side counts. A pill of 26 beside text of 60 gives max(26, 74) + 20 = 94; a pill of
  // 46 beside text of 20 gives 66.
  return Math.max(measurePill(flow, entry, looks), textHeight + 14) + 20;
}

function drawRole(flow: TextFlow, entry: ResumeRole, looks: SummitLooks): void {
  const { writer, x, y: top } = flow;
  const pillHeight = measurePill(flow, entry, looks);
  fillBox(writer, looks.sectionTitle.color, [x, top - 10, 98, pillHeight], 12);
  flow.y = top + 6;
  drawWrappedText(flow, pillText(entry), looks.pill, { indent: 10, width: 78 });
  // Drawing the pill's text moved `flow.y`; the role's text has to start from the top again.
  flow.y = top;
  drawBesideMark(flow, { width: ENTRY_INDENT, height: pillHeight }, () => {
    drawWrappedText(flow, entry.roleTitle || entry.companyName, looks.title);
    drawRoleText(flow, entry, looks, 3);
  });
  flow.y += 8;
}

/** Each skill line on its own pale card; neighbouring cards overlap and read as one panel. */
function drawCapabilities(flow: TextFlow, lines: readonly string[], looks: SummitLooks): void {
  if (lines.length === 0) return;
  // Page and bottom edge of the card painted last. If that card ends at 300 and the next starts at
  // 296 on the same page, the joint runs from 290 to 306, 10 into each card. After a page break
  // the pages differ and no joint is drawn.
  let joinsAt: { page: number; y: number } | undefined;
  const card: TextPanel = {
    above: -6,
    below: 2,
    left: 14,
    right: 26,
    textTop: 20,
    padding: 26,
    margin: 12,
    paint([x, top, width, height]) {
      const page = currentPage(flow.writer);
      fillBox(flow.writer, colors.panel, [x, top, width, height], 10);
      // Fills the notches between the round corners, clear of both texts.
      if (joinsAt?.page === page)
        fillBox(flow.writer, colors.panel, [x, joinsAt.y - 10, width, top - joinsAt.y + 20]);
      joinsAt = { page, y: top + height };
    },
  };
  // The list is not empty here, so `lines[0]` exists. Its height is measured with the same `card`
  // settings that draw it.
  drawTitle(flow, "Capabilities", looks, measurePanelText(flow, lines[0]!, looks.capability, card));
  for (const line of lines) drawPanelText(flow, line, looks.capability, card);
}

/** A dark banner, then a date pill beside every role. */
export const buildSummitPdf = pdfBuilder(summitLooks, (writer, document, looks) => {
  const flow = openColumn(writer, "helvetica", {
    x: 48,
    width: 516,
    y: FIRST_PAGE_TOP,
    laterPages: () => ({ y: PAGE_TOP }),
    foot: 46,
  });
  drawBanner(flow, document, looks);
  drawSummary(flow, summaryText(document), looks);
  drawRoles(flow, document, looks, { title: "Professional Experience", drawTitle, measureRole, drawRole });
  drawCapabilities(flow, skillLines(document), looks);
  drawLineSections(flow, closingSections(document), looks, drawTitle);
});
