/*
 * Turns a resume into one column of Word paragraphs, ending in the content object with font,
 * margins and children. Small helpers inside the builder close over the user's style and make
 * lines, bullets, dated lines and sections; the returned array then calls them in reading order.
 * Helpers return arrays, often empty ones, so that a missing value or section vanishes when it is
 * spread. Margins come from one function for both the page and the tab stops, which keeps dates
 * aligned with the text area.
 */
import { type Paragraph, type ParagraphChild, TabStopType } from "docx";
import type { ResumeDocument, ResumeRole } from "../document";
import { buildExtraSectionRows, joinTexts, summaryText } from "../documentLines";
import { type DocxContent, PAGE_SIZE, scaleDocxMargins } from "../docx/blocks";
import {
  directedParagraph,
  docxBullet,
  docxExtraRows,
  docxLinkRun,
  docxRun,
  keepsNextBullet,
} from "../docx/text";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";
import { buildBeaconContactItems, placeText, splitKeyAchievements } from "./beaconDocument";

const FONT = "Segoe UI";
const colors = { text: "202020", meta: "606060", link: "0055AA" };

/**
 * Used for the page itself and for the text width below. Both must come from the same scaled
 * margins, or right-aligned dates would miss the edge of the text.
 */
const marginsOf = (style: DocxStyle) =>
  scaleDocxMargins({ top: 1080, right: 1200, bottom: 1080, left: 1200 }, style);

interface Spacing {
  before?: number;
  after?: number;
}

