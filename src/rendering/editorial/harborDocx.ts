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
  type DocxContent,
  docxExperienceBlock,
  docxTitledBox,
  scaleDocxMargins,
} from "../docx/blocks";
import {
  docxExtraRows,
  docxSectionHeading,
  docxSpacer,
  docxTextParagraph,
  scaleHalfPoints,
} from "../docx/text";
import { DEFAULT_DOCX_STYLE, type DocxStyle } from "../styleOverrides";
import { docxBase, docxHeaderTable, docxLineSection } from "./docxSections";

const colors = { accent: "2F6C98", text: "182027", muted: "62707A", panel: "ECF5FA" };

export function buildHarborDocx(
  document: ResumeDocument,
  style: DocxStyle = DEFAULT_DOCX_STYLE,
): DocxContent {
  const base = docxBase(style, "Trebuchet MS");
  const accent = style.accentHex ?? colors.accent;
  const heading = { ...base, size: 20, color: accent, before: 100, after: 60 };
  const line = { ...base, size: 18, color: colors.text, after: 45 };
  const { experience } = document;
  const summary = summaryText(document);
  const header = docxHeaderTable(document, base, {
    text: colors.text,
    link: accent,
    headline: { size: 21, color: colors.muted },
  });
  const strip = docxTitledBox(null, [docxSpacer()], {
    padding: 40,
    bodyFill: accent,
    borderColor: accent,
  });
  const profile = [
    docxSectionHeading("Profile", { ...heading, size: 18 }),
    docxTitledBox(null, [docxTextParagraph(summary, { ...line, after: 0, alignment: "both" })], {
      padding: 180,
      bodyFill: colors.panel,
      borderColor: colors.panel,
    }),
  ];
  return {
    font: base.font,
    size: scaleHalfPoints(18, style.fontScale),
    color: colors.text,
    margins: scaleDocxMargins(DEFAULT_DOCX_MARGINS, style),
    children: [
      header,
      strip,
      ...(summary ? profile : []),
      ...(experience.length > 0 ? [docxSectionHeading("Experience", { ...heading, before: 120 })] : []),
      ...experience.flatMap((entry) =>
        docxExperienceBlock(entry, {
          ...base,
          dateFirst: true,
          metaItalics: true,
          textColor: colors.text,
          mutedColor: colors.muted,
          accentColor: accent,
        }),
      ),
      ...docxLineSection("Skills", skillLines(document), heading, line),
      ...docxLineSection("Education", educationLines(document), heading, line),
      ...docxLineSection("Certifications", certificationLines(document), heading, line),
      ...buildExtraSectionRows(document).flatMap((block) => [
        docxSectionHeading(block.title, heading),
        ...docxExtraRows(block, { font: base.font, after: 45, metaColor: colors.muted }),
      ]),
    ],
  };
}
