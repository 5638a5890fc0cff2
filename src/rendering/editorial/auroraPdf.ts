/*
 * Draws a resume with a coloured rail at the left and the main column beside it. Two text flows
 * share one writer, each with its own `y`: the main flow sets name and headline, the rail then
 * runs to its end, and the main flow resumes on page one. The number of pages that the rail took
 * decides how wide the main column is on later pages. Looks are built once from the accent and
 * passed to each drawing function, while measuring functions tell the shared column code when a
 * block must move to a new page.
 */
import type { ResumeDocument, ResumeRole } from "../document";
import {
  buildContactItems,
  certificationLines,
  closingSections,
  skillLines,
  summaryText,
} from "../documentLines";
import { drawOpposite } from "../pdf/blocks";
import { applyLook, drawWrappedText, makeRoom, type TextFlow, type TextLook } from "../pdf/flow";
import { drawText, textWidth } from "../pdf/text";
import { type PdfWriter, pageSize, setPdfDrawColor } from "../pdf/writer";
import type { Rgb } from "../presets";
import {
  drawLineSections,
  drawPanelText,
  drawRoles,
  drawRoleText,
  fillBox,
  measureExperience,
  openColumn,
  pdfBuilder,
} from "./columns";

const colors = {
  accent: [24, 57, 102],
  body: [28, 33, 43],
  muted: [104, 112, 126],
  railHeading: [204, 220, 240],
  railText: [245, 248, 252],
  railStripe: [48, 86, 136],
  railDivider: [78, 118, 168],
  titleRule: [196, 208, 226],
  profileBox: [236, 242, 249],
} satisfies Record<string, Rgb>;

/**
 * The rail's text ends at 24 + 134 = 158, which leaves 14 before the stripe at 172. The main
 * column starts at 222, so it stands 40 clear of the rail's edge.
 */
const RAIL_WIDTH = 182;
const FIRST_BASELINE = 56;

/**
 * The default applies only to `undefined`, which is what `pdfBuilder` passes when the user has set
 * no accent. Name, section titles and dates follow the accent; the rail's text colours do not.
 */
function auroraLooks(accent: Rgb = colors.accent) {
  return {
    name: { face: "bold", size: 26, color: accent, lineHeight: 28 },
    headline: { size: 13, color: colors.muted, lineHeight: 16 },
    sectionTitle: { face: "bold", size: 9, color: accent, lineHeight: 16 },
    profile: { size: 10, color: colors.body, lineHeight: 13, align: "start", justify: true },
    title: { face: "bold", size: 13, color: colors.body, lineHeight: 15 },
    dates: { face: "bold", size: 10, color: accent, lineHeight: 15 },
    meta: { size: 10, color: colors.muted, lineHeight: 12 },
    bullet: { size: 10, color: colors.body, lineHeight: 12, align: "start" },
    railHeading: { face: "bold", size: 9, color: colors.railHeading, lineHeight: 12 },
    railContact: { size: 8.5, color: colors.railText, lineHeight: 10.5 },
    railLine: { size: 7.5, color: colors.railText, lineHeight: 9.5 },
  } satisfies Record<string, TextLook>;
}

type AuroraLooks = ReturnType<typeof auroraLooks>;

/** The coloured column at the left edge, on as many pages as its text needs. */
function drawRail(writer: PdfWriter, document: ResumeDocument, looks: AuroraLooks): void {
  const { height } = pageSize(writer);
  const paintPage = () => {
    // Reads the accent back from a look, since the raw accent is not passed down to this function.
    fillBox(writer, looks.sectionTitle.color, [0, 0, RAIL_WIDTH, height]);
    fillBox(writer, colors.railStripe, [RAIL_WIDTH - 10, 0, 10, height]);
  };
  const rail = openColumn(writer, "helvetica", {
    x: 24,
    width: 134,
    y: FIRST_BASELINE,
    laterPages: () => ({ y: FIRST_BASELINE }),
    foot: 48,
    paintPage,
  });
  // `openColumn` only hands `paintPage` on to the flow, so the first page is painted here. It must
  // come before the text, which the fill would otherwise cover.
  paintPage();
  drawWrappedText(rail, "CONTACT", looks.railHeading);
  for (const { text } of buildContactItems(document)) {
    rail.y += 2;
    drawWrappedText(rail, text, looks.railContact);
  }
  rail.y += 6;
  setPdfDrawColor(writer, colors.railDivider);
  writer.pdf.line(rail.x, rail.y, rail.x + rail.width, rail.y);
  rail.y += 16;
  const drawList = (title: string, lines: readonly string[]) => {
    if (lines.length === 0) return;
    // Asks for 12 + 9.5 = 21.5, a heading and one line, so that a heading does not stand alone at
    // the foot of the page. An empty list has already returned and leaves no heading.
    makeRoom(rail, looks.railHeading.lineHeight + looks.railLine.lineHeight);
    drawWrappedText(rail, title, looks.railHeading);
    for (const line of lines) {
      rail.y += 1;
      drawWrappedText(rail, line, looks.railLine);
      rail.y += 2;
    }
  };
  drawList("SKILLS", skillLines(document));
  rail.y += 8;
  drawList("CERTIFICATIONS", certificationLines(document));
}

