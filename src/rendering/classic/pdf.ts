/*
 * Draws a whole resume into a PDF as one column: header, summary, experience, labelled lists,
 * extra sections. The drawing functions share one page and move its flow.y downwards, so the order
 * of the calls is the order on paper. A section's opening lines are measured before its title is
 * drawn, and their height goes to drawPdfSectionTitle as the room the title needs beneath it. A
 * section without content draws neither title nor gap. Fonts have to be registered before the page
 * is opened, because measuring and drawing both depend on them.
 */
import type { ResumeDocument } from "../document";
import { buildExtraSectionRows, contactTexts, summaryText } from "../documentLines";
import {
  type BulletStyle,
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
  breakAtBars,
  drawWrappedText,
  makeRoom,
  measureTextStart,
  measureWrappedHeight,
  type TextLook,
} from "../pdf/flow";
import { ensureThemeFontRegistered } from "../pdf/fonts";
import { textWidth } from "../pdf/text";
import { createPdfWriter, finalizePdfMetadata, type PdfFontStyle, type PdfWriter } from "../pdf/writer";
import { DEFAULT_CLASSIC_THEME, type ExperienceLayout, type ResumeTheme, type Rgb } from "../presets";
import { type ClassicPageLayout, NEUTRAL_PAGE_LAYOUT } from "../styleOverrides";
import { type ClassicPage, drawPdfSectionTitle, drawSectionRule, openPage } from "./classicPage";
import { experienceHeadingLines } from "./experienceHeading";
import {
  type LabelledLine,
  labelledCertifications,
  labelledEducation,
  labelledSkills,
} from "./labelledLines";

/** Header lines stand closer to the next one than lines of the same text stand to each other. */
function drawHeaderText({ flow, theme }: ClassicPage, text: string, look: TextLook, advance: number): void {
  // Returning before flow.y changes means a missing headline or contact line leaves no hole in the
  // header.
  if (!text) return;
  const align = theme.headerLayout === "centered" ? "center" : "left";
  drawWrappedText(flow, text, { ...look, align });
  // Corrects the step once, after the last wrapped line. A name of 20 pt has a line height of 23
  // and an advance of 17, so the next line moves up by 6.
  flow.y += advance - look.lineHeight;
}

function drawPdfHeader(page: ClassicPage, document: ResumeDocument): void {
  const { flow, theme } = page;
  const { nameSizePt, headlineSizePt, bodySizePt, mutedRgb } = theme;
  const name: TextLook = {
    face: "bold",
    size: nameSizePt,
    color: theme.titleRgb,
    lineHeight: nameSizePt * 1.15,
  };
  const headline: TextLook = {
    face: "italic",
    size: headlineSizePt,
    color: mutedRgb,
    lineHeight: headlineSizePt * 1.2,
  };
  const contact: TextLook = { size: bodySizePt, color: mutedRgb, lineHeight: bodySizePt * 1.2 };
  drawHeaderText(page, document.name, name, nameSizePt * 0.85);
  drawHeaderText(page, document.headline, headline, headlineSizePt * 1.1);
  // The line breaks are chosen with the look the text is drawn in, since the font size decides how
  // many contacts fit between the margins.
  const contactText = breakAtBars(flow, contactTexts(document).join(" | "), contact);
  drawHeaderText(page, contactText, contact, contact.lineHeight);
  // With the rule the header ends 22 below its last line (16 + 6), without it only 6.
  if (theme.headerRule === "bottomLine") {
    drawSectionRule(page, flow.y + 6);
    flow.y += 16;
  }
  flow.y += 6;
}

interface HeadingLooks {
  left: TextLook;
  /**
   * Where it is missing, drawExperience gives the right side the look of the left one.
   */
  right?: TextLook;
}

/** The looks of the lines above a role's bullets, from top to bottom. */
function headingLooks(theme: ResumeTheme): Record<ExperienceLayout, HeadingLooks[]> {
  const { sectionTitleSizePt, bodySizePt, titleRgb, bodyRgb, mutedRgb } = theme;
  const title = (advance: number): TextLook => ({
    face: "bold",
    size: sectionTitleSizePt,
    color: titleRgb,
    lineHeight: sectionTitleSizePt * advance,
  });
  // The line height comes from the body size even where another size is passed. With a body of 10
  // and a title size of 12, the second companyFirst line has letters of 12 on a line of 12, not
  // 14.4.
  const text = (color: Rgb, advance: number, face?: PdfFontStyle, size = bodySizePt): TextLook => ({
    face,
    size,
    color,
    lineHeight: bodySizePt * advance,
  });
  return {
    stackedTitle: [
      { left: title(1.15) },
      { left: text(bodyRgb, 1.25) },
      { left: text(mutedRgb, 1.2, "italic", bodySizePt - 0.5) },
    ],
    companyFirst: [
      { left: title(1.15) },
      { left: text(mutedRgb, 1.2, "italic", sectionTitleSizePt) },
      { left: text(mutedRgb, 1.2) },
    ],
    metaInline: [{ left: title(1.1) }, { left: text(mutedRgb, 1.2) }],
    datesProminent: [
      { left: title(1.15), right: text(titleRgb, 1.15, "bold") },
      { left: text(bodyRgb, 1.25), right: text(mutedRgb, 1.25) },
      { left: text(mutedRgb, 1.2, "italic") },
    ],
    roleCompanyLine: [
      { left: title(1.15), right: text(bodyRgb, 1.15) },
      { left: text(bodyRgb, 1.25, "bold"), right: text(bodyRgb, 1.25) },
    ],
  };
}

