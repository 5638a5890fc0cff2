/*
 * Sets a resume as a Word table with two cells, a filled rail and a wider content column. Each
 * cell function turns the resume data into a flat list of blocks, and the builder callback at the
 * end puts both lists side by side. Font settings travel down through `base`, which each function
 * spreads and then overrides for headings, lines and roles. The accent fills the rail and colours
 * the headings of the other cell, so one value ties both together.
 */
import type { ResumeDocument } from "../document";
import {
  buildContactItems,
  certificationLines,
  educationLines,
  skillLines,
  summaryText,
} from "../documentLines";
import { type DocxBlock, docxTwoColumn, evenMargins } from "../docx/blocks";
import { type DocxBase, docxContactParagraphs, docxSectionHeading, docxTextParagraph } from "../docx/text";
import { docxBuilder, docxExtraSections, docxLineSection, docxRoles, FIRST_IN_CELL } from "./docxSections";

/**
 * The rail colours are pale because they stand on the accent fill. They stay fixed when the accent
 * changes, so a light accent would make the rail hard to read.
 */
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
    ...docxExtraSections(document, heading, {
      titleColor: colors.railText,
      metaColor: colors.railHeading,
      detailColor: colors.railDetail,
      alignment: "left",
    }),
  ];
}

/**
 * Takes the accent as a parameter, not from `colors`, so that name, headings and roles match the
 * fill that the builder gives the rail. Without a headline no paragraph is added, which avoids an
 * empty line under the name.
 */
function contentCell(document: ResumeDocument, base: DocxBase, accent: string): DocxBlock[] {
  const heading = { ...base, size: 18, color: accent, before: 80, after: 60 };
  const text = { ...base, size: 18, color: colors.text };
  const role = { ...base, textColor: colors.text, mutedColor: colors.muted, accentColor: accent };
  const { name, headline } = document;
  return [
    docxTextParagraph(name, { ...base, size: 34, bold: true, color: accent, after: 70 }),
    ...(headline
      ? [docxTextParagraph(headline, { ...base, size: 24, color: colors.muted, after: 110 })]
      : []),
    ...docxLineSection(
      "Profile",
      [summaryText(document)],
      { ...heading, before: 40 },
      { ...text, after: 90, alignment: "both" },
    ),
    ...docxRoles(document, heading, role),
    ...docxLineSection("Education", educationLines(document), heading, { ...text, after: 50 }),
  ];
}

/** A dark rail with contact, skills and the rarer sections beside a bright column. */
export const buildAuroraDocx = docxBuilder(
  { ...colors, font: "Arial", size: 16, margins: evenMargins(540) },
  (document, base, accent) => [
    docxTwoColumn(
      { children: railCell(document, base), width: 2780, fill: accent },
      { children: contentCell(document, base, accent), width: 6580 },
      { padding: 210 },
    ),
  ],
);