/** The body's paragraphs; the document's own font and colour apply where a run sets none. */
export function buildBeaconDocx(
  document: ResumeDocument,
  style: DocxStyle = DEFAULT_DOCX_STYLE,
): Paragraph[] {
  // Without a chosen accent the headings take the normal text colour, so the layout is plain black
  // by default.
  const accent = style.accentHex ?? colors.text;
  // Word stores font sizes as whole half-points, hence the rounding: 16 is 8 pt, and at a scale of
  // 1.1 it gives 17.6, rounded to 18.
  const size = (halfPoints: number) => Math.round(halfPoints * style.fontScale);
  // The `&&` lets a missing value stay `undefined` where a multiplication would give NaN. At a
  // scale of 0.8, a `before` of 160 becomes 128.
  const scaled = ({ before, after }: Spacing): Spacing => ({
    before: before && Math.round(before * style.spacingScale),
    after: after && Math.round(after * style.spacingScale),
  });
  const body = { size: size(16) };
  const bold = { ...body, bold: true };
  const heading = { size: size(20), bold: true };
  const large = { size: size(26), bold: true, color: accent };

  const line = (children: ParagraphChild[], spacing: Spacing, keepNext = false) =>
    directedParagraph({ children, spacing, keepNext });
  const bulletList = (items: string[]) =>
    items.map((text, index) => {
      const keepNext = keepsNextBullet(items, index);
      return directedParagraph({
        children: [docxRun(text, body)],
        ...docxBullet,
        keepNext,
        spacing: { after: 35 },
      });
    });
  const { left, right } = marginsOf(style);
  const textWidth = PAGE_SIZE.width - left - right;
  // Puts the dates behind a tab that ends at the right. The stop is at most 9360 and moves in when
  // wide margins leave less: a text width of 9000 puts it at 9000. Dates without other runs still
  // go to the right, and with neither there is no paragraph at all.
  const datedLine = (children: ParagraphChild[], dates: string, spacing: Spacing, keepNext = false) => {
    const runs = dates ? [...children, docxRun(`\t${dates}`, bold)] : children;
    const tabStops = [{ type: TabStopType.RIGHT, position: Math.min(9360, textWidth) }];
    return runs.length > 0 ? [directedParagraph({ children: runs, spacing, keepNext, tabStops })] : [];
  };
  // A section without content loses its title too. The title is kept with the next paragraph so
  // that a page break cannot part them.
  const section = (title: string, content: Paragraph[]) =>
    content.length > 0
      ? [
          line(
            [docxRun(title.toUpperCase(), { ...heading, color: accent })],
            scaled({ before: 160, after: 70 }),
            true,
          ),
          ...content,
        ]
      : [];

  // Company line and title are each kept with what follows, so a page does not end on them. The
  // place follows the company as `, Berlin | Remote`, or stands without the comma if there is no
  // company. Achievement bullets have lost their own label in `splitKeyAchievements`, so one
  // shared label goes above them. The empty paragraph at the end makes the space before the next
  // role.
  const role = (entry: ResumeRole): Paragraph[] => {
    const { companyName, roleTitle, dateRange } = entry;
    const place = placeText(entry);
    const { main, achievements } = splitKeyAchievements(entry.bullets);
    const company = [
      ...(companyName ? [docxRun(companyName, heading)] : []),
      ...(place ? [docxRun(companyName ? `, ${place}` : place, { ...body, color: colors.meta })] : []),
    ];
    return [
      ...datedLine(company, dateRange, { before: 20, after: 40 }, true),
      ...(roleTitle
        ? [line([docxRun(roleTitle, { ...heading, color: accent })], scaled({ after: 80 }), true)]
        : []),
      ...bulletList(main),
      ...(achievements.length > 0
        ? [line([docxRun("Key Achievements:", body)], { before: 20, after: 35 }, true)]
        : []),
      ...bulletList(achievements),
      line([docxRun("", body)], { after: 80 }),
    ];
  };

  const { name, headline } = document;
  const summary = summaryText(document);
  return [
    ...(name ? [line([docxRun(name, large)], scaled({ after: 80 }))] : []),
    ...buildBeaconContactItems(document).map(({ text, href, tone }) => {
      // Only items with an `href` become links. The address is the one item with the `meta` tone.
      const plain = { size: 20, color: tone === "meta" ? colors.meta : colors.text };
      const run = href ? docxLinkRun(text, href, { size: 20, color: colors.link }) : docxRun(text, plain);
      return line([run], { after: 50 });
    }),
    ...(headline ? [line([docxRun(headline, large)], scaled({ before: 60, after: 140 }))] : []),
    ...section("Professional Summary", summary ? [line([docxRun(summary, body)], { after: 120 })] : []),
    ...section(
      "Technical Skills",
      document.skills.flatMap(({ category, items }) => [
        line([docxRun(category || "Skills", bold)], { before: 30, after: 25 }, true),
        line([docxRun(items.join(", "), body)], { after: 90 }),
      ]),
    ),
    ...section("Professional Experience", document.experience.flatMap(role)),
    ...section(
      "Education",
      document.education.flatMap(({ degree, institution, start, end }) => {
        const study = joinTexts([degree, institution], ", ");
        const dates = joinTexts([start, end], " - ");
        return datedLine(study ? [docxRun(study, bold)] : [], dates, { after: 35 });
      }),
    ),
    ...section(
      "Certifications",
      document.certifications
        .filter(({ name: title, detail }) => title || detail)
        .map(({ name: title, detail }) => {
          // The dash appears only between two texts: a detail alone is printed as it is, and a
          // title alone adds no second run. The filter above has dropped entries with neither, so
          // a line has at least one run.
          const rest = title && detail ? ` - ${detail}` : detail;
          return line([...(title ? [docxRun(title, bold)] : []), ...(rest ? [docxRun(rest, body)] : [])], {
            after: 35,
          });
        }),
    ),
    ...buildExtraSectionRows(document).flatMap((block) =>
      section(block.title, docxExtraRows(block, { font: FONT, after: 35, metaColor: colors.meta })),
    ),
  ];
}

/**
 * Font, size and colour set here are the document's defaults, which the builder's runs rely on
 * where they name none of their own.
 */
export function beaconDocxContent(document: ResumeDocument, style: DocxStyle): DocxContent {
  return {
    font: style.font ?? FONT,
    size: Math.round(16 * style.fontScale),
    color: colors.text,
    margins: marginsOf(style),
    children: buildBeaconDocx(document, style),
  };
}