function drawTitle(flow: TextFlow, title: string, looks: AuroraLooks, firstBlock: number): void {
  // The 24 is what the title itself uses, 8 above its baseline and 16 below; `firstBlock` is added
  // so that the title moves together with what follows.
  makeRoom(flow, 24 + firstBlock);
  flow.y += 8;
  applyLook(flow, looks.sectionTitle);
  const text = title.toUpperCase();
  drawText(flow.writer, text, flow.x, flow.y);
  setPdfDrawColor(flow.writer, colors.titleRule);
  // Short titles share one rule start at 74, and longer ones push it out: a text 80 wide starts
  // the rule at 88. The width depends on the font that `applyLook` has just set.
  const ruleStart = flow.x + Math.max(74, textWidth(flow.writer, text) + 8);
  flow.writer.pdf.line(ruleStart, flow.y - 3, flow.x + flow.width, flow.y - 3);
  flow.y += 16;
}

/**
 * An empty summary draws nothing, not even the box. Otherwise three lines give a box of 3 × 13 +
 * 40 = 79. `paint` runs for each page's part, so a summary that goes on repeats its title, and
 * `drawPanelText` applies the text look again afterwards, which lets `paint` change the font.
 */
function drawProfile(flow: TextFlow, summary: string, looks: AuroraLooks): void {
  drawPanelText(flow, summary, looks.profile, {
    above: 2,
    below: 10,
    left: 18,
    right: 18,
    textTop: 32,
    padding: 40,
    margin: 16,
    paint: ([x, top, width, height]) => {
      fillBox(flow.writer, colors.profileBox, [x, top, width, height], 12);
      applyLook(flow, looks.sectionTitle);
      drawText(flow.writer, "PROFILE", x + 18, top + 18);
    },
  });
}

function drawRole(flow: TextFlow, entry: ResumeRole, looks: AuroraLooks): void {
  drawOpposite(
    flow,
    { text: entry.roleTitle, look: looks.title },
    { text: entry.dateRange, look: looks.dates },
  );
  drawRoleText(flow, entry, looks, 3);
  flow.y += 6;
}

/**
 * `drawRoles` uses this height to decide whether a role still fits, so it has to cover what
 * `drawRole` spends, including the 3 above the bullets and the 6 below them. With dates and a
 * measured 60, the role asks for 32 + 12 + 60 = 104.
 */
function measureRole(flow: TextFlow, entry: ResumeRole, looks: AuroraLooks): number {
  return 32 + (entry.dateRange ? 12 : 0) + measureExperience(flow, entry, looks);
}

/** A dark rail with contact and skills beside a bright column. */
export const buildAuroraPdf = pdfBuilder(auroraLooks, (writer, document, looks) => {
  let railPages = 1;
  const besideRail = { x: 222, width: 348 };
  const flow = openColumn(writer, "helvetica", {
    ...besideRail,
    y: FIRST_BASELINE,
    // Runs when a page is entered, so it sees the value that `railPages` has by then. If the rail
    // took two pages, page 2 keeps the narrow column and page 3 widens to 508 from x 52.
    laterPages: (page) => ({ ...(page <= railPages ? besideRail : { x: 52, width: 508 }), y: 52 }),
    foot: 48,
  });
  // Who it is comes first for readers that follow the order of the file, and the rail before the long sections.
  drawWrappedText(flow, document.name, looks.name);
  if (document.headline) {
    flow.y += 4;
    drawWrappedText(flow, document.headline, looks.headline);
  }
  drawRail(writer, document, looks);
  railPages = writer.pdf.getNumberOfPages();
  // The rail may have left the writer on a later page. The main flow still holds its `y` under the
  // headline of page one, so the writer has to return there before the profile is drawn.
  writer.pdf.setPage(1);
  drawProfile(flow, summaryText(document), looks);
  drawRoles(flow, document, looks, { title: "Experience", drawTitle, measureRole, drawRole });
  drawLineSections(flow, closingSections(document), looks, drawTitle);
});
