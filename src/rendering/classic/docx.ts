/*
 * Turns a resume into a flat list of Word paragraphs in the look of a classic theme. The header
 * comes first, then each section that has content, with its title in front. Role headings get
 * their texts from `experienceHeadingLines` and their looks from a table here, matched by layout
 * and position. Units differ by field: text sizes are in half-points, while spacing and tab
 * positions are in twips, twentieths of a point.
 */
import { AlignmentType, BorderStyle, type IBorderOptions, type Paragraph, type ParagraphChild } from "docx";
import type { ResumeDocument, ResumeRole } from "../document";
import { buildExtraSectionRows, contactTexts, summaryText } from "../documentLines";
import {
  type DocxRunOptions,
  directedParagraph,
  docxBullet,
  docxExtraRows,
  docxLinkedRuns,
  docxRightTabParagraph,
  docxRun,
  keepsNextBullet,
} from "../docx/text";
import { DEFAULT_CLASSIC_THEME, type ExperienceLayout, type ResumeTheme, type SectionRule } from "../presets";
import { type ClassicPageLayout, NEUTRAL_PAGE_LAYOUT } from "../styleOverrides";
import { experienceHeadingLines } from "./experienceHeading";
import {
  type LabelledLine,
  labelledCertifications,
  labelledEducation,
  labelledSkills,
} from "./labelledLines";

const GREY = "666666";
const PALE_GREY = "777777";

/**
 * Name, headline and contact line each appear only when they have text, so a missing one leaves no
 * blank paragraph. The closing rule depends on the theme alone.
 */
function docxHeader(theme: ResumeTheme, document: ResumeDocument): Paragraph[] {
  const centered = theme.headerLayout === "centered";
  const alignment = centered ? AlignmentType.CENTER : AlignmentType.LEFT;
  const font = theme.docxFont;
  // `after` is in twips: 100 is 5 points of room below the line.
  const line = (children: ParagraphChild[], after: number) =>
    directedParagraph({ alignment, spacing: { after }, children });
  const contact = contactTexts(document).join(" | ");
  const { name, headline } = document;
  // Word counts text size in whole half-points, hence the doubling and rounding: 10.5 points
  // become 21.
  const nameRun = { font, bold: true, size: Math.round(theme.nameSizePt * 2), color: theme.titleHex };
  const headlineRun = { font, italics: true, size: Math.round(theme.headlineSizePt * 2), color: GREY };
  return [
    ...(name ? [line([docxRun(name, nameRun)], centered ? 140 : 100)] : []),
    ...(headline ? [line([docxRun(headline, headlineRun)], 100)] : []),
    ...(contact ? [line(docxLinkedRuns(contact, theme.linkHex, font), 120)] : []),
    ...(theme.headerRule === "bottomLine"
      ? [
          directedParagraph({
            children: [docxRun("")],
            spacing: { before: 40, after: 120 },
            border: { bottom: titleRule(theme) },
          }),
        ]
      : []),
  ];
}

/**
 * Border widths are in eighths of a point, so 6 is 0.75 points, while `space` is in whole points.
 * Fields of `rule` come last and win over the defaults.
 */
function titleRule({ titleHex }: ResumeTheme, rule: Partial<IBorderOptions> = {}): IBorderOptions {
  return { color: titleHex, size: 6, style: BorderStyle.SINGLE, space: 2, ...rule };
}

/**
 * The empty object for a plain underline still counts as a rule and takes all defaults. Kinds that
 * aren't listed give undefined, and so no line below the title.
 */
const rulesUnderTitle: Partial<Record<SectionRule, Partial<IBorderOptions>>> = {
  underline: {},
  dottedUnderline: { style: BorderStyle.DOTTED },
  doubleUnderline: { style: BorderStyle.DOUBLE, size: 12 },
};

/**
 * Makes two paragraphs: a tiny one that carries the room above and an overline if there is one,
 * then the title with its underline. Both keep with the next paragraph, so the title isn't left
 * alone at the foot of a page.
 */
function docxSectionTitle(theme: ResumeTheme, title: string): Paragraph[] {
  const { sectionRule, docxFont, titleHex } = theme;
  const rule = rulesUnderTitle[sectionRule];
  const above =
    sectionRule === "overline"
      ? { spacing: { before: 180, after: 40 }, border: { top: titleRule(theme) } }
      : { spacing: { before: 180 } };
  return [
    // One point high: as a whole line, it pushed resumes of one page onto a second.
    directedParagraph({ run: { size: 2 }, keepNext: true, ...above }),
    directedParagraph({
      children: [docxRun(title.toUpperCase(), { font: docxFont, bold: true, size: 20, color: titleHex })],
      keepNext: true,
      spacing: { after: sectionRule === "none" ? 100 : 60 },
      border: rule && { bottom: titleRule(theme, rule) },
    }),
  ];
}

interface HeadingLooks {
  left: DocxRunOptions;
  /** Set where the line has a second text at the right edge. */
  right?: DocxRunOptions;
  /**
   * Room below the line in twips; 35 where it isn't set.
   */
  after?: number;
}

