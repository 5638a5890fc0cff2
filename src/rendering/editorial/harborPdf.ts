/*
 * Draws a one-column PDF resume with a header, a profile, a timeline of roles and closing
 * sections. The pieces share one `TextFlow`: they start from `flow.y` and move it below what they
 * drew, so the calls in the builder must stay in reading order. `drawRoles` receives a measuring
 * and a drawing function for a role, and the two must use the same indent, looks and bullet style,
 * or the measured height no longer fits the drawn text.
 */
import type { ResumeDocument, ResumeRole } from "../document";
import { buildContactItems, closingSections, eachAlone, skillLines, summaryText } from "../documentLines";
import { type BulletStyle, DASH_BULLETS } from "../pdf/blocks";
import {
  applyLook,
  drawWrappedText,
  makeRoom,
  measureWrappedHeight,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { drawText, textWidth } from "../pdf/text";
import { currentPage, setPdfDrawColor, setPdfFillColor } from "../pdf/writer";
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
  openColumn,
  pdfBuilder,
} from "./columns";

const colors = {
  accent: [47, 108, 152],
  text: [24, 32, 39],
  muted: [98, 112, 122],
  panel: [236, 245, 250],
  timeline: [171, 202, 226],
} satisfies Record<string, Rgb>;

/**
 * The shapes take their colour from `looks.sectionTitle.color` and `looks.dates.color`, not from
 * `colors.accent`, so an accent passed in here also reaches the header rule, the title marks and
 * the timeline dots.
 */
function harborLooks(accent: Rgb = colors.accent) {
  return {
    name: { face: "bold", size: 26, color: colors.text, lineHeight: 26 },
    headline: { size: 11, color: colors.muted, lineHeight: 14 },
    contact: { size: 9, color: colors.text, lineHeight: 10, align: "right" },
    sectionTitle: { face: "bold", size: 11, color: accent, lineHeight: 24 },
    profile: { size: 10.5, color: colors.text, lineHeight: 14, align: "start" },
    dates: { face: "bold", size: 9, color: accent, lineHeight: 11 },
    title: { face: "bold", size: 13, color: colors.text, lineHeight: 15 },
    meta: { size: 10, color: colors.muted, lineHeight: 12 },
    bullet: { size: 10, color: colors.text, lineHeight: 12, align: "start" },
  } satisfies Record<string, TextLook>;
}

type HarborLooks = ReturnType<typeof harborLooks>;

const bullets: BulletStyle = { ...DASH_BULLETS, gap: 5 };

const PAGE_TOP = 56;
const FIRST_PAGE_TOP = 116;

/** Name and headline on the left, contact on the right. A header of more lines pushes the content down. */
function drawHeader(flow: TextFlow, document: ResumeDocument, looks: HarborLooks): void {
  const { writer, x } = flow;
  flow.y = 58;
  // `textWidth` gets no look, so it measures in the font that is set now; the name's look has to
  // be applied first.
  applyLook(flow, looks.name);
  // A name gets smaller before it is cut anywhere but at a blank or behind a hyphen.
  const widest = Math.max(...document.name.split(/(?<=-)| /).map((part) => textWidth(writer, part)));
  // The widest unbreakable part sets the size, between 16 and the look's 26. A part 300 wide gives
  // floor(26 * 266 / 300) = 23; one 500 wide gives 13, which is raised to 16.
  const size = Math.max(16, Math.min(looks.name.size, Math.floor((looks.name.size * 266) / widest)));
  drawWrappedText(flow, document.name, { ...looks.name, size }, { width: 266 });
  if (document.headline) drawWrappedText(flow, document.headline, looks.headline, { width: 266 });
  const rule = Math.max(96, flow.y - 2);
  setPdfDrawColor(writer, looks.sectionTitle.color);
  writer.pdf.setLineWidth(2);
  writer.pdf.line(x, rule, 194, rule);
  writer.pdf.setLineWidth(1);
  flow.y = 42;
  for (const { text } of buildContactItems(document)) {
    drawWrappedText(flow, text, looks.contact, { indent: 342 - x, width: 214 });
  }
  // The longer side of the header decides. With the rule at its minimum of 96, `rule + 20` is
  // exactly 116, the usual top.
  flow.y = Math.max(FIRST_PAGE_TOP, rule + 20, flow.y + 8);
}

