import type { ResumeDocument } from "../document";
import {
  buildContactItems,
  buildExtraSectionRows,
  certificationLines,
  educationLines,
  skillLines,
  summaryText,
} from "../documentLines";
import {
  type DocxBlock,
  type DocxContent,
  docxExperienceBlock,
  docxTwoColumn,
  evenMargins,
  scaleDocxMargins,
} from "../docx/blocks";
import {
  type DocxBase,
  docxContactParagraphs,
  docxExtraRows,
  docxSectionHeading,
  docxTextParagraph,
  scaleHalfPoints,
} from "../docx/text";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";
import { docxBase, docxLineSection, FIRST_IN_CELL } from "./docxSections";

const colors = {
  accent: "183966",
  text: "1C212B",
  muted: "69707E",
  railHeading: "D2DEF0",
  railText: "F6FAFF",
  railDetail: "FFFFFF",
};

function railCell(document: ResumeDocument, base: DocxBase): DocxBlock[] {
  const heading = { ...base, size: 18, color: colors.railHeading, before: 120, after: 60 };
  const line = { ...base, size: 16, color: colors.railText, after: 45 };
  const contact = { ...base, size: 17, color: colors.railText, after: 50 };
  return [
    docxSectionHeading("Contact", { ...heading, after: 70, ...FIRST_IN_CELL }),
    ...docxContactParagraphs(buildContactItems(document), contact),
    ...docxLineSection("Skills", skillLines(document), heading, line),
    ...docxLineSection("Certifications", certificationLines(document), heading, line),
    ...buildExtraSectionRows(document).flatMap((block) => [
      docxSectionHeading(block.title, heading),
      ...docxExtraRows(block, {
        font: base.font,
        after: 45,
        titleColor: colors.railText,
        metaColor: colors.railHeading,
        detailColor: colors.railDetail,
      }),
    ]),
  ];
}

function contentCell(document: ResumeDocument, base: DocxBase, accent: string): DocxBlock[] {
  const heading = { ...base, size: 18, color: accent, before: 80, after: 60 };
  const text = { ...base, size: 18, color: colors.text };
  const { name, headline, experience } = document;
  const summary = summaryText(document);
  return [
    docxTextParagraph(name, { ...base, size: 34, bold: true, color: accent, after: 70 }),
    ...(headline
      ? [docxTextParagraph(headline, { ...base, size: 24, color: colors.muted, after: 110 })]
      : []),
    ...docxLineSection(
      "Profile",
      summary ? [summary] : [],
      { ...heading, before: 40 },
      { ...text, after: 90, alignment: "both" },
    ),
    ...(experience.length > 0 ? [docxSectionHeading("Experience", heading)] : []),
    ...experience.flatMap((entry) =>
      docxExperienceBlock(entry, {
        ...base,
        textColor: colors.text,
        mutedColor: colors.muted,
        accentColor: accent,
      }),
    ),
    ...docxLineSection("Education", educationLines(document), heading, { ...text, after: 50 }),
  ];
}

export function buildAuroraDocx(
  document: ResumeDocument,
  style: DocxStyle = DEFAULT_DOCX_STYLE,
): DocxContent {
  const base = docxBase(style, "Arial");
  const accent = style.accentHex ?? colors.accent;
  return {
    font: base.font,
    size: scaleHalfPoints(16, style.fontScale),
    color: colors.text,
    margins: scaleDocxMargins(evenMargins(540), style),
    children: [
      docxTwoColumn(
        { children: railCell(document, base), width: 2780, fill: accent },
        { children: contentCell(document, base, accent), width: 6580 },
        { padding: 210 },
      ),
    ],
  };
}