/** Bullets whose text is set off by a blank. */
function bulletStyle({ flow, body }: ClassicPage): BulletStyle {
  // textWidth is given no look and measures in the writer's current font, so the body look must be
  // set first or the indent would fit some other font.
  applyLook(flow, body);
  return { mark: "•", markIndent: 0, textIndent: textWidth(flow.writer, "• "), inset: 0, gap: 0 };
}

function drawExperience(page: ClassicPage, document: ResumeDocument): void {
  const { flow, theme, body } = page;
  const looks = headingLooks(theme);
  const bullet = bulletStyle(page);
  // Measures each entry before anything is drawn, because the section title already needs the room
  // of the first one.
  const entries = document.experience.map((entry) => {
    const heading = experienceHeadingLines(entry, theme.experienceLayout, looks).map(
      ({ left, right, style }) => ({
        left: { text: left, look: style.left },
        right: { text: right, look: style.right ?? style.left },
      }),
    );
    const { bullets } = entry;
    // Adds up the heading rows, each measured with its left and right text together.
    const height = heading.reduce((sum, { left, right }) => sum + measureOpposite(flow, left, right), 0);
    const firstBullet = measureBulletStart(flow, bullets, 0, body, bullet);
    // An entry starts only where its heading and the start of its first bullet fit, and never with
    // less than the page's own minimum. A heading of 40 and a bullet start of 13 ask for 53 if
    // that minimum is 50.
    return { heading, bullets, startRoom: Math.max(page.startRoom, height + firstBullet) };
  });
  if (entries.length === 0) return;
  drawPdfSectionTitle(page, "Experience", entries[0]!.startRoom);
  for (const { heading, bullets, startRoom } of entries) {
    // Asked again for each entry, since those after the first have no title that made room for
    // them.
    makeRoom(flow, startRoom);
    for (const { left, right } of heading) drawOpposite(flow, left, right);
    drawBullets(flow, bullets, body, bullet);
    flow.y += 4;
  }
}

function drawLabelledSection(page: ClassicPage, title: string, lines: readonly LabelledLine[]): void {
  if (lines.length === 0) return;
  const { flow, body } = page;
  const bold: TextLook = { ...body, face: "bold" };
  // Reserves the first label at its bold width, which may wrap, and two body lines, so that the
  // title does not stand alone at the foot of a page.
  drawPdfSectionTitle(page, title, measureWrappedHeight(flow, lines[0]!.label, bold) + 2 * body.lineHeight);
  for (const { label, value } of lines) {
    // A line without a label has its value in bold, so the value takes over the part of the label.
    writePdfLabelValue(flow, { text: label, look: bold }, { text: value, look: label ? body : bold });
  }
  flow.y += 2;
}

function drawExtraSections(page: ClassicPage, document: ResumeDocument): void {
  const { flow, theme, body } = page;
  // Takes 95% of the body size, rounded to a tenth of a point: 10.5 gives 99.75, rounded to 100,
  // and so 10.
  const metaSize = Math.round(theme.bodySizePt * 9.5) / 10;
  // The meta line gives up the page's extra line spacing, which keeps it close to its title. None
  // of the three is justified.
  const looks: ExtraRowLooks = {
    title: { ...body, face: "bold", justify: false },
    meta: { ...body, size: metaSize, lineHeight: body.lineHeight - page.lineSpacing, justify: false },
    detail: { ...body, justify: false },
    gap: 2,
  };
  for (const block of buildExtraSectionRows(document)) {
    // Relies on each block having at least one row; the first row decides how much room the title
    // asks for.
    drawPdfSectionTitle(page, block.title, measureExtraRow(flow, block.rows[0]!, looks));
    writePdfExtraRows(flow, block, looks);
  }
}

/** A resume in one column, in the look of a classic theme. */
export async function buildClassicPdf(
  document: ResumeDocument,
  title = "Resume",
  theme: ResumeTheme = DEFAULT_CLASSIC_THEME,
  layout: ClassicPageLayout = NEUTRAL_PAGE_LAYOUT,
): Promise<PdfWriter> {
  const writer = createPdfWriter(document);
  finalizePdfMetadata(writer, title);
  // Has to finish before openPage and the first measurement, as widths taken in another font would
  // break lines in the wrong places.
  await ensureThemeFontRegistered(writer, theme);
  const page = openPage(writer, theme, layout);
  drawPdfHeader(page, document);
  const summary = summaryText(document);
  // An empty summary gets no title either.
  if (summary) {
    drawPdfSectionTitle(page, "Summary", measureTextStart(page.flow, summary, page.body));
    drawWrappedText(page.flow, summary, page.body);
    page.flow.y += 2;
  }
  drawExperience(page, document);
  drawLabelledSection(page, "Skills", labelledSkills(document));
  drawLabelledSection(page, "Education", labelledEducation(document));
  drawLabelledSection(page, "Certifications", labelledCertifications(document));
  drawExtraSections(page, document);
  return writer;
}
