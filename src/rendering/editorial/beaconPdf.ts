/*
 * Draws a resume as one plain column, in Segoe UI where that font is registered on the writer and
 * in Times otherwise. Registration is a separate asynchronous step that has to finish before the
 * synchronous builder runs, because the builder only asks which faces exist. A single flow carries
 * the position down the page: each drawing function reads `flow.y`, asks for room and moves it on,
 * so the order of calls is the order on the page. Looks are derived once from the accent, and
 * measuring uses the same looks as drawing so that page breaks come out right.
 */
import { WINDOWS_FONTS_DIR } from "#lib/resume/renderConfig";
import type { ResumeDocument, ResumeRole } from "../document";
import {
  buildExtraSectionRows,
  certificationLines,
  joinTexts,
  linkTarget,
  summaryText,
} from "../documentLines";
import {
  type BulletStyle,
  drawBeside,
  drawBullets,
  drawOpposite,
  type ExtraRowLooks,
  measureBulletStart,
  measureExtraRow,
  measureOpposite,
  writePdfExtraRows,
  writePdfLabelValue,
} from "../pdf/blocks";
import {
  applyLook,
  drawWrappedText,
  makeRoom,
  measureWrappedHeight,
  type TextFlow,
  type TextLook,
} from "../pdf/flow";
import { hasPdfFontStyle, lendMissingLetters, registerFontPair, setBuiltinFont } from "../pdf/fonts";
import { drawText, textWidth, wrapText } from "../pdf/text";
import { createPdfWriter, type PdfFontStyle, type PdfWriter, setPdfDrawColor } from "../pdf/writer";
import type { Rgb } from "../presets";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";
import {
  type BeaconContactItem,
  buildBeaconContactItems,
  placeText,
  splitKeyAchievements,
} from "./beaconDocument";
import { drawRoles, openColumn } from "./columns";

const FAMILY = "Segoe UI";

/** Without both faces on this machine the resume is set in Times. */
export async function registerBeaconFonts(writer: PdfWriter): Promise<void> {
  const file = (name: string) => [`${WINDOWS_FONTS_DIR}\\${name}`];
  const registered = await registerFontPair(writer, file("segoeui.ttf"), file("segoeuib.ttf"), FAMILY);
  if (registered) await lendMissingLetters(writer, FAMILY, "helvetica");
  else await lendMissingLetters(writer, "times", "times");
}

/**
 * Checks for the face at each change of font, so a writer on which nothing was registered still
 * works and gets Times.
 */
export function setBeaconFont(writer: PdfWriter, style: PdfFontStyle = "normal"): void {
  if (hasPdfFontStyle(writer, FAMILY, style)) writer.pdf.setFont(FAMILY, style);
  else setBuiltinFont(writer, "times", style);
}

const colors = {
  body: [32, 32, 32],
  meta: [64, 64, 64],
  link: [0, 85, 170],
} satisfies Record<string, Rgb>;

/**
 * Company, place and dates share a line height of 13.4 because they stand on one line. The accent
 * reaches only the name, headline and section titles.
 */
function beaconLooks(accent: Rgb) {
  const text: TextLook = { size: 8, color: colors.body, lineHeight: 10.3 };
  const strong: TextLook = { ...text, face: "bold" };
  return {
    name: { face: "bold", size: 13, color: accent, lineHeight: 14 },
    contact: { size: 10, color: colors.body, lineHeight: 13 },
    headline: { face: "bold", size: 13, color: accent, lineHeight: 14 },
    sectionTitle: { face: "bold", size: 10, color: accent, lineHeight: 11 },
    company: { face: "bold", size: 10, color: colors.body, lineHeight: 13.4 },
    place: { size: 8, color: colors.meta, lineHeight: 13.4 },
    dates: { ...strong, lineHeight: 13.4 },
    title: { face: "bold", size: 10, color: colors.body, lineHeight: 15.6 },
    text: { ...text, align: "start" },
    strong,
  } satisfies Record<string, TextLook>;
}

