import type { Paragraph, Table } from "docx";
import type { ResumeDocument } from "../document";
import { buildContactItems } from "../documentLines";
import { docxTwoColumn } from "../docx/blocks";
import { type DocxBase, docxContactParagraphs, docxSectionHeading, docxTextParagraph } from "../docx/text";
import type { DocxStyle } from "../styleOverrides";

/** What all paragraphs of a layout share: its font, unless the user chose another, and the user's scales. */
export function docxBase({ font, fontScale, spacingScale }: DocxStyle, layoutFont: string) {
  return { font: font ?? layoutFont, fontScale, spacingScale } satisfies DocxBase;
}

type ParagraphLook = Parameters<typeof docxTextParagraph>[1];

/** A cell that starts with a paragraph tied to the next moves to the next page instead of going on there. */
export const FIRST_IN_CELL = { before: 0, keepNext: false };

/** A heading with its lines, or nothing when there are none. */
export function docxLineSection(
  title: string,
  lines: readonly string[],
  heading: ParagraphLook,
  line: ParagraphLook,
): Paragraph[] {
  if (lines.length === 0) return [];
  return [docxSectionHeading(title, heading), ...lines.map((text) => docxTextParagraph(text, line))];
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
