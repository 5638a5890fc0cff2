/*
 * Builds the Word version of a one-column resume. `docxBuilder` supplies the document, the shared
 * paragraph settings and the accent; the callback derives its heading, line and role looks from
 * them and returns the blocks in reading order. Sections without content come back as empty
 * arrays, so spreading them adds nothing.
 */
import { certificationLines, educationLines, skillLines, summaryText } from "../documentLines";
import { docxTitledBox } from "../docx/blocks";
import { docxSectionHeading, docxSpacer, docxTextParagraph } from "../docx/text";
import { docxBuilder, docxExtraSections, docxHeaderTable, docxLineSection, docxRoles } from "./docxSections";

const colors = { accent: "2F6C98", text: "182027", muted: "62707A", panel: "ECF5FA" };

/** Name and contact above an accent strip, then one column. */
export const buildHarborDocx = docxBuilder({ ...colors, font: "Trebuchet MS" }, (document, base, accent) => {
  const heading = { ...base, size: 20, color: accent, before: 100, after: 60 };
  const line = { ...base, size: 18, color: colors.text, after: 45 };
  const role = { ...base, textColor: colors.text, mutedColor: colors.muted, accentColor: accent };
  const summary = summaryText(document);
  const header = docxHeaderTable(document, base, {
    text: colors.text,
    link: accent,
    headline: { size: 21, color: colors.muted },
  });
  // An untitled box holding just a spacer: fill and border share the accent, so it shows as a
  // solid bar.
  const strip = docxTitledBox(null, [docxSpacer()], {
    padding: 40,
    bodyFill: accent,
    borderColor: accent,
  });
  // Built even for an empty summary, but spread into the result below when there is one, so no
  // empty panel appears.
  const profile = [
    docxSectionHeading("Profile", { ...heading, size: 18 }),
    docxTitledBox(null, [docxTextParagraph(summary, { ...line, after: 0, alignment: "both" })], {
      padding: 180,
      bodyFill: colors.panel,
      borderColor: colors.panel,
    }),
  ];
  return [
    header,
    strip,
    ...(summary ? profile : []),
    ...docxRoles(document, { ...heading, before: 120 }, { ...role, dateFirst: true, metaItalics: true }),
    ...docxLineSection("Skills", skillLines(document), heading, line),
    ...docxLineSection("Education", educationLines(document), heading, line),
    ...docxLineSection("Certifications", certificationLines(document), heading, line),
    ...docxExtraSections(document, heading, { metaColor: colors.muted }),
  ];
});
