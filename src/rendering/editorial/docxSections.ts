import type { Paragraph, Table } from "docx";
import type { ResumeDocument } from "../document";
import { buildContactItems, buildExtraSectionRows } from "../documentLines";
import {
  DEFAULT_DOCX_MARGINS,
  type DocxBlock,
  type DocxContent,
  type DocxMargins,
  docxExperienceBlock,
  docxTwoColumn,
  type ExperienceBlockOptions,
  scaleDocxMargins,
} from "../docx/blocks";
import {
  type DocxBase,
  docxContactParagraphs,
  docxExtraRows,
  docxSectionHeading,
  docxTextParagraph,
  type ExtraRowColors,
  scaleHalfPoints,
} from "../docx/text";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";

/** What a layout gives its document. The user's own font and accent take the place of these. */
interface DocxLayout {
  font: string;
  accent: string;
  text: string;
  /** In half-points, for text that has no size of its own. */
  size?: number;
  margins?: DocxMargins;
}

/** A layout's builder. `base` is what all its paragraphs share. */
export function docxBuilder(
  { font, accent, text, size = 18, margins = DEFAULT_DOCX_MARGINS }: DocxLayout,
  build: (document: ResumeDocument, base: DocxBase, accent: string) => DocxBlock[],
) {
  return (document: ResumeDocument, style: DocxStyle = DEFAULT_DOCX_STYLE): DocxContent => {
    const { fontScale, spacingScale } = style;
    const base = { font: style.font ?? font, fontScale, spacingScale };
    return {
      font: base.font,
      size: scaleHalfPoints(size, fontScale),
      color: text,
      margins: scaleDocxMargins(margins, style),
      children: build(document, base, style.accentHex ?? accent),
    };
  };
}

export type ParagraphLook = Parameters<typeof docxTextParagraph>[1];

/** A cell that starts with a paragraph tied to the next moves to the next page instead of going on there. */
export const FIRST_IN_CELL = { before: 0, keepNext: false };

/** A heading with its lines, or nothing when they are empty. */
export function docxLineSection(
  title: string,
  lines: readonly string[],
  heading: ParagraphLook,
  line: ParagraphLook,
): Paragraph[] {
  if (!lines.some(Boolean)) return [];
  return [docxSectionHeading(title, heading), ...lines.map((text) => docxTextParagraph(text, line))];
}

/** The roles under their heading, or nothing when there are none. */
export function docxRoles(
  { experience }: ResumeDocument,
  heading: ParagraphLook,
  look: ExperienceBlockOptions,
): Paragraph[] {
  if (experience.length === 0) return [];
  return [
    docxSectionHeading("Experience", heading),
    ...experience.flatMap((entry) => docxExperienceBlock(entry, look)),
  ];
}

/** The sections that few resumes have, each under its heading. */
export function docxExtraSections(
  document: ResumeDocument,
  heading: ParagraphLook,
  colors: ExtraRowColors = {},
): Paragraph[] {
  return buildExtraSectionRows(document).flatMap((block) => [
    docxSectionHeading(block.title, heading),
    ...docxExtraRows(block, { font: heading.font, after: 45, ...colors }),
  ]);
}

interface HeaderLooks {
  text: string;
  link: string;
  headline: ParagraphLook;
}

/** Name and headline on the left, the contact entries at the right edge. */
export function docxHeaderTable(
  document: ResumeDocument,
  base: DocxBase,
  { text, link, headline }: HeaderLooks,
): Table {
  const name = docxTextParagraph(document.name, { ...base, size: 34, bold: true, color: text, after: 50 });
  const contact = docxContactParagraphs(buildContactItems(document), {
    ...base,
    size: 16,
    color: text,
    linkColor: link,
    after: 40,
    alignment: "right",
  });
  const headlines = document.headline
    ? [docxTextParagraph(document.headline, { ...base, ...headline, after: 0 })]
    : [];
  return docxTwoColumn(
    { width: 5600, children: [name, ...headlines] },
    { width: 3760, children: contact },
    { padding: 120 },
  );
}