function drawTitle(flow: TextFlow, title: string, looks: HarborLooks, firstBlock: number): void {
  // Asking for the title together with its first block keeps a title from standing alone at the
  // foot of a page.
  makeRoom(flow, 36 + firstBlock);
  flow.y += 8;
  fillBox(flow.writer, looks.sectionTitle.color, [flow.x, flow.y - 9, 8, 18], 4);
  applyLook(flow, looks.sectionTitle);
  drawText(flow.writer, title.toUpperCase(), flow.x + 20, flow.y + 3);
  flow.y += looks.sectionTitle.lineHeight;
}

function drawProfile(flow: TextFlow, summary: string, looks: HarborLooks): void {
  drawPanelText(flow, summary, looks.profile, {
    above: -10,
    below: 6,
    left: 20,
    right: 6,
    textTop: 10,
    padding: 12,
    margin: 10,
    paint: ([x, top, , height]) => fillBox(flow.writer, colors.panel, [x, top, 6, height], 3),
  });
}

/** A dot at the role's first line, and a line from there down to its last one, on each page that it takes. */
function drawTimeline(
  { writer, x, bottom }: TextFlow,
  from: { page: number; y: number },
  to: { page: number; y: number },
  accent: Rgb,
): void {
  const { pdf } = writer;
  pdf.setLineWidth(1.2);
  for (let page = from.page; page <= to.page; page++) {
    pdf.setPage(page);
    setPdfDrawColor(writer, colors.timeline);
    // A role from page 1 to 3 gets a line from its start to `bottom` on page 1, from 46 to
    // `bottom` on page 2, and from 46 to `to.y` on page 3.
    pdf.line(x + 4, page === from.page ? from.y + 2 : PAGE_TOP - 10, x + 4, page === to.page ? to.y : bottom);
  }
  pdf.setLineWidth(1);
  // Drawn after the line so that the dot lies on top of it; then the last page is selected again,
  // since the text goes on there.
  pdf.setPage(from.page);
  setPdfFillColor(writer, accent);
  pdf.circle(x + 4, from.y + 8, 3.2, "F");
  pdf.setPage(to.page);
}

function measureRole(flow: TextFlow, entry: ResumeRole, looks: HarborLooks): number {
  // The same 22 as the mark's width in `drawRole`, so that lines wrap here as they will when
  // drawn.
  return indented(flow, 22, () => {
    const dates = entry.dateRange ? measureWrappedHeight(flow, entry.dateRange, looks.dates) : 0;
    return 24 + dates + measureExperience(flow, entry, looks, bullets);
  });
}

function drawRole(flow: TextFlow, entry: ResumeRole, looks: HarborLooks, height: number): void {
  const { writer } = flow;
  // The dot stands between dates and title, or beside the title alone.
  const start = { page: currentPage(writer), y: entry.dateRange ? flow.y : flow.y - 12 };
  drawBesideMark(flow, { width: 22, height }, () => {
    if (entry.dateRange) {
      drawWrappedText(flow, entry.dateRange, looks.dates);
      flow.y += 4;
    }
    drawWrappedText(flow, entry.roleTitle || entry.companyName, looks.title);
    drawRoleText(flow, entry, looks, 4, bullets);
  });
  // Comes after the text because the end page and height are not known earlier.
  drawTimeline(flow, start, { page: currentPage(writer), y: flow.y - 8 }, looks.dates.color);
  flow.y += 8;
}

/** Airy, with the contact at the right edge and a timeline of roles. */
export const buildHarborPdf = pdfBuilder(harborLooks, (writer, document, looks) => {
  const flow = openColumn(writer, "helvetica", {
    x: 56,
    width: 500,
    y: FIRST_PAGE_TOP,
    laterPages: () => ({ y: PAGE_TOP }),
    foot: 48,
  });
  drawHeader(flow, document, looks);
  drawProfile(flow, summaryText(document), looks);
  drawRoles(flow, document, looks, { title: "Experience", drawTitle, measureRole, drawRole });
  const skills = { title: "Skills", entries: eachAlone(skillLines(document)) };
  drawLineSections(flow, [skills, ...closingSections(document)], looks, drawTitle);
});
