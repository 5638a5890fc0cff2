/*
 * Builds the Word version of a two-column layout: a header table, then one table with the skills
 * in a tinted left cell and the remaining sections in the right one. The left cell is filled in
 * the builder, the right one by `contentCell`, and both take their looks from the `base` and
 * accent that `docxBuilder` hands over.
 */
import type { ResumeDocument } from "../document";
import { certificationLines, educationLines, skillLines, summaryText } from "../documentLines";
import { type DocxBlock, docxTwoColumn } from "../docx/blocks";
import type { DocxBase } from "../docx/text";
import {
  docxBuilder,
  docxExtraSections,
  docxHeaderTable,
  docxLineSection,
  docxRoles,
  FIRST_IN_CELL,
} from "./docxSections";

const colors = { accent: "5F4834", text: "241F1B", muted: "6A6259", paper: "F6F1EA", border: "D3C7B8" };

function contentCell(document: ResumeDocument, base: DocxBase, accent: string): DocxBlock[] {
  const heading = { ...base, size: 20, color: accent, before: 60, after: 70 };
  const line = { ...base, size: 18, color: colors.text, after: 45 };
  const role = { ...base, textColor: colors.text, mutedColor: colors.muted, accentColor: accent };
  const summary = summaryText(document);
  // The paragraph that opens a cell must not be tied to the next. With a summary that is the
  // Profile heading; without one the Experience heading takes `FIRST_IN_CELL`. When a summary
  // exists, the `&&` yields false, which spreads to nothing.
  return [
    ...docxLineSection(
      "Profile",
      [summary],
      { ...heading, ...FIRST_IN_CELL },
      { ...line, after: 70, alignment: "both" },
    ),
    ...docxRoles(document, { ...heading, ...(!summary && FIRST_IN_CELL) }, role),
    ...docxLineSection("Education", educationLines(document), heading, line),
    ...docxLineSection("Certifications", certificationLines(document), heading, line),
    ...docxExtraSections(document, heading),
  ];
}

/** Name and contact above two columns: the skills on paper, and the rest. */
export const buildLedgerDocx = docxBuilder({ ...colors, font: "Georgia" }, (document, base, accent) => {
  const header = docxHeaderTable(document, base, {
    text: colors.text,
    link: accent,
    headline: { size: 22, italics: true, color: colors.muted },
  });
  const skills = docxLineSection(
    "Skills",
    skillLines(document),
    { ...base, size: 18, color: accent, after: 60, ...FIRST_IN_CELL },
    { ...base, size: 16, color: colors.text, after: 42 },
  );
  // The column widths add up to 9360, as in the header table (5600 + 3760), so both tables are
  // equally wide.
  return [
    header,
    docxTwoColumn(
      { children: skills, width: 2800, fill: colors.paper },
      { children: contentCell(document, base, accent), width: 6560 },
      { padding: 180, borderColor: colors.border },
    ),
  ];
});