type BeaconLooks = ReturnType<typeof beaconLooks>;

/**
 * Shared by `measureRole` and `drawRole`, so that the room asked for matches the bullets that are
 * drawn.
 */
const bullets: BulletStyle = { mark: "*", markIndent: 6, textIndent: 18, inset: 0, gap: 5 };
const PAGE_TOP = 73;

function drawContactItem(
  flow: TextFlow,
  { text, href, tone }: BeaconContactItem,
  { contact }: BeaconLooks,
): void {
  // `x` can be read once, before any page break, because this layout's `laterPages` changes only
  // `y`.
  const { writer, x } = flow;
  // An item whose `href` gives no target is drawn as plain text, without link colour, underline or
  // clickable area.
  const url = href && linkTarget(href);
  const color = url ? colors.link : tone === "meta" ? colors.meta : colors.body;
  applyLook(flow, { ...contact, color });
  // Each wrapped line gets its own underline and link area, so a long address can be clicked on
  // all its lines.
  for (const line of wrapText(writer, text, flow.width)) {
    makeRoom(flow, contact.lineHeight);
    drawText(writer, line, x, flow.y);
    if (url) {
      const width = textWidth(writer, line);
      setPdfDrawColor(writer, colors.link);
      writer.pdf.setLineWidth(0.6);
      writer.pdf.line(x, flow.y + 1.2, x + width, flow.y + 1.2);
      // Text is placed by its baseline but the link area by its top edge. It therefore starts 10
      // above the baseline and, at 13 high, ends 3 below it.
      writer.pdf.link(x, flow.y - contact.size, width, contact.lineHeight, { url });
    }
    flow.y += contact.lineHeight;
  }
}

/** `firstBlock` is the room that the section needs under its title to start on this page. */
function drawTitle(flow: TextFlow, title: string, looks: BeaconLooks, firstBlock: number): void {
  // Room for the 20 above the title, 14 for the title and the block after it. With a `firstBlock`
  // of 20 that makes 54; with less left, title and block start on the next page together.
  makeRoom(flow, 20 + 14 + firstBlock);
  flow.y += 20;
  drawWrappedText(flow, title.toUpperCase(), looks.sectionTitle);
}

/** A role starts where company, title and first bullet fit. */
function measureRole(flow: TextFlow, entry: ResumeRole, looks: BeaconLooks): number {
  const company = joinTexts([entry.companyName, placeText(entry)], ", ");
  // Only the main bullets count here. The achievements ask for their own room in `drawRole`, so a
  // long role may break across pages.
  const { main } = splitKeyAchievements(entry.bullets);
  return (
    measureOpposite(
      flow,
      { text: company, look: looks.company },
      { text: entry.dateRange, look: looks.dates },
    ) +
    measureWrappedHeight(flow, entry.roleTitle, looks.title) +
    measureBulletStart(flow, main, 0, looks.text, bullets)
  );
}

function drawRole(flow: TextFlow, entry: ResumeRole, looks: BeaconLooks): void {
  const { companyName, roleTitle, dateRange } = entry;
  const place = placeText(entry);
  // The comma belongs to the company's text and is added only if a place follows, so that either
  // can stand alone.
  const company = companyName && place ? `${companyName}, ` : companyName;
  // The callback gets the width that is left beside the dates, which keeps a long company and
  // place from running into them.
  drawBeside(flow, { text: dateRange, look: looks.dates }, (width) =>
    writePdfLabelValue(
      flow,
      { text: company, look: looks.company },
      { text: place, look: looks.place },
      width,
    ),
  );
  if (roleTitle) drawWrappedText(flow, roleTitle, looks.title);
  const { main, achievements } = splitKeyAchievements(entry.bullets);
  flow.y += 1;
  drawBullets(flow, main, looks.text, bullets);
  if (achievements.length > 0) {
    // Asks for 11 + 10.3 = 21.3, the label and a first line under it, so that the label is not
    // left behind at the foot of a page.
    makeRoom(flow, 11 + looks.text.lineHeight);
    drawWrappedText(flow, "Key Achievements:", looks.text);
    flow.y += 1;
    drawBullets(flow, achievements, looks.text, bullets);
  }
  flow.y += 6;
}