/** The looks of the lines above a role's bullets, from top to bottom. */
function headingLooks(theme: ResumeTheme): Record<ExperienceLayout, HeadingLooks[]> {
  const body = { font: theme.docxFont, size: Math.round(theme.bodySizePt * 2) };
  const title = {
    font: theme.docxFont,
    bold: true,
    size: Math.round(theme.sectionTitleSizePt * 2),
    color: theme.titleHex,
  };
  const italic = { ...body, italics: true };
  // Each list must have at least as many looks as `experienceHeading.ts` has lines for that
  // layout, in the same order. Looks are assigned before empty lines are dropped, so a line keeps
  // its look when the one above it is missing.
  return {
    stackedTitle: [
      { left: title, after: 30 },
      { left: body, after: 30 },
      { left: { ...italic, color: GREY } },
    ],
    companyFirst: [
      { left: title, after: 30 },
      { left: { ...italic, color: GREY }, after: 30 },
      { left: { ...body, color: PALE_GREY } },
    ],
    metaInline: [{ left: title, after: 28 }, { left: { ...body, color: GREY } }],
    datesProminent: [
      { left: title, right: { ...body, bold: true, color: theme.titleHex } },
      { left: body, right: { ...italic, color: PALE_GREY } },
      { left: { ...italic, color: PALE_GREY } },
    ],
    roleCompanyLine: [
      { left: title, right: body },
      { left: { ...body, bold: true }, right: body },
    ],
  };
}

/** About as wide as a text is, in twips: letters are half as wide as they are high. */
const roughWidth = (text: string, { size = 20 }: DocxRunOptions) => text.length * size * 5;

/** Room above a role, in twips. */
const ROLE_GAP = 80;

function docxExperienceHeading(theme: ResumeTheme, entry: ResumeRole, tabPosition: number): Paragraph[] {
  const lines = experienceHeadingLines(entry, theme.experienceLayout, headingLooks(theme));
  // `index` counts the lines that are left after empty ones are dropped, so the gap above the role
  // goes to the first line that is really shown.
  return lines.flatMap(({ left, right, style: { left: look, right: rightLook, after = 35 } }, index) => {
    const spacing = { before: index === 0 ? ROLE_GAP : 0, after };
    // Each heading line keeps with the next, which holds the heading together with the first
    // bullet.
    const line = (text: string, runLook: DocxRunOptions) =>
      directedParagraph({ children: [docxRun(text, runLook)], keepNext: true, spacing });
    // With nothing for the right edge, a plain paragraph without a tab is enough.
    if (!rightLook || !right) return line(left, look);
    // Where both don't fit on one line, the second would run into the first.
    if (roughWidth(left, look) + roughWidth(right, rightLook) > tabPosition) {
      // An example with a tab position of 9000: 60 letters at size 24 take about 7200 and 20
      // letters at size 20 about 2000, together 9200, so the texts go on two lines. An empty left
      // text is dropped instead of leaving a blank line.
      return [left && line(left, look), line(right, rightLook)].filter((paragraph) => paragraph !== "");
    }
    // The tab character in front of the second text moves it to the tab stop at `tabPosition`.
    return docxRightTabParagraph(
      [docxRun(left, look), docxRun(`\t${right}`, rightLook)],
      spacing,
      tabPosition,
    );
  });
}

function docxLabelledLine({ label, value }: LabelledLine, after: number): Paragraph {
  // Label and value are separate runs because only the label is bold; an empty one adds no run.
  const runs = [...(label ? [docxRun(label, { bold: true })] : []), ...(value ? [docxRun(value)] : [])];
  return directedParagraph({ children: runs, alignment: AlignmentType.BOTH, spacing: { after } });
}

/** A resume in one column, in the look of a classic theme. Dates end at `textWidth`, in twips from the left margin. */
export function buildClassicDocx(
  document: ResumeDocument,
  theme: ResumeTheme = DEFAULT_CLASSIC_THEME,
  layout: ClassicPageLayout = NEUTRAL_PAGE_LAYOUT,
  textWidth = 9000,
): Paragraph[] {
  const font = theme.docxFont;
  // Applies the layout's line spacing: 35 twips at a scale of 1.2 become 42. The header, section
  // titles and role headings use fixed distances and don't pass through here.
  const spacing = (twips: number) => Math.round(twips * layout.lineSpacingScale);
  // A section without content gives nothing, not even its title, so callers can pass empty lists.
  const section = (title: string, content: Paragraph[]) =>
    content.length > 0 ? [...docxSectionTitle(theme, title), ...content] : [];
  // `list` is spread last, so bullets can add their list settings and `keepNext` to the same
  // justified paragraph.
  const linkedText = (text: string, after: number, list = {}) =>
    directedParagraph({
      children: docxLinkedRuns(text, theme.linkHex, font),
      alignment: AlignmentType.BOTH,
      spacing: { after },
      ...list,
    });
  const labelled = (lines: LabelledLine[]) => lines.map((line) => docxLabelledLine(line, spacing(35)));
  const summary = summaryText(document);
  // The order here is the order on the page. Extra sections come last, each under its own title,
  // and go through `section` too, so an empty one disappears.
  return [
    ...docxHeader(theme, document),
    ...section("Summary", summary ? [linkedText(summary, spacing(40))] : []),
    ...section(
      "Experience",
      document.experience.flatMap((entry) => [
        ...docxExperienceHeading(theme, entry, textWidth),
        ...entry.bullets.map((bullet, index) =>
          linkedText(bullet, spacing(35), { ...docxBullet, keepNext: keepsNextBullet(entry.bullets, index) }),
        ),
      ]),
    ),
    ...section("Skills", labelled(labelledSkills(document))),
    ...section("Education", labelled(labelledEducation(document))),
    ...section("Certifications", labelled(labelledCertifications(document))),
    ...buildExtraSectionRows(document).flatMap((block) =>
      section(block.title, docxExtraRows(block, { font, after: spacing(35) })),
    ),
  ];
}
