/*
 * Builds the Word version of a boxed layout. Two untitled boxes carry the name and the contact
 * line, each role becomes a two-column table with its dates at the left, and the other sections
 * become titled boxes. The builder sets up shared looks first, and its `lineBox` turns plain text
 * lines into a box or into nothing. Everything is then spread into one list, whose order is the
 * order on the page.
 */
import type { Table } from "docx";
import type { ResumeDocument, ResumeRole } from "../document";
import {
  buildContactItems,
  buildExtraSectionRows,
  certificationLines,
  educationLines,
  experienceMetaLine,
  skillLines,
  summaryText,
} from "../documentLines";
import { docxTitledBox, docxTwoColumn, type TitledBoxOptions } from "../docx/blocks";
import {
  type DocxBase,
  directedParagraph,
  docxBulletParagraph,
  docxContactRuns,
  docxExtraRows,
  docxSectionHeading,
  docxTextParagraph,
  scaleHalfPoints,
} from "../docx/text";
import { docxBuilder, type ParagraphLook } from "./docxSections";

const colors = {
  accent: "3D6694",
  banner: "222C3A",
  name: "F7F9FC",
  headline: "D4E0EE",
  text: "1A1F26",
  muted: "68727E",
  panel: "EFF4FA",
  border: "B6C8DB",
  dateFill: "E8F0F8",
  dateBorder: "C7D6E4",
};

function headerBoxes(document: ResumeDocument, base: DocxBase, accent: string): Table[] {
  const { name, headline } = document;
  const centered = { ...base, alignment: "center" } as const;
  // The runs get a size that is already scaled; `docxTextParagraph` below gets the plain size,
  // with `fontScale` inside `base`.
  const contact = docxContactRuns(buildContactItems(document), {
    font: base.font,
    size: scaleHalfPoints(17, base.fontScale),
    color: colors.text,
    separatorColor: colors.muted,
    linkColor: accent,
  });
  // Border and fill share a colour in both boxes, so no outline shows. Without a headline the
  // banner holds just the name.
  return [
    docxTitledBox(
      null,
      [
        docxTextParagraph(name, { ...centered, size: 34, bold: true, color: colors.name, after: 60 }),
        ...(headline
          ? [docxTextParagraph(headline, { ...centered, size: 22, color: colors.headline, after: 40 })]
          : []),
      ],
      { padding: 220, bodyFill: colors.banner, borderColor: colors.banner },
    ),
    docxTitledBox(
      null,
      [directedParagraph({ children: contact, alignment: "center", spacing: { after: 0 } })],
      {
        padding: 180,
        bodyFill: colors.panel,
        borderColor: colors.panel,
      },
    ),
  ];
}

function roleTable(entry: ResumeRole, base: DocxBase, accent: string): Table {
  const meta = experienceMetaLine(entry);
  // With no dates the left cell says "Experience" rather than standing empty.
  const dates = docxTextParagraph(entry.dateRange || "Experience", {
    ...base,
    size: 18,
    bold: true,
    color: accent,
    alignment: "center",
    after: 0,
  });
  const title = { ...base, size: 24, bold: true, color: colors.text, after: 35 };
  // The right cell skips an empty title or meta line, so neither leaves a blank paragraph.
  return docxTwoColumn(
    { width: 1760, fill: colors.dateFill, children: [dates] },
    {
      width: 7600,
      children: [
        ...(entry.roleTitle ? [docxTextParagraph(entry.roleTitle, title)] : []),
        ...(meta ? [docxTextParagraph(meta, { ...base, size: 18, color: colors.muted, after: 45 })] : []),
        ...entry.bullets.map((bullet) => docxBulletParagraph(bullet, { ...base, color: colors.text })),
      ],
    },
    { padding: 170, borderColor: colors.dateBorder, keepTogether: true },
  );
}

/** A dark banner, then a box for every section and for every role. */
export const buildSummitDocx = docxBuilder({ ...colors, font: "Georgia" }, (document, base, accent) => {
  const heading = { ...base, size: 20, color: accent, before: 120, after: 80 };
  const line: ParagraphLook = { ...base, size: 18, color: colors.text, after: 45 };
  const box: TitledBoxOptions = { font: base.font, titleFill: accent, borderColor: colors.border };
  // Blank lines are dropped before the check, so `["", "BSc"]` gives a box with one paragraph and
  // `[""]` gives no box. This is what hides the summary box when there is no summary.
  const lineBox = (title: string, lines: readonly string[], look = line, bodyFill?: string) => {
    const children = lines.filter(Boolean).map((text) => docxTextParagraph(text, look));
    return children.length > 0 ? [docxTitledBox(title, children, { ...box, bodyFill })] : [];
  };
  const summaryLook: ParagraphLook = { ...line, size: 19, alignment: "both", after: 0 };
  const { experience } = document;
  // Roles stand in separate tables, so their heading is a paragraph of its own, shown when there
  // is a role; the other sections carry the title in their box.
  return [
    ...headerBoxes(document, base, accent),
    ...lineBox("Executive Summary", [summaryText(document)], summaryLook, "FFFFFF"),
    ...(experience.length > 0 ? [docxSectionHeading("Professional Experience", heading)] : []),
    ...experience.map((entry) => roleTable(entry, base, accent)),
    ...lineBox("Capabilities", skillLines(document), { ...line, after: 50 }),
    ...lineBox("Education", educationLines(document)),
    ...lineBox("Certifications", certificationLines(document)),
    ...buildExtraSectionRows(document).map((block) =>
      docxTitledBox(block.title, docxExtraRows(block, { font: base.font, after: 45 }), box),
    ),
  ];
});
