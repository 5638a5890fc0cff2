import type { ResumeDocument } from "../document";
import {
  buildExtraSectionRows,
  certificationLines,
  educationLines,
  skillLines,
  summaryText,
} from "../documentLines";
import {
  DEFAULT_DOCX_MARGINS,
  type DocxBlock,
  type DocxContent,
  docxExperienceBlock,
  docxTwoColumn,
  scaleDocxMargins,
} from "../docx/blocks";
import { type DocxBase, docxExtraRows, docxSectionHeading, scaleHalfPoints } from "../docx/text";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";
import { docxBase, docxHeaderTable, docxLineSection, FIRST_IN_CELL } from "./docxSections";

const colors = { accent: "5F4834", text: "241F1B", muted: "6A6259", paper: "F6F1EA", border: "D3C7B8" };

function contentCell(document: ResumeDocument, base: DocxBase, accent: string): DocxBlock[] {
  const heading = { ...base, size: 20, color: accent, before: 60, after: 70 };
  const line = { ...base, size: 18, color: colors.text, after: 45 };
  const summary = summaryText(document);
  const { experience } = document;
  return [
    ...docxLineSection(
      "Profile",
      summary ? [summary] : [],
      { ...heading, ...FIRST_IN_CELL },
      { ...line, after: 70, alignment: "both" },
    ),
    ...(experience.length > 0
      ? [docxSectionHeading("Experience", { ...heading, ...(!summary && FIRST_IN_CELL) })]
      : []),
    ...experience.flatMap((entry) =>
      docxExperienceBlock(entry, {
        ...base,
        textColor: colors.text,
        mutedColor: colors.muted,
        accentColor: accent,
      }),
    ),
    ...docxLineSection("Education", educationLines(document), heading, line),
    ...docxLineSection("Certifications", certificationLines(document), heading, line),
    ...buildExtraSectionRows(document).flatMap((block) => [
      docxSectionHeading(block.title, heading),
      ...docxExtraRows(block, { font: base.font, after: 45 }),
    ]),
  ];
}

export function buildLedgerDocx(
  document: ResumeDocument,
  style: DocxStyle = DEFAULT_DOCX_STYLE,
): DocxContent {
  const base = docxBase(style, "Georgia");
  const accent = style.accentHex ?? colors.accent;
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
  return {
    font: base.font,
    size: scaleHalfPoints(18, style.fontScale),
    color: colors.text,
    margins: scaleDocxMargins(DEFAULT_DOCX_MARGINS, style),
    children: [
      header,
      docxTwoColumn(
        { children: skills, width: 2800, fill: colors.paper },
        { children: contentCell(document, base, accent), width: 6560 },
        { padding: 180, borderColor: colors.border },
      ),
    ],
  };
}