function drawSkills(flow: TextFlow, { skills }: ResumeDocument, looks: BeaconLooks): void {
  for (const { category, items } of skills) {
    // Room is asked for once per group and not for its full height, so a long list of items does
    // not move to the next page as a whole.
    makeRoom(flow, 20);
    drawWrappedText(flow, category || "Skills", looks.strong);
    drawWrappedText(flow, items.join(", "), looks.text);
    flow.y += 4.8;
  }
}

function drawEducation(flow: TextFlow, { education }: ResumeDocument, looks: BeaconLooks): void {
  for (const { degree, institution, start, end } of education) {
    makeRoom(flow, 12);
    drawOpposite(
      flow,
      { text: joinTexts([degree, institution], ", "), look: looks.strong },
      { text: joinTexts([start, end], " - "), look: looks.strong },
    );
  }
}

function drawCertifications(flow: TextFlow, document: ResumeDocument, looks: BeaconLooks): void {
  for (const line of certificationLines(document)) {
    drawWrappedText(flow, line, looks.text);
    flow.y += 2;
  }
}

/** One plain column in small type. */
export function buildBeaconPdf(
  document: ResumeDocument,
  writer = createPdfWriter(document),
  style: DocxStyle = DEFAULT_DOCX_STYLE,
): PdfWriter {
  // With no accent chosen, name and titles take the body colour.
  const looks = beaconLooks(style.accentRgb ?? colors.body);
  const flow = openColumn(writer, "times", {
    x: 60,
    width: 492,
    y: PAGE_TOP,
    laterPages: () => ({ y: PAGE_TOP }),
    foot: 60,
  });
  // Replaces the Times selector that `openColumn` installed. It has to happen before the first
  // text, since drawing and measuring through this flow depend on the font it selects.
  flow.selectFont = (face) => setBeaconFont(writer, face);
  if (document.name) drawWrappedText(flow, document.name, looks.name);
  for (const item of buildBeaconContactItems(document)) drawContactItem(flow, item, looks);
  if (document.headline) {
    flow.y += 20;
    drawWrappedText(flow, document.headline, looks.headline);
    flow.y += 6;
  }

  // `draw` is a callback so that nothing reaches the page before the title. The fixed 20 is the
  // room kept for the start of the content. Experience does not use this helper, because its title
  // needs the measured height of the first role; `drawRoles` also leaves the title out when there
  // are no roles.
  const section = (title: string, isFilled: boolean, draw: () => void) => {
    if (!isFilled) return;
    drawTitle(flow, title, looks, 20);
    draw();
  };
  const summary = summaryText(document);
  section("Professional Summary", summary !== "", () => drawWrappedText(flow, summary, looks.text));
  section("Technical Skills", document.skills.length > 0, () => drawSkills(flow, document, looks));
  drawRoles(flow, document, looks, { title: "Professional Experience", drawTitle, measureRole, drawRole });
  section("Education", document.education.length > 0, () => drawEducation(flow, document, looks));
  section("Certifications", document.certifications.length > 0, () =>
    drawCertifications(flow, document, looks),
  );
  const rowLooks: ExtraRowLooks = { title: looks.strong, meta: looks.text, detail: looks.text, gap: 2 };
  for (const block of buildExtraSectionRows(document)) {
    // Measures the first row with the same looks that draw it, so that title and row stay
    // together. The assertion relies on each block having at least one row.
    drawTitle(flow, block.title, looks, measureExtraRow(flow, block.rows[0]!, rowLooks));
    writePdfExtraRows(flow, block, rowLooks);
  }
  return writer;
}
